// While `on` is true, logs once a second how long the frames took.
#pragma once

#include <cstdint>

namespace engine {

class Profiler {
public:
    Profiler();

    bool on = false;

private:
    void MeasureFrame();
    void LogEachSecond();

    double frameStart_ = 0;
    double nextLine_ = 0;
    double sum_ = 0, longest_ = 0;
    int32_t frames_ = 0;
};

}  // namespace engine
