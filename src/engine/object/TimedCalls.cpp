#include "engine/object/TimedCalls.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {

void TimedCalls::Add(Component& component, std::string_view method, double delay, double period) {
    const Member* member = component.GetType().Find(method);
    if (!member || member->kind != Member::Kind::Method || !TypeInfo::Takes(*member, 0)) {
        log::Error(component.GetType().Name() + " has no method " + std::string(method) + " to call later");
        return;
    }
    calls_.push_back({&component, member, now_ + (delay > 0 ? delay : 0), period, ++serial_, frame_});
}

void TimedCalls::Cancel(const Component& component, std::string_view method) {
    for (Call& call : calls_) {
        if (call.component == &component && call.method->name == method) call.component = nullptr;
    }
}

void TimedCalls::CancelAll(const Component& component) {
    for (Call& call : calls_) {
        if (call.component == &component) call.component = nullptr;
    }
}

bool TimedCalls::Pending(const Component& component, std::string_view method) const {
    return std::any_of(calls_.begin(), calls_.end(),
                       [&](const Call& call) { return call.component == &component && call.method->name == method; });
}

void TimedCalls::Step() {
    // Cancelled, done, or their component is gone.
    std::erase_if(calls_, [](const Call& call) { return !call.component; });
    due_.clear();
    for (const Call& call : calls_) {
        if (IsDue(call.due, now_) && call.notIn != frame_ && !call.component->Ending())
            due_.emplace_back(call.due, call.serial);
    }
    std::sort(due_.begin(), due_.end());
    for (size_t i = 0; i < due_.size(); ++i) {
        // Calls may add others, which moves them; but their order is that of their numbers.
        auto call = std::lower_bound(calls_.begin(), calls_.end(), due_[i].second,
                                     [](const Call& other, uint64_t serial) { return other.serial < serial; });
        Ref<Component> component = call->component;
        if (!component || component->Ending()) continue;  // cancelled or marked by an earlier one
        const Member* method = call->method;
        if (call->period < 0) {
            call->component = nullptr;
        } else {
            // A late one keeps its beat, without the calls it has missed.
            if (call->period > 0)
                call->due += call->period * (std::floor((now_ + rounding - call->due) / call->period) + 1);
            if (call->period == 0 || IsDue(call->due, now_)) call->due = now_ + call->period;
            call->notIn = frame_;
        }
        Guard(method->name, [&] { TypeInfo::Call(*method, static_cast<Object*>(component.Get()), {}); });
    }
}

}  // namespace engine
