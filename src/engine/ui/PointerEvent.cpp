#include "engine/ui/PointerEvent.h"

namespace engine {

void PointerEvent::Describe(Type<PointerEvent>& type) {
    type.Field("finger", &PointerEvent::finger)
        .Field("button", &PointerEvent::button)
        .Field("position", &PointerEvent::position)
        .Field("delta", &PointerEvent::movement)
        .Field("pressPosition", &PointerEvent::pressPosition)
        .Field("wheel", &PointerEvent::wheel)
        .Field("hit", &PointerEvent::hit)
        .Field("camera", &PointerEvent::camera)
        .Field("pressHit", &PointerEvent::pressHit)
        .Field("pressCamera", &PointerEvent::pressCamera)
        .Field("dragging", &PointerEvent::dragging)
        .Field("dragged", &PointerEvent::dragged);
}

void AxisEvent::Describe(Type<AxisEvent>& type) { type.Field("direction", &AxisEvent::direction); }

}  // namespace engine
