// Plays the clips of one character's body.
#pragma once

#include <string>

#include "engine/animation/ClipPlayer.h"

namespace QEND {

class AnimationMgr {
public:
    // The body may have no clips at all.
    void Init(engine::SceneObject& body) { m_Animation = body.FindBelow<engine::ClipPlayer>(); }

    // At once, or in a tenth of a second. A clip that the body does not have changes nothing.
    void PlayAction(const std::string& strAction, bool isCrossFade);
    bool IsHadAction(const std::string& strAction) const { return m_Animation && m_Animation->State(strAction); }
    bool IsPlayingAction(const std::string& strAction) const {
        return m_Animation && m_Animation->IsPlaying(strAction);
    }
    // What was played last; it may have ended.
    const std::string& GetCurPlayAction() const { return m_curActionName; }

private:
    engine::Ref<engine::ClipPlayer> m_Animation;
    std::string m_curActionName;
};

}  // namespace QEND
