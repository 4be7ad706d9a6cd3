// Sends one GET request without making the main thread wait: start it, go on, and read the result when it is done.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Request.h"

namespace engine {

class HttpFetch : public Request {
public:
    HttpFetch();
    ~HttpFetch() override;

    // Fetches web addresses in the background; this fails after 60 s without data. Addresses that lead into the current
    // game's `Folders` are read at once: the request is done when the call returns.
    static Ptr<HttpFetch> Start(const std::string& address);

    // Grows with every piece that arrives, even if the server has announced no length.
    float Progress() const override;
    // The server's status if that means failure, such as 404; else 0.
    int FailureStatus() const { return status_; }
    // The answer, as bytes and as text. Both are empty until the request is done, and after a failure.
    const std::vector<uint8_t>& Bytes() const { return bytes_; }
    std::string Text() const;

    // Frees the result. A transfer that still runs is broken off; in the next frame the request is done, with an error.
    void AbortAndRelease();

protected:
    bool Poll() override;

private:
    struct Transfer;

    std::shared_ptr<Transfer> transfer_;
    std::vector<uint8_t> bytes_;
    int status_ = 0;
};

}  // namespace engine
