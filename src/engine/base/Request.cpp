#include "engine/base/Request.h"

#include "engine/base/Log.h"
#include "engine/base/RequestList.h"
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

void Request::FinishNow() { RequestList::Finish(*this); }

void RequestList::Finish(Request& request) {
    request.done_ = true;
    auto then = std::move(request.then_);
    request.then_.clear();
    for (auto& call : then) Guard("request", call);
}

void RequestList::Poll() {
    auto asked = std::move(requests_);
    requests_.clear();
    std::vector<Ptr<Request>> waiting;
    for (auto& request : asked) {
        bool done = request->Done();
        if (!done) {
            try {
                done = request->Poll();
            } catch (const std::exception& failure) {
                request->error_ = failure.what();
                done = true;
            }
            if (done) Finish(*request);
        }
        if (!done) waiting.push_back(request);
    }
    // Those made by completions are asked from the next frame on.
    requests_.insert(requests_.begin(), waiting.begin(), waiting.end());
}

}  // namespace engine
