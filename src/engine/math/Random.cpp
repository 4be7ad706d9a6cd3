#include "engine/math/Random.h"

#include <chrono>
#include <functional>
#include <thread>

namespace engine {

Random& Random::OfThread() {
    // Threads started within one tick of the clock still differ by their ids.
    thread_local Random random(
        static_cast<int32_t>(std::chrono::system_clock::now().time_since_epoch().count() ^
                             std::hash<std::thread::id>()(std::this_thread::get_id()) * 0x9E3779B97F4A7C15 >> 32));
    return random;
}

Vec3 Random::PointInUnitSphere() {
    for (;;) {
        Vec3 point{Range(-1.0f, 1.0f), Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
        if (SquaredLength(point) <= 1) return point;
    }
}

}  // namespace engine
