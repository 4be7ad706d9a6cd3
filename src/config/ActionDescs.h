// How creatures move and sound, as plain records for whoever keeps such descriptions.
#pragma once

#include <string>
#include <vector>

#include "engine/object/Ref.h"
#include "engine/object/Object.h"

namespace QEND {

struct ActionLevel {
    std::string strAction;
    char16_t level = 0;
    std::string strSound, strSound2;
};

struct ActionLevelDesc {
    int32_t resID = 0;  // of the model, here and below
    std::string strPrefabPath;
    int32_t num = 0;
    std::vector<ActionLevel> actionLevel;
};

struct OneVoiceInfo {
    float playTime = 0;
    std::string assetPath, resourcePath;
    engine::Ref<engine::Object> voiceObj;  // once it is loaded
};

struct ActionVoiceInfo {
    std::string actionName;
    std::vector<OneVoiceInfo> voiceInfoList;
};

struct ActionVoiceDesc {
    int32_t resID = 0;
    std::vector<ActionVoiceInfo> actionVoiceInfoList;

    // Without the loaded voices.
    ActionVoiceDesc DeepCopy() const {
        ActionVoiceDesc copy = *this;
        for (ActionVoiceInfo& action : copy.actionVoiceInfoList) {
            for (OneVoiceInfo& voice : action.voiceInfoList) voice.voiceObj = nullptr;
        }
        return copy;
    }
};

struct CreatureActionDesc {
    int32_t resID = 0;
    std::vector<std::string> beHitActions;
    std::string hitBackAction, hitDownAction, hitSkyStartAction, hitSkyEndAction, hitFlyAction;
};

struct OneAttachAnim {
    std::string prefabPath, hangPoint, action;
};

struct CreatureAttachAnimDesc {
    int32_t resID = 0;
    std::string action;
    std::vector<OneAttachAnim> attachList;
};

struct BossSkill {
    int32_t iSkillid = 0;
    float fLastTime = 0;
};

struct CreatureDesc {
    int32_t resID = 0;
    std::string strName;
    int32_t ctype = 0;
    int32_t hp = 0;
    int32_t speed = 0;
    std::string standAction, runAction, dieAction, walkAction;
    int32_t defaultSkillID = 0;
    float baseMoveDistance = 0, baseBackDistance = 0, baseFlyDistance = 0;
    std::vector<BossSkill> BossSkillList;
    std::string strPrefabPath, behitefxPrefab;
};

}  // namespace QEND
