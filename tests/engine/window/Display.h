// A screen that nobody sees, for tests that open windows. Without Xvfb it is never ready.
#pragma once

#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <string>

namespace engine {

class Display {
public:
    Display() {
        int ends[2];
        if (pipe(ends) != 0) return;
        server_ = fork();
        if (server_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);  // ends with the test, even if that crashes
            close(ends[0]);
            std::string end = std::to_string(ends[1]);
            execlp("Xvfb", "Xvfb", "-displayfd", end.c_str(), "-screen", "0", "2400x1080x24", "-nolisten", "tcp",
                   "-noreset", nullptr);
            _exit(1);
        }
        close(ends[1]);
        // Xvfb writes the display's number once it is ready.
        std::string number;
        for (char next; read(ends[0], &next, 1) == 1 && next != '\n';) number += next;
        close(ends[0]);
        if (number.empty()) return;
        setenv("DISPLAY", (":" + number).c_str(), 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        ready_ = true;
    }
    ~Display() {
        if (server_ <= 0) return;
        kill(server_, SIGTERM);
        waitpid(server_, nullptr, 0);
    }

    bool Ready() const { return ready_; }

private:
    pid_t server_ = -1;
    bool ready_ = false;
};

}  // namespace engine
