#include "engine/io/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

#include "engine/io/FileError.h"

namespace engine {

FileLock::FileLock(const std::string& path, std::chrono::milliseconds patience)
    : handle_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    constexpr std::chrono::milliseconds pause(20);
    int failure = errno;
    for (; handle_ >= 0; patience -= pause) {
        if (flock(handle_, LOCK_EX | LOCK_NB) == 0) return;
        failure = errno;
        if (patience <= patience.zero()) break;
        std::this_thread::sleep_for(pause);
    }
    if (handle_ >= 0) close(handle_);
    throw FileError("lock", path, failure);
}

FileLock::~FileLock() { close(handle_); }

}  // namespace engine
