// Records for scripts that describe how creatures move and sound.
#pragma once

#include <string>
#include <vector>

#include "engine/assets/Asset.h"
#include "engine/type/Type.h"

namespace QEND {

// Holds plain data records, some of which are parts of others: an ActionVoiceDesc has a list of
// ActionVoiceInfo, and each of those has a list of OneVoiceInfo. The members are values with
// defaults, so a new record is empty or zero and copying one copies its lists too. The exception
// is voiceObj, a handle to a loaded asset, which DeepCopy therefore treats separately.
struct ActionLevel {
    static void Describe(engine::Type<ActionLevel>& type);

    std::string strAction;
    // An unsigned 16-bit character type used as a number: it holds 0 to 65535, and -1 stored here
    // would read back as 65535.
    char16_t level = 0;
    std::string strSound, strSound2;
};

struct ActionLevelDesc {
    static void Describe(engine::Type<ActionLevelDesc>& type);

    int32_t resID = 0;  // the row of the model, as in the other records
    std::string strPrefabPath;
    // Nothing in this struct ties the number to the size of actionLevel, so code that changes the
    // list has to decide about both.
    int32_t num = 0;
    std::vector<ActionLevel> actionLevel;
};

struct OneVoiceInfo {
    static void Describe(engine::Type<OneVoiceInfo>& type);

    float playTime = 0;
    std::string assetPath, resourcePath;
    engine::Ptr<engine::Asset> voiceObj;  // null until the sound is loaded
};

struct ActionVoiceInfo {
    static void Describe(engine::Type<ActionVoiceInfo>& type);

    std::string actionName;
    std::vector<OneVoiceInfo> voiceInfoList;
};

struct ActionVoiceDesc {
    static void Describe(engine::Type<ActionVoiceDesc>& type);

    int32_t resID = 0;
    std::vector<ActionVoiceInfo> actionVoiceInfoList;

    // Returns a copy without the loaded sounds.
    ActionVoiceDesc DeepCopy() const {
        // The plain copy already duplicates both levels of lists, so the loops below change the
        // copy and leave this record's sounds in place.
        ActionVoiceDesc copy = *this;
        // Both loops need references; by value they would clear temporary elements and leave the
        // handles in the copy. With two actions of three voices each, six handles become null,
        // while play times and paths stay.
        for (ActionVoiceInfo& action : copy.actionVoiceInfoList) {
            for (OneVoiceInfo& voice : action.voiceInfoList) voice.voiceObj = nullptr;
        }
        return copy;
    }
};

struct CreatureActionDesc {
    static void Describe(engine::Type<CreatureActionDesc>& type);

    int32_t resID = 0;
    std::vector<std::string> beHitActions;
    std::string hitBackAction, hitDownAction, hitSkyStartAction, hitSkyEndAction, hitFlyAction;
};

struct OneAttachAnim {
    static void Describe(engine::Type<OneAttachAnim>& type);

    std::string prefabPath, hangPoint, action;
};

struct CreatureAttachAnimDesc {
    static void Describe(engine::Type<CreatureAttachAnimDesc>& type);

    int32_t resID = 0;
    std::string action;
    std::vector<OneAttachAnim> attachList;
};

struct BossSkill {
    static void Describe(engine::Type<BossSkill>& type);

    int32_t iSkillid = 0;
    float fLastTime = 0;
};

struct CreatureDesc {
    static void Describe(engine::Type<CreatureDesc>& type);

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
