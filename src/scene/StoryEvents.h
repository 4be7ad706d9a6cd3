// Events on the timeline of a cutscene (engine::Sequencer): they lead characters in the world, let them speak and
// announce the boss. When the sequence ends, at whatever point, nobody plays a part any more, and people and monsters
// stand where they stood before. The player stays where the story has led him, since the server knows of that.
#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/sequence/SequenceEvent.h"

namespace QEND {

class ActorObj;

// --- Events for a character in the world

// The base of the events for a character in the world, whom it finds by ConfigID.
class StoryActorEvent : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryActorEvent>& type);

    int32_t ConfigID = 0;  // 0: the main player; else the first monster, person or pet with this row

    void OnStop() override;

protected:
    // Returns the character, and notes where he stands, for OnStop. Null before the map has come up, or if there is no
    // such character.
    ActorObj* FindActorAndNotePose();

    engine::Ref<ActorObj> actor;

private:
    // Returns whether this event has moved the character, and nothing else since.
    virtual bool WasLastToMoveActor() const { return false; }

    int32_t m_entityID = 0;  // the EntityID of his present stay in the world; 0 without one
    bool m_previousAutoMove = false;
    engine::Vec3 m_previousPosition;  // where he stood before the event
    engine::Quat m_previousRotation;
};

// Makes a character play a clip, once or until something else gives him another state.
class StoryPlayAnim : public StoryActorEvent {
public:
    static void Describe(engine::Type<StoryPlayAnim>& type);

    bool IsLoop = false;
    std::string AnimName;

    std::string MissingSettingText() const override { return AnimName.empty() ? "\"AnimName\", a clip to play" : ""; }
    void OnFire() override;
};

// Puts a character to a place at once. If he is the main player, the server is told.
class StorySetPositoin : public StoryActorEvent {
public:
    static void Describe(engine::Type<StorySetPositoin>& type);

    engine::Ref<engine::Transform> DstPos;  // the place, and how he is turned there

    std::string MissingSettingText() const override { return DstPos ? "" : "\"DstPos\", an object to go to"; }
    void OnFire() override;

private:
    bool WasLastToMoveActor() const override;
};

// Makes a character walk to a place and wait there.
class StoryMoveTo : public StoryActorEvent {
public:
    static void Describe(engine::Type<StoryMoveTo>& type);

    engine::Ref<engine::Transform> DstPos;

    std::string MissingSettingText() const override { return DstPos ? "" : "\"DstPos\", an object to go to"; }
    void OnFire() override;
    void OnStop() override;

private:
    bool WasLastToMoveActor() const override;
    engine::Task StandOnArrival();

    engine::Vec3 dstPos;
    float fireTime = 0;  // the sequence's time at which he set out, in seconds
    engine::Task m_arrivalTask;
    bool m_isWalking = false;
};

// --- Events for AffectedObject

// Makes AffectedObject walk to a place and wait there. That object needs a component such as NpcObj.
class StoryGameObjectMoveTo : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryGameObjectMoveTo>& type);

    engine::Ref<engine::Transform> DstPos;

    std::string MissingSettingText() const override { return DstPos ? "" : "\"DstPos\", an object to go to"; }
    void OnFire() override;
    void OnStop() override;

private:
    engine::Task StandOnArrival();
    void Loop(const char* clip) const;

    engine::Vec3 dst, angle;
    float fireTime = 0;
    engine::Task m_arrivalTask;
    bool m_isWalking = false;
};

// Makes AffectedObject, which needs a ClipPlayer, play a clip. The event lasts as long as the clip, unless that loops.
class StoryGameObjectPlayAnimEvent : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryGameObjectPlayAnimEvent>& type);

    engine::Ptr<engine::AnimationClip> animationClip;
    engine::AnimationClip::Wrap wrapMode = engine::AnimationClip::Wrap::Once;
    float playbackSpeed = 1;

    std::string MissingSettingText() const override { return animationClip ? "" : "\"animationClip\", a clip to play"; }
    void OnFire() override;
    void OnProcess(float seconds) override;
    void OnStop() override;

private:
    struct ClipSettings {
        engine::Ptr<engine::ClipState> state;
        engine::AnimationClip::Wrap wrap;
        float speed;
    };
    std::vector<ClipSettings> m_previousSettings;
};

// --- Events for the game

// Opens the dialogue with an NPC.
class StoryNpcTalkEvent : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryNpcTalkEvent>& type);

    int32_t NPCTalkID = 0;  // the person's row in t_npc

    std::string MissingSettingText() const override { return NPCTalkID != 0 ? "" : "\"NPCTalkID\", a row of t_npc"; }
    void OnFire() override;
};

// Raises GE_CC_StoryBossName. Scripts then show the boss's name.
class StoryBossName : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryBossName>& type) { type.Base<engine::SequenceEvent>(); }
    void OnFire() override;
};

// Sets whether characters stroll instead of running.
class SetInStory : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<SetInStory>& type);

    bool IsIn = false;

    void OnFire() override;
    void OnStop() override;
};

// Does nothing; sequences may contain it. CutSceneManager alone shows and hides the joystick.
class StoryEnableJoyStick : public engine::SequenceEvent {
public:
    static void Describe(engine::Type<StoryEnableJoyStick>& type);
    bool IsEnable = false;
};

}  // namespace QEND
