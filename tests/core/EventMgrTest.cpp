// The event bus: who hears what in which order, changes while an event runs, failures, and the pool of parameters.
#include "core/EventMgr.h"

#include <gmock/gmock.h>

#include <thread>

#include "LogLines.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/script/ScriptEnvironment.h"
#include "motion/BaseTool.h"
#include "types.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using Function = EventMgr::EventFunction;

// Appends the number of each event it hears, so a test can check both the order and the count.
// Being a component, it makes callbacks that are an object plus a method, which can be built again
// for comparison and which lose their target when the object is destroyed.
class EventRecorder : public engine::Component {
public:
    static void Describe(engine::Type<EventRecorder>& type) { type.Base<engine::Component>(); }
    void OnEvent(GameEvent ge, EventParameter*) { heard.push_back(ge); }
    std::vector<int32_t> heard;
};

class Events : public testing::Test {
protected:
    // Returns a listener that notes its name, then calls `then`.
    Function MakeListener(const char* name, std::function<void()> then = {}) {
        // `name` and `then` are captured by value because the listener outlives this call. The
        // name is noted before `then` runs, so a listener that throws or raises another event
        // still appears at the place where its call began.
        return Function([this, name, then](GameEvent, EventParameter*) {
            calls.push_back(name);
            if (then) then();
        });
    }
    // Hands over the noted calls and leaves the list empty, so two raises in a row can be compared
    // separately. Calls from events raised inside the listeners are part of the result.
    std::vector<std::string> Raise(int32_t ge) {
        events.TriggerEvent(ge);
        return std::exchange(calls, {});
    }

    // Members are initialised in the order of declaration, so the runtime has to stand before
    // `events`, whose initialiser asks for the event manager.
    engine::Runtime runtime;
    EventMgr& events = *CoreEntry::gEventMgr();
    std::vector<std::string> calls;
};

// Two callbacks are the same when object and method match, and this is checked per event: the
// second GE_FPS registration is ignored together with its flag, while GE_RECORD_LOG gets its own.
TEST_F(Events, SameCallbackIsRegisteredOnce) {
    auto* recorder = runtime.Create()->AddComponent<EventRecorder>();
    events.AddListener(GE_FPS, {recorder, &EventRecorder::OnEvent}, true);
    events.AddListener(GE_FPS, {recorder, &EventRecorder::OnEvent}, false);
    events.AddListener(GE_RECORD_LOG, {recorder, &EventRecorder::OnEvent}, false);
    events.TriggerEvent(GE_FPS);
    // A negative number that nobody listens to must pass without effect.
    events.TriggerEvent(-5);
    EXPECT_THAT(recorder->heard, ElementsAre(GE_FPS));
    // Drops the listeners registered with true. Had the later false replaced the first flag, the
    // recorder would hear GE_FPS again and hold two entries. The GE_RECORD_LOG listener,
    // registered with false, survives.
    events.OnLoadSceneRecycle();
    events.TriggerEvent(GE_FPS);
    EXPECT_EQ(recorder->heard.size(), 1u) << "the first flag counts";
    events.TriggerEvent(GE_RECORD_LOG);
    // Removal works with a newly built callback, as it is matched by object and method.
    events.RemoveListener(GE_RECORD_LOG, {recorder, &EventRecorder::OnEvent});
    events.TriggerEvent(GE_RECORD_LOG);
    EXPECT_THAT(recorder->heard, ElementsAre(GE_FPS, GE_RECORD_LOG));
}

TEST_F(Events, ListenerChangesApplyFromNextDispatch) {
    Function added = MakeListener("added"), last = MakeListener("last");
    // `first` is captured by reference because it has no value yet when this lambda is made. By
    // the time it runs, the variable holds the finished function, which matches the registered
    // copy and so removes it.
    Function first = MakeListener("first", [&] {
        events.AddListener(GE_FPS, added);
        events.RemoveListener(GE_FPS, last);
        events.RemoveListener(GE_FPS, first);
    });
    // The flag lets the event be raised only once from inside, otherwise the nesting wouldn't end.
    // It sits behind a shared pointer so that copies of the function share it and the lambda,
    // which isn't mutable, can still change it.
    Function nested = MakeListener("nested", [&, once = std::make_shared<bool>(true)] {
        if (std::exchange(*once, false)) events.TriggerEvent(GE_FPS);
    });
    for (const Function& function : {first, nested, last}) events.AddListener(GE_FPS, function);
    // The outer dispatch keeps the list it began with: first, nested, last. The inner one, raised
    // by "nested", starts after the changes and so runs "nested" and "added". Then the outer one
    // goes on with "last", although that has been removed by now.
    EXPECT_THAT(Raise(GE_FPS), ElementsAre("first", "nested", "nested", "added", "last"));
    // Both changes are in force, and the used-up flag keeps "nested" from raising the event again.
    EXPECT_THAT(Raise(GE_FPS), ElementsAre("nested", "added"));
}

TEST_F(Events, ListenersOfDestroyedObjectsAreDropped) {
    auto* gone = runtime.Create()->AddComponent<EventRecorder>();
    // Held by a Ref because a listener still uses it after its destruction. The use then fails
    // with a logged error instead of touching a dead object. `gone` is only passed on until it is
    // destroyed, so a plain pointer will do.
    engine::Ref<EventRecorder> other = runtime.Create()->AddComponent<EventRecorder>();
    events.AddListener(GE_FPS, MakeListener("a"));
    events.AddListener(GE_FPS, {gone, &EventRecorder::OnEvent});
    events.AddListener(GE_FPS, MakeListener("stumbles", [&] { other->heard.clear(); }));
    events.AddListener(GE_FPS, MakeListener("c"));
    runtime.DestroyNow(gone);
    runtime.DestroyNow(other);
    LogLines log;
    // Two rounds, because a listener dropped after its failure would be missing only from the
    // second. The callback bound to `gone` adds no line in either, so the single line comes from
    // "stumbles".
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(Raise(GE_FPS), ElementsAre("a", "stumbles", "c"));
        EXPECT_EQ(log.Take().size(), 1u) << "the one that lives is heard of and stays";
    }
}

TEST_F(Events, FailingListenerDoesNotStopOthers) {
    // The exception is caught around the single listener and its text goes to the log, so "behind"
    // is still reached.
    events.AddListener(GE_FPS, MakeListener("fails", [] { throw std::runtime_error("no"); }));
    events.AddListener(GE_FPS, MakeListener("behind"));
    LogLines log;
    EXPECT_THAT(Raise(GE_FPS), ElementsAre("fails", "behind"));
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("no")));
}

// A listener that raises its own event again and again is reported once and stopped. The listeners after it are still
// called.
TEST_F(Events, SelfRaisingEventIsStopped) {
    AddGameTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    // 498 is GE_FPS. With two listeners that both raise it, the calls would double at each level
    // if stopping ended just the innermost one.
    scripts.Run(R"(
        local events = Native.QEND.CoreEntry.gEventMgr
        for i = 1, 2 do events:AddListener(498, function() events:TriggerEvent(498) end, true) end
    )");
    // Registered behind the two script listeners. It must run once per outer raise, so the nested
    // rounds that are cut off may not reach it.
    int32_t ends = 0;
    events.AddListener(GE_FPS, Function([&](GameEvent, EventParameter*) { ++ends; }));
    // The listener that has raised the event goes on with its own work, as with each message of the server.
    int32_t later = 0;
    events.AddListener(GE_RECORD_LOG, Function([&](GameEvent, EventParameter*) {
                           events.TriggerEvent(GE_FPS);
                           events.TriggerEvent(GE_BEFORE_LOADSCENE);
                       }));
    events.AddListener(GE_BEFORE_LOADSCENE, Function([&](GameEvent, EventParameter*) { ++later; }));
    LogLines log;
    // The second round shows that stopping leaves nothing behind that would block the event later.
    // Each round logs two lines, one for each script listener.
    for (int32_t i = 1; i <= 2; ++i) {
        events.TriggerEvent(GE_RECORD_LOG);
        EXPECT_EQ(ends, i);
        EXPECT_EQ(later, i);
        EXPECT_THAT(log.Take(), testing::AllOf(testing::SizeIs(2), testing::Each(testing::HasSubstr("498"))));
    }
}

// The scripts' own limit on nested calls isn't enough: it would end one round, and the next listener would begin
// another.
TEST_F(Events, EventsRaisingEachOtherAreStopped) {
    AddGameTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    // Builds a ring of the events 400 to 411 with two listeners each: i = 0 and i = 12 both listen
    // to 400, and 411 raises 400 again. No listener raises its own event, so the loop shows only
    // across the whole ring.
    scripts.Run(R"(
        local events = Native.QEND.CoreEntry.gEventMgr
        for i = 0, 23 do
            events:AddListener(400 + i % 12, function() events:TriggerEvent(400 + (i + 1) % 12) end, true)
        end
    )");
    LogLines log;
    events.TriggerEvent(400);
    EXPECT_THAT(log.Take(), testing::AllOf(testing::SizeIs(2), testing::Each(testing::HasSubstr("400"))));
}

TEST_F(Events, ThreadEventsAreRaisedInNextFrame) {
    auto* recorder = runtime.Create()->AddComponent<EventRecorder>();
    for (int32_t ge : {248, 7, 9}) events.AddListener(GameEvent(ge), {recorder, &EventRecorder::OnEvent});
    // Registered after the recorder, so the recorder has heard 7 before this one fails. It queues
    // 9 before it throws, so the failure doesn't lose that event.
    events.AddListener(GameEvent(7), MakeListener("fails", [&] {
                           events.TriggerEventThread(9);
                           throw std::runtime_error("no");
                       }));
    std::thread([&] {
        // 248 is queued twice to show that equal events aren't merged and keep their order.
        for (int32_t ge : {248, 7, 248}) events.TriggerEventThread(ge, EventParameter::Get(ge));
    }).join();
    // The thread has ended, yet nothing is heard: its calls only queue the events, and the next
    // step raises them.
    EXPECT_TRUE(recorder->heard.empty());
    LogLines log;
    runtime.Step(0.1);
    // The failure at 7 doesn't hold up the second 248. Event 9, queued while this frame's events
    // were being raised, waits for the next frame, so events that queue others can't keep a frame
    // from ending.
    EXPECT_THAT(recorder->heard, ElementsAre(248, 7, 248));
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("no")));
    runtime.Step(0.1);
    EXPECT_THAT(recorder->heard, ElementsAre(248, 7, 248, 9));
}

TEST_F(Events, UsedParametersReturnToPool) {
    auto parameter = EventParameter::Get(int64_t{5}, int64_t{6});
    // Kept only to compare addresses after the parameter has gone back to the pool.
    const EventParameter* record = parameter.Get();
    parameter->stringParameter = "text";
    parameter->goParameter = runtime.Create();
    parameter->objParameter = 3;
    // Without autoRecycle the parameter isn't emptied after the event, so its raiser can read it
    // or raise it again.
    parameter->autoRecycle = false;
    events.TriggerEvent(GE_FPS, parameter);
    EXPECT_EQ(parameter->longParameter2, 6) << "kept by its raiser";
    parameter->autoRecycle = true;
    events.TriggerEvent(GE_FPS, std::move(parameter));
    parameter = EventParameter::Get(1, 2);
    ASSERT_EQ(parameter.Get(), record) << "the last one back is the first one out";
    // The two ints go to other fields than these three, so the sum shows leftovers: the old 5 and
    // 6 would make 11.
    EXPECT_EQ(parameter->longParameter1 + parameter->longParameter2 + parameter->intParameter, 0);
    EXPECT_EQ(parameter->stringParameter, "");
    EXPECT_FALSE(parameter->goParameter.Stored());
    EXPECT_TRUE(parameter->objParameter.IsNone());
    // If the second call put the record into the pool again, the two Get calls below would hand
    // the same record to two users.
    EventParameter::Cache(parameter);
    EventParameter::Cache(parameter);
    EXPECT_NE(EventParameter::Get(), EventParameter::Get()) << "idle only once";
}

TEST_F(Events, ScriptsListenAndRaiseByNumberAndName) {
    AddGameTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    // These names are globals, not locals, because the later Run calls use them again.
    // GE_RECORD_LOG is 499, so the second registration repeats the first and is ignored.
    scripts.Run(R"(
        events = Native.QEND.CoreEntry.gEventMgr
        GameEvent = Native.QEND.GameEvent
        Parameter = Native.QEND.EventParameter
        heard = {}
        function OnEvent(ge, parameter) heard[#heard + 1] = ge + (parameter and parameter.intParameter or 0) end
        events:AddListener(499, OnEvent, true)
        events:AddListener(GameEvent.GE_RECORD_LOG, OnEvent, false)
    )");
    auto* recorder = runtime.Create()->AddComponent<EventRecorder>();
    events.AddListener(GE_FPS, {recorder, &EventRecorder::OnEvent});
    events.TriggerEvent(GE_RECORD_LOG, EventParameter::Get(1000));
    scripts.Run(R"(
        events:TriggerEvent(499)
        events:TriggerEvent(498, Parameter.Get(0.5))
        events:RemoveListener(499, OnEvent)
        events:TriggerEvent(499)
    )");
    // 1499 is event 499 plus the 1000 from the native raiser, and 499 is the script's raise
    // without a parameter. The raise after RemoveListener adds nothing.
    EXPECT_THAT(scripts.Globals()->Get<std::vector<int32_t>>("heard"), ElementsAre(1499, 499));
    EXPECT_THAT(recorder->heard, ElementsAre(GE_FPS));

    // A listener that fails, at a destroyed object or a nil argument, is reported and stays registered.
    scripts.Run(R"(
        function Fail(ge) calls = (calls or 0) + 1; if calls == 1 then gone:GetIntQueueValue() else events.TriggerEvent(nil) end end
        events:AddListener(7, Fail, true)
        events:AddListener(8, OnEvent, true)
    )");
    // Stored before the object is destroyed, so the script is left with a reference to a dead
    // object.
    scripts.Globals()->Set("gone", CoreEntry::gBaseTool());
    runtime.DestroyNow(CoreEntry::gBaseTool());
    LogLines log;
    // The misspelt name is nil in the script. The registration is refused with a warning, and the
    // script isn't aborted.
    scripts.Run("events:AddListener(9, Misspelt, true)");
    events.TriggerEvent(7);
    // Reaches the second branch of Fail, which is possible only if the first failure left the
    // listener registered.
    events.TriggerEvent(7);
    EXPECT_EQ(scripts.Globals()->Get<int32_t>("calls"), 2);
    EXPECT_THAT(log.Take(), ElementsAre("W event 9: the listener is no function",
                                        testing::HasSubstr("BaseTool.GetIntQueueValue: object destroyed"),
                                        testing::HasSubstr("EventMgr.TriggerEvent: expected")));
    // Listeners of disposed scripts are dropped.
    scripts.Dispose();
    for (int i = 0; i < 2; ++i) events.TriggerEvent(8);
    EXPECT_TRUE(log.Take().empty());
}

TEST_F(Events, OmittedParameterReachesNativeListenersEmpty) {
    AddGameTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    int32_t intParameter = -1;
    // Reads the parameter without a null check, so a raise from a script that leaves it out has to
    // supply an empty one.
    events.AddListener(GE_FPS,
                       Function([&](GameEvent, EventParameter* parameter) { intParameter = parameter->intParameter; }));
    scripts.Run("Native.QEND.CoreEntry.gEventMgr:TriggerEvent(498)");
    // Starting from -1, a 0 proves that the listener ran. The reset to -1 gives the queued raise
    // below the same proof.
    EXPECT_EQ(std::exchange(intParameter, -1), 0);
    scripts.Run("Native.QEND.CoreEntry.gEventMgr:TriggerEventThread(498)");
    runtime.Step(0.1);
    EXPECT_EQ(intParameter, 0);
}

TEST(GameEvents, NumbersUsedByScriptsStayFixed) {
    // Samples spread over the whole range. An entry put in or taken out between them shifts the
    // implicit numbers behind it and so breaks a later row, while scripts go on using the old
    // numbers.
    const std::pair<const char*, int32_t> rows[] = {
        {"GE_NONE", 0},
        {"GE_SC_ATTRINFO", 32},
        {"GE_SC_ENTER_SCENE", 113},
        {"GE_MSG_MAINROLE_PROPERTY_HEROPOINTS", 254},
        {"GE_THIRDPARTY_EXIT", 375},
        {"GE_RECORD_LOG", 499},
        {"GE_GUILD_LIST", 598},
        {"GS_SC_TRIGGERTRAP", 805},
        {"GE_CC_CrossConnect", 845},
        {"GE_MOSHEN_GUIDE", 858},
    };
    for (auto [name, number] : rows) EXPECT_EQ(engine::TypeOf<GameEvent>().NumberOf(name), number) << name;
}

}  // namespace
}  // namespace QEND
