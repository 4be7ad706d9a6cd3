#include "engine/ui/EventTrigger.h"

#include "engine/object/Runtime.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

void EventTrigger::Describe(Type<EventTrigger>& type) { type.Base<Component>().Fields<&EventTrigger::bindings>(); }

void Describe(Type<EventTrigger::Binding>& type) {
    type.Fields<&EventTrigger::Binding::event, &EventTrigger::Binding::target, &EventTrigger::Binding::method>();
}

void EventTrigger::Call(Event event, std::span<const Value> arguments) {
    if (bindings.empty()) return;
    for (const Binding& binding : std::vector(bindings)) {
        if (binding.event == event) Guard(binding.method, [&] { binding.Call(arguments); });
    }
}

void EventTrigger::Call(Event event, PointerEvent& data) {
    if (bindings.empty()) return;
    const Value value = ToValue(Ptr<PointerEvent>(&data));
    Call(event, {&value, 1});
}

void EventTrigger::OnMove(AxisEvent& event) {
    const Value value = ToValue(Ptr<AxisEvent>(&event));
    Call(Event::Move, {&value, 1});
}

}  // namespace engine
