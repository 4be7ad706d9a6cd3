// The game's switchboard over the engine log: what is written at all, lines of worker threads, and the last errors for
// the log viewer.
//
//     LogMgr::Log("{0} of {1} loaded", done, count);   // formatted, with debug information on
//     LogMgr::ErrorSink("no such map");                // a finished text, as the settings say
//
// All of these work on any thread. One that the game gave its LogSwitches (see there) goes by them, others always
// write.
#pragma once

#include <string>

#include "engine/base/Log.h"
#include "engine/object/Component.h"
#include "engine/text/Format.h"

namespace QEND {

// How the GM panel sorts the lines that the UI event "EU_DEBUGLOGOUT" brings.
enum LOG_TYPE : int32_t { LOG_ERROR = 100, LOG_TRACE = 101, LOG_NULL = -1 };

template <class T>
concept Formattable = std::constructible_from<engine::FormatValue, const T&>;

class LogMgr : public engine::Component {
public:
    enum LOG_TYPE : int32_t { DEGUG_LOG = 0, WARNING_LOG = 1, ERROR_LOG = 2 };

    static constexpr size_t MaxLogRecord = 20;

    static void Describe(engine::Type<LogMgr>& type);

    static void LogSink(std::string_view text);
    static void ErrorSink(std::string_view text);
    static void WarningSink(std::string_view text);

    // With debug information off these return before they format. A format that does not fit its arguments is written
    // as it is.
    template <Formattable... A>
    static void Log(std::string_view format, const A&... args) {
        if (DebugInfo()) Write(engine::Severity::Log, format, {args...});
    }
    template <Formattable... A>
    static void LogWarning(std::string_view format, const A&... args) {
        if (DebugInfo()) Write(engine::Severity::Warning, format, {args...});
    }
    template <Formattable... A>
    static void LogError(std::string_view format, const A&... args) {
        if (DebugInfo()) Write(engine::Severity::Error, format, {args...});
    }
    template <Formattable... A>
    static void LogAI(std::string_view format, const A&... args) {
        if (ShowAILog()) LogWarning(format, args...);
    }
    template <Formattable... A>
    static void DebugLog(std::string_view fort, const A&... areges) {
        Log(fort, areges...);
    }
    // These two always write a text without arguments.
    template <Formattable... A>
    static void WarningLog(std::string_view fort, const A&... areges) {
        if (sizeof...(A) == 0 || DebugInfo()) Write(engine::Severity::Warning, fort, {areges...});
    }
    template <Formattable... A>
    static void ErrorLog(std::string_view fort, const A&... areges) {
        if (sizeof...(A) == 0 || DebugInfo()) Write(engine::Severity::Error, fort, {areges...});
    }
    static void WriteLog(std::string_view msg, LOG_TYPE type);
    // A line of another log, by its severity.
    static void Log(std::string_view logString, std::string_view stackTrace, engine::Severity type);

    // For worker threads that may say much: the main thread writes one of these lines a frame.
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

private:
    static void Write(engine::Severity severity, std::string_view format,
                      std::initializer_list<engine::FormatValue> arguments);
};

}  // namespace QEND
