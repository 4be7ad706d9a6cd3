/*
 * Formats the lines of the game's code and hands them to the engine's log.
 */
#include "core/Log.h"

#include "core/LogMgr.h"

namespace QEND::log {

bool IsDebugInfoOn() { return LogMgr::DebugInfo(); }

void Write(engine::Severity severity, std::string_view format, std::span<const engine::FormatValue> arguments) {
    try {
        engine::log::Write(severity, engine::Format(format, arguments));
    } catch (const engine::FormatError& failure) {
        // A wrong format must not break the caller, so the line goes out unformatted with the
        // reason.
        engine::log::Write(severity, std::string(format) + " (" + failure.what() + ")");
    }
}

}  // namespace QEND::log
