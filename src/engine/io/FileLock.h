// Keeps what belongs to one program at a time: held from the constructor to the destructor, and given back by the
// system when the program is killed.
#pragma once

#include <chrono>
#include <string>

#include "engine/io/FileError.h"

namespace engine {

class FileLock {
public:
    struct Held : FileError {
        using FileError::FileError;
    };

    // Makes the file when it is missing. Throws Held when somebody else still has it after that time.
    explicit FileLock(const std::string& path, std::chrono::milliseconds patience = {});
    FileLock(const FileLock&) = delete;
    ~FileLock();

private:
    int handle_;
};

}  // namespace engine
