// What the timeline of a cutscene does with the game (engine::Sequencer): it leads those who stand in the world, lets
// them speak and announces the boss. When the sequence ends, wherever it is by then, the server's world is back: nobody
// plays a part any more, and people and monsters stand where they stood. The player stays where the story has led him,
// since the server knows of that.
#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/sequence/SequenceEvent.h"

namespace QEND {

class ActorObj;

// --- About somebody in the world

class StoryActorEvent : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryActorEvent>& type);

    int32_t ConfigID = 0;  // 0: the main player; else the first monster, person or pet of this row

    void OnStop() override;

protected:
    // Nobody before the map has come up, or when there is no such one.
    ActorObj* FindActor();

    engine::Ref<ActorObj> actor;

private:
    // Whether this event has moved him, and nobody else since.
    virtual bool HasMoved() const { return false; }

    int32_t m_entityID = 0;  // his stay in the world
    bool m_autoMove = false;
    engine::Vec3 m_place;  // before
    engine::Quat m_rotation;
};

// He plays a clip, once or until somebody wants something else of him.
class StoryPlayAnim : public StoryActorEvent {
public:
    static void Describe(engine::Type<StoryPlayAnim>& type);

    bool IsLoop = false;
    std::string AnimName;

    std::string Missing() const override { return AnimName.empty() ? "\"AnimName\", a clip to play" : ""; }
    void OnFire() override;
};

// He stands there at once. The server hears it of the main player.
class StorySetPositoin : public StoryActorEvent {
public:
    static void Describe(engine::Type<StorySetPositoin>& type);

    engine::Ref<engine::Transform> DstPos;  // where, and how he is turned

    std::string Missing() const override { return DstPos ? "" : "\"DstPos\", an object to go to"; }
    void OnFire() override;

private:
    bool HasMoved() const override;
};

// He walks there and waits.
class StoryMoveTo : public StoryActorEvent {
public:
    static void Describe(engine::Type<StoryMoveTo>& type);

    engine::Ref<engine::Transform> DstPos;

    std::string Missing() const override { return DstPos ? "" : "\"DstPos\", an object to go to"; }
    void OnFire() override;
    void OnStop() override;

private:
    bool HasMoved() const override;
    engine::Task Watch();

    engine::Vec3 dstPos;
    float fireTime = 0;  // of the sequence
    engine::Task co;
    bool m_walks = false;
};

// --- About the object that it affects

class StoryGameObjectMoveTo : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryGameObjectMoveTo>& type);

    engine::Ref<engine::Transform> DstPos;

    std::string Missing() const override { return DstPos ? "" : "\"DstPos\", an object to go to"; }
    void OnFire() override;
    void OnStop() override;

private:
    engine::Task Watch();
    void Loop(const char* clip) const;

    engine::Vec3 dst, angle;
    float fireTime = 0;
    engine::Task co;
    bool m_walks = false;
};

class StoryGameObjectPlayAnimEvent : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryGameObjectPlayAnimEvent>& type);

    engine::Ptr<engine::AnimationClip> animationClip;
    engine::AnimationClip::Wrap wrapMode = engine::AnimationClip::Wrap::Once;
    float playbackSpeed = 1;

    std::string Missing() const override { return animationClip ? "" : "\"animationClip\", a clip to play"; }
    void OnFire() override;
    void OnProcess(float seconds) override;
    void OnStop() override;

private:
    struct Before {
        engine::Ptr<engine::ClipState> state;
        engine::AnimationClip::Wrap wrap;
        float speed;
    };
    std::vector<Before> m_before;
};

// --- About the game

class StoryNpcTalkEvent : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryNpcTalkEvent>& type);

    int32_t NPCTalkID = 0;  // his row

    std::string Missing() const override { return NPCTalkID != 0 ? "" : "\"NPCTalkID\", a row of t_npc"; }
    void OnFire() override;
};

// Scripts show it.
class StoryBossName : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryBossName>& type) { type.Base<engine::SequenceEvent>(); }
    void OnFire() override;
};

// Says whether people stroll instead of running.
class SetInStory : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<SetInStory>& type);

    bool IsIn = false;

    void OnFire() override;
    void OnStop() override;
};

// Does nothing, for sequences that have it: CutSceneManager alone shows and hides the stick.
class StoryEnableJoyStick : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryEnableJoyStick>& type);
    bool IsEnable = false;
};

}  // namespace QEND
