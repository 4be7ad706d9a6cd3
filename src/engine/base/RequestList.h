// The requests of one game that are not done yet.
#pragma once

#include <vector>

#include "engine/base/Request.h"

namespace engine {

class RequestList {
public:
    void Add(Ptr<Request> request) { requests_.push_back(std::move(request)); }
    // Polls each request that was there before this call.
    void Poll();
    size_t PendingCount() const { return requests_.size(); }

private:
    std::vector<Ptr<Request>> requests_;
};

}  // namespace engine
