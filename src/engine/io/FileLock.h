// A lock on a file, for data that only one program at a time may use. It is held until the destructor; the system frees
// it when the program is killed.
#pragma once

#include <chrono>
#include <string>

#include "engine/io/FileError.h"

namespace engine {

class FileLock {
public:
    struct AlreadyLocked : FileError {
        using FileError::FileError;
    };

    // Creates the file if it is missing. Throws AlreadyLocked if somebody else still has the lock after `timeout`.
    explicit FileLock(const std::string& path, std::chrono::milliseconds timeout = {});
    FileLock(const FileLock&) = delete;
    ~FileLock();

private:
    int handle_;
};

}  // namespace engine
