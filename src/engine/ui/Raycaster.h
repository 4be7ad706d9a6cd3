// Lets pointers hit the graphics on and below its object. The nearest raycaster above a graphic decides: while that is
// disabled, or when there is none, pointers pass through.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class Raycaster : public Component {
public:
    static void Describe(Type<Raycaster>& type) { type.Base<Component>(); }
};

}  // namespace engine
