// An event of a widget, such as a click or a change. It first calls the methods that content files bind to it, then its
// listeners in the order in which they were added. Widgets hold it as a described field:
//
//     Ptr<UiEvent<bool>> onChange = New<UiEvent<bool>>();
//     ...
//     type.Field("onChange", &Toggle::onChange);
//
// Content files write "onChange": {"bindings": [{"target": "Frame:Shop", "method": "ShowTab"}]}; scripts add and
// remove functions.
#pragma once

#include "engine/object/Runtime.h"
#include "engine/type/Callback.h"
#include "engine/ui/MethodBinding.h"

namespace engine {

template <class... A>
class UiEvent : public Record {
public:
    using Listener = Callback<void(A...)>;

    static void Describe(Type<UiEvent>& type) {
        type.template Constructor<>()
            .Field("bindings", &UiEvent::bindings)
            .Method("Add", &UiEvent::Add)
            .Method("Remove", &UiEvent::Remove)
            .Method("RemoveAll", &UiEvent::RemoveAll)
            .Method("Invoke", &UiEvent::Invoke);
    }

    UiEvent() = default;
    // The event of a copied widget: it keeps the bindings and has no listeners yet.
    UiEvent(const UiEvent& other) : Record(other), bindings(other.bindings) {}

    void Add(const Listener& listener) {
        if (!listener) return log::Warning("UI event: the listener is no function");
        listeners_.push_back(listener);
    }
    void Remove(const Listener& listener) { std::erase(listeners_, listener); }
    // Removes all listeners; the bindings stay.
    void RemoveAll() { listeners_.clear(); }

    // Calls all bound methods and listeners. If one of them fails, the others are called all the same.
    void Invoke(A... arguments) {
        Ptr<UiEvent> keep(RuntimeType() ? this : nullptr);  // a listener may destroy the widget
        if (!bindings.empty()) {
            std::vector<Value> values{ToValue(arguments)...};
            for (const MethodBinding& binding : std::vector(bindings)) {
                RunAndLogFailure(binding.method, [&] { binding.Call(values); });
            }
        }
        std::erase_if(listeners_, [](const Listener& listener) { return listener.IsTargetGone(); });
        for (const Listener& listener : std::vector(listeners_)) {
            RunAndLogFailure("UI event", [&] { listener(arguments...); });
        }
    }

    std::vector<MethodBinding> bindings;

private:
    std::vector<Listener> listeners_;
};

// A widget always has its event: when a script sets it to nil, it gets a new one without listeners.
template <class... A>
struct Convert<Ptr<UiEvent<A...>>> {
    using Event = UiEvent<A...>;

    static Ptr<Event> From(const Value& value) {
        auto record = Convert<Ptr<Record>>::From(value);
        Ptr<Event> event = record.Stored() ? record.template As<Event>() : New<Event>();
        if (!event.Stored()) detail::ThrowMismatch(TypeOf<Event>(), value);
        return event;
    }
    static Value To(const Ptr<Event>& event) { return event.Stored() ? Value(Ptr<Record>(event)) : Value(); }
    static ValueType Type() {
        ValueType type = PlainValueType<Ptr<Event>>(ValueType::Kind::Record);
        type.type = &TypeOf<Event>;
        type.make = [] { return To(New<Event>()); };
        type.remap = [](void* address, RefMap& copies) {
            auto& event = *static_cast<Ptr<Event>*>(address);
            if (auto copy = detail::CopyRecordOrNull(event.Get(), copies); copy.Stored())
                event = copy.template As<Event>();
        };
        return type;
    }
};

}  // namespace engine
