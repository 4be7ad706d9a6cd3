/*
 * Counts the damage that the caster takes while a skill is in use and breaks the skill off when it
 * reaches breakDamageHP. OnUse starts listening to GE_DAMAGE_CHANGE and may claim the one bar on
 * the screen; EventFunction adds up the damage and calls OnBreakSkill at the threshold. OnUseEnd
 * stops listening and gives the bar up.
 */
#include "combat/BreakPrepareCell.h"

#include "actor/ActorMgr.h"
#include "actor/ActorObj.h"
#include "combat/SkillBase.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/EventToUI.h"

namespace QEND {
namespace {

// Returns the cell that the bar shows. There is only one bar, and it shows the cell that has begun last.
engine::Ref<BreakPrepareCell>& CellOnBar() {
    struct Bar {
        engine::Ref<BreakPrepareCell> cell;
    };
    return engine::Shared<Bar>().cell;
}

}  // namespace

void BreakPrepareCell::Describe(engine::Type<BreakPrepareCell>& type) {
    using Self = BreakPrepareCell;
    type.Base<ISkillCell>()
        .Property("m_attackBreakDesc", &Self::Desc)
        .ScriptOnlyFields<&Self::m_hadDamageValue, &Self::m_breakDamageHP, &Self::m_prepareKeepTime,
                          &Self::m_updateCount>()
        .Methods<&Self::RegisterEvent, &Self::UnRegisterEvent, &Self::EventFunction, &Self::UpdateShowTime,
                 &Self::OnBreakSkill, &Self::SkillEnd>();
}

void BreakPrepareCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    m_hadDamageValue = m_breakDamageHP = 0;
}

void BreakPrepareCell::RegisterEvent() {
    CoreEntry::gEventMgr()->AddListener(GE_DAMAGE_CHANGE, {this, &BreakPrepareCell::EventFunction});
}

void BreakPrepareCell::UnRegisterEvent() {
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_DAMAGE_CHANGE, {this, &BreakPrepareCell::EventFunction});
}

void BreakPrepareCell::OnUse() {
    m_prepareKeepTime = m_skillBase->prepareKeepTime();
    // Without a positive threshold there is no listener and no bar, which also keeps zero out of
    // the division in EventFunction.
    if (DescOrDefaults().breakDamageHP <= 0) return;
    m_hadDamageValue = 0;
    m_breakDamageHP = DescOrDefaults().breakDamageHP;
    RegisterEvent();
    // While a boss is alive, the bar is for bosses only: monsters beside him prepare blows, too.
    const auto isBoss = [](const auto& actor) { return actor && actor->mActorType == AT_BOSS && !actor->IsDeath(); };
    const ActorObj* caster = Caster();
    if (!DescOrDefaults().isUsedUI || !caster) return;
    // Damage still counts for a cell that returns here; it just has no bar.
    if (!isBoss(caster) && std::ranges::any_of(CoreEntry::gActorMgr()->GetAllMonsterActors(), isBoss)) return;
    // The old cell has to let go before this one is entered: HideBar does nothing for a cell that
    // isn't on the bar, and the old countdown would go on.
    if (CellOnBar()) CellOnBar()->HideBar();
    CellOnBar() = this;
    m_updateCount = 0;
    Schedule<&BreakPrepareCell::UpdateShowTime>(1, 1);
    EventToUI::SetArg(Arg1, 1.0f);
    EventToUI::SetArg(Arg2, m_prepareKeepTime);
    EventToUI::SetArg(Arg3, caster->EntityID);
    EventToUI::SendEvent("EU_DPSBAR_SHOW");
}

void BreakPrepareCell::UpdateShowTime() {
    m_updateCount += 1;
    // With 3.5 seconds the bar shows 2 after the first call, 1 after the second and 0 from the
    // third on.
    EventToUI::SetArg(Arg1, std::floor(std::max(0.0f, m_prepareKeepTime - m_updateCount)));
    EventToUI::SendEvent("EU_DPSBAR_SET_TIME_VAULE");
}

void BreakPrepareCell::EventFunction(GameEvent, EventParameter* parameter) {
    ActorObj* caster = Caster();
    if (!parameter || !caster || parameter->intParameter != caster->EntityID) return;
    m_hadDamageValue += parameter->intParameter2;
    if (CellOnBar() == this) {
        // With a threshold of 200, 150 damage leaves 0.25; 250 would give -0.25, which becomes 0.
        float shareLeft = static_cast<float>(m_breakDamageHP - m_hadDamageValue) / static_cast<float>(m_breakDamageHP);
        EventToUI::SetArg(Arg1, std::max(0.0f, shareLeft));
        EventToUI::SendEvent("EU_DPSBAR_SET_PERCENT_VAULE");
    }
    if (m_hadDamageValue >= m_breakDamageHP) OnBreakSkill();
}

void BreakPrepareCell::OnBreakSkill() {
    // Stops listening first, so that further damage can't break the same cast twice.
    UnRegisterEvent();
    HideBar();
    engine::Ref<ActorObj> caster = Caster();
    if (!caster) return;
    m_skillBase->BreakPrepareSkill();
    const std::string& clip = DescOrDefaults().behitAction;
    if (clip.empty()) return SkillEnd();
    caster->StopAll();
    caster->PlayAction(clip, true);
    // The skill ends when the clip has played; without a clip it has ended at once above.
    CallAfter<&BreakPrepareCell::SkillEnd>(caster->GetActionLength(clip));
}

void BreakPrepareCell::SkillEnd() {
    // Drops a call that still waits, in case something else ends the skill before the clip is
    // over.
    CancelScheduled<&BreakPrepareCell::SkillEnd>();
    if (m_skillBase) m_skillBase->SkillEnd();
}

void BreakPrepareCell::HideBar() {
    if (CellOnBar() != this) return;
    CellOnBar() = nullptr;
    CancelScheduled<&BreakPrepareCell::UpdateShowTime>();
    EventToUI::SendEvent("EU_DPSBAR_HIDE");
}

void BreakPrepareCell::OnUseEnd() {
    // After a break both calls come a second time; HideBar then returns at its first check.
    UnRegisterEvent();
    HideBar();
}

}  // namespace QEND
