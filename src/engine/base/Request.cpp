/*
 * Keeps callbacks until Finish, which sets done_ before it runs them, so that a WhenDone made
 * inside a callback runs at once.
 */
#include "engine/base/Request.h"

#include "engine/object/Runtime.h"

namespace engine {

void Request::WhenDone(std::function<void()> callback) {
    if (done_) {
        callback();
    } else {
        callbacks_.push_back(std::move(callback));
    }
}

void Request::Track(Ptr<Request> request) { Runtime::Current().Requests().Add(std::move(request)); }

void Request::Finish() {
    done_ = true;
    // Emptied before the calls, so a second Finish repeats none.
    for (auto& call : std::exchange(callbacks_, {})) RunAndLogFailure("request", call);
}

}  // namespace engine
