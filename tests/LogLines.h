// Collects what is logged while it lives, in place of the standard output.
#pragma once

#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Log.h"

class LogLines {
public:
    LogLines() {
        engine::log::SetSink([this](engine::Severity severity, std::string_view line) {
            std::lock_guard lock(mutex_);
            lines_.push_back(std::string(1, "EAWLX"[static_cast<int>(severity)]) + " " + std::string(line));
        });
    }
    LogLines(const LogLines&) = delete;
    LogLines& operator=(const LogLines&) = delete;
    ~LogLines() { engine::log::SetSink({}); }

    // Returns the lines since the last call. Each begins with the letter of its severity: E, A, W, L, or X for an
    // exception.
    std::vector<std::string> Take() {
        std::lock_guard lock(mutex_);
        return std::exchange(lines_, {});
    }

    // Returns the errors, failed assertions and exceptions among them, and forgets the others.
    std::vector<std::string> TakeErrors() {
        std::vector<std::string> errors = Take();
        std::erase_if(errors, [](const std::string& line) { return line[0] == 'W' || line[0] == 'L'; });
        return errors;
    }

private:
    std::mutex mutex_;
    std::vector<std::string> lines_;
};
