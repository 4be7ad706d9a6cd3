// The other threads of this program: tests wait for them, or do without them.
#pragma once

#include <pthread.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

// Returns whether a thread sleeps in a system call: it waits for another thread, for the network or for a time.
inline bool IsBlocked(const std::string& thread) {
    std::ifstream file("/proc/self/task/" + thread + "/stat");
    std::string status;
    if (!std::getline(file, status)) return true;  // it has ended
    return status[status.rfind(") ") + 2] == 'S';
}

// Waits until all other threads sleep: their work is done then, however busy the machine is. It looks twice in a row,
// as the last thread to fall asleep may have woken one that was looked at before.
inline void LetOthersRun() {
    const std::string own = std::to_string(gettid());
    for (int quietRounds = 0; quietRounds < 2;) {
        bool isAnyBusy = false;
        for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
            const std::string id = thread.path().filename();
            isAnyBusy |= id != own && !IsBlocked(id);
        }
        quietRounds = isAnyBusy ? 0 : quietRounds + 1;
        if (isAnyBusy) std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
}

// As long as an object of this class lives, no thread can be started: each would get a stack that is larger than the
// memory.
class NoFurtherThreads {
public:
    NoFurtherThreads() {
        pthread_getattr_default_np(&before_);
        pthread_attr_t huge;
        pthread_attr_init(&huge);
        pthread_attr_setstacksize(&huge, size_t{1} << 60);
        pthread_setattr_default_np(&huge);
        pthread_attr_destroy(&huge);
    }
    ~NoFurtherThreads() {
        pthread_setattr_default_np(&before_);
        pthread_attr_destroy(&before_);
    }
    NoFurtherThreads(const NoFurtherThreads&) = delete;
    NoFurtherThreads& operator=(const NoFurtherThreads&) = delete;

private:
    pthread_attr_t before_;
};
