// Work that goes on in the background: a bundle, a scene, a download. The frame asks each tracked request once, at its
// start; polling code and waiting tasks see "done" in that same frame, not inside the call that made the request,
// unless a local file answers it at once.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Record.h"

namespace engine {

class Request : public Record {
public:
    bool Done() const { return done_; }
    virtual float Progress() const { return done_ ? 1.0f : 0.0f; }
    // Empty when all went well.
    const std::string& Error() const { return error_; }

    // Called once, on the main thread, when the request is done; at once when it is already.
    void WhenDone(std::function<void()> then);

    // Starts the asking; the running game keeps the request until it is done.
    static void Track(Ptr<Request> request);

protected:
    // True when the result (or `error_`) is there. Called on the main thread, must not block.
    virtual bool Poll() = 0;
    // Makes the request done and calls those who wait for it. The frame does this after Poll. A class does it only for
    // work that is finished when the call returns, such as a local file.
    void Finish();

    std::string error_;

private:
    friend class RequestList;

    bool done_ = false;
    std::vector<std::function<void()>> then_;
};

}  // namespace engine
