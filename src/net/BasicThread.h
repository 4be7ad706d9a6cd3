// A worker thread as an object. It lives on until its Main has ended, even when nobody else holds it any more: so a
// thread that hangs in a call can be given up, and what it brings later reaches nobody.
#pragma once

#include "core/LogSwitches.h"
#include "engine/thread/Thread.h"

namespace QEND {

class BasicThread : public engine::Record {
public:
    // Once; the object must come from engine::New.
    void Run();
    void SetTerminateFlag() { thread_.RequestStop(); }
    void WaitTermination() { thread_.Join(); }
    bool IsRunning() const { return thread_.IsRunning(); }
    void Abort() { thread_.Abandon(); }

protected:
    explicit BasicThread(std::string name) : thread_(std::move(name)) {}

    // `stop` is the terminate flag. Logs as the settings of the game say.
    virtual void Main(std::stop_token stop) = 0;

private:
    engine::Thread thread_;
};

}  // namespace QEND
