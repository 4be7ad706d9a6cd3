/*
 * Takes an exclusive flock on a file, trying again until the timeout is used up.
 */
#include "engine/io/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

namespace engine {

FileLock::FileLock(const std::string& path, std::chrono::milliseconds timeout)
    : handle_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    constexpr std::chrono::milliseconds pause(20);
    if (handle_ < 0) throw FileError("write", path, errno);
    // With a timeout of 50 ms, the tries come at about 0, 20, 40 and 60 ms; the fourth failure
    // throws.
    while (flock(handle_, LOCK_EX | LOCK_NB) != 0) {
        if (const int failure = errno; timeout <= timeout.zero()) {
            close(handle_);
            throw AlreadyLocked("lock", path, failure);
        }
        std::this_thread::sleep_for(pause);
        timeout -= pause;
    }
}

// Closing the handle also frees the lock.
FileLock::~FileLock() { close(handle_); }

}  // namespace engine
