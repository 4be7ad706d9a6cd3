// Time scale, the hold of a hit-stop, and countdowns.
#include <gmock/gmock.h>

#include "core/CoreEntry.h"
#include "core/TimeMgr.h"
#include "core/TimeScaleCore.h"
#include "core/scripts/CountDownComponent.h"

namespace QEND {
namespace {

TEST(TimeScales, GlobalFactorMultipliesNextRequest) {
    engine::Runtime runtime;
    TimeMgr& times = *CoreEntry::gTimeMgr();
    times.SetTimeScale(0.5f);
    times.SetTimeScale(NAN);  // as after a division by zero in a script
    times.StoreGlobalScale(2);
    times.StoreGlobalScale(NAN);
    EXPECT_EQ(runtime.Time().scale, 0.5f) << "until the next request";
    times.SetTimeScale(0.5f);
    EXPECT_EQ(times.TimeScale(), 1);
    runtime.SetTimeScale(0.05f);
    EXPECT_EQ(times.TimeScale(), 0.05f) << "what the engine runs at, whoever set it";
}

TEST(TimeScales, FirstHitStopLastsUntilReset) {
    engine::Runtime runtime;
    CoreEntry::gTimeMgr()->StoreGlobalScale(2);
    EXPECT_FALSE(TimeScaleCore::SetValue(1e9f)) << "no clock can follow";
    EXPECT_TRUE(TimeScaleCore::SetValue(0));
    EXPECT_FALSE(TimeScaleCore::SetValue(0.2f));
    EXPECT_EQ(runtime.Time().scale, 0);
    TimeScaleCore::ResetValue();
    EXPECT_EQ(runtime.Time().scale, 2);
    EXPECT_TRUE(TimeScaleCore::SetValue(0.2f));
}

TEST(CountDowns, FireInGameTimeWithTargetAndOwner) {
    engine::Runtime runtime;
    auto* timer = runtime.Create("owner")->AddComponent<CountDownComponent>();
    std::vector<std::string> fired;
    CountDownData::Call call([&](engine::Value target, engine::Ref<engine::SceneObject> owner) {
        fired.push_back(target.Text() + " " + owner->Name());
    });
    timer->InitTimer(2, "old", call);
    timer->InitTimer(2, "a", call);
    timer->InitTimer2(1, "b", call);
    runtime.SetTimeScale(0);
    for (int i = 0; i < 5; ++i) runtime.Step(1);
    EXPECT_TRUE(fired.empty());
    runtime.SetTimeScale(1);
    for (int i = 0; i < 5; ++i) runtime.Step(1);
    EXPECT_THAT(fired, testing::ElementsAre("b owner", "a owner", "a owner"));
    timer->InitTimer(1, "c", call);
    timer->ClearTimer();
    for (int i = 0; i < 3; ++i) runtime.Step(1);
    EXPECT_EQ(fired.size(), 3u);
}

}  // namespace
}  // namespace QEND
