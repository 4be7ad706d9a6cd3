// Two one-shot timers in game time that call back with a target and the object they sit on.
#pragma once

#include "engine/object/SceneObject.h"
#include "engine/type/Callback.h"

namespace QEND {

struct CountDownData {
    using Call = engine::Callback<void(engine::Value target, engine::Ref<engine::SceneObject> owner)>;

    static void Describe(engine::Type<CountDownData>& type);

    engine::Value Target;
    float Time = 0;  // seconds
    Call Callback;
};

class CountDownComponent : public engine::Component {
public:
    static void Describe(engine::Type<CountDownComponent>& type);

    // Calls `callback` after so many seconds. If the timer is started again before, it fires twice, both times with the
    // later data.
    void InitTimer(float time, engine::Value target, CountDownData::Call callback);
    // Starts the second timer, as InitTimer.
    void InitTimer2(float time, engine::Value target, CountDownData::Call callback);
    // Stops both timers.
    void ClearTimer();

    void Timeout() { Fire(data); }
    void Timeout2() { Fire(data2); }

    CountDownData data;
    CountDownData data2;

private:
    void Fire(const CountDownData& timer);
};

}  // namespace QEND
