#include "core/scripts/CountDownComponent.h"

namespace QEND {

void CountDownData::Describe(engine::Type<CountDownData>& type) {
    type.Field("Target", &CountDownData::Target)
        .Field("Time", &CountDownData::Time)
        .Field("Callback", &CountDownData::Callback);
}

void CountDownComponent::Describe(engine::Type<CountDownComponent>& type) {
    type.Base<engine::Component>()
        .State("data", &CountDownComponent::data)
        .State("data2", &CountDownComponent::data2)
        .Method("InitTimer", &CountDownComponent::InitTimer)
        .Method("InitTimer2", &CountDownComponent::InitTimer2)
        .Method("ClearTimer", &CountDownComponent::ClearTimer)
        .Method("Timeout", &CountDownComponent::Timeout)
        .Method("Timeout2", &CountDownComponent::Timeout2);
}

void CountDownComponent::InitTimer(float time, engine::Value target, CountDownData::Call callback) {
    data = {std::move(target), time, std::move(callback)};
    Schedule("Timeout", time);
}

void CountDownComponent::InitTimer2(float time, engine::Value target, CountDownData::Call callback) {
    data2 = {std::move(target), time, std::move(callback)};
    Schedule("Timeout2", time);
}

void CountDownComponent::ClearTimer() {
    CancelScheduled("Timeout");
    CancelScheduled("Timeout2");
}

void CountDownComponent::Fire(const CountDownData& due) {
    // The callback may start the timer anew.
    CountDownData now = due;
    if (now.Callback) now.Callback(now.Target, &Owner());
}

}  // namespace QEND
