#include "engine/sequence/Sequencer.h"

#include <gtest/gtest.h>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

TEST(Sequencers, EndInTheNextFrameAlsoWhileTheGameStands) {
    Runtime runtime;
    auto* sequence = runtime.Create()->AddComponent<Sequencer>();
    int ended = 0;
    sequence->finished = {Callback<void(Ref<Sequencer>)>([&](Ref<Sequencer> which) {
        ended += which == sequence;
        sequence->finished.clear();
    })};
    runtime.SetTimeScale(0);
    runtime.Step(0.1);
    sequence->Play();
    EXPECT_TRUE(sequence->IsPlaying());
    EXPECT_EQ(ended, 0);
    runtime.Step(0.1);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(sequence->IsPlaying());
    runtime.Step(0.1);
    EXPECT_EQ(ended, 1);
}

}  // namespace
}  // namespace engine
