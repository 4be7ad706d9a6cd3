#include "engine/io/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include "engine/io/FileError.h"

namespace engine {

FileLock::FileLock(const std::string& path) : handle_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (handle_ >= 0 && flock(handle_, LOCK_EX | LOCK_NB) == 0) return;
    int failure = errno;
    if (handle_ >= 0) close(handle_);
    throw FileError("lock", path, failure);
}

FileLock::~FileLock() { close(handle_); }

}  // namespace engine
