#include "engine/object/TimedCalls.h"

#include <algorithm>

#include "engine/object/Runtime.h"

namespace engine {

void TimedCalls::Add(Component& component, std::string_view method, double delay, double period) {
    const Member* member = component.GetType().Find(method);
    if (!member || member->kind != Member::Kind::Method || member->arguments != 0) {
        log::Error(component.GetType().Name() + " has no method " + std::string(method) + " to call later");
        return;
    }
    calls_.push_back({&component, member, now_ + std::max(delay, 0.0), period, ++serial_, frame_});
}

void TimedCalls::Cancel(const Component& component, std::string_view method) {
    std::erase_if(calls_,
                  [&](const Call& call) { return call.component == &component && call.method->name == method; });
}

void TimedCalls::CancelAll(const Component& component) {
    std::erase_if(calls_, [&](const Call& call) { return call.component == &component; });
}

bool TimedCalls::Pending(const Component& component, std::string_view method) const {
    return std::any_of(calls_.begin(), calls_.end(),
                       [&](const Call& call) { return call.component == &component && call.method->name == method; });
}

void TimedCalls::Step() {
    std::vector<std::pair<double, uint64_t>> due;
    for (const Call& call : calls_) {
        if (call.due <= now_ && call.notIn != frame_) due.emplace_back(call.due, call.serial);
    }
    std::sort(due.begin(), due.end());
    for (auto [time, serial] : due) {
        // Looked up again each time: an earlier call may have cancelled it.
        auto call = std::find_if(calls_.begin(), calls_.end(), [&](const Call& c) { return c.serial == serial; });
        if (call == calls_.end()) continue;
        Ref<Component> component = call->component;
        const Member* method = call->method;
        if (!component || component->Ending()) {
            calls_.erase(call);
            continue;
        }
        if (call->period < 0) {
            calls_.erase(call);
        } else {
            call->due = std::max(call->due + call->period, now_);
            call->notIn = frame_;
        }
        Guard(method->name, [&] { TypeInfo::Call(*method, static_cast<Object*>(component.Get()), {}); });
    }
}

}  // namespace engine
