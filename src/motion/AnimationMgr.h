// Plays the clips of one character's body. A body in two parts, one that walks and one that aims, plays them on both.
#pragma once

#include <string>

#include "config/ConfigTables.h"
#include "engine/animation/ClipPlayer.h"

namespace QEND {

class ActorObj;

class AnimationMgr : public engine::Record {
public:
    static void Describe(engine::Type<AnimationMgr>& type);

    // Takes over the clips of the character's body, which may have none.
    void Init(ActorObj* actor);

    engine::Ref<ActorObj> AnimationActor;
    bool IsUpperAndBasePart = false;
    engine::Ref<engine::Transform> UpperPart;
    engine::Ref<engine::Transform> BasePart;

    // Plays a clip at once, or fades to it within a tenth of a second. Does nothing if the body doesn't have the clip,
    // or if it plays already.
    void PlayAction(const std::string& strAction, bool isCrossFade, const engine::Value& voiceDesc = {});
    bool IsHadAction(const std::string& strAction) const;
    bool IsHadAction(const std::string& strAction, engine::ClipPlayer* anim) const;
    void StopAction(const std::string& strAction);
    void StopAll();
    bool IsPlayingAction(const std::string& strAction) const;
    // Returns the clip that was played last; it may have ended.
    const std::string& GetCurPlayAction() const { return m_curActionName; }

    // Returns the length of a clip in seconds. A missing clip is logged and counts as 0, here and in the next
    // functions.
    float GetActionLength(const std::string& strAction) const;
    float GetCurActionTime(const std::string& strAction) const;
    float GetLeftActionTime(const std::string& strAction) const;
    void SetActionTime(const std::string& strAction, float timeValue);
    void SetActionSpeed(const std::string& strAction, float speed);
    // Sets the speed of a clip until another one is played.
    void SetSpeedUntilNextClip(const std::string& strAction, float speed);
    // Sets the speed of a skill's clip. For the normal attacks of a boss, it is multiplied by his
    // NormalAttackSpeedScale.
    void SetSkillActionSpeed(const std::string& strAction, float speed, const ConfigRow& skillDesc);

private:
    engine::Ptr<engine::ClipState> Find(const std::string& strAction, const char* caller) const;
    void RestoreSpeed();

    engine::Ref<engine::ClipPlayer> m_Animation;
    engine::Ptr<engine::ClipState> m_currentClip;  // of m_curActionName
    std::string m_curActionName;
    engine::Ptr<engine::ClipState> m_changedSpeedClip;  // the clip whose speed SetSpeedUntilNextClip has changed
    float m_speedBefore = 1;                            // its speed before that
};

}  // namespace QEND
