/*
 * Lists, for the records of whole skills, skill changes and reactions to hits, which member goes
 * with which name and rule, in static tables like those of the cells.
 */
#include "config/SkillDescs.h"

namespace QEND {

using enum AttributeRule;

// skillID is the sole Required entry; those from neerDistance on name no rule.
DataFields<SkillClassDisplayDesc> SkillClassDisplayDesc::Fields() {
    using T = SkillClassDisplayDesc;
    static constexpr std::array fields{
        Field<&T::skillID>("skillID", Required),
        Field<&T::prefabPath>("prefabPath", Optional),
        Field<&T::neerDistance>("neerDistance"),
        Field<&T::classID>("classID"),
        Field<&T::movePosAttackDesc>("movePosAttackDesc"),
        Field<&T::prepareStage>("prepareStage"),
        Field<&T::prepareStageDataList>("prepareStageDataList"),
        Field<&T::castStageDataList>("castStageDataList"),
    };
    return fields;
}

DataFields<ComposeSkillDesc> ComposeSkillDesc::Fields() {
    using T = ComposeSkillDesc;
    // order and isOrder share the name "action/order", the first under Optional and the second
    // under Present, so a renamed attribute has to be changed on both lines.
    static constexpr std::array fields{
        Field<&T::srcSkillID>("srcSkillID", Required),
        Field<&T::dstSkillID>("dstSkillID", Required),
        Field<&T::composeSkillID>("composeSkillID", Required),
        Field<&T::ratio>("ratio", Optional, "action/ratio"),
        Field<&T::order>("order", Optional, "action/order"),
        Field<&T::defaultorder>("defaultorder", Optional, "action/defaultOrder"),
        Field<&T::isOrder>("isOrder", Present, "action/order"),
        Field<&T::changeTime>("changeTime", Required, "action/changeTime"),
        Field<&T::startTime>("startTime", OptionalOrBlank, "action/startTime"),
    };
    return fields;
}

// Here the three values lie directly in the record and are Required, with nothing under "action"
// as in ComposeSkillDesc.
DataFields<ChangeSkillDesc> ChangeSkillDesc::Fields() {
    using T = ChangeSkillDesc;
    static constexpr std::array fields{
        Field<&T::srcSkillID>("srcSkillID", Required),
        Field<&T::dstSkillID>("dstSkillID", Required),
        Field<&T::changeType>("changeType", Required),
    };
    return fields;
}

// The file's names are just "value" and "reset", which mean little outside this record.
DataFields<NonControlSet> NonControlSet::Fields() {
    using T = NonControlSet;
    static constexpr std::array fields{
        Field<&T::keepTime>("keepTime", Required, "value"),
        Field<&T::canReset>("canReset", TrueElseFalse, "reset"),
    };
    return fields;
}

// isNonControl and nonControlSet are separate entries: the flag is not derived from the set here,
// so code should not take one as proof of the other.
DataFields<SkillBehitDisplayDesc> SkillBehitDisplayDesc::Fields() {
    using T = SkillBehitDisplayDesc;
    static constexpr std::array fields{
        Field<&T::skillWeight>("skillWeight", Required, "weight"),
        Field<&T::creatureBody>("creatureBody", Required, "body"),
        Field<&T::isNonControl>("isNonControl", TrueElseFalse),
        Field<&T::behitType>("behitType"),
        Field<&T::nonControlSet>("nonControlSet"),
        Field<&T::actionList>("actionList"),
    };
    return fields;
}

}  // namespace QEND
