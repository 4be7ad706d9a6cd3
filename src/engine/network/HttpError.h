// Thrown when a transfer over HTTP fails: no connection, a refused certificate, a time-out, a cut body, an error
// status.
#pragma once

#include <stdexcept>
#include <string>

namespace engine {

class HttpError : public std::runtime_error {
public:
    explicit HttpError(const std::string& text, int status = 0) : std::runtime_error(text), status_(status) {}

    // The server's status if that means failure, such as 404; else 0.
    int FailureStatus() const { return status_; }

private:
    int status_;
};

}  // namespace engine
