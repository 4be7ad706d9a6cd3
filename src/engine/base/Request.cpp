#include "engine/base/Request.h"

#include "engine/object/Runtime.h"

namespace engine {

void Request::WhenDone(std::function<void()> then) {
    if (done_) {
        then();
    } else {
        then_.push_back(std::move(then));
    }
}

void Request::Track(Ptr<Request> request) { Runtime::Current().Requests().Add(std::move(request)); }

void Request::Finish() {
    done_ = true;
    for (auto& call : std::exchange(then_, {})) RunAndLogFailure("request", call);
}

}  // namespace engine
