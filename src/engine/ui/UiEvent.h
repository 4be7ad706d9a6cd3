// Something that happens to a widget, with everybody who wants to hear of it: methods bound in content files first,
// then listeners in the order of their adding. Widgets hold it as a described field:
//
//     Ptr<UiEvent<bool>> onChange = New<UiEvent<bool>>();
//     ...
//     type.Field("onChange", &Toggle::onChange);
//
// Content files write the field as a list of {object, component, method}; a copy of the widget takes these bindings
// over but no listeners. Scripts add and remove functions.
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
            .Method("Add", &UiEvent::Add)
            .Method("Remove", &UiEvent::Remove)
            .Method("RemoveAll", &UiEvent::RemoveAll)
            .Method("Invoke", &UiEvent::Invoke);
    }

    void Add(const Listener& listener) { listeners_.push_back(listener); }
    void Remove(const Listener& listener) { std::erase(listeners_, listener); }
    // Bindings from content files stay.
    void RemoveAll() { listeners_.clear(); }

    // Each one is called on its own: if one fails, the others hear of it all the same.
    void Invoke(A... arguments) {
        Ptr<UiEvent> keep = RuntimeType() ? Ptr<UiEvent>(this) : nullptr;  // a listener may destroy the widget
        if (!bindings.empty()) {
            std::vector<Value> values{ToValue(arguments)...};
            for (const MethodBinding& binding : std::vector(bindings)) {
                Guard(binding.method, [&] { binding.Call(values); });
            }
        }
        std::erase_if(listeners_, [](const Listener& listener) { return listener.Dead(); });
        for (const Listener& listener : std::vector(listeners_)) {
            Guard("UI event", [&] { listener(arguments...); });
        }
    }

    std::vector<MethodBinding> bindings;

private:
    std::vector<Listener> listeners_;
};

template <class... A>
struct Convert<Ptr<UiEvent<A...>>> {
    using Event = UiEvent<A...>;
    using Bindings = std::vector<MethodBinding>;

    static Ptr<Event> From(const Value& value) {
        if (value.GetKind() == Value::Kind::Record) {
            if (auto event = value.RecordPtr().template As<Event>(); event.Stored()) return event;
        }
        auto event = New<Event>();
        event->bindings = Convert<Bindings>::From(value);
        return event;
    }
    static Value To(const Ptr<Event>& event) { return event.Stored() ? Value(Ptr<Record>(event)) : Value(); }

    static ValueType Type() {
        ValueType type = ValueTypeOf<Bindings>();
        ValueType plain = PlainValueType<Ptr<Event>>(ValueType::Kind::List);
        type.read = plain.read;
        type.write = plain.write;
        type.check = plain.check;
        type.copy = [](void* to, const void* from) {
            auto event = New<Event>();
            event->bindings = BindingsAt(from);
            *static_cast<Ptr<Event>*>(to) = event;
        };
        type.remap = [](void* address, const RefMap& copies) {
            ValueTypeOf<Bindings>().remap(&BindingsAt(address), copies);
        };
        type.size = [](const void* address) { return BindingsAt(address).size(); };
        type.at = [](void* address, const Value& key) { return ValueTypeOf<Bindings>().at(&BindingsAt(address), key); };
        type.put = [](void* address, const Value& key, const Value& value) {
            ValueTypeOf<Bindings>().put(&BindingsAt(address), key, value);
        };
        type.remove = [](void* address, const Value& key) {
            ValueTypeOf<Bindings>().remove(&BindingsAt(address), key);
        };
        type.clear = [](void* address) { BindingsAt(address).clear(); };
        return type;
    }

private:
    static Bindings& BindingsAt(const void* address) {
        auto& event = *static_cast<Ptr<Event>*>(const_cast<void*>(address));
        if (!event.Stored()) event = New<Event>();
        return event->bindings;
    }
};

}  // namespace engine
