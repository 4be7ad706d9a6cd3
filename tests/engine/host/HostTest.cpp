#include "engine/host/Host.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/host/HostError.h"
#include "engine/host/ScriptedHost.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

using testing::ElementsAre;

class Receiver : public Component {
public:
    static void Describe(Type<Receiver>& type) { type.Base<Component>().Methods<&Receiver::Hear>(); }
    void Hear(const std::string& text) { heard.push_back(text); }
    std::vector<std::string> heard;
};

class HostTest : public testing::Test {
protected:
    std::vector<std::string> TextsInNextFrame() {
        runtime.Step(0.02);
        return std::exchange(receiver->heard, {});
    }
    Runtime runtime;
    Host& host = runtime.Shared<Host>();
    Receiver* receiver = runtime.Create("Receiver")->AddComponent<Receiver>();
};

TEST_F(HostTest, MessagesFromAnyThreadArriveInOrder) {
    std::thread([&] {
        for (const char* text : {"1", "2", "3"}) host.SendToGame("Receiver", "Hear", text);
    }).join();
    host.SendToGame("nobody", "Hear", "lost");
    host.SendToGame("Receiver", "Missing", "lost");
    EXPECT_THAT(TextsInNextFrame(), ElementsAre("1", "2", "3"));
    runtime.Create("Receiver")->AddComponent<Receiver>();
    receiver->Owner().SetActive(false);
    host.SendToGame("Receiver", "Hear", "for the active one");
    EXPECT_THAT(TextsInNextFrame(), ElementsAre());
}

TEST_F(HostTest, CallWithoutHostFails) {
    EXPECT_FALSE(host.Activity());
    EXPECT_THROW(host.RequireClass("com.maker.Tools"), HostError);
}

TEST_F(HostTest, ScriptedHostAnswersAndRecordsCalls) {
    auto script = ScriptedHost::Start(host, R"({
        "activity": "Main",
        "classes": {
            "Main": {
                "doInit": {"send": [["{0}", "{1}", "0,{2}"]]},
                "info": {"object": "Info"},
                "pay": {"error": "no store"}
            },
            "Info": {"versionCode": {"result": 12}, "brand": {"result": "own"}}
        }
    })");
    Ptr<HostObject> activity = host.Activity();
    EXPECT_TRUE(activity->Call("doInit", std::array<Value, 3>{"Receiver", "Hear", true}).IsNone());
    EXPECT_THAT(TextsInNextFrame(), ElementsAre("0,True"));
    auto info = FromValue<Ptr<HostObject>>(activity->Call("info"));
    EXPECT_EQ(info->Get("versionCode"), Value(12));
    EXPECT_EQ(host.RequireClass("Info")->Call("brand"), Value("own"));
    try {
        activity->Call("pay", std::array<Value, 1>{int64_t{1} << 40});
        FAIL();
    } catch (const HostError& error) {
        EXPECT_STREQ(error.what(), "no store");
    }
    EXPECT_THROW(activity->Call("Missing"), HostError);
    ASSERT_EQ(script->Calls().size(), 5u);
    EXPECT_EQ(script->Calls()[3].method, "pay");
    EXPECT_EQ(script->Calls()[3].arguments, std::vector<Value>{int64_t{1} << 40});
    EXPECT_THROW(ScriptedHost::Start(host, R"({"activity": "None", "classes": {}})"), TypeMismatch);
}

}  // namespace
}  // namespace engine
