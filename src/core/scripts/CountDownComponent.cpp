/*
 * Runs two independent timers, each with its own data and its own scheduled method. Starting one
 * stores the target and the callback, and the scheduled method later hands them to Fire.
 */
#include "core/scripts/CountDownComponent.h"

namespace QEND {

void CountDownData::Describe(engine::Type<CountDownData>& type) {
    type.Fields<&CountDownData::Target, &CountDownData::Time, &CountDownData::Callback>();
}

void CountDownComponent::Describe(engine::Type<CountDownComponent>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&CountDownComponent::data, &CountDownComponent::data2>()
        .Methods<&CountDownComponent::InitTimer, &CountDownComponent::InitTimer2, &CountDownComponent::ClearTimer,
                 &CountDownComponent::Timeout, &CountDownComponent::Timeout2>();
}

void CountDownComponent::InitTimer(float time, engine::Value target, CountDownData::Call callback) {
    // Stored before scheduling, because Timeout takes no arguments and reads this field when it
    // fires.
    data = {std::move(target), time, std::move(callback)};
    Schedule<&CountDownComponent::Timeout>(time);
}

void CountDownComponent::InitTimer2(float time, engine::Value target, CountDownData::Call callback) {
    data2 = {std::move(target), time, std::move(callback)};
    Schedule<&CountDownComponent::Timeout2>(time);
}

// Leaves the stored data as it is, so a direct call of Timeout would still call back.
void CountDownComponent::ClearTimer() {
    CancelScheduled<&CountDownComponent::Timeout>();
    CancelScheduled<&CountDownComponent::Timeout2>();
}

void CountDownComponent::Fire(const CountDownData& timer) {
    // The callback may start the timer anew.
    CountDownData now = timer;
    // A timer without a callback ends silently.
    if (now.Callback) now.Callback(now.Target, &Owner());
}

}  // namespace QEND
