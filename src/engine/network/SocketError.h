// What sockets and the look-up of host names throw: the system's text and its number (an errno value; negative for a
// look-up).
#pragma once

#include <stdexcept>
#include <string>

namespace engine {

class SocketError : public std::runtime_error {
public:
    SocketError(const std::string& text, int code) : std::runtime_error(text), code_(code) {}

    int Code() const { return code_; }

private:
    int code_;
};

}  // namespace engine
