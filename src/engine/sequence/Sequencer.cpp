/*
 * Runs the events of a sequence against game time. Play undoes an earlier run and calls Begin,
 * which collects and sorts the events and fires the first ones; OnFrame then advances the time
 * until Stop. UpdateEvents takes events from `events_` into `runningEvents_` and out again, while
 * `nextEvent_` counts those that have begun and so need OnStop. Hooks may call Play and Stop from
 * inside these methods, so the state is updated before they run.
 */
#include "engine/sequence/Sequencer.h"

#include <algorithm>
#include <utility>

#include "engine/object/Runtime.h"
#include "engine/sequence/SequenceEvent.h"

namespace engine {

void Sequencer::Describe(Type<Sequencer>& type) {
    type.Base<Component>()
        .Fields<&Sequencer::duration>()
        .ScriptOnlyFields<&Sequencer::finished>()
        .Property("isPlaying", &Sequencer::IsPlaying)
        .Property("runningTime", &Sequencer::ElapsedSeconds)
        .Methods<&Sequencer::Play, &Sequencer::PlayWithCountLimit, &Sequencer::Stop>();
}

void Sequencer::Play() {
    if (!Running()) return log::Warning("a sequence that is switched off does not play: " + Owner().Name());
    if (isStoppingEvents_) {
        mustPlayAgain_ = true;
        return;
    }
    // Unlike Stop, a restart does not call `finished`. If an OnStop calls Play in here, that only
    // sets `mustPlayAgain_`, which Begin clears, so the sequence starts once.
    StopAndUndoEvents();
    Begin();
}

void Sequencer::Begin() {
    mustPlayAgain_ = false;
    playing_ = true;
    startedFrame_ = Runtime::Current().Time().frame;
    time_ = 0;
    nextEvent_ = 0;
    auto events = Owner().FindAllBelow<SequenceEvent>(true);
    std::erase_if(events, [&](const SequenceEvent* event) { return event->Sequence() != this; });
    std::ranges::stable_sort(events, {}, &SequenceEvent::time);
    for (SequenceEvent* event : events) {
        // Hooks such as those of SequenceShow use AffectedObject without checking it for null.
        if (!event->AffectedObject) event->AffectedObject = &event->Owner();
    }
    events_.assign(events.begin(), events.end());
    UpdateEvents();
}

void Sequencer::PlayWithCountLimit() {
    auto* limit = GetComponent<PlayLimit>();
    // A sequencer that is not running goes straight to Play for the warning, without using up a
    // count.
    if (!Running() || !limit || limit->TryCountPlay()) Play();
}

void Sequencer::OnFrame() {
    if (!playing_ || startedFrame_ == Runtime::Current().Time().frame) return;
    time_ += Runtime::Current().Time().step;
    UpdateEvents();
    if (nextEvent_ == events_.size() && runningEvents_.empty() && time_ >= duration) Stop();
}

// Events may stop the sequence, start it anew, or end others.
void Sequencer::UpdateEvents() {
    auto callEvent = [](const Ref<SequenceEvent>& event, auto&& call) {
        if (event) RunAndLogFailure(event->GetType().Name(), [&] { call(*event); });
    };
    // A hook that restarts the sequence leads back into this method and raises the count. The
    // outer call then ends instead of going on with the new lists.
    const uint64_t updateNumber = ++advanceCount_;
    auto goesOn = [&] { return playing_ && advanceCount_ == updateNumber; };
    // Running events come first, so that one that is over gets its OnEnd before the next one gets
    // its OnFire.
    for (size_t i = 0; goesOn() && i < runningEvents_.size();) {
        const auto [event, since] = runningEvents_[i];
        const double elapsed = time_ - since;
        // A duration may change meanwhile.
        const double length = event ? event->duration : 0;
        // An event with time 1 and duration 0.5 that fires in a frame at 1.2 is over at 1.55: 0.55
        // have passed since 1, and its last OnProcess gets 0.5.
        if (elapsed < length) {
            callEvent(event, [&](SequenceEvent& now) { now.OnProcess(float(elapsed)); });
            ++i;
            continue;
        }
        runningEvents_.erase(runningEvents_.begin() + std::ptrdiff_t(i));
        callEvent(event, [&](SequenceEvent& now) {
            now.OnProcess(float(length));
            now.OnEnd();
        });
    }
    while (goesOn() && nextEvent_ < events_.size()) {
        const Ref<SequenceEvent> event = events_[nextEvent_];
        if (event && event->time > time_) break;
        // Counted before OnFire, so that an event that stops the sequence there gets its own
        // OnStop, too.
        ++nextEvent_;
        // An event that begins late, between two frames, still ends on time.
        if (event) runningEvents_.push_back({event, std::max(0.0f, event->time)});
        callEvent(event, [](SequenceEvent& now) { now.OnFire(); });
    }
}

void Sequencer::Stop() {
    if (!playing_) return;
    StopAndUndoEvents();
    const Ref<Sequencer> self(this);
    const auto callbacks = finished;
    for (const auto& call : callbacks) RunAndLogFailure(GetType().Name(), [&] { call(self); });
    // A callback may have destroyed the sequencer or played it already, and after OnDisabled it
    // may no longer be running.
    if (self && mustPlayAgain_ && !playing_ && Running()) Begin();
}

void Sequencer::StopAndUndoEvents() {
    playing_ = false;
    isStoppingEvents_ = true;
    runningEvents_.clear();
    const auto events = std::exchange(events_, {});
    for (size_t i = std::exchange(nextEvent_, 0); i-- > 0;) {
        if (events[i]) RunAndLogFailure(events[i]->GetType().Name(), [&] { events[i]->OnStop(); });
    }
    isStoppingEvents_ = false;
}

}  // namespace engine
