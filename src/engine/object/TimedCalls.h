// Calls methods of components by their names, after so many seconds of game time.
#pragma once

#include <string_view>
#include <vector>

#include "engine/object/Ref.h"

namespace engine {

class Component;
struct Member;

// Returns whether a time has come. The clock is the sum of many steps: what it lacks by rounding must not cost a frame.
inline constexpr double DueTolerance = 1e-7;
inline bool IsDue(double due, double now) { return due <= now + DueTolerance; }

class TimedCalls {
public:
    TimedCalls() : calls_(1) {}

    // Calls a method after `delay` seconds, and then again each `period` seconds: in every frame with 0, only once with
    // a negative period.
    void Add(Component& component, std::string_view method, double delay, double period);
    void Cancel(const Component& component, std::string_view method);
    void CancelAll(const Component& component);
    bool IsPending(const Component& component, std::string_view method) const;

    void SetFrame(uint64_t frame, double now) { frame_ = frame, now_ = now; }
    // Makes the calls that are due, in order of their time, and of those for the same time the one first that was added
    // first.
    void Step();

private:
    struct Call {
        Ref<Component> component;
        const Member* method = nullptr;  // null = not in use
        double due = 0;
        double period = 0;
        uint64_t serial = 0;
        uint64_t skipFrame = 0;  // the frame in which it was added or last made, in which it isn't made again
        uint32_t next = 0;       // the next call of the same component, or the next one that is not in use; 0 = none
    };
    // A place in the queue, which has the earliest call in front. A cancelled call keeps its place until its time
    // comes.
    struct QueueEntry {
        double due;
        uint64_t serial;
        uint32_t call;
    };
    static bool IsLater(const QueueEntry& a, const QueueEntry& b) {
        return a.due != b.due ? a.due > b.due : a.serial > b.serial;
    }

    bool IsCancelled(const QueueEntry& entry) const {
        return calls_[entry.call].serial != entry.serial || !calls_[entry.call].method;
    }
    // Returns the first call that waits for this component; 0 if there is none, or if the component is gone.
    static uint32_t FirstCallOf(const Component& component);
    void Queue(uint32_t call);
    void Run(const QueueEntry& entry);
    // Takes a call out of its component's list, and frees its place in `calls_`.
    void RemoveCall(uint32_t index);

    std::vector<Call> calls_;  // the first one is never used, as 0 means none
    uint32_t firstFreeCall_ = 0;
    size_t pendingCount_ = 0;
    std::vector<QueueEntry> queue_;
    std::vector<QueueEntry> due_, postponed_;  // while a step runs
    uint64_t frame_ = 0;
    uint64_t serial_ = 0;
    double now_ = 0;
};

}  // namespace engine
