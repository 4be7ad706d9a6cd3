// Puts an effect out of the pool where something else is, lets it follow if need be, and gives it back in time.
#pragma once

#include "fx/AttachedEffect.h"

namespace QEND {

class EfxAttachActionPool : public AttachedEffect {
public:
    static void Describe(engine::Type<EfxAttachActionPool>& type);

    // Back to the pool, now.
    void DestoryObject() override;
    // The pool has it back, whoever gave it.
    void OnReturned() { Forget(); }
};

}  // namespace QEND
