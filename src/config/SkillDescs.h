// The rows of the files below "Data/skill/": how each skill shows itself, which skill takes the place of another, and
// how a hit looks.
#pragma once

#include "config/SkillCellData.h"

namespace QEND {

struct SkillClassDisplayDesc : engine::Record {
    static DataFields<SkillClassDisplayDesc> Fields();

    int32_t skillID = 0;
    std::string prefabPath;  // the template of the skill object
    float neerDistance = 0;  // how close its projectiles have to be
    int32_t classID = 0;
    engine::Ptr<MovePosAttackDesc> movePosAttackDesc;  // the dash in short, if there is one
    engine::Ptr<PrepareStage> prepareStage;
    std::vector<engine::Ptr<ISkillCellData>> prepareStageDataList;
    std::vector<engine::Ptr<ISkillCellData>> castStageDataList;
};

// Casting one skill right after another gives a third.
struct ComposeSkillDesc : engine::Record {
    static DataFields<ComposeSkillDesc> Fields();

    int32_t srcSkillID = 0;      // cast before
    int32_t dstSkillID = 0;      // being cast now
    int32_t composeSkillID = 0;  // cast instead
    int32_t ratio = 0;           // its chance in percent
    int32_t order = 0;           // or its turn: the highest comes next
    int32_t defaultorder = 0;
    bool isOrder = false;
    float changeTime = 0;  // from which second of the running attack on
    float startTime = 0;
};

enum ChangeSkillType : int32_t {
    CST_DISTANCE = 1,  // the target is too far away
};

struct ChangeSkillDesc : engine::Record {
    static DataFields<ChangeSkillDesc> Fields();

    int32_t srcSkillID = 0;
    int32_t dstSkillID = 0;  // cast instead
    int32_t changeType = 0;  // when: a ChangeSkillType
};

enum BehitType : int32_t { BT_NONE = 0, BT_NORMAL = 1, BT_HITBACK = 2, BT_HITDOWN = 3, BT_HITSKY = 4, BT_MAX = 5 };

struct NonControlSet {
    static DataFields<NonControlSet> Fields();

    int32_t keepTime = 0;  // in milliseconds
    bool canReset = false;
};

// What a hit of a certain weight does to a creature of a certain size.
struct SkillBehitDisplayDesc : engine::Record {
    static DataFields<SkillBehitDisplayDesc> Fields();

    int16_t skillWeight = 0;
    int16_t creatureBody = 0;
    bool isNonControl = false;  // it takes the control from the creature; only then the rest counts
    BehitType behitType = BT_NONE;
    QEND::NonControlSet nonControlSet;
    std::optional<std::vector<std::string>> actionList;
};

}  // namespace QEND
