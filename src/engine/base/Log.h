// The engine's log. Any thread may write. Each line goes to standard output at once, and to the subscribers of the same
// thread.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

// The kinds of lines in the log.
enum class Severity : int32_t { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

namespace log {

void Write(Severity severity, std::string_view message, std::string_view stack = {});

inline void Info(std::string_view message) { Write(Severity::Log, message); }
inline void Warning(std::string_view message) { Write(Severity::Warning, message); }
inline void Error(std::string_view message) { Write(Severity::Error, message); }

// Logs the exception being handled, with the place that caught it. Call it inside a catch block.
void WriteCurrentException(std::string_view context);

// Returns the functions that have led to this call, one in each line, the innermost first.
std::string CallStack();

using Subscriber = std::function<void(std::string_view message, std::string_view stack, Severity severity)>;

// Calls `subscriber` for each line that this thread writes, whichever game the line comes from, but not for lines that
// a subscriber writes. Returns a number for Unsubscribe.
int Subscribe(Subscriber subscriber);
void Unsubscribe(int subscription);

// Gets the lines in place of standard output; tests collect or silence them. An empty sink restores standard output.
using Sink = std::function<void(Severity severity, std::string_view line)>;
void SetSink(Sink sink);

}  // namespace log
}  // namespace engine
