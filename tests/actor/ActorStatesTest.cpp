// The states of a character, which of them may follow which, and the clips that show them.
#include <gtest/gtest.h>

#include "actor/ActorHits.h"
#include "actor/ActorOutfit.h"
#include "actor/PlayerObj.h"
#include "combat/BehitParam.h"
#include "core/EventParameter.h"
#include "core/LuaMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "motion/ActorState.h"
#include "motion/IActorState.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

// A character whose lower part walks while the upper one aims.
struct Tower : ActorObj {
    static void Describe(engine::Type<Tower>& type) { type.Base<ActorObj>(); }
    bool HasTwoPartBody() const override { return true; }
};

class ActorStates : public PackedContent {
protected:
    ActorStates() {
        Pack({{"Lua/main.lua", R"(
            ConfigData = {NpcConfig = {Model = {
                [11] = {size = 10000, type = 0, san_born = "", san_idle = "", san_walk = "run"},
                [12] = {size = 10000, type = 0, san_born = "wave", san_idle = "sit", san_walk = ""}}}})"}});
        AddClips(actor->Owner());
    }
    static void AddClips(engine::SceneObject& body) {
        auto* clips = body.AddComponent<engine::ClipPlayer>();
        for (std::string name : {"stand", "idle", "run", "sit", "wave"}) {
            auto clip = engine::New<engine::AnimationClip>();
            clip->SetName(name);
            clip->length = 1;
            if (name != "idle" && name != "wave") clip->wrap = engine::AnimationClip::Wrap::Loop;
            clips->AddClip(clip);
        }
    }
    void Play(double seconds) {
        for (double end = runtime.Time().time + seconds - 0.01; runtime.Time().time < end;) runtime.Step(0.25);
    }
    std::string PlayingClips() {
        std::string playing;
        for (const auto& clip : actor->GetComponent<engine::ClipPlayer>()->States()) {
            if (clip->Playing()) playing += clip->Name() + ' ';
        }
        return playing;
    }

    ActorObj* actor = runtime.Create("somebody")->AddComponent<ActorObj>();
};

TEST_F(ActorStates, SplitCharacterAnimatesBothParts) {
    engine::SceneObject* body = runtime.Create("tower");
    std::vector<engine::ClipPlayer*> parts;
    for (const char* name : {"upper", "base"}) {
        engine::SceneObject* part = runtime.Create(name);
        part->GetTransform().SetParent(&body->GetTransform());
        AddClips(*part);
        parts.push_back(part->GetComponent<engine::ClipPlayer>());
    }
    auto* tower = body->AddComponent<Tower>();
    tower->Init(11, 1, 3, "", false);
    tower->PlayAction("run", false);
    for (auto* part : parts) EXPECT_TRUE(part->IsPlaying("run"));
}

TEST_F(ActorStates, StandingCharacterPlaysIdleClips) {
    actor->Init(11, 1, 2, "", false);
    Play(10);
    EXPECT_EQ(PlayingClips(), "stand ");
    Play(1);
    EXPECT_EQ(PlayingClips(), "idle ");
    Play(1);
    EXPECT_EQ(PlayingClips(), "stand ") << "once it has ended";
    actor->Init(12, 1, 2, "", false);
    Play(1);
    EXPECT_EQ(PlayingClips(), "sit ") << "as the model's row has it";
}

TEST_F(ActorStates, InvalidStateChangesAreRefused) {
    EXPECT_EQ(actor->curActorState(), AS_NONE);
    actor->Init(11, 1, 2, "", false);
    EXPECT_TRUE(actor->IsStanding());
    for (ACTOR_STATE invalidState : {AS_NONE, static_cast<ACTOR_STATE>(19)}) {
        EXPECT_FALSE(actor->ChangeState(invalidState));
        EXPECT_TRUE(actor->IsStanding());
    }
    EXPECT_TRUE(actor->Run());
    Play(0.5);
    EXPECT_EQ(PlayingClips(), "run ");
    for (bool isMainPlayer : {false, true}) {
        actor->mActorType = isMainPlayer ? AT_LOCAL_PLAYER : AT_MONSTER;
        EXPECT_EQ(actor->GetActorState(AS_RUN)->CanChangeState(StateParameter(AS_BEHIT)), !isMainPlayer);
        EXPECT_TRUE(actor->GetActorState(AS_RUN)->CanChangeState(StateParameter(AS_STAND)));
    }
}

TEST_F(ActorStates, WingAnimationStopsDuringDeath) {
    actor->Init(12, 1, 1, "", false);
    engine::SceneObject* wings = runtime.Create("wings");
    AddClips(*wings);
    actor->Outfit().Wing.model = wings;
    auto wingClip = wings->GetComponent<engine::ClipPlayer>()->State("stand");
    actor->Hits().Die(0, nullptr, nullptr, nullptr);
    EXPECT_FALSE(wingClip->Playing());
    actor->EnterState(StateParameter::ForRevival());
    EXPECT_TRUE(wingClip->Playing());
}

TEST_F(ActorStates, CutscenesPlayTheirClips) {
    actor->Init(11, 1, 2, "", false);
    for (ACTOR_STATE state : {AS_STORY_PLAY_ANIM, AS_STORY_PLAY_ANIM_LOOP}) {
        StateParameter wave(state);
        wave.animInStory = "wave";
        EXPECT_TRUE(actor->RequestChangeState(wave));
        Play(0.75);
        EXPECT_EQ(PlayingClips(), "wave ");
        Play(1);
        EXPECT_EQ(PlayingClips(), state == AS_STORY_PLAY_ANIM ? "" : "wave ");
    }
    actor->ChangeState(AS_STORY_STAND);
    Play(3);
    EXPECT_EQ(PlayingClips(), "idle ");
}

}  // namespace
}  // namespace QEND
