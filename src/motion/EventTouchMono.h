// Touches in the world: where the player taps to walk or to pick a target.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class EventTouchMono : public engine::Component {
public:
    static void Describe(engine::Type<EventTouchMono>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
