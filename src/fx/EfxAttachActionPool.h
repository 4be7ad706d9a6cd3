// Puts an effect out of a pool where another object is, lets it follow if need be, and returns it to the pool in time.
#pragma once

#include "fx/AttachedEffect.h"

namespace QEND {

class EfxAttachActionPool : public AttachedEffect {
public:
    static void Describe(engine::Type<EfxAttachActionPool>& type);

    // Returns the effect to its pool now.
    void DestoryObject() override;
    // Called whenever the effect goes back to its pool.
    void OnReturned() { ResetForReuse(); }
};

}  // namespace QEND
