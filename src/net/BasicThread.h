// A worker thread as an object. The object lives until its Main has ended, even when nobody else refers to it any more:
// a thread that hangs in a call can be given up, and its late result is lost.
#pragma once

#include "core/LogSwitches.h"
#include "engine/thread/Thread.h"

namespace QEND {

class BasicThread : public engine::Record {
public:
    // Starts the thread. Call it once; the object has to be created by engine::New.
    void Run();
    // Asks Main to end.
    void SetTerminateFlag() { thread_.RequestStop(); }
    // Waits until Main has ended.
    void WaitTermination() { thread_.Join(); }
    bool IsRunning() const { return thread_.IsRunning(); }
    // Gives the thread up, without waiting for it.
    void Abort() { thread_.Abandon(); }

protected:
    explicit BasicThread(std::string name) : thread_(std::move(name)) {}

    // The work of the thread. `stop` is set by SetTerminateFlag. Log lines follow the settings of the game.
    virtual void Main(std::stop_token stop) = 0;

private:
    engine::Thread thread_;
};

}  // namespace QEND
