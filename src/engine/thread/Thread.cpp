/*
 * Runs a body on its own thread, which the destructor stops and joins unless Abandon has let it
 * go. The thread shares ownership of its state, because after Abandon it may outlive the Thread
 * object.
 */
#include "engine/thread/Thread.h"

#include <pthread.h>

#include <stdexcept>
#include <utility>

#include "engine/base/Log.h"

namespace engine {

Thread::~Thread() {
    // The destructor may run in the thread itself, when the body releases the last owner.
    if (thread_.get_id() == std::this_thread::get_id()) Abandon();
    RequestStop();
    Join();
}

void Thread::Start(Body body) {
    if (IsRunning()) throw std::logic_error("thread " + name_ + " runs already");
    // A body that has ended still leaves its thread to be joined.
    Join();
    auto state = std::make_shared<State>();
    thread_ = std::jthread([state, name = name_, body = std::move(body)](std::stop_token stop) {
        // Linux refuses names of more than 15 bytes.
        pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());
        try {
            body(std::move(stop));
        } catch (...) {
            if (!state->abandoned) log::WriteCurrentException("thread " + name);
        }
        state->running = false;
    });
    state_ = std::move(state);
}

void Thread::Join() {
    if (thread_.joinable()) thread_.join();
}

void Thread::Abandon() {
    if (!thread_.joinable()) return;
    state_->abandoned = true;
    state_.reset();
    RequestStop();
    thread_.detach();
}

}  // namespace engine
