/*
 * Lines reach the engine's log on several paths, which obey different switches. Script functions
 * take a format and up to eight values, which WriteFromScript checks against DebugInfo and
 * formats; finished texts go through the sinks or WriteLog; ThreadLog queues lines, which OnFrame
 * writes later. The switches live in LogSwitches and are read through IsSwitchOn. Apart from that,
 * StartSaveLog listens to the engine's log and fills a ring of errors, from which GetLosShow
 * builds its text.
 */
#include "core/LogMgr.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LogSwitches.h"
#include "engine/device/Device.h"

namespace QEND {
namespace {

using engine::Severity;

struct LogRecord {
    Severity Type;
    std::string Condition;
    std::string StackTrace;
};

struct ErrorRing {
    // Ends the subscription together with the ring that it fills.
    ~ErrorRing() { engine::log::Unsubscribe(subscription); }

    std::deque<LogRecord> Records;  // the oldest first
    // 0 means that nothing is subscribed.
    int subscription = 0;
};

// Reads one switch, or returns the fallback on a thread without a game. Relaxed order is enough,
// as each switch stands alone and no other data depends on it.
template <std::atomic<bool> LogSwitches::*Switch>
bool IsSwitchOn(bool fallback) {
    const LogSwitches* switches = LogSwitches::FindGameSwitches();
    return switches ? (switches->*Switch).load(std::memory_order_relaxed) : fallback;
}

void SetSinksEnabled(bool write) {
    auto& switches = engine::Shared<LogSwitches>();
    switches.log = switches.error = switches.warning = write;
}

// The functions with which scripts log: a format, and as many arguments as a line may need. A wrong format never ends
// the script.
using Argument = const engine::Value&;
constexpr size_t maxArguments = 8;

// With `textAlways`, a text without arguments is written also with debug information off.
template <Severity severity, bool textAlways = false>
void WriteFromScript(const std::string& format, Argument a, Argument b, Argument c, Argument d, Argument e, Argument f,
                     Argument g, Argument h) {
    const engine::Value* values[maxArguments] = {&a, &b, &c, &d, &e, &f, &g, &h};
    // Trailing arguments that the script leaves out arrive as None, so a call with only a text has
    // None in all eight.
    bool text = std::ranges::all_of(values, [](const engine::Value* value) { return value->IsNone(); });
    // With debug information off, ErrorLog("failed") is still written, but ErrorLog("failed: {0}",
    // 5) is not, and LogError drops both.
    if (!(text && textAlways) && !LogMgr::DebugInfo()) return;
    // A text without arguments skips the formatter, so braces in it do no harm.
    if (text) return engine::log::Write(severity, format);
    // Holds the converted texts until the line is written, as the arguments may refer to them.
    std::array<std::string, maxArguments> texts;
    std::array<engine::FormatValue, maxArguments> arguments;
    for (size_t i = 0; i < maxArguments; ++i) {
        switch (values[i]->GetKind()) {
            case engine::Value::Kind::Int:
                arguments[i] = values[i]->Int();
                break;
            case engine::Value::Kind::Number:
                arguments[i] = values[i]->Number();
                break;
            default:
                // This also covers None: all eight places are filled, so a "{3}" without its
                // argument shows the text of None.
                arguments[i] = texts[i] = values[i]->ToText();
        }
    }
    log::Write(severity, format, arguments);
}

void WriteAILogFromScript(const std::string& format, Argument a, Argument b, Argument c, Argument d, Argument e,
                          Argument f, Argument g, Argument h) {
    // Needs both switches, as WriteFromScript asks for DebugInfo as well.
    if (LogMgr::ShowAILog()) WriteFromScript<Severity::Warning>(format, a, b, c, d, e, f, g, h);
}

// LogMgr.Log has a second form for a line of another log: the text, its call stack and its severity.
void LogFromScript(const std::string& format, Argument a, Argument b, Argument c, Argument d, Argument e, Argument f,
                   Argument g, Argument h) {
    bool line = a.GetKind() == engine::Value::Kind::Text && b.GetKind() == engine::Value::Kind::Int && c.IsNone();
    // Tells the two forms apart when the types alone can't: Log("{0} has {1}", "door", 3) has the
    // types of the second form, but its "{0" shows that it is a format.
    if (line && format.find("{0") == std::string::npos)
        return LogMgr::Log(format, a.Text(), static_cast<Severity>(b.Int()));
    WriteFromScript<Severity::Log>(format, a, b, c, d, e, f, g, h);
}
// The third form of `Log` takes a LogLevel or another number, a channel and the text. It does nothing here: it is meant
// for a file on developers' machines.
void LogToFile(int32_t, const std::string&, const std::string&) {}

}  // namespace

void LogMgr::Describe(engine::Type<LogMgr>& type) {
    type.Base<engine::Component>().Constant("MaxLogRecord", static_cast<int32_t>(MaxLogRecord));
    auto describeFormatted = [&](const char* name, auto function) {
        using engine::Value;
        // One default for each argument after the format. Their number has to match maxArguments
        // and the parameters of the script functions.
        type.Static(name, function).Defaults(Value(), Value(), Value(), Value(), Value(), Value(), Value(), Value());
    };
    describeFormatted("Log", &LogFromScript);
    type.Static("Log", &LogToFile);
    describeFormatted("LogWarning", &WriteFromScript<Severity::Warning>);
    describeFormatted("LogError", &WriteFromScript<Severity::Error>);
    describeFormatted("LogAI", &WriteAILogFromScript);
    describeFormatted("DebugLog", &WriteFromScript<Severity::Log>);
    describeFormatted("WarningLog", &WriteFromScript<Severity::Warning, true>);
    describeFormatted("ErrorLog", &WriteFromScript<Severity::Error, true>);
    // The last parameter of the first WriteLog is accepted and ignored. SaveStackTrace is there
    // for scripts to call, but does nothing.
    type.Statics<&LogMgr::LogSink, &LogMgr::ErrorSink, &LogMgr::WarningSink>()
        .Static(
            "WriteLog", +[](const std::string& msg, LOG_TYPE type, bool) { WriteLog(msg, type); })
        .Defaults(true)
        .Static("WriteLog", &LogToFile)
        .Statics<&LogMgr::ThreadLog>()
        .StaticProperty<&LogMgr::DebugInfo, &LogMgr::SetDebugInfo>()
        .StaticProperties<&LogMgr::isDebug>()
        .StaticProperty<&LogMgr::GMSwitch, &LogMgr::SetGMSwitch>()
        .StaticProperty<&LogMgr::ShowAILog, &LogMgr::SetShowAILog>()
        .Statics<&LogMgr::init, &LogMgr::LoginInit, &LogMgr::SetLogSwitch, &LogMgr::StartSaveLog, &LogMgr::StopSaveLog,
                 &LogMgr::LogCallback>()
        .Static(
            "SaveStackTrace", +[] {})
        .Statics<&LogMgr::GetLosShow>();
}

// --- Writing

void LogMgr::LogSink(std::string_view text) {
    if (IsSwitchOn<&LogSwitches::log>(true)) engine::log::Info(text);
}

void LogMgr::ErrorSink(std::string_view text) {
    if (IsSwitchOn<&LogSwitches::error>(true)) engine::log::Error(text);
}

void LogMgr::WarningSink(std::string_view text) {
    if (IsSwitchOn<&LogSwitches::warning>(true)) engine::log::Warning(text);
}

// LOG_TYPE is the enum inside LogMgr here, which hides the one of the namespace. Values other than
// ERROR_LOG and WARNING_LOG are written as plain lines.
void LogMgr::WriteLog(std::string_view msg, LOG_TYPE type) {
    engine::log::Write(type == ERROR_LOG     ? Severity::Error
                       : type == WARNING_LOG ? Severity::Warning
                                             : Severity::Log,
                       msg);
}

void LogMgr::Log(std::string_view logString, std::string_view, Severity type) {
    // Asserts and exceptions are dropped, and so is a number from a script that is no severity at
    // all.
    bool isLogLevel = type == Severity::Log || type == Severity::Warning || type == Severity::Error;
    if (isLogLevel && DebugInfo()) engine::log::Write(type, logString);
}

void LogMgr::ThreadLog(std::string msg) {
    LogSwitches* switches = LogSwitches::FindGameSwitches();
    // Without a game there is no queue that a frame would empty, so the line is written at once.
    if (!switches) return engine::log::Info(msg);
    std::lock_guard lock(switches->queueLock);
    switches->sQueueMsg.push_back(std::move(msg));
}

// Takes one line per frame: three queued lines need three frames. With debug information off, the
// line is still taken out, and lost.
void LogMgr::OnFrame() {
    auto& switches = engine::Shared<LogSwitches>();
    std::string line;
    {
        // The lock ends before the line is written, so that threads which add lines don't wait for
        // the output.
        std::lock_guard lock(switches.queueLock);
        if (switches.sQueueMsg.empty()) return;
        line = std::move(switches.sQueueMsg.front());
        switches.sQueueMsg.pop_front();
    }
    if (DebugInfo()) engine::log::Info(line);
}

// --- Switches

bool LogMgr::DebugInfo() { return IsSwitchOn<&LogSwitches::mDebugInfo>(true); }
void LogMgr::SetDebugInfo(bool isOn) { engine::Shared<LogSwitches>().mDebugInfo = isOn; }
bool LogMgr::GMSwitch() { return IsSwitchOn<&LogSwitches::mGMSwitch>(true); }
void LogMgr::SetGMSwitch(bool isOn) { engine::Shared<LogSwitches>().mGMSwitch = isOn; }
bool LogMgr::ShowAILog() { return IsSwitchOn<&LogSwitches::ShowAILog>(false); }
void LogMgr::SetShowAILog(bool isOn) { engine::Shared<LogSwitches>().ShowAILog = isOn; }

// Copies DebugInfo once. A later SetDebugInfo leaves the sinks as they are; SetLogSwitch changes
// both.
void LogMgr::init() { SetSinksEnabled(DebugInfo()); }

void LogMgr::SetLogSwitch(bool value) {
    SetDebugInfo(value);
    SetSinksEnabled(value);
    // Switching off again doesn't restore the earlier frame rate.
    if (value) engine::Shared<engine::Device>().targetFrameRate = 0;
}

void LogMgr::OnFirstFrame() {
    // Comes first, so that it can't overwrite what LoginInit sets.
    init();
    LoginInit();
}

// --- The last errors

void LogMgr::StartSaveLog() {
    auto& ring = engine::Shared<ErrorRing>();
    // A second subscription would record each error twice.
    if (ring.subscription) return;
    // Other games may run on this thread.
    auto* game = &engine::Runtime::Current();
    ring.subscription = engine::log::Subscribe([game](std::string_view message, std::string_view stack, Severity type) {
        if (&engine::Runtime::Current() == game) LogCallback(message, stack, type);
    });
}

// Resets the number to 0, so that StartSaveLog can subscribe again. The errors kept so far remain
// readable.
void LogMgr::StopSaveLog() { engine::log::Unsubscribe(std::exchange(engine::Shared<ErrorRing>().subscription, 0)); }

void LogMgr::LogCallback(std::string_view condition, std::string_view stackTrace, Severity type) {
    if (type == Severity::Warning || type == Severity::Log) return;
    auto& records = engine::Shared<ErrorRing>().Records;
    // Makes room first, so the ring never holds more than MaxLogRecord entries.
    if (records.size() == MaxLogRecord) records.pop_front();
    records.push_back({type, std::string(condition), std::string(stackTrace)});
    // Raised after the record is stored, so that a listener which calls GetLosShow finds the new
    // error.
    CoreEntry::gEventMgr()->TriggerEvent(GE_RECORD_LOG, EventParameter::Get());
}

std::string LogMgr::GetLosShow() {
    std::string text;
    for (const LogRecord& record : engine::Shared<ErrorRing>().Records) {
        text.append(record.Type == Severity::Error    ? "Error"
                    : record.Type == Severity::Assert ? "Assert"
                                                      : "Exception");
        text.append(" - ").append(record.Condition).push_back('\n');
        // Only exceptions take a further line or more, for the stack; other entries end after
        // their message.
        if (record.Type == Severity::Exception) text.append(record.StackTrace).push_back('\n');
    }
    return text;
}

}  // namespace QEND
