// The log: which lines its switches let through, lines of worker threads, and the last errors.
#include "core/LogMgr.h"

#include <gmock/gmock.h>

#include <thread>

#include "LogLines.h"
#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LogSwitches.h"
#include "engine/device/Device.h"

namespace QEND {
namespace {

using engine::Severity;
using testing::ElementsAre;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

class Logging : public testing::Test {
protected:
    // Reading the settings changes no switch yet; LoginInit applies them. Lines logged by the
    // reading are thrown away first, so that a test sees only its own.
    void ApplySettings(const char* settings) {
        ClientSetting::Instance().ReloadBackParam(settings);
        log.Take();
        LogMgr::LoginInit();
    }
    // Writes one line per severity, so the result shows directly which of them the current
    // switches let through.
    Lines WriteToSinks() {
        LogMgr::LogSink("l");
        LogMgr::WarningSink("w");
        LogMgr::ErrorSink("e");
        return log.Take();
    }

    // Calls through the type description, as a script does, so the choice among overloads by
    // argument is tested too. The methods are static, hence no object.
    void CallFromScript(const char* name, std::vector<engine::Value> arguments) {
        engine::TypeInfo::Call(*engine::TypeOf<LogMgr>().Find(name), nullptr, arguments);
    }

    // Declared before the runtime, so it is there first and goes last, and also catches lines from
    // the runtime's start and end.
    LogLines log;
    engine::Runtime runtime;
};

TEST_F(Logging, SettingsSelectWrittenLogLines) {
    EXPECT_THAT(WriteToSinks(), ElementsAre("L l", "W w", "E e")) << "before the settings are read";
    ApplySettings("DebugInfo=0\nIS_PT_ERROR=1");
    EXPECT_THAT(WriteToSinks(), ElementsAre("E e"));
    // With DebugInfo=0, script calls that carry format arguments are dropped whatever their
    // severity. The plain-text ErrorLog and WarningLog below still get through.
    for (const char* name : {"Log", "LogError", "ErrorLog"}) CallFromScript(name, {"{0}", 1});
    CallFromScript("DebugLog", {"text"});
    EXPECT_THAT(log.Take(), IsEmpty());
    CallFromScript("ErrorLog", {"always"});
    CallFromScript("WarningLog", {"always"});
    EXPECT_THAT(log.Take(), ElementsAre("E always", "W always"));
    // The game's own code follows another rule: only Info is held back, while warnings and errors
    // are written with their arguments.
    log::Info("of the game's code");
    log::Warning("{0}", 1);
    log::Error("{0}", 2);
    EXPECT_THAT(log.Take(), ElementsAre("W 1", "E 2"));
    EXPECT_FALSE(LogMgr::GMSwitch());

    ApplySettings("DebugInfo=1\nGMSwitch=1\nIS_PT_ERROR=0");
    EXPECT_EQ(WriteToSinks().size(), 3u);
    EXPECT_TRUE(LogMgr::GMSwitch());
    // Without IS_PT_ERROR=1, DebugInfo=0 silences the error sink as well.
    ApplySettings("DebugInfo=0");
    EXPECT_THAT(WriteToSinks(), IsEmpty());
    // Any value other than 0 will do: it makes visible that switching the log on resets the frame
    // rate to 0.
    engine::Shared<engine::Device>().targetFrameRate = 30;
    LogMgr::SetLogSwitch(true);
    EXPECT_EQ(WriteToSinks().size(), 3u);
    EXPECT_EQ(engine::Shared<engine::Device>().targetFrameRate, 0);
}

TEST_F(Logging, WrongFormatsAreStillLogged) {
    log::Info("{0} of {1}", 1, "ten");
    log::Error("{braces}");
    // There is no argument 5. The line must still come out, beginning with the raw format, so that
    // a wrong format doesn't hide the message.
    log::Warning("{5}", 1);
    LogMgr::LogAI("hidden");
    LogMgr::SetShowAILog(true);
    LogMgr::LogAI("shown");
    LogMgr::Log("again", "stack", Severity::Warning);
    LogMgr::Log("again", "stack", Severity::Exception);
    LogMgr::WriteLog("by level", LogMgr::ERROR_LOG);
    EXPECT_THAT(log.Take(), ElementsAre("L 1 of ten", "E {braces}", testing::StartsWith("W {5}"), "W shown", "W again",
                                        "E by level"));
}

TEST_F(Logging, ScriptsFormatLogLinesWithArguments) {
    CallFromScript("Log", {"{0} of {1}", 1, "ten"});
    CallFromScript("LogError", {"{braces}"});
    CallFromScript("LogWarning", {"{0:F2} {1} {2} {3}", 1.5, 2, true, "four"});
    CallFromScript("Log", {"{5", 1});
    // A text, a stack and a number select the form that takes a severity, where 0 stands for an
    // error. They aren't taken as format arguments.
    CallFromScript("Log", {"by severity", "stack", 0});
    LogMgr::SetDebugInfo(false);
    CallFromScript("Log", {"{0}", 1});
    // Six calls give five lines, as the last one came after debug output was switched off.
    EXPECT_THAT(log.Take(), ElementsAre("L 1 of ten", "E {braces}", testing::StartsWith("W 1.50 2 "),
                                        testing::StartsWith("L {5"), "E by severity"));
}

TEST_F(Logging, WorkerThreadsFollowGameSettings) {
    CoreEntry::gLogMgr();
    ClientSetting::Instance().ReloadBackParam("DebugInfo=1");
    runtime.Step(0.1);
    log.Take();
    auto work = [&] {
        LogMgr::LogSink("sink");
        LogMgr::ThreadLog("{queued}");
        LogMgr::ThreadLog("second");
    };
    // The switches are read here on the test's thread, while the lambda is made. The scope then
    // sets them on the worker for as long as it lives.
    std::thread([&, switches = LogSwitches::GetGameSwitches()] {
        LogSwitches::ThreadScope logging(switches);
        work();
    }).join();
    // The sink writes at once even on a worker, while ThreadLog only queues its lines for later
    // frames.
    EXPECT_THAT(log.Take(), ElementsAre("L sink"));
    runtime.Step(0.1);
    EXPECT_THAT(log.Take(), ElementsAre("L {queued}"));
    // Queued lines don't all come out in one frame: "second" was still missing after the first
    // step and needs a later one.
    runtime.Step(0.1);
    runtime.Step(0.1);
    EXPECT_THAT(log.Take(), ElementsAre("L second"));

    LogMgr::SetLogSwitch(false);
    std::thread([&, switches = LogSwitches::GetGameSwitches()] {
        LogSwitches::ThreadScope logging(switches);
        LogMgr::LogSink("sink");
    }).join();
    EXPECT_THAT(log.Take(), IsEmpty());
    std::thread(work).join();
    EXPECT_EQ(log.Take().size(), 3u) << "a thread without switches writes everything at once";
}

TEST_F(Logging, LastErrorsAreKeptWhileRecording) {
    int raised = 0;
    // Logs an error itself while an error is being reported. If that were recorded too, it would
    // raise the event again without end.
    CoreEntry::gEventMgr()->AddListener(GE_RECORD_LOG, EventMgr::EventFunction([&](GameEvent, EventParameter*) {
                                            ++raised;
                                            engine::log::Error("inside the listener");
                                        }));
    engine::log::Error("before");
    LogMgr::StartSaveLog();
    // Starting twice must not record twice, or the 25 errors would count as 50.
    LogMgr::StartSaveLog();
    for (int i = 1; i <= 25; ++i) engine::log::Error(std::to_string(i));
    engine::log::Warning("no error");
    EXPECT_EQ(raised, 25);
    // Only the last 20 errors are kept: of 1 to 25, the first five have made room, so the text
    // begins with 6.
    std::string shown = LogMgr::GetLosShow();
    EXPECT_TRUE(shown.starts_with("Error - 6\n"));
    EXPECT_TRUE(shown.ends_with("Error - 25\n"));
    engine::log::Write(Severity::Exception, "thrown", "its calls");
    EXPECT_TRUE(LogMgr::GetLosShow().ends_with("Exception - thrown\nits calls\n"));
    {
        // While it lives, this second runtime is the current one. Its error reaches neither the
        // first game's list nor its listener, which is why `raised` ends at 26: 25 errors and one
        // exception.
        engine::Runtime other;
        engine::log::Error("of another game");
        EXPECT_EQ(LogMgr::GetLosShow(), "");
    }
    LogMgr::StopSaveLog();
    engine::log::Error("after");
    EXPECT_EQ(raised, 26);
}

}  // namespace
}  // namespace QEND
