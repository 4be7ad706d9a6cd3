// Methods to be called by name after a time of game time.
#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "engine/object/Ref.h"

namespace engine {

class Component;
struct Member;

// Whether a time has come. The clock is a sum of many steps: what it lacks by rounding must not cost a frame.
inline constexpr double rounding = 1e-7;
inline bool IsDue(double due, double now) { return due <= now + rounding; }

class TimedCalls {
public:
    // A negative period means once.
    void Add(Component& component, std::string_view method, double delay, double period);
    void Cancel(const Component& component, std::string_view method);
    void CancelAll(const Component& component);
    bool Pending(const Component& component, std::string_view method) const;

    void BeginFrame(uint64_t frame, double now) { frame_ = frame, now_ = now; }
    // Runs what is due, in order of due time, then of scheduling.
    void Step();

private:
    struct Call {
        Ref<Component> component;
        const Member* method;
        double due;
        double period;
        uint64_t serial;
        uint64_t notIn;  // the frame that scheduled or ran it
    };

    std::vector<Call> calls_;                       // in order of scheduling; cancelled ones have no component
    std::vector<std::pair<double, uint64_t>> due_;  // while a step runs
    uint64_t frame_ = 0;
    uint64_t serial_ = 0;
    double now_ = 0;
};

}  // namespace engine
