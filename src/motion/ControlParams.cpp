/*
 * Registers the parameter records with the type system and answers what a limit forbids. TestCanDo
 * judges a single request, TakesControl whether the character has lost control altogether. Neither
 * looks at keepTime, so a limit counts until its iState is set back to None.
 */
#include "motion/ControlParams.h"

#include <limits>

#include "config/SkillConfig.h"
#include "motion/ActorState.h"
#include "motion/StateParameter.h"

namespace QEND {

void TimerStateParam::Describe(engine::Type<TimerStateParam>& type) {
    type.Constructor<>().ScriptOnlyFields<&TimerStateParam::keepTime, &TimerStateParam::iState>();
}

// Zero gives infinity just as a negative time does, so a caller for whom 0 means that nothing
// begins has to test for it first. 1500 gives 1.5.
double TimerStateParam::SecondsOrInfinity() const {
    return keepTime > 0 ? keepTime * 0.001 : std::numeric_limits<double>::infinity();
}

void LimitParam::Describe(engine::Type<LimitParam>& type) {
    type.Base<TimerStateParam>()
        .Constructor<>()
        .ScriptOnlyFields<&LimitParam::bStopActor, &LimitParam::buffid>()
        .Methods<&LimitParam::TestCanDo>();
}

void FearParam::Describe(engine::Type<FearParam>& type) { type.Base<TimerStateParam>().Constructor<>(); }

void SheepParam::Describe(engine::Type<SheepParam>& type) {
    type.Base<TimerStateParam>().Constructor<>().ScriptOnlyFields<&SheepParam::iResID>();
}

void DizzyParam::Describe(engine::Type<DizzyParam>& type) {
    type.Constructor<>().ScriptOnlyFields<&DizzyParam::keepTime>();
}

void CharmParam::Describe(engine::Type<CharmParam>& type) {
    type.Constructor<>().ScriptOnlyFields<&CharmParam::keepTime, &CharmParam::iState, &CharmParam::nTeamType>();
}

void DisarmParam::Describe(engine::Type<DisarmParam>& type) {
    type.Constructor<>().ScriptOnlyFields<&DisarmParam::keepTime, &DisarmParam::iState>();
}

// The test for None comes first: bStopActor left set on an ended limit takes no control.
bool LimitParam::TakesControl() const {
    return iState != None &&
           (bStopActor || iState == Stunned || iState == StunnedByBuff || iState == Floating || iState == Flying);
}

bool LimitParam::TestCanDo(const StateParameter& param) const {
    if (param.state == AS_RUN) return iState != Rooted;
    if (param.state != AS_ATTACK || (iState != Disarmed && iState != Silenced)) return true;
    const ConfigRow& skill = SkillRow(param.skillID);
    // A skill without a row can't be sorted into normal attack or other, so it is let through.
    if (!skill) return true;
    bool isNormalAttack = GetSkillKind(skill) == NormalAttackSkill;
    // Compares the limit with the one kind that forbids this sort of attack. Disarmed (5) refuses
    // a normal attack, as 5 != 5 is false, but allows other skills, as 5 != 7 is true.
    return iState != (isNormalAttack ? Disarmed : Silenced);
}

}  // namespace QEND
