// Lets pointers meet the graphics on and below its object. The nearest one above a graphic decides: while it is
// disabled, pointers pass through.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class Raycaster : public Component {
public:
    static void Describe(Type<Raycaster>& type) { type.Base<Component>(); }
};

}  // namespace engine
