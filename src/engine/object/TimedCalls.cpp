/*
 * Keeps calls to component methods in reusable slots and makes them once the game clock has
 * reached their time. A waiting call is reachable in two ways: through its component's linked
 * list, which cancelling walks, and through a heap ordered by time and then by serial. Cancelling
 * frees the slot but leaves the heap entry behind, and the entry is known as dead because its
 * serial no longer matches. Step compares with the frame and time last given to SetFrame, and
 * takes all due entries out of the heap before it runs the first.
 */
#include "engine/object/TimedCalls.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {

void TimedCalls::Add(Component& component, std::string_view method, double delay, double period) {
    const Member* member = component.GetType().Find(method);
    // Run passes an empty argument list, so a method that needs arguments is refused here.
    if (!member || member->kind != Member::Kind::Method || !TypeInfo::AcceptsArguments(*member, 0)) {
        log::Error(component.GetType().Name() + " has no method " + std::string(method) + " to call later");
        return;
    }
    uint32_t call = firstFreeCall_;
    if (call) {
        firstFreeCall_ = calls_[call].next;
    } else {
        call = static_cast<uint32_t>(calls_.size());
        calls_.emplace_back();
    }
    // A negative delay counts as 0. Storing the current frame makes even a call without delay wait
    // for another frame.
    calls_[call] = {&component, member, now_ + (delay > 0 ? delay : 0), period,
                    ++serial_,  frame_, component.firstTimedCall_};
    component.firstTimedCall_ = call;
    ++pendingCount_;
    Queue(call);
}

uint32_t TimedCalls::FirstCallOf(const Component& component) {
    return Ref<Component>(const_cast<Component*>(&component)) ? component.firstTimedCall_ : 0;
}

void TimedCalls::Queue(uint32_t call) {
    // With 10 calls pending, the sweep starts above 84 entries. Erasing breaks the heap order, so
    // the heap is rebuilt.
    if (queue_.size() > 2 * pendingCount_ + 64) {  // most were cancelled
        std::erase_if(queue_, [this](const QueueEntry& entry) { return IsCancelled(entry); });
        std::make_heap(queue_.begin(), queue_.end(), IsLater);
    }
    queue_.push_back({calls_[call].due, calls_[call].serial, call});
    std::push_heap(queue_.begin(), queue_.end(), IsLater);
}

void TimedCalls::RemoveCall(uint32_t index) {
    Call& call = calls_[index];
    if (Component* component = call.component.Get()) {
        uint32_t* at = &component->firstTimedCall_;
        while (*at != index) at = &calls_[*at].next;
        *at = call.next;
    }
    // The reset clears the serial and the method, which turns a heap entry for this slot into a
    // cancelled one.
    call = Call();
    call.next = firstFreeCall_;
    firstFreeCall_ = index;
    --pendingCount_;
}

void TimedCalls::Cancel(const Component& component, std::string_view method) {
    for (uint32_t call = FirstCallOf(component); call;) {
        // Read before the removal, which reuses `next` for the list of free slots.
        const uint32_t next = calls_[call].next;
        if (calls_[call].method->name == method) RemoveCall(call);
        call = next;
    }
}

void TimedCalls::CancelAll(const Component& component) {
    while (uint32_t call = FirstCallOf(component)) RemoveCall(call);
}

bool TimedCalls::IsPending(const Component& component, std::string_view method) const {
    for (uint32_t call = FirstCallOf(component); call; call = calls_[call].next) {
        if (calls_[call].method->name == method) return true;
    }
    return false;
}

void TimedCalls::Step() {
    due_.clear();
    postponed_.clear();
    while (!queue_.empty() && IsDue(queue_.front().due, now_)) {
        std::pop_heap(queue_.begin(), queue_.end(), IsLater);
        const QueueEntry entry = queue_.back();
        queue_.pop_back();
        if (IsCancelled(entry)) continue;
        const Call& call = calls_[entry.call];
        if (!call.component)
            RemoveCall(entry.call);
        else
            (call.skipFrame == frame_ || call.component->WillBeDestroyed() ? postponed_ : due_).push_back(entry);
    }
    // Put back after the loop: they are still due, so inside it they would be popped again without
    // end.
    for (const QueueEntry& entry : postponed_) Queue(entry.call);
    // These calls may add others, which wait for the next frame, and cancel some that would follow.
    for (size_t i = 0; i < due_.size(); ++i) Run(due_[i]);
}

void TimedCalls::Run(const QueueEntry& entry) {
    if (IsCancelled(entry)) return;
    Call& call = calls_[entry.call];
    // Copied, as the method may add calls and so move `calls_` in memory.
    const Ref<Component> component = call.component;
    const Member* method = call.method;
    if (!component) return RemoveCall(entry.call);
    // An earlier call in this step has marked the component for destruction. The call stays in the queue, as the object
    // may still be moved out of the tree that ends.
    if (component->WillBeDestroyed()) return Queue(entry.call);
    // A single call gives up its slot first, so its method can add itself anew.
    if (call.period < 0) {
        RemoveCall(entry.call);
    } else {
        // A repeated call that comes late keeps its rhythm, and leaves out the calls that it has missed.
        if (call.period > 0) call.due += call.period * (std::floor((now_ + DueTolerance - call.due) / call.period) + 1);
        // With due 1.0, period 0.5 and now 2.2, the line above adds three periods and gives 2.5. A
        // period too small to pass the tolerance counts from now instead.
        if (call.period == 0 || IsDue(call.due, now_)) call.due = now_ + call.period;
        call.skipFrame = frame_;
        Queue(entry.call);
    }
    // Comes last, so that a repeated method can cancel its own next call.
    RunAndLogFailure(method->name, [&] { TypeInfo::Call(*method, static_cast<Object*>(component.Get()), {}); });
}

}  // namespace engine
