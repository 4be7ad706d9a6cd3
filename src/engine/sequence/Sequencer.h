// Plays the timeline of a cutscene: the SequenceEvents on and below its object, each at its time. Those of another
// sequencer below it are that one's.
//
// A sequence always ends: by itself when all is over, when somebody stops it, or with its object. However that comes
// about, its events put back what they have changed, the last one first, and then all who wait are told.
#pragma once

#include <vector>

#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace engine {

class SequenceEvent;

class Sequencer : public Component {
public:
    static void Describe(Type<Sequencer>& type);

    float duration = 0;  // seconds, where it is to go on after its last event
    std::vector<Callback<void(Ref<Sequencer>)>> finished;

    // From the beginning, also when it plays already. Its first events happen inside the call. When an event asks for
    // it while all is put back at the end, it begins after that. Does nothing while the component is switched off.
    void Play();
    // The same, unless what limits its plays (PlayLimit) forbids it.
    void PlayWithCountLimit();
    void Stop();
    bool IsPlaying() const { return playing_; }
    // Seconds of game time since the start of the sequence.
    float RunningTime() const { return float(time_); }

    void OnFrame() override;
    void OnDisabled() override { Stop(); }

private:
    // What has begun and is not over.
    struct Lasting {
        Ref<SequenceEvent> event;
        double since;
    };

    void Begin();
    void Advance();
    void PutBack();

    std::vector<Ref<SequenceEvent>> events_;  // by their times
    size_t next_ = 0;
    std::vector<Lasting> lasting_;
    double time_ = 0;
    bool playing_ = false;
    bool putsBack_ = false;
    bool again_ = false;  // asked for meanwhile
    uint64_t plays_ = 0;
    uint64_t startedIn_ = 0;  // the frame
};

// Beside a sequencer: says how often it plays.
class PlayLimit : public Component {
public:
    static void Describe(Type<PlayLimit>& type) { type.Base<Component>(); }

    // Whether it may play now; counts the play.
    virtual bool TakePlay() = 0;
};

}  // namespace engine
