// Thrown for packed or encoded data that is damaged, cut off or larger than allowed.
#pragma once

#include <stdexcept>

namespace engine {

class CodecError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace engine
