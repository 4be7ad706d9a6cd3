// Switches the log on and off, keeps the last errors for the log viewer, and has the many functions with which scripts
// log. The game's own code logs as core/Log.h says.
//
// Lines can be written on any thread. A thread that got the game's LogSwitches (see there) follows them; all
// others always write.
#pragma once

#include <string>

#include "core/Log.h"
#include "engine/object/Component.h"

namespace QEND {

// How the GM panel sorts the lines that the UI event "EU_DEBUGLOGOUT" brings.
enum LOG_TYPE : int32_t { LOG_ERROR = 100, LOG_TRACE = 101, LOG_NULL = -1 };

// Levels for LogMgr.Log(level, channel, text), which does nothing here: it is meant for a file on developers' machines.
enum class LogLevel : int32_t { INFO = 0, WARNING = 1, ERROR = 2 };

class LogMgr : public engine::Component {
public:
    enum LOG_TYPE : int32_t { DEGUG_LOG = 0, WARNING_LOG = 1, ERROR_LOG = 2 };

    static constexpr size_t MaxLogRecord = 20;

    static void Describe(engine::Type<LogMgr>& type);

    // LogSink, ErrorSink and WarningSink write a finished text, while their switches are on (see `init`).
    static void LogSink(std::string_view text);
    static void ErrorSink(std::string_view text);
    static void WarningSink(std::string_view text);

    // Writes a finished text in any case.
    static void WriteLog(std::string_view msg, LOG_TYPE type);
    // Writes a line of another log with its severity, while debug information is on, and leaves out the stack trace.
    // In scripts, LogMgr.Log(level, channel, text) does nothing.
    static void Log(std::string_view logString, std::string_view stackTrace, engine::Severity type);
    // Logs what a character that fights by himself decides, while ShowAILog is on.
    template <log::Formattable... A>
    static void LogAI(std::string_view format, const A&... args) {
        if (ShowAILog() && DebugInfo()) log::Warning(format, args...);
    }

    // Writes a line from any thread. It waits for the main thread, which writes one of them in each frame.
    static void ThreadLog(std::string msg);

    // Returns whether debug information is on. Without it, most lines of scripts are left out, also warnings and
    // errors.
    static bool DebugInfo();
    static void SetDebugInfo(bool isOn);
    static bool isDebug() { return DebugInfo(); }
    // Returns whether the tools of game masters are there: their button, the frame rate, and a key that opens doors.
    static bool GMSwitch();
    static void SetGMSwitch(bool isOn);
    static bool ShowAILog();
    static void SetShowAILog(bool isOn);

    // Switches the three sinks on or off, as DebugInfo is.
    static void init();
    // Takes the switches from the client settings.
    static void LoginInit();
    // Switches DebugInfo and the three sinks. Switching on also ends the game's own frame rate
    // (CoreEntry::SetFrameRate).
    static void SetLogSwitch(bool value);

    // Keeps the last 20 errors that the main thread logs, until StopSaveLog. Each raises GE_RECORD_LOG.
    static void StartSaveLog();
    static void StopSaveLog();
    static void LogCallback(std::string_view condition, std::string_view stackTrace, engine::Severity type);
    // Returns the errors that were kept, one in a line, the oldest first. Exceptions have their call stack.
    static std::string GetLosShow();

    void OnFirstFrame() override;
    void OnFrame() override;
};

}  // namespace QEND
