// The base of work that goes on in the background: a bundle, a scene, a download. At the start of each frame, the game
// calls Poll for all tracked requests. So a request gets done at the start of a frame, and not within the call that
// made it, unless a local file answers it at once.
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
    // Empty if all went well.
    const std::string& Error() const { return error_; }

    // Calls `callback` once, on the main thread, when the request is done; at once if it is done already.
    void WhenDone(std::function<void()> callback);

    // The game calls `Poll` once a frame until the request is done, and keeps the request until then.
    static void Track(Ptr<Request> request);

protected:
    // Returns true when the result or `error_` is there. Called on the main thread, so it must not block.
    virtual bool Poll() = 0;
    // Makes the request done, and calls the functions that were given to WhenDone. The game does this after Poll. A
    // class does it only for work that is finished when the call returns, such as a local file.
    void Finish();

    std::string error_;

private:
    friend class RequestList;

    bool done_ = false;
    std::vector<std::function<void()>> callbacks_;
};

}  // namespace engine
