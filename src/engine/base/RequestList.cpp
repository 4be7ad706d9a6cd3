#include "engine/base/RequestList.h"

#include <utility>

namespace engine {

void RequestList::Poll() {
    const auto polled = std::exchange(requests_, {});
    std::vector<Ptr<Request>> waiting;
    for (const auto& request : polled) {
        if (request->Done()) continue;
        bool done = true;
        try {
            done = request->Poll();
        } catch (const std::exception& failure) {
            request->error_ = failure.what();
        }
        if (done)
            request->Finish();
        else
            waiting.push_back(request);
    }
    // Requests that were added during these calls are polled from the next frame on.
    requests_.insert(requests_.begin(), waiting.begin(), waiting.end());
}

}  // namespace engine
