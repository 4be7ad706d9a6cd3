/*
 * Passes each event of the object on to the bound methods. Every handler ends in `CallBindings`,
 * which calls the bindings for that event in list order.
 */
#include "engine/ui/EventTrigger.h"

#include "engine/object/Runtime.h"

namespace engine {

void EventTrigger::Describe(Type<EventTrigger>& type) { type.Base<Component>().Fields<&EventTrigger::bindings>(); }

void Describe(Type<EventTrigger::Binding>& type) {
    type.Fields<&EventTrigger::Binding::event, &EventTrigger::Binding::target, &EventTrigger::Binding::method>();
}

void EventTrigger::CallBindings(Event event, Record* data) {
    if (bindings.empty()) return;
    // Events without data, such as `Submit`, pass an empty span.
    const Value argument = Ptr<Record>(data);
    const std::span arguments(&argument, data ? 1 : 0);
    // Iterates over a copy, because a called method may change `bindings`.
    for (const Binding& binding : std::vector(bindings)) {
        if (binding.event == event) RunAndLogFailure(binding.method, [&] { binding.Call(arguments); });
    }
}

}  // namespace engine
