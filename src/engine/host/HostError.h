// Thrown when a call into the host application has failed there, with the host's message.
#pragma once

#include <stdexcept>

namespace engine {

class HostError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace engine
