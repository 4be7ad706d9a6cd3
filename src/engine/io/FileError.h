// Thrown when a file operation of the engine fails: says what was tried, the path, and the system's reason.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

class FileError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    // "cannot write /a/b: No space left on device"; `code` is an errno value.
    FileError(std::string_view action, std::string_view path, int code);

    // Whether the operation failed because the device is full, or the user's share of it.
    bool IsDiskFull() const;

private:
    int code_ = 0;  // 0 = not known
};

}  // namespace engine
