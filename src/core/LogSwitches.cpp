#include "core/LogSwitches.h"

#include "engine/object/Runtime.h"

namespace QEND {
namespace {

thread_local engine::Ptr<LogSwitches> given;

}  // namespace

engine::Ptr<LogSwitches> LogSwitches::OfGame() { return engine::Ptr<LogSwitches>(&engine::Shared<LogSwitches>()); }

LogSwitches* LogSwitches::Current() {
    if (given.Stored()) return given.Get();
    return engine::Runtime::Exists() ? &engine::Shared<LogSwitches>() : nullptr;
}

LogSwitches::InThread::InThread(engine::Ptr<LogSwitches> switches) { given = std::move(switches); }
LogSwitches::InThread::~InThread() { given = nullptr; }

}  // namespace QEND
