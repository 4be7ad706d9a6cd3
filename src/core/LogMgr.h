// The game's switchboard over the engine log: what is written at all, the last errors for the log viewer, and the many
// names by which scripts log. The game's own code logs as core/Log.h says.
//
// Lines can be written on any thread. A thread that the game gave its LogSwitches (see there) goes by them, all others
// always write.
#pragma once

#include <string>

#include "core/Log.h"
#include "engine/object/Component.h"

namespace QEND {

// How the GM panel sorts the lines that the UI event "EU_DEBUGLOGOUT" brings.
enum LOG_TYPE : int32_t { LOG_ERROR = 100, LOG_TRACE = 101, LOG_NULL = -1 };

// Of a line for a file that only the hosts of developers have.
enum class LogLevel : int32_t { INFO = 0, WARNING = 1, ERROR = 2 };

class LogMgr : public engine::Component {
public:
    enum LOG_TYPE : int32_t { DEGUG_LOG = 0, WARNING_LOG = 1, ERROR_LOG = 2 };

    static constexpr size_t MaxLogRecord = 20;

    static void Describe(engine::Type<LogMgr>& type);

    // A finished text each, written as the settings say.
    static void LogSink(std::string_view text);
    static void ErrorSink(std::string_view text);
    static void WarningSink(std::string_view text);

    static void WriteLog(std::string_view msg, LOG_TYPE type);
    // A line of another log, by its severity.
    static void Log(std::string_view logString, std::string_view stackTrace, engine::Severity type);
    // The thoughts of a character that fights by himself, which have a switch of their own.
    template <log::Formattable... A>
    static void LogAI(std::string_view format, const A&... args) {
        if (ShowAILog() && DebugInfo()) log::Warning(format, args...);
    }

    // For scripts. The main thread writes one of these lines a frame.
    static void ThreadLog(std::string msg);

    static bool DebugInfo();
    static void SetDebugInfo(bool value);
    static bool isDebug() { return DebugInfo(); }
    static bool GMSwitch();
    static void SetGMSwitch(bool value);
    static bool ShowAILog();
    static void SetShowAILog(bool value);

    // Lets the sinks write or not, as the debug switch stands.
    static void init();
    // Takes the switches from the client settings.
    static void LoginInit();
    static void SetLogSwitch(bool value);

    // In between, the last errors that the main thread logs are kept, and each raises GE_RECORD_LOG.
    static void StartSaveLog();
    static void StopSaveLog();
    static void LogCallback(std::string_view condition, std::string_view stackTrace, engine::Severity type);
    // The errors kept, the oldest first, a line each; exceptions with their calls.
    static std::string GetLosShow();

    void OnFirstFrame() override;
    void OnFrame() override;
};

}  // namespace QEND
