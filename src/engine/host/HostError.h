// A call into the host application that failed there, with its message.
#pragma once

#include <stdexcept>

namespace engine {

class HostError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace engine
