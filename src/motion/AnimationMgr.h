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

    // The body may have no clips at all.
    void Init(ActorObj* actor);

    engine::Ref<ActorObj> AnimationActor;
    bool IsUpperAndBasePart = false;
    engine::Ref<engine::Transform> UpperPart;
    engine::Ref<engine::Transform> BasePart;

    // At once, or in a tenth of a second. A clip that the body does not have changes nothing, and one that plays
    // already just goes on.
    void PlayAction(const std::string& strAction, bool isCrossFade, const engine::Value& voiceDesc = {});
    bool IsHadAction(const std::string& strAction) const;
    bool IsHadAction(const std::string& strAction, engine::ClipPlayer* anim) const;
    void StopAction(const std::string& strAction);
    void StopAll();
    bool IsPlayingAction(const std::string& strAction) const;
    // What was played last; it may have ended.
    const std::string& GetCurPlayAction() const { return m_curActionName; }

    // In seconds. A clip that is missing is worth a log line, and 0.
    float GetActionLength(const std::string& strAction) const;
    float GetCurActionTime(const std::string& strAction) const;
    float GetLeftActionTime(const std::string& strAction) const;
    void SetActionTime(const std::string& strAction, float timeValue);
    void SetActionSpeed(const std::string& strAction, float speed);
    // For this time alone: with the next action it has its own pace again.
    void HurryAction(const std::string& strAction, float speed);
    // A boss has a pace of his own for normal attacks.
    void SetSkillActionSpeed(const std::string& strAction, float speed, const ConfigRow& skillDesc);

private:
    engine::Ptr<engine::ClipState> Find(const std::string& strAction, const char* caller) const;
    void EndHurry();

    engine::Ref<engine::ClipPlayer> m_Animation;
    engine::Ptr<engine::ClipState> m_playing;  // of m_curActionName
    std::string m_curActionName;
    engine::Ptr<engine::ClipState> m_hurried;  // by HurryAction
    float m_pace = 1;                          // the speed that this one had before
};

}  // namespace QEND
