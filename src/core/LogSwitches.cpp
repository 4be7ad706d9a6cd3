/*
 * Finds the log switches for the calling thread: those that a ThreadScope has set, else those of
 * the current game.
 */
#include "core/LogSwitches.h"

#include "engine/object/Runtime.h"

namespace QEND {
namespace {

thread_local engine::Ptr<LogSwitches> threadSwitches;

}  // namespace

engine::Ptr<LogSwitches> LogSwitches::GetGameSwitches() {
    return engine::Ptr<LogSwitches>(&engine::Shared<LogSwitches>());
}

LogSwitches* LogSwitches::FindGameSwitches() {
    // A thread inside a ThreadScope doesn't fall back to the current game.
    if (threadSwitches.Stored()) return threadSwitches.Get();
    return engine::Runtime::HasCurrent() ? &engine::Shared<LogSwitches>() : nullptr;
}

LogSwitches::ThreadScope::ThreadScope(engine::Ptr<LogSwitches> switches) { threadSwitches = std::move(switches); }
// Clears the pointer instead of restoring an earlier one, so scopes must not be nested.
LogSwitches::ThreadScope::~ThreadScope() { threadSwitches = nullptr; }

}  // namespace QEND
