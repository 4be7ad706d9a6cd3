/*
 * Times the blows of a skill and works out whom each one hits. OnUse turns the configured hit time
 * into a delay and books CalculateDamage, which books its own successor before it touches a
 * target, then hits, leaves effects, breaks objects and shakes the camera. A hit can end the cast,
 * so the code that follows HitTarget looks at m_skillBase again before using it. ShowSkillScope
 * runs apart from that path and marks the reach for the player through the caster's
 * Casts().Warning, while m_areaMark is a separate mark for testers.
 */
#include "combat/DamageCell.h"

#include "actor/ActorCasts.h"
#include "actor/ActorMgr.h"
#include "combat/ArenaMgr.h"
#include "combat/SkillBase.h"
#include "combat/SkillEfx.h"
#include "combat/SkillMgr.h"
#include "combat/WarningDecel.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "fx/EfxAttachActionPool.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

using engine::Vec3;

void DamageCell::Describe(engine::Type<DamageCell>& type) {
    using Self = DamageCell;
    type.Base<ISkillCell>()
        .Property("m_oneDamageInfo", &Self::GetOneDamageInfo)
        .ScriptOnlyFields<&Self::m_repeateKeep, &Self::m_isHadLoadFrameStop>()
        .ScriptOnlyField("m_SkillScope", &Self::m_areaMark)
        .ScriptOnlyFields<&Self::m_RemainEfx>()
        .Method<DamageCell, void>("CalculateDamage", &Self::CalculateDamage)
        .Methods<&Self::GetOneDamageInfo, &Self::EndDamage, &Self::IsAimActorType>()
        .Method("HideSkillScope", &Self::HideAreaForTesters)
        .Method("HideDecal", &Self::HideScopeAndRaiseEvent);
}

void DamageCell::OnUse() {
    m_isHadLoadFrameStop = false;
    m_repeateKeep = DescOrDefaults().keepTime;
    // A faster skill hits sooner: a hitTime of 0.6 at speed 1.5 is due at 0.4, and if the action
    // has already reached 0.1, the blow waits 0.3 seconds.
    float hitTime = DescOrDefaults().hitTime / m_skillBase->m_speed, now = m_skillBase->GetCurActionTime();
    if (hitTime > m_skillBase->SkillOverTime && m_skillBase->SkillOverTime > 0)
        log::Error("技能结束时间:{0} < 打击时间:{1} , 将引发释放不出来 的BUG  skillID:{2}", m_skillBase->SkillOverTime,
                   hitTime, m_skillBase->m_skillID);
    if (now >= hitTime) log::Info("----curTime:{0}     hitTime:{1}", now, hitTime);
    // Kept on the clock of the cast, as the base from which ScheduleNextBlow counts. A blow that
    // is already late counts as due now, not earlier.
    m_hitTime = m_skillBase->SecondsSinceCast() + std::max(hitTime - now, 0.0f);
    CallAfter<&DamageCell::CalculateDamage>(hitTime - now);
}

void DamageCell::OnUseEnd() {
    HideAreaForTesters();
    HideScopeAndRaiseEvent();
}

// --- One blow

void DamageCell::CalculateDamage() {
    // Scripts can call this directly; without the cancel, a call that is still booked would land a
    // blow as well.
    CancelScheduled<&DamageCell::CalculateDamage>();
    engine::Ref<ActorObj> caster = Caster();
    if (!caster || !m_cellData) return;
    ConfigRow skill = SkillRow(m_skillBase->m_skillID);
    if (!skill) return;
    // Comes before the hits because it reads m_skillBase, which a hit may clear. A missing caster
    // or skill row has returned by now, which also ends the series.
    ScheduleNextBlow();
    // A failure to draw the mark is logged and doesn't cost the blow.
    engine::RunAndLogFailure("the area of a hit", [&] { ShowAreaForTesters(*caster); });
    bool hit = HitChosenTargets(*caster, skill);
    // The hits may have ended the cast.
    if (!m_skillBase || !caster) return;
    if (DescOrDefaults().m_bUseRemain)
        m_RemainEfx = SkillEfx::ShowAftermathEffect(SkillMgr::GetSkillActon(m_skillBase->m_skillID), caster.Get(),
                                                    caster->GetTransform());
    // For breaking objects a weight below 1 counts as 3, though HitTarget passes the configured
    // weight on unchanged.
    SkillEfx::BreakObjectsIfMainPlayer(*caster,
                                       DescOrDefaults().resetSkillWeight >= 1 ? DescOrDefaults().resetSkillWeight : 3,
                                       [&](engine::Transform& thing) { return IsInEffectArea(thing, 0.5f); });
    ShakeCamera(*caster, hit);
}

// m_repeateKeep counts the blows after the first: with a keepTime of 3 it goes 3, 2, 1, 0, and
// four blows land. The interval shrinks with speed, so 0.3 at speed 1.5 gives 0.2. It is added to
// m_hitTime rather than to the current time, so a late frame doesn't push the next blow back.
void DamageCell::ScheduleNextBlow() {
    if (!DescOrDefaults().isRepeatedly || m_repeateKeep <= 0) return;
    --m_repeateKeep;
    ScheduleBlow(m_hitTime + DescOrDefaults().damageDiff / m_skillBase->m_speed);
}

// Measures from the cell's own transform, with the skill's effect_1 column rather than damageNode,
// from which the marks on the ground are drawn.
bool DamageCell::IsInEffectArea(engine::Transform& target, float targetRadius) {
    return CoreEntry::gSkillMgr()->IsSkillDamageRange(Column<int32_t>(m_skillBase->m_skillDesc, "effect_1"),
                                                      &GetTransform(), &target, targetRadius);
}

// A skill that isn't AoE checks the side and the reach of the selected target at the moment of the
// blow. An AoE skill takes the ids in Casts().Targets without checking the area again; one target
// found is enough to return true.
bool DamageCell::HitChosenTargets(ActorObj& caster, const ConfigRow& skill) {
    if (!m_bIsAoe) {
        ActorObj* target = caster.GetSelTarget();
        if (!target || !caster.IsSkillAim(skill->Get<int8_t>("faction_limit"), *target) ||
            !IsInEffectArea(target->GetTransform(), target->GetColliderRadius()))
            return false;
        HitTarget(*target);
        return true;
    }
    bool hit = false, arena = ArenaMgr::Instance().IsArenaFight();
    auto actors = CoreEntry::gActorMgr();
    // The next cast may choose others meanwhile.
    for (size_t i = 0; i < caster.Casts().Targets.size() && m_skillBase; ++i) {
        // An id whose actor can't be found is skipped. In an arena fight the ids are looked up
        // among the player actors instead.
        int64_t id = caster.Casts().Targets[i];
        engine::Ref<ActorObj> target = arena ? actors->GetPlayerActorByServerID(id) : actors->GetActorByServerID(id);
        if (!target) continue;
        HitTarget(*target);
        hit = true;
        if (!target || !m_skillBase || target->mActorType != AT_BOSS || !caster.IsMainPlayer()) continue;
        m_isHadLoadFrameStop = true;
        if (DescOrDefaults().frameStopDesc) AddFrameStopCell(DescOrDefaults().frameStopDesc->prefabPath, *target);
    }
    return hit;
}

// The hit may end the cast or remove an actor, so the caster, the target to stun, the skill's id
// and the stun time are copied first. The stun works from those copies alone, and is still
// requested if the hit failed and was logged.
void DamageCell::HitTarget(ActorObj& target) {
    auto skills = CoreEntry::gSkillMgr();
    auto damage = skills->NewDamage(m_skillBase->m_skillID, Caster(), &target);
    damage->weight = DescOrDefaults().resetSkillWeight;
    damage->isNotUseCurveMove = DescOrDefaults().isNotUseCurveMove;
    const engine::Ref<ActorObj> caster = Caster(), stunned = DescOrDefaults().dizzyParamDesc ? &target : nullptr;
    const float seconds = stunned ? DescOrDefaults().dizzyParamDesc->keepTime : 0;
    const int32_t skillID = m_skillBase->m_skillID;
    engine::RunAndLogFailure("a hit", [&] { skills->OnSkillDamage(damage); });
    if (caster && stunned) skills->StunOnConfirmedHit(*caster, *stunned, skillID, seconds);
}

void DamageCell::AddFrameStopCell(const std::string& cellPath, ActorObj& target) {
    engine::SceneObject* object = CoreEntry::gGameObjPoolMgr()->InstantiateSkillCell(cellPath);
    auto* cell = object ? object->GetComponent<ISkillCell>() : nullptr;
    if (!cell) return CoreEntry::gGameObjPoolMgr()->Destroy(object);
    m_skillBase->AddSkillCell(object);
    // HitChosenTargets comes here only with a frameStopDesc; the shared default gives the cell
    // data when another caller has none.
    static const Data defaultDesc = engine::New<FrameStopCellDesc>();
    cell->Init(DescOrDefaults().frameStopDesc ? Data(DescOrDefaults().frameStopDesc) : defaultDesc, m_skillBase.Get(),
               &target);
}

void DamageCell::ShakeCamera(const ActorObj& caster, bool hit) {
    const auto& shake = DescOrDefaults().cameraShakeDesc;
    // With activeWhenHit a miss doesn't shake. Blows of other players and ordinary monsters don't
    // either.
    if (!shake || (shake->activeWhenHit && !hit) || !(caster.IsMainPlayer() || caster.mActorType == AT_BOSS)) return;
    m_skillBase->AddCell(shake);
}

void DamageCell::EndDamage() {
    // One cancel stops the whole series, since a blow books its successor only when it lands.
    CancelScheduled<&DamageCell::CalculateDamage>();
    if (m_RemainEfx) m_RemainEfx->DetachObject();
}

// --- Its area

void DamageCell::ShowAreaForTesters(const ActorObj& caster) {
    // The mark of the first blow stays for the repeats, so a series doesn't pile up marks.
    if (!CoreEntry::gSkillMgr()->m_bShowSkillScope || m_areaMark) return;
    if (!caster.IsMainPlayer() && caster.mActorType != AT_BOSS) return;
    const FunDamageNode& fan = DescOrDefaults().damageNode.funDamage;
    const RectDamageNode& rect = DescOrDefaults().damageNode.rectDamage;
    const engine::Transform& body = caster.GetTransform();
    if (DescOrDefaults().type == DTID_FUN) {
        bool circle = fan.angle >= 360;
        m_areaMark = WarningDecel::CreateSectorDecal(
            circle ? "Effect/skill/remain/fx_yujing_yuan" : "Effect/skill/remain/fx_yujing_shanxing",
            caster.GetPosition(), 2 * fan.radius, fan.angle);
        // A sector of a decal opens towards its x axis.
        if (m_areaMark && !circle) m_areaMark->GetTransform().SetAngles({0, body.Angles().y - 90, 0});
    } else if (DescOrDefaults().type == DTID_RECT) {
        m_areaMark = WarningDecel::CreateRectangleDecal("Effect/skill/remain/fx_yujing_changfang", caster.GetPosition(),
                                                        rect.width, rect.length);
        if (!m_areaMark) return;
        m_areaMark->GetTransform().SetRotation(body.Rotation());
        // Moves the middle of the rectangle half its length ahead: with a length of 6 it lies 3 in
        // front and covers 0 to 6 from the caster.
        m_areaMark->GetTransform().Translate(body.ForwardAxis() * (rect.length * 0.5f), false);
    }
}

void DamageCell::HideAreaForTesters() {
    if (m_areaMark) m_areaMark->HideDecal();
    m_areaMark = nullptr;
}

void DamageCell::ShowSkillScope() {
    ActorObj* caster = Caster();
    // The caster has one slot for such a mark, so nothing is drawn while it is taken.
    if (!caster || !m_cellData || caster->Casts().Warning) return;
    const FunDamageNode& fan = DescOrDefaults().damageNode.funDamage;
    const RectDamageNode& rect = DescOrDefaults().damageNode.rectDamage;
    Vec3 position = caster->GetPosition();
    // A skill with a single target shows a full circle whatever its type, because only an AoE
    // skill has a sector or a rectangle to show.
    if (DescOrDefaults().type == DTID_FUN || !m_bIsAoe) {
        bool sector = fan.angle != 360 && m_bIsAoe;
        engine::SceneObject* mark = SkillEfx::CreateFacingLikeCaster(
            sector ? "Effect/skill/remain/fx_yujing_shanxinglan" : "Effect/skill/remain/fx_yujing_yuanlan", *caster,
            position);
        if (!mark) return;
        caster->Casts().Warning = mark;
        // A radius of 5 gives a circle the scale 12 and a sector 5.15. Below, the circle is raised
        // by 0.35, while the sector is lowered by about 0.30, in proportion to its scale.
        float scale = sector ? fan.radius * 1.03f : fan.radius * 2 * 1.2f;
        SkillEfx::SetHorizontalScale(*mark, scale);
        position.y += sector ? scale / -6 * 0.35f : 0.35f;
        mark->GetTransform().SetPosition(position);
    } else if (DescOrDefaults().type == DTID_RECT) {
        position.y += 0.35f;
        engine::SceneObject* mark =
            SkillEfx::CreateFacingLikeCaster("Effect/skill/remain/fx_yujing_changfanglan", *caster, position);
        if (!mark) return;
        caster->Casts().Warning = mark;
        // A width of 3 and a length of 8 give the scale 6 by 8, flat in height.
        mark->GetTransform().SetLocalScale({rect.width * 2, 0, rect.length});
        mark->GetTransform().Translate({0, 0, rect.offDistance});
    }
}

void DamageCell::HideScopeAndRaiseEvent() {
    ActorObj* caster = Caster();
    if (!caster) return;
    // During a cast the player may look how far the next one reaches.
    if (m_skillBase->m_onlyShowSkillScope) caster->Casts().HideSkillScope(0);
    // Raised for a boss even if no mark was shown, but not once the caster is gone.
    if (auto events = CoreEntry::gEventMgr(); events && caster->mActorType == AT_BOSS)
        events->TriggerEvent(GE_BOSS_SKILL_END);
}

void DamageCell::Preload(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Preload(cellData, skillBase);
    if (!m_cellData || !skillBase) return;
    auto preload = [&](const std::string& path, const Data& data) {
        if (ISkillCell* cell = skillBase->CreateAndAddCell(path)) cell->Preload(data, skillBase);
    };
    // This cell is created even without a frameStopDesc, as its path is fixed; the path of the
    // shake is in its settings, so it needs them.
    preload("Skill/Cell/frameStop", DescOrDefaults().frameStopDesc);
    if (DescOrDefaults().cameraShakeDesc)
        preload(DescOrDefaults().cameraShakeDesc->prefabPath, DescOrDefaults().cameraShakeDesc);
}

}  // namespace QEND
