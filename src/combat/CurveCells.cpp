/*
 * The first cell deals a series of blows, each in a rectangle at its own transform, which turns
 * before a blow and moves on after it; every blow schedules the next. The second sends the caster
 * on a dash: OnUse locks the input, works out the destination and hands it to the caster's forced
 * motion, and OnUseEnd takes all that back. The two share no state. Hits can end the skill or
 * remove the caster, so the blows check both again before going on.
 */
#include "combat/CurveCells.h"

#include "actor/ActorForcedMotion.h"
#include "actor/ActorMgr.h"
#include "combat/SkillBase.h"
#include "combat/SkillEfx.h"
#include "combat/SkillMgr.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/BaseTool.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

using engine::Vec3;

// --- A wave of blows

void CurveDamageCell::Describe(engine::Type<CurveDamageCell>& type) {
    type.Base<ISkillCell>()
        .Property("m_curveDamageCellDesc", &CurveDamageCell::Desc)
        .ScriptOnlyFields<&CurveDamageCell::m_curIndex>()
        .Methods<&CurveDamageCell::CalculateDamage>();
}

void CurveDamageCell::OnUse() {
    if (DescOrDefaults().curveDamageInfoList.empty()) return;
    // The caster may go elsewhere now.
    GetTransform().SetParent(nullptr);
    m_curIndex = 0;
    ScheduleBlow(DescOrDefaults().curveDamageInfoList[0]->hitTime);
}

void CurveDamageCell::CalculateDamage() {
    CancelScheduled<&CurveDamageCell::CalculateDamage>();
    engine::Ref<ActorObj> caster = Caster();
    if (!caster || !m_cellData || m_curIndex >= DescOrDefaults().curveDamageInfoList.size()) return;
    // The handle keeps this blow's data at hand for the whole method, even if a hit ends the
    // skill.
    engine::Ptr<OneCurveDamageInfo> blow = DescOrDefaults().curveDamageInfoList[m_curIndex];
    engine::Transform& transform = GetTransform();
    // Rotate takes degrees but gets radians, so a blow turns by a 57th of the angle in the file. The files are made for
    // that: leave it.
    transform.Rotate({0, engine::ToRadians(blow->offsetAngle), 0});
    auto tool = CoreEntry::gBaseTool();
    // Only the target's position counts, not its radius: a body that merely reaches into the
    // rectangle isn't hit.
    auto isInArea = [&](const engine::Transform& target) {
        return tool->IsPointInRectangleXZ(transform.Position(), transform.Angles(), blow->damageLength,
                                          blow->damageWidth, target.Position());
    };
    bool pvp = CurrentMap::Instance().IsPvpState();
    // Copied because m_skillBase may be gone before the last target has been tried.
    int32_t skillID = m_skillBase->m_skillID;
    auto hitIfInArea = [&](ActorObj* other) {
        if (!other || other->mActorType == caster->mActorType || (!pvp && !caster->IsAimActorType(*other)) ||
            !isInArea(other->GetTransform()))
            return;
        auto skills = CoreEntry::gSkillMgr();
        // One hit that fails is logged and doesn't keep the others from being dealt.
        engine::RunAndLogFailure("a hit",
                                 [&] { skills->OnSkillDamage(skills->NewDamage(skillID, caster.Get(), other)); });
    };
    const auto& monsters = CoreEntry::gActorMgr()->GetAllMonsterActors();
    for (size_t i = 0; i < monsters.size() && caster; ++i) hitIfInArea(monsters[i].Get());
    hitIfInArea(FindAttackedPlayer());
    if (!m_skillBase || !caster) return;
    // Breakable objects are tested against the same rectangle, so this must come before the
    // transform moves on.
    SkillEfx::BreakObjectsIfMainPlayer(*caster, 3, std::ref(isInArea));
    if (++m_curIndex >= DescOrDefaults().curveDamageInfoList.size()) return;
    // The step is the length of the blow just dealt, not of the next one. After the last blow the
    // transform stays where it is.
    transform.Translate({0, 0, blow->length});
    // A hitTime after the first counts from the blow before: 0.3 followed by 0.2 puts the second
    // blow at 0.5.
    ScheduleBlow(m_hitTime + DescOrDefaults().curveDamageInfoList[m_curIndex]->hitTime);
}

// --- A dash

void CurveMoveCell::Describe(engine::Type<CurveMoveCell>& type) {
    type.Base<ISkillCell>()
        .Property("m_movePosAttackDesc", &CurveMoveCell::Desc)
        .ScriptOnlyFields<&CurveMoveCell::m_param, &CurveMoveCell::m_uuid, &CurveMoveCell::m_needMove,
                          &CurveMoveCell::m_distance, &CurveMoveCell::m_dstPos>();
}

void CurveMoveCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    m_param = nullptr;
    // -1 means that no forced motion is running, which OnUseEnd relies on.
    m_uuid = -1;
    m_needMove = false;
    m_distance = 0;
    m_dstPos = {};
}

void CurveMoveCell::OnEvent(SkillCellEventType eventType, const Arguments&) {
    // The forced motion was given this same object, so the change is meant for a dash that is
    // under way.
    if (eventType == SE_STOP_CARRYOFF_TARGET && m_param) m_param->isCarryOffTarget = false;
}

void CurveMoveCell::Preload(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Preload(cellData, skillBase);
    if (m_cellData && !DescOrDefaults().efxPrefab.empty())
        CoreEntry::gGameObjPoolMgr()->CreateInAdvance(DescOrDefaults().efxPrefab);
}

// Returns how far to dash, or nothing if the caster already stands too close to the target.
// Without a target, or if the dash needn't stop for it, the whole m_distance remains.
std::optional<float> CurveMoveCell::FindDashDistance(const ActorObj& caster) const {
    float distance = m_distance;
    engine::Ref<ActorObj> target = caster.GetAttackObj();
    if (!target) target = m_skillBase->m_hitActor;
    if (!target) {
        log::Info("CurveMove:no target");
    } else if (DescOrDefaults().isStopForTarget) {
        float pvpGap = CurrentMap::Instance().IsPvpState() ? 1.2f : 0;
        float bodyRadii = caster.GetColliderRadius() + target->GetColliderRadius() + pvpGap;
        // The space between the two bodies, less 0.2: centres 5 apart with radii of 0.5 and 0.6
        // leave 3.7, and 2.5 in PvP.
        float gap = engine::Distance(GetTransform().Position(), target->GetPosition()) - bodyRadii - 0.2f;
        if (gap <= 0) return {};
        distance = std::min(distance, gap);
    }
    return distance;
}

void CurveMoveCell::OnUse() {
    ActorObj& caster = *Caster();
    // Remembered together with the lock, so that OnUseEnd releases this same body. The early
    // returns below keep the input locked until then.
    m_lockedCaster = &caster;
    caster.ReqirueCanNotBeControlledByInput();
    int32_t skillID = m_skillBase->m_skillID;
    if (!SkillRow(skillID)) return log::Error("non SkillDesc! " + std::to_string(skillID));
    Vec3 from = GetTransform().Position();
    m_distance = DescOrDefaults().moveDistance;
    if (caster.IsMainPlayer() && caster.m_SelectTargetObject)
        m_distance = std::clamp(engine::Distance(from, caster.m_SelectTargetObject->GetPosition()) - 0.5f, 0.0f,
                                std::max(m_distance, 0.0f));
    auto distance = FindDashDistance(caster);
    if (!distance) return;

    auto tool = CoreEntry::gBaseTool();
    Vec3 destination = tool->GetGroundPoint(from + GetTransform().ForwardAxis() * *distance);
    // The zero vector is taken to mean that no ground was found, and then there is no dash.
    if (destination == Vec3()) return;
    m_needMove = true;
    // The main player's way is cut to what can be reached in a line and set on the ground again.
    // Others go to the position stored in the caster, and the point worked out above only decides
    // whether they dash.
    m_dstPos = caster.IsMainPlayer() ? tool->GetGroundPoint(tool->GetLineReachablePos(from, destination))
                                     : caster.m_CurveMovePos;
    m_param = engine::New<CurveMoveParam>();
    m_param->isCarryOffTarget = DescOrDefaults().isCarryOffTarget;
    m_param->isStopForTarget = DescOrDefaults().isStopForTarget;
    if (DescOrDefaults().resetAimActorTypeList) m_param->aimActorTypeList = *DescOrDefaults().resetAimActorTypeList;
    // Without an action row no motion starts and m_uuid stays -1, though the effect below still
    // appears.
    if (ConfigRow action = SkillMgr::GetSkillActon(skillID))
        m_uuid = caster.ForcedMotion().StartCurveMove(action->Get<std::string>("animation"), m_dstPos, m_param);
    engine::SceneObject* effect = DescOrDefaults().efxPrefab.empty()
                                      ? nullptr
                                      : CoreEntry::gGameObjPoolMgr()->InstantiateEffect(DescOrDefaults().efxPrefab);
    if (effect) effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&caster.GetTransform(), 1, true);
}

void CurveMoveCell::OnUseEnd() {
    // Taken out at once, so a second call can't release the input lock twice.
    engine::Ref<ActorObj> caster = std::exchange(m_lockedCaster, nullptr);
    m_needMove = false;
    if (!caster) return;
    caster->ReleaseCanNotBeControlledByInput();
    if (m_uuid != -1) caster->ForcedMotion().EndCurveMove(std::exchange(m_uuid, -1));
    // Tells the server where the player stands: it expects him at the end of the dash, but he may have stopped before
    // his target. `caster` may be his old body by now.
    const auto actors = CoreEntry::gActorMgr();
    const bool isMainPlayer =
        actors && actors->IsMainPlayer(caster->ServerID) && !CurrentMap::Instance().IsChangingMap();
    // Sent through the manager's present main player, not through `caster`.
    if (isMainPlayer) actors->MainPlayer->SendPositionIfMainPlayer();
}

void CurveMoveCell::OnLateFrame() {
    // m_needMove holds until the use ends, so the skill is still synced if the motion stops
    // earlier.
    if (m_needMove && m_skillBase) m_skillBase->Syncm_transform();
}

}  // namespace QEND
