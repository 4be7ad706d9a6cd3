// Thrown when a message does not fit: a read beyond the end of the body, a write beyond the buffer, a list that is
// shorter than its count. The message is dropped then.
#pragma once

#include <stdexcept>

namespace QEND {

class MsgError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace QEND
