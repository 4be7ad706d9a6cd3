// Plays the timeline of a cutscene: the SequenceEvents on and below its object, each at its time. Events below another
// sequencer belong to that one.
//
// A sequence always ends: when all of its events are over, when `Stop` is called, or when its object becomes inactive
// or is destroyed. In each case its events put back what they have changed, the last one first, and then the callbacks
// in `finished` are called.
#pragma once

#include <vector>

#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace engine {

class SequenceEvent;

class Sequencer : public Component {
public:
    static void Describe(Type<Sequencer>& type);

    float duration = 0;  // least duration in seconds, for a sequence that goes on after its last event
    std::vector<Callback<void(Ref<Sequencer>)>> finished;

    // Plays the sequence from its beginning, even if it is already playing. Its first events happen inside the call.
    // When an event calls this while the sequence puts everything back at its end, it begins after that. Does nothing
    // while the component is disabled.
    void Play();
    // Plays the sequence, unless a PlayLimit on the same object forbids it.
    void PlayWithCountLimit();
    void Stop();
    bool IsPlaying() const { return playing_; }
    // Seconds of game time since the start of the sequence.
    float ElapsedSeconds() const { return float(time_); }

    void OnFrame() override;
    void OnDisabled() override { Stop(); }

private:
    // An event that has begun and is not over.
    struct RunningEvent {
        Ref<SequenceEvent> event;
        double startTime;
    };

    void Begin();
    void UpdateEvents();
    void StopAndUndoEvents();

    std::vector<Ref<SequenceEvent>> events_;  // sorted by time
    size_t nextEvent_ = 0;
    std::vector<RunningEvent> runningEvents_;
    double time_ = 0;
    bool playing_ = false;
    bool isStoppingEvents_ = false;
    bool mustPlayAgain_ = false;  // `Play` was called while `isStoppingEvents_`
    uint64_t advanceCount_ = 0;
    uint64_t startedFrame_ = 0;
};

// The base of components that limit how often the sequencer on the same object plays.
class PlayLimit : public Component {
public:
    static void Describe(Type<PlayLimit>& type) { type.Base<Component>(); }

    // Returns whether the sequence may play now, and counts that as a play.
    virtual bool TryCountPlay() = 0;
};

}  // namespace engine
