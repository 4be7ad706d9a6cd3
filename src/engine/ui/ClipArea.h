// Cuts off what lies below its object and outside its rectangle, for the eye and for pointers: the window of a scrolled
// list.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class ClipArea : public Component {
public:
    static void Describe(Type<ClipArea>& type) { type.Base<Component>(); }
};

}  // namespace engine
