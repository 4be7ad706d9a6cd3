// The time that animated bodies take while nobody looks at them, compared with the same bodies when every pose is read.
#include "Compare.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/object/Runtime.h"

namespace engine::bench {
namespace {

constexpr int bodies = 200, bones = 30;

// Builds a looping clip of length 1 with one rotation track per bone.
Ptr<AnimationClip> MakeClip() {
    auto clip = New<AnimationClip>();
    clip->SetName("run");
    clip->length = 1;
    clip->wrap = AnimationClip::Wrap::Loop;
    std::string path;
    for (int i = 0; i < bones; ++i) {
        // Paths grow with the depth: "bone", "bone/bone" and so on up to 30 parts. They match the
        // chain of nested objects that the test builds, so bones and names must change together.
        path += i == 0 ? "bone" : "/bone";
        // Keys at 0, 0.5 and 1: no turn, half a turn about y, no turn. Equal first and last keys
        // let the loop close without a jump.
        clip->poses.push_back(
            {path, AnimationClip::PoseTrack::Part::Rotation, {0, 0.5f, 1}, {{0, 0, 0, 1}, {0, 1, 0, 0}, {0, 0, 0, 1}}});
    }
    return clip;
}

TEST(Clips, UnseenBodiesCostLittle) {
    Runtime runtime;
    std::vector<Transform*> hands;
    auto clip = MakeClip();
    for (int i = 0; i < bodies; ++i) {
        SceneObject* body = runtime.Create("body");
        Transform* parent = &body->GetTransform();
        for (int k = 0; k < bones; ++k) {
            Transform* bone = &runtime.Create("bone")->GetTransform();
            bone->SetParent(parent, false);
            parent = bone;
        }
        // After the loop this is the innermost bone, whose position depends on all bones above it.
        hands.push_back(parent);
        auto* player = body->AddComponent<ClipPlayer>();
        player->AddClip(clip);
        player->Play();
    }
    // Asking for each hand's position forces the poses to be worked out. DoNotOptimize keeps the
    // compiler from dropping the unused result.
    auto readPoses = [&] {
        runtime.Step(0.01);
        for (Transform* hand : hands) benchmark::DoNotOptimize(hand->Position());
    };
    // Without readers the same step may take a tenth of the time at most, which fails if poses are
    // computed before anybody asks.
    EXPECT_LE(MeasureRatio("a frame with 200 animated bodies out of sight", readPoses, [&] { runtime.Step(0.01); }),
              0.1);
    EXPECT_EQ(CountAllocations([&] { runtime.Step(0.01); }), 0);
}

}  // namespace
}  // namespace engine::bench
