// Thrown by sockets and by the look-up of host names, with the system's text and its number: an errno value, or a
// negative number for a look-up.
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
