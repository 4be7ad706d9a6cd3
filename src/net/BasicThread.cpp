/*
 * Starts the thread with a reference to its own object and the log settings of the caller.
 */
#include "net/BasicThread.h"

namespace QEND {

void BasicThread::Run() {
    thread_.Start([self = engine::Ptr<BasicThread>(this), log = LogSwitches::GetGameSwitches()](std::stop_token stop) {
        LogSwitches::ThreadScope logging(log);
        self->Main(std::move(stop));
    });
}

}  // namespace QEND
