// How the game's code logs, on any thread: log::Error("{0}: there is no map {1}", file, id);
// Errors and warnings are always written, Info only with debug information on (LogMgr has the switches).
#pragma once

#include <string_view>

#include "engine/base/Log.h"
#include "engine/text/Format.h"

namespace QEND::log {

using engine::log::WriteCurrentException;

template <class T>
concept Formattable = std::constructible_from<engine::FormatValue, const T&>;

// Returns whether debug information is on.
bool IsDebugInfoOn();
// A format that does not fit its arguments is written as it is, and so is a text without arguments.
void Write(engine::Severity severity, std::string_view format, std::span<const engine::FormatValue> arguments);

template <engine::Severity severity, Formattable... A>
void Write(std::string_view format, const A&... args) {
    Write(severity, format, std::array<engine::FormatValue, sizeof...(A)>{args...});
}

template <Formattable... A>
void Info(std::string_view format, const A&... args) {
    if (IsDebugInfoOn()) Write<engine::Severity::Log>(format, args...);
}
template <Formattable... A>
void Warning(std::string_view format, const A&... args) {
    Write<engine::Severity::Warning>(format, args...);
}
template <Formattable... A>
void Error(std::string_view format, const A&... args) {
    Write<engine::Severity::Error>(format, args...);
}

// Write warnings and errors only with debug information on: for lines that have these levels, but report no problem.
template <Formattable... A>
void DebugWarning(std::string_view format, const A&... args) {
    if (IsDebugInfoOn()) Warning(format, args...);
}
template <Formattable... A>
void DebugError(std::string_view format, const A&... args) {
    if (IsDebugInfoOn()) Error(format, args...);
}

}  // namespace QEND::log
