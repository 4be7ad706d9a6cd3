/*
 * Registers the fields of both event records by member pointer, so that they keep their names,
 * except that `movement` goes by the name "delta" there.
 */
#include "engine/ui/PointerEvent.h"

namespace engine {

void PointerEvent::Describe(Type<PointerEvent>& type) {
    type.Fields<&PointerEvent::finger, &PointerEvent::button, &PointerEvent::position>()
        .Field("delta", &PointerEvent::movement)
        .Fields<&PointerEvent::pressPosition, &PointerEvent::wheel, &PointerEvent::hit, &PointerEvent::camera,
                &PointerEvent::pressHit, &PointerEvent::pressCamera, &PointerEvent::dragging, &PointerEvent::dragged>();
}

void AxisEvent::Describe(Type<AxisEvent>& type) { type.Fields<&AxisEvent::direction>(); }

}  // namespace engine
