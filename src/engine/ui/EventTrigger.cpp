#include "engine/ui/EventTrigger.h"

#include "engine/ui/PointerEvent.h"

namespace engine {

void EventTrigger::Describe(Type<EventTrigger>& type) { type.Base<Component>(); }

}  // namespace engine
