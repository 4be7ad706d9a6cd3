/*
 * Checks how UI events pass data and reach their callbacks. Arguments are set in shared slots
 * before an event is sent, and they stay there until they are overwritten, whether or not anybody
 * listens. Callbacks are registered by event name and read that name back while they run. Each
 * test makes its own runtime first, so slots and callbacks start empty.
 */
#include "core/EventToUI.h"

#include <gmock/gmock.h>

#include "LogLines.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

using engine::Value;
using testing::ElementsAre;

TEST(UiEvents, ArgumentsKeepTypeAndValueBetweenEvents) {
    engine::Runtime runtime;
    // A slot that was never set reads as the text "null", not as an empty value.
    EXPECT_EQ(EventToUI::GetArg(Arg4), Value("null"));
    EventToUI::SetArg(Arg1, 7);
    EventToUI::SetArg(Arg2, engine::Vec3{1, 2, 3});
    EventToUI::SendEvent("EU_NOBODY");
    EXPECT_EQ(EventToUI::GetArg(Arg1), Value(7));
    EXPECT_EQ(engine::FromValue<engine::Vec3>(EventToUI::GetArg(Arg2)), (engine::Vec3{1, 2, 3}));
    EventToUI::SetArg(Arg1, "text");
    EXPECT_EQ(EventToUI::GetArg(Arg1), Value("text"));
}

TEST(UiEvents, ArgumentReportsKindOfItsValue) {
    engine::Runtime runtime;
    ValueArg value;
    EXPECT_EQ(value.GetValue(), Value("NoValue"));
    auto kindOf = [&](const auto& given) {
        value.SetValue(given);
        return value.Kind();
    };
    EXPECT_EQ(kindOf(true), ValueArg::BoolValue);
    EXPECT_EQ(kindOf(1), ValueArg::IntValue);
    EXPECT_EQ(kindOf(1.5f), ValueArg::FloatValue);
    EXPECT_EQ(kindOf(1.5), ValueArg::DoubleValue);
    EXPECT_EQ(kindOf("a"), ValueArg::StringValue);
    EXPECT_EQ(kindOf(engine::Ref(runtime.Create())), ValueArg::SceneObjectValue);
    EXPECT_EQ(kindOf(engine::Vec3{}), ValueArg::OtherObject);
    // A script's value arrives wrapped, so the kind must come from what it holds and not from the
    // wrapper.
    EXPECT_EQ(kindOf(Value(1.5)), ValueArg::DoubleValue) << "from a script";
}

TEST(UiEvents, CallbacksRunOnceDespiteFailures) {
    engine::Runtime runtime;
    std::vector<std::string> calls;
    // Reads sEvent during the call, so each note proves that the name was set before the callbacks
    // ran.
    auto note = [&](const char* name) { return UIOnEvent([&, name] { calls.push_back(name + EventToUI::sEvent()); }); };
    UIOnEvent a = note("a "), c = note("c ");
    EventToUI::RegisterEvent("EU_1", a);
    EventToUI::RegisterEvent("EU_1", a);
    // Placed between the other two, so that "c" is heard only if the failure is caught per
    // callback.
    EventToUI::RegisterEvent("EU_1", UIOnEvent([] { throw std::runtime_error("broken"); }));
    EventToUI::RegisterEvent("EU_1", c);
    EventToUI::RegisterEvent("EU_2", a);
    LogLines log;
    EventToUI::SendEvent("EU_1");
    EXPECT_THAT(calls, ElementsAre("a EU_1", "c EU_1"));
    EXPECT_THAT(log.Take(), ElementsAre("E EU_1: broken"));
    EventToUI::UnRegisterEvent("EU_2", a);
    // Removing a callback that is already gone must do nothing.
    EventToUI::UnRegisterEvent("EU_2", a);
    EventToUI::SendEvent("EU_2");
    EXPECT_EQ(calls.size(), 2u);
    EXPECT_EQ(EventToUI::sEvent(), "EU_1") << "the last one that somebody heard";
}

}  // namespace
}  // namespace QEND
