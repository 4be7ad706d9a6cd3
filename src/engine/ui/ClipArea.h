// Hides all graphics on and below its object where they lie outside of its rectangle; pointers don't hit them there
// either. Used for scrolled lists.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class ClipArea : public Component {
public:
    static void Describe(Type<ClipArea>& type) { type.Base<Component>(); }
};

}  // namespace engine
