/*
 * Compares raising an event through EventMgr with calling the same listeners directly, once for
 * native listeners and once for a script function. Each test registers its listeners, makes one
 * parameter that can be raised repeatedly, and hands a direct call and TriggerEvent to
 * MeasureRatio. Afterwards it checks that raising the event requests no memory.
 */
#include "Compare.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/script/ScriptEnvironment.h"
#include "types.h"

namespace QEND {
namespace {

class Listener : public engine::Component {
public:
    static void Describe(engine::Type<Listener>& type) { type.Base<engine::Component>(); }
    // Does next to nothing, so that the measured time is that of the delivery.
    void OnEvent(GameEvent, EventParameter* parameter) { sum += parameter->intParameter; }
    int64_t sum = 0;
};

TEST(EventMgr, NativeListenersCostLittleMoreThanPlainCalls) {
    engine::Runtime runtime;
    EventMgr& events = *CoreEntry::gEventMgr();
    std::vector<std::function<void(GameEvent, EventParameter*)>> functions;
    // Registers each listener with the event manager and also wraps it in a std::function, so both
    // sides reach the same ten objects.
    for (int i = 0; i < 10; ++i) {
        auto* listener = runtime.Create()->AddComponent<Listener>();
        events.AddListener(GE_FPS, {listener, &Listener::OnEvent});
        functions.push_back([listener](GameEvent ge, EventParameter* parameter) { listener->OnEvent(ge, parameter); });
    }
    auto parameter = EventParameter::Get(1);
    // One parameter serves all rounds, so it must not be recycled after the first event.
    parameter->autoRecycle = false;
    auto plain = [&] {
        for (const auto& function : functions) function(GE_FPS, parameter.Get());
    };
    auto raise = [&] { events.TriggerEvent(GE_FPS, parameter); };
    EXPECT_LE(MeasureRatio("an event with 10 native listeners", plain, raise), 3);
    // Here each event takes a new parameter and leaves autoRecycle as it comes; even then a
    // warmed-up call may not request memory.
    EXPECT_EQ(CountAllocations([&] { events.TriggerEvent(GE_FPS, EventParameter::Get(1)); }), 0);
}

TEST(EventMgr, ScriptListenersCostLittleMoreThanCallbacks) {
    engine::Runtime runtime;
    AddCoreTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    scripts.Run("sum = 0; function Hear(ge, parameter) sum = sum + ge end");
    auto hear = scripts.Globals()->Get<EventMgr::EventFunctionLua>("Hear");
    EventMgr& events = *CoreEntry::gEventMgr();
    events.AddListener(int32_t{GE_FPS}, hear, true);
    auto parameter = EventParameter::Get(1);
    parameter->autoRecycle = false;
    auto raise = [&] { events.TriggerEvent(GE_FPS, parameter); };
    // The same script function, called with the number alone. Its second parameter is then nil,
    // which does no harm as Hear never reads it.
    auto number = scripts.Globals()->Get<engine::Callback<void(int32_t)>>("Hear");
    EXPECT_LE(MeasureRatio(
                  "an event with one script listener, against a call with its number", [&] { number(GE_FPS); }, raise),
              2.8);
    EXPECT_EQ(CountAllocations(raise), 0);
}

}  // namespace
}  // namespace QEND
