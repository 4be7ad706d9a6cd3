/*
 * Runs the cast of a skill as a state of the character. Enter looks up the skill's row and starts
 * a pooled SkillBase; where it can't, m_curSkillBase stays null and FrameUpdate sends the
 * character back to standing. StartEndure and its timer EndEndure keep the flag that
 * CanChangeAttack reads. Leaving the state goes through BreakSkill, which also notes the time from
 * which IsUseComposeSkill measures.
 */
#include "motion/AttackState.h"

#include "actor/ActorCasts.h"
#include "actor/PetObj.h"
#include "combat/SkillMgr.h"
#include "config/GameDBMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "motion/ActorState.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

constexpr double maxComposeGap = 0.1;  // seconds after the last cast

}  // namespace

AttackState::AttackState() : IActorState(AS_ATTACK) {}

void AttackState::Describe(engine::Type<AttackState>& type) {
    using Self = AttackState;
    type.Base<IActorState>()
        .ScriptOnlyFields<&Self::m_curSkillID, &Self::m_curSkillBase, &Self::m_lastestEndTime>()
        .Property("m_curSkillDesc", &Self::SkillDesc)
        .Methods<&Self::BreakSkill, &Self::CanChangeAttack, &Self::IsUseComposeSkill, &Self::StartEndure,
                 &Self::EndEndure>();
}

void AttackState::Enter() {
    m_curSkillID = m_actor->Casts().CurrentSkillID;
    // Cleared ahead of the early returns: FrameUpdate takes a null skill as the sign to stand, so
    // one left from the last cast would keep the character here.
    m_curSkillBase = nullptr;
    m_curSkillDesc = SkillRow(m_curSkillID);
    if (!m_curSkillDesc) return;
    if (!CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(m_curSkillDesc->Get<int32_t>("skillDisplayID"))) return;
    engine::SceneObject* skill = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase");
    m_curSkillBase = skill ? skill->GetComponent<SkillBase>() : nullptr;
    if (!m_curSkillBase) return log::Error("创建Skill/SkillBase 失败");
    m_curSkillBase->Init(m_actor.Get(), CurParam.HitActor.Get(), m_curSkillID, false);
    // StartEndure divides by the skill's m_speed, so it has to wait until m_curSkillBase is set.
    if (m_curSkillDesc->Get<int32_t>("stiff_time") > 0) StartEndure();
    RaiseEventIfSpiritSkill();
}

void AttackState::RaiseEventIfSpiritSkill() {
    if (GetSkillKind(m_curSkillDesc) != SpiritSkill || Column<int32_t>(m_curSkillDesc, "subtype") == UnannouncedSkill)
        return;
    // A pet's cast counts as its master's. A pet without a master raises nothing.
    const auto* pet = dynamic_cast<PetObj*>(m_actor.Get());
    const ActorObj* owner = pet ? pet->m_MasterActor.Get() : m_actor.Get();
    if (!owner || !owner->IsMainPlayer()) return;
    auto parameter = EventParameter::Get(SpiritSkill);
    parameter->stringParameter = m_curSkillDesc->Get<std::string>("name");
    CoreEntry::gEventMgr()->TriggerEvent(GE_FLY_SKILL, parameter);
}

void AttackState::FrameUpdate() {
    // The end of a skill leads on to standing. Without a skill nothing would.
    if (!m_curSkillBase) m_actor->Stand();
}

bool AttackState::CanMove() const { return m_curSkillBase && m_curSkillBase->CanMove(); }

// --- Going through with it

void AttackState::StartEndure() {
    m_isEndure = true;
    // From milliseconds: a stiff_time of 1500 gives 1.5 seconds, which a skill with an m_speed of
    // 2 cuts to 0.75 below.
    double duration = Column<int32_t>(m_curSkillDesc, "stiff_time") / 1000.0;
    if (duration <= 0) {
        ConfigRow action = SkillMgr::GetSkillActon(m_curSkillID);
        duration = m_actor->GetActionLength(Column<std::string>(action, "animation")) - 0.05;
    }
    // A timer left from an earlier call would end the new span too soon.
    CancelScheduled<&AttackState::EndEndure>();
    Schedule<&AttackState::EndEndure>(m_curSkillBase ? duration / m_curSkillBase->m_speed : duration);
}

void AttackState::EndEndure() {
    CancelScheduled<&AttackState::EndEndure>();
    m_isEndure = false;
}

bool AttackState::IsUseComposeSkill() const { return GameTime() - m_lastestEndTime < maxComposeGap; }

// --- Its end

void AttackState::BreakSkill(const StateParameter& stateParm) {
    CancelAllScheduled();
    m_isEndure = false;
    m_curSkillID = 0;
    m_lastestEndTime = GameTime();
    // A skill that refuses to break stays in m_curSkillBase, though its ID, the timers and the
    // endurance are gone by now.
    if (m_curSkillBase && m_curSkillBase->CanBreakSkill(stateParm)) {
        // The member is emptied first, so that a call back into BreakSkill finds no skill to break
        // a second time.
        engine::Ref<SkillBase> skill = std::exchange(m_curSkillBase, nullptr);
        skill->BreakSkill(stateParm);
    }
}

}  // namespace QEND
