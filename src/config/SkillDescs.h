// Records of the files below "Data/skill/": how a skill is shown, which skill replaces another, and how a hit looks.
#pragma once

#include "config/SkillCellData.h"

namespace QEND {

struct SkillClassDisplayDesc : engine::Record {
    static DataFields<SkillClassDisplayDesc> Fields();

    int32_t skillID = 0;
    std::string prefabPath;  // the template of the skill object
    float neerDistance = 0;  // `neerDistance` of the skill's last projectile (FireFlyAttackDesc), for scripts
    int32_t classID = 0;
    // A short copy of the skill's last dash, for scripts; null without one.
    engine::Ptr<MovePosAttackDesc> movePosAttackDesc;
    engine::Ptr<PrepareStage> prepareStage;
    std::vector<engine::Ptr<ISkillCellData>> prepareStageDataList;
    std::vector<engine::Ptr<ISkillCellData>> castStageDataList;
};

// Replaces a skill that is cast right after another one by a third.
struct ComposeSkillDesc : engine::Record {
    static DataFields<ComposeSkillDesc> Fields();

    int32_t srcSkillID = 0;      // cast before
    int32_t dstSkillID = 0;      // being cast now
    int32_t composeSkillID = 0;  // cast instead
    int32_t ratio = 0;           // its chance in percent
    int32_t order = 0;           // or its turn: the row with the highest number comes next
    int32_t defaultorder = 0;
    bool isOrder = false;
    float changeTime = 0;  // the second of the running attack from which this is possible
    float startTime = 0;
};

enum ChangeSkillType : int32_t {
    CST_DISTANCE = 1,  // the target is too far away
};

struct ChangeSkillDesc : engine::Record {
    static DataFields<ChangeSkillDesc> Fields();

    int32_t srcSkillID = 0;
    int32_t dstSkillID = 0;  // the skill that is cast instead
    int32_t changeType = 0;  // a ChangeSkillType
};

enum BehitType : int32_t { BT_NONE = 0, BT_NORMAL = 1, BT_HITBACK = 2, BT_HITDOWN = 3, BT_HITSKY = 4, BT_MAX = 5 };

struct NonControlSet {
    static DataFields<NonControlSet> Fields();

    int32_t keepTime = 0;  // in milliseconds
    bool canReset = false;
};

// The effect of a hit of a certain weight on a creature of a certain size.
struct SkillBehitDisplayDesc : engine::Record {
    static DataFields<SkillBehitDisplayDesc> Fields();

    int16_t skillWeight = 0;
    int16_t creatureBody = 0;
    bool isNonControl = false;  // the creature loses control over itself; the fields below count only then
    BehitType behitType = BT_NONE;
    QEND::NonControlSet nonControlSet;
    std::optional<std::vector<std::string>> actionList;
};

}  // namespace QEND
