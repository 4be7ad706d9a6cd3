// Plays the timeline of a cutscene. Timelines are not played yet: a sequence is over in the frame after its start, so
// that whoever waits for its end goes on.
#pragma once

#include <vector>

#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace engine {

class Sequencer : public Component {
public:
    static void Describe(Type<Sequencer>& type);

    // Told when the sequence is over.
    std::vector<Callback<void(Ref<Sequencer>)>> finished;

    void Play();
    bool IsPlaying() const { return playing_; }
    // Seconds since the start of the sequence.
    float RunningTime() const { return 0; }

    void OnFrame() override;

private:
    bool playing_ = false;
    uint64_t startedIn_ = 0;  // the frame
};

}  // namespace engine
