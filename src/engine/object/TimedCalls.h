// Methods to be called by name after a time of game time.
#pragma once

#include <string_view>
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
    TimedCalls() : calls_(1) {}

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
        const Member* method = nullptr;  // none = idle
        double due = 0;
        double period = 0;
        uint64_t serial = 0;
        uint64_t notIn = 0;  // the frame that scheduled or ran it
        uint32_t next = 0;   // of the same component, or the next idle one; 0 = none
    };
    // Its turn in the queue, where the first to come is at the front. One that was cancelled stays there until then.
    struct Turn {
        double due;
        uint64_t serial;
        uint32_t call;
    };
    static bool Later(const Turn& a, const Turn& b) { return a.due != b.due ? a.due > b.due : a.serial > b.serial; }

    bool Waits(const Turn& turn) const { return calls_[turn.call].serial == turn.serial && calls_[turn.call].method; }
    // The first call that waits for a component; none for one that is gone.
    static uint32_t First(const Component& component);
    void Queue(uint32_t call);
    void Run(const Turn& turn);
    // Takes a call out of its component's list and out of use.
    void End(uint32_t call);

    std::vector<Call> calls_;  // the first stands for none
    uint32_t idle_ = 0;
    size_t waiting_ = 0;
    std::vector<Turn> queue_;
    std::vector<Turn> due_, held_;  // while a step runs
    uint64_t frame_ = 0;
    uint64_t serial_ = 0;
    double now_ = 0;
};

}  // namespace engine
