#include "engine/sequence/Sequencer.h"

#include "engine/object/Runtime.h"

namespace engine {

void Sequencer::Describe(Type<Sequencer>& type) {
    type.Base<Component>()
        .State("finished", &Sequencer::finished)
        .Property("isPlaying", &Sequencer::IsPlaying)
        .Property("runningTime", &Sequencer::RunningTime)
        .Method("Play", &Sequencer::Play);
}

void Sequencer::Play() {
    playing_ = true;
    startedIn_ = Runtime::Current().Time().frame;
}

void Sequencer::OnFrame() {
    if (!playing_ || startedIn_ == Runtime::Current().Time().frame) return;
    playing_ = false;
    auto told = finished;
    for (const auto& call : told) Guard(GetType().Name(), [&] { call(this); });
}

}  // namespace engine
