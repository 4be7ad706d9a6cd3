// A cast from its beginning to its end. Its looks and sounds are in SkillBase.looks.cpp.
#include "combat/SkillBase.h"

#include "actor/ActorCasts.h"
#include "actor/PetObj.h"
#include "actor/PlayerObj.h"
#include "combat/Bullet.h"
#include "combat/CompositedSkillCell.h"
#include "combat/DamageCell.h"
#include "combat/PositionCell.h"
#include "config/GameDBMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/TryStep.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

constexpr float fallbackSeconds = 1;  // seconds of a cast for which there is neither a length nor a clip
constexpr double timeTolerance = 0.001;

}  // namespace

void SkillBase::SkillPlayParam::Describe(engine::Type<SkillPlayParam>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&SkillPlayParam::action, &SkillPlayParam::startTime, &SkillPlayParam::speed,
                          &SkillPlayParam::sound, &SkillPlayParam::voice, &SkillPlayParam::actionEfx,
                          &SkillPlayParam::remainEfx>();
}

// Some fields have two names for scripts, such as SkillOverTime and m_overTime. Both reach the
// same member. BreakSkill goes through a small function, so that a script may pass no reason and
// get a default StateParameter.
void SkillBase::Describe(engine::Type<SkillBase>& type) {
    using Self = SkillBase;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::m_actor, &Self::m_hitActor, &Self::m_skillID, &Self::m_skillDesc, &Self::m_skilleffect,
                          &Self::m_speed, &Self::m_bIsAoe, &Self::m_onlyShowSkillScope, &Self::IsOver, &Self::SubSkill,
                          &Self::canMove, &Self::canBeBroke, &Self::ShouldUpdatePositionToCastObj>()
        .ScriptOnlyField("shouldUpdatePositionToCastObj", &Self::ShouldUpdatePositionToCastObj)
        .ScriptOnlyFields<&Self::SkillOverTime>()
        .ScriptOnlyField("m_overTime", &Self::SkillOverTime)
        .ScriptOnlyField("m_AttackList", &Self::m_hitByBullets)
        .ScriptOnlyFields<&Self::compositedSkillCell, &Self::efxObj, &Self::m_actionEfx, &Self::m_skillCellObjectlist,
                          &Self::attachingBulletList, &Self::m_startPlayTimeSet, &Self::m_prepareKeepTime>()
        .Properties<&Self::prepareKeepTime, &Self::CanBeBroke>()
        .Methods<&Self::Init, &Self::StartSkill, &Self::CastSkill, &Self::SkillEnd>()
        .Static(
            "BreakSkill", +[](SkillBase& skill,
                              const StateParameter* reason) { skill.BreakSkill(reason ? *reason : StateParameter()); })
        .Methods<&Self::BreakPrepareSkill, &Self::SkillIsOver, &Self::CanBreakSkill, &Self::CanMove,
                 &Self::CanBeBrokenByHit, &Self::SkillAnimationIsOver, &Self::ShowSkillScope, &Self::HideSkillScope,
                 &Self::Preload, &Self::AddSkillCell>()
        .Methods<&Self::SendEvent>()
        .Defaults(engine::Value())
        .Methods<&Self::AttachABullet, &Self::Syncm_transform, &Self::AutoLookatTarget, &Self::GetCurActionTime,
                 &Self::GetSelTarget, &Self::FindChildTransform, &Self::GetTargetFromSelector, &Self::IsSubSkill>()
        .Statics<&Self::GetSkillVersion>()
        .Methods<&Self::DestroyEfx, &Self::HideSelf, &Self::ShowSelf, &Self::PlayActionEfx, &Self::ForgetActionEfx>();
}

// --- Its beginning

void SkillBase::Init(ActorObj* attackObj, ActorObj* beHitObj, int32_t skillID, bool onlyShowSkillScope) {
    m_actor = attackObj;
    m_hitActor = beHitObj;
    m_skillID = skillID;
    ++m_castNumber;
    // Kept beside the reference because Caster() accepts the actor only while it still has this
    // id. With 0 the object belongs to no cast, and OnLateFrame doesn't end it.
    m_casterID = attackObj ? attackObj->EntityID : 0;
    m_skillDesc = attackObj ? SkillRow(skillID) : ConfigRow();
    int32_t effect = Column<int32_t>(m_skillDesc, "effect_1");
    bool hasArea = effect > 0 && Column<int32_t>(m_skillDesc, "e_type_1") != SelfEffect;
    // Stays empty if the skill has no first effect or if that effect falls on the caster himself.
    m_skilleffect = hasArea ? EffectRow(effect) : ConfigRow();
    m_speed = 1;
    // A SkillOverTime of 0 tells SkillEnd that the cast stage has not begun, so no blows are
    // landed.
    SkillOverTime = m_prepareKeepTime = 0;
    // Taking the start time also sets it back to 0, so it counts for one cast only. An object that
    // merely shows the reach leaves it for the real cast.
    m_startPlayTimeSet =
        attackObj && !onlyShowSkillScope ? std::exchange(attackObj->Casts().NextClipStartSeconds, 0.0f) : 0;
    m_playParam.action.clear();
    m_bIsAoe = canBeBroke = ShouldUpdatePositionToCastObj = true;
    IsOver = SubSkill = canMove = m_preparationBroken = false;
    m_onlyShowSkillScope = onlyShowSkillScope;
    m_hitByBullets.clear();
    m_castChain.push_back(skillID);
    m_castStartTime = GameTime();  // until the cast begins, SecondsSinceCast() counts from here
    compositedSkillCell = nullptr;
    m_warning = nullptr;
    // OnDisabled removes the listener under the same flag, so the flag must not change while the
    // object is in use.
    if (onlyShowSkillScope)
        CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_HIDE_SKILL_SCOPE, {this, &SkillBase::OnHideSkillScope});
    // Needs m_actor and ShouldUpdatePositionToCastObj from above, and puts the skill on its caster
    // before any cell is made.
    Syncm_transform();
}

// Returns null after logging if there is no display description. StartFirstStage then ends the
// skill, while StartCastStage goes on without cells.
engine::Ptr<SkillClassDisplayDesc> SkillBase::FindDisplayDescOrLog() const {
    auto display = CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(Column<int32_t>(m_skillDesc, "skillDisplayID"));
    if (!display) log::Error("===skillClass== is null===");
    return display;
}

void SkillBase::StartSkill() {
    CancelScheduled<&SkillBase::StartSkill>();
    if (m_onlyShowSkillScope) return;
    // The caster is free again afterwards, also if something is wrong with the skill.
    if (!Caster() || !TryStep("the start of a skill", [&] { StartFirstStage(); })) SkillEnd();
}

void SkillBase::StartFirstStage() {
    // A failure here is only logged: the skill can do without its warning.
    engine::RunAndLogFailure("the warning of a skill", [&] { ShowBossWarningOnGround(); });
    auto display = FindDisplayDescOrLog();
    if (!display) return SkillEnd();
    // Has to be settled before the cells are made, because CreateCells passes it on to each of
    // them.
    if (Column<int32_t>(m_skilleffect, "range") == SingleTarget) m_bIsAoe = false;
    const auto& prepare = display->prepareStage;
    if (!prepare || !prepare->open) return CastSkill();
    m_prepareKeepTime = prepare->keepTime;
    // While this is scheduled, the skill counts as being prepared: BreakSkill asks for it when the
    // caster dies.
    Schedule<&SkillBase::CastSkill>(m_prepareKeepTime);
    CreateCells(display->prepareStageDataList, false);
    // Turns the caster to his target every 0.1 seconds until CastSkill cancels it.
    if (prepare->isLookAtTarget) Schedule<&SkillBase::AutoLookatTarget>(0, 0.1);
    Syncm_transform();
}

void SkillBase::CastSkill() {
    CancelScheduled<&SkillBase::CastSkill>();
    // From here on the caster is no longer turned to his target. Both cancellations also serve a
    // direct call, after which the scheduled cast must not follow.
    CancelScheduled<&SkillBase::AutoLookatTarget>();
    if (!Owner().ActiveInHierarchy() || !Caster()) return;
    // The effects of the preparation go before the cast creates its own.
    SendEvent(SE_DESTROY_ACTION_EFX);
    DestroyEfx();
    if (!TryStep("the cast of a skill", [&] { StartCastStage(); })) SkillEnd();
}

void SkillBase::StartCastStage() {
    // The clock starts anew, so the preparation doesn't count. This has to come before the cells
    // are made, since they time their blows by SecondsSinceCast().
    m_castStartTime = GameTime();
    engine::RunAndLogFailure("the movement of a skill", [&] { PlayAction(); });
    float clipSeconds = ClipLength();
    // The table has milliseconds. Without a positive value the clip's length is used, and without
    // a clip fallbackSeconds.
    float endSeconds = static_cast<float>(Column<int32_t>(m_skillDesc, "skill_end")) / 1000;
    if (endSeconds <= 0) endSeconds = clipSeconds > 0 ? clipSeconds : fallbackSeconds;
    // With an end at 1.8 seconds, a start at 0.3 and a speed of 1.5, the cast lasts (1.8 - 0.3) /
    // 1.5 = 1 second. A start beyond the end gives 0, not a negative time.
    SkillOverTime = std::max(endSeconds - m_startPlayTimeSet, 0.0f) / m_speed;
    log::Info("overtime={0}, skillid={1}", SkillOverTime, m_skillID);
    Schedule<&SkillBase::SkillEnd>(SkillOverTime);
    // Must come before the test of canBeBroke below: CheckSkillCell clears that flag if one of
    // these cells is a PositionCell.
    if (auto display = FindDisplayDescOrLog()) CreateCells(display->castStageDataList, true);
    // A skill that can't be broken off may last longer than the caster's clip: he is free when the clip ends.
    if (!canBeBroke || IsUninterruptible(m_skillDesc))
        Schedule<&SkillBase::SkillAnimationIsOver>(std::max(clipSeconds - m_startPlayTimeSet, 0.0f) / m_speed);
}

// --- Its cells

void SkillBase::CreateCells(const std::vector<ISkillCell::Data>& list, bool isCasting) {
    const ActorObj* caster = m_actor.Get();
    bool clientMovesCaster = dynamic_cast<const PlayerObj*>(caster) || dynamic_cast<const PetObj*>(caster);
    for (const auto& data : list) {
        // The server moves the others.
        if (!clientMovesCaster && dynamic_cast<const MovePosAttackDesc*>(data.Get())) continue;
        // Each cell is guarded by itself, so one that fails doesn't keep the others from being
        // made.
        engine::RunAndLogFailure("a part of a skill", [&] {
            ISkillCell* cell = CreateAndAddCell(data->prefabPath);
            if (!cell) return;
            // Happens in the same call that takes the cell from its pool. StartUse, which was
            // scheduled when the cell was enabled, needs the description and the cast.
            cell->Init(data, this);
            cell->SetAoeState(m_bIsAoe);
            // Cells of the preparation are not checked, so a PositionCell there leaves the skill
            // breakable.
            if (isCasting) CheckSkillCell(*cell);
        });
    }
}

ISkillCell* SkillBase::CreateAndAddCell(const std::string& path) {
    engine::SceneObject* object = CoreEntry::gGameObjPoolMgr()->InstantiateSkillCell(path);
    if (!object) return nullptr;
    // Comes before the search for the component, so even an object without one hangs below the
    // skill and is in its list.
    AddSkillCell(object);
    auto* cell = object->GetComponent<ISkillCell>();
    if (!cell) log::Error(path + ".template needs a component such as DamageCell or ActionCell on its first object");
    return cell;
}

void SkillBase::AddCell(const ISkillCell::Data& data) {
    // Sets no area state and makes no check, unlike CreateCells: canMove and canBeBroke stay as
    // they are.
    if (ISkillCell* cell = CreateAndAddCell(data->prefabPath)) cell->Init(data, this);
}

void SkillBase::AddSkillCell(engine::SceneObject* cell) {
    if (!cell) return;
    m_skillCellObjectlist.push_back(cell);
    cell->GetTransform().SetParent(&GetTransform(), false);
    CommonTools::ResetTransform(cell->GetTransform());
}

void SkillBase::CheckSkillCell(ISkillCell& cell) {
    if (dynamic_cast<PositionCell*>(&cell)) canMove = canBeBroke = false;
    if (auto* composited = dynamic_cast<CompositedSkillCell*>(&cell)) compositedSkillCell = composited;
}

void SkillBase::SendEvent(SkillCellEventType eventType, const ISkillCell::Arguments& valueArgs) {
    // A cell may add others.
    for (size_t i = 0; i < m_skillCellObjectlist.size(); ++i) {
        // A reference of its own rather than one into the list, whose elements may move in memory
        // when the event adds a cell.
        engine::Ref<engine::SceneObject> object = m_skillCellObjectlist[i];
        auto* cell = object ? object->GetComponent<ISkillCell>() : nullptr;
        if (cell) engine::RunAndLogFailure("a part of a skill", [&] { cell->OnEvent(eventType, valueArgs); });
    }
}

void SkillBase::AttachABullet(Bullet* bullet) {
    if (!bullet) return;
    bullet->GetTransform().SetParent(&GetTransform());
    // The skill ends the projectiles in this list when it goes back to its pool.
    attachingBulletList.push_back(bullet);
}

bool SkillBase::IsSubSkill(int32_t skillId) const {
    return compositedSkillCell && compositedSkillCell->IsWaiting(skillId);
}

// --- Its caster

void SkillBase::Syncm_transform() {
    // PositionCell clears the flag when it takes over the position; from then on this does
    // nothing.
    if (!ShouldUpdatePositionToCastObj || !m_actor) return;
    GetTransform().SetPosition(m_actor->GetPosition());
    GetTransform().SetRotation(m_actor->GetTransform().Rotation());
}

void SkillBase::OnLateFrame() {
    // Nobody else may end it once the caster has left the world.
    if (m_casterID != 0 && (!IsCasterInWorld() || IsInterruptedSubSkill())) return EndAndReturnToPool();
    // This object only shows the skill's reach, and something else has removed the mark: it has nothing left to do.
    if (m_onlyShowSkillScope && m_casterID != 0 && !m_actor->Casts().Warning) return EndAndReturnToPool();
    Syncm_transform();
}

// A state of the caster breaks off only the skill that he casts himself. A skill that is cast by another one finds out
// here whether it has to end, too.
bool SkillBase::IsInterruptedSubSkill() const {
    if (!SubSkill) return false;
    // Death ends even an uninterruptible sub-skill, loss of control only the others. m_actor is
    // not checked here, because OnLateFrame asks IsCasterInWorld() first.
    return m_actor->IsDeath() || (m_actor->IsNonControl() && !IsUninterruptible(m_skillDesc));
}

// The reference alone is not enough: if the actor object has taken another EntityID since Init, it
// no longer counts as the caster.
ActorObj* SkillBase::Caster() const { return m_actor && m_actor->EntityID == m_casterID ? m_actor.Get() : nullptr; }

bool SkillBase::IsCasterInWorld() const { return Caster() && m_actor->Owner().ActiveInHierarchy(); }

void SkillBase::AutoLookatTarget() {
    ActorObj* target = Caster() ? m_actor->GetAttackObj() : nullptr;
    if (!target) return log::Info("AutoLookatTarget() no target");
    m_actor->FaceTo(target->GetPosition());
}

float SkillBase::SecondsSinceCast() const { return static_cast<float>(GameTime() - m_castStartTime); }

// Uses one of two clocks. Without a usable clip it adds the start time to the time since the cast:
// a start at 0.3 gives 0.8 after half a second. Otherwise it asks for the time of the clip that
// the actor plays now, which need not be the one in m_playParam.
float SkillBase::GetCurActionTime() const {
    if (!m_actor) return 0;
    // A body without the clip takes as long as one that has it.
    if (m_playParam.action.empty() || !m_actor->IsHadAction(m_playParam.action))
        return m_startPlayTimeSet + SecondsSinceCast();
    return m_actor->GetCurActionTime(m_actor->GetCurPlayAction());
}

ActorObj* SkillBase::GetSelTarget() const { return m_actor ? m_actor->GetSelTarget() : nullptr; }

engine::Transform* SkillBase::FindChildTransform(const std::string& transformName) const {
    return m_actor ? ActorObj::RecursiveFindChild(&m_actor->GetTransform(), transformName) : nullptr;
}

ActorObj* SkillBase::GetTargetFromSelector(DamageCell*) const {
    return m_actor ? m_actor->GetTargetFromSelector(m_skillDesc, {}) : nullptr;
}

bool SkillBase::CanBeBrokenByHit(const StateParameter&, const engine::Ptr<SkillBehitDisplayDesc>& behitDisplay) {
    if (CurrentMap::Instance().IsPvpState() && behitDisplay && behitDisplay->behitType > BT_NORMAL && m_skillDesc &&
        m_actor)
        m_actor->SetFlyText("打断", 0);
    return false;
}

void SkillBase::HideSelf() {
    CancelScheduled<&SkillBase::HideSelf>();
    if (Caster()) m_actor->HideSelf();
}

// --- Its end

bool SkillBase::IsCurrentCast() const {
    // IsCasterInWorld() comes first, since the rest reads m_actor. The last test tells this cast
    // from a later one of the same caster.
    return IsCasterInWorld() && m_actor->IsAttacking() && m_actor->m_AttackState->m_curSkillBase == this;
}

void SkillBase::SkillAnimationIsOver() {
    // Frees only the caster; the skill goes on until SkillEnd. A sub-skill doesn't touch his
    // state.
    if (IsCurrentCast() && m_actor->Enabled() && !SubSkill) m_actor->Casts().EndStateAndStand(0);
}

void SkillBase::SkillEnd() {
    // The caster may have gone on to something else, which this does not end.
    engine::Ref<ActorObj> caster = Caster();
    // Has to be found out now: EndAndReturnToPool clears m_curSkillBase and m_actor, after which
    // IsCurrentCast() is false. The local reference to the caster is kept for the same reason.
    bool standsAfterwards = IsCurrentCast() && caster->Enabled() && !SubSkill;
    // Blows are landed only when the cast has run its full time. One that is ended early loses
    // those still to come.
    if (SkillOverTime > 0 && GameTime() - m_castStartTime >= SkillOverTime - timeTolerance) {
        for (size_t i = 0; i < m_skillCellObjectlist.size(); ++i) {
            const engine::Ref<engine::SceneObject> object = m_skillCellObjectlist[i];
            auto* cell = object ? object->GetComponent<ISkillCell>() : nullptr;
            if (cell) engine::RunAndLogFailure("the end of a skill", [&] { cell->LandDueBlows(); });
        }
        if (IsOver) return;  // one of them has ended it
    }
    // Cleared only if it still names this skill, so that a newer one keeps its entry.
    if (caster && caster->Casts().CurrentSkillID == m_skillID) caster->Casts().CurrentSkillID = 0;
    // Back in the pool before the caster casts the next one, maybe with this object.
    EndAndReturnToPool();
    if (standsAfterwards) caster->Casts().EndStateAndStand(0);
}

void SkillBase::BreakPrepareSkill() {
    // Stops only the step from preparation to cast. The object stays out of its pool until
    // something else ends it.
    CancelScheduled<&SkillBase::CastSkill>();
    EndWarning();
    m_preparationBroken = true;
}

void SkillBase::PreloadThenRecycleSelf(int32_t skillID) {
    Preload(nullptr, skillID);
    EndAndReturnToPool();
}

void SkillBase::BreakSkill(const StateParameter& stateParm) {
    // An unbreakable skill goes on, but not one that its caster has only prepared when he dies.
    const bool diesWhilePreparing = stateParm.state == AS_DEATH && IsScheduled<&SkillBase::CastSkill>();
    // An object that only shows the reach can be broken off even if its skill is uninterruptible.
    if (!m_onlyShowSkillScope && !diesWhilePreparing && IsUninterruptible(m_skillDesc)) return;
    EndWarning();
    if (stateParm.state == AS_DEATH || stateParm.state == AS_BEHIT) {
        // Sent while the cells still belong to the skill. A break for a reason other than death or
        // a hit skips this and the call on m_actionEfx.
        SendEvent(SE_DESTROY_ACTION_EFX);
        if (m_actionEfx) m_actionEfx->DestoryObject();
        m_actionEfx = nullptr;
    }
    EndAndReturnToPool();
}

void SkillBase::EndAndReturnToPool() {
    // Set before anything else is ended. SkillEnd reads it after the last blows to see whether one
    // of them has come through here already.
    IsOver = true;
    // The list is emptied first, so a projectile that ends can't change it during the loop. A
    // failure of one doesn't keep the others from ending.
    for (const auto& bullet : std::exchange(attachingBulletList, {})) {
        if (bullet) engine::RunAndLogFailure("a projectile", [&] { bullet->AutoEnd(); });
    }
    DestroyEfx();
    // AttackState leads on to something else when it has no skill.
    if (m_actor && m_actor->m_AttackState && m_actor->m_AttackState->m_curSkillBase == this)
        m_actor->m_AttackState->m_curSkillBase = nullptr;
    // Comes last, because OnDisabled clears the caster and the rest of the cast when the object is
    // switched off.
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

void SkillBase::OnDisabled() {
    CancelAllScheduled();
    // The event manager may be gone already, so it is checked before use.
    if (auto events = CoreEntry::gEventMgr(); events && m_onlyShowSkillScope)
        events->RemoveListener(GE_NOTIFY_HIDE_SKILL_SCOPE, {this, &SkillBase::OnHideSkillScope});
    // A cast may be cut off here, when the object hangs on somebody who leaves the world. The caster must not wait for
    // it.
    if (m_actor && m_actor->m_AttackState && m_actor->m_AttackState->m_curSkillBase == this) {
        // Not reached after EndAndReturnToPool, which has cleared this pointer by then. It serves
        // an object that was disabled in some other way.
        m_actor->m_AttackState->m_curSkillBase = nullptr;
        if (m_actor->Casts().CurrentSkillID == m_skillID) m_actor->Casts().CurrentSkillID = 0;
    }
    m_actor = m_hitActor = nullptr;
    // Until the next Init, Caster() returns null and OnLateFrame finds no cast to end.
    m_casterID = 0;
    m_hitByBullets.clear();
    m_castChain.clear();
}

}  // namespace QEND
