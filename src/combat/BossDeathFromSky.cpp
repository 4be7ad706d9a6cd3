/*
 * Takes a boss up and brings him down again in three steps, each scheduled in OnUse with its own
 * delay from the description: up, down at the target with marks, marks gone. m_boss and m_risen
 * hold what is still to be undone. PutBossDown takes the first and DownOnGround clears the second,
 * so OnUseEnd can call both after a finished cast as well as after a broken one.
 */
#include "combat/BossDeathFromSky.h"

#include "actor/ActorForcedMotion.h"
#include "actor/ActorObj.h"
#include "combat/DamageCell.h"
#include "combat/SkillBase.h"
#include "combat/SkillEfx.h"
#include "combat/WarningDecel.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr Vec3 skyOffset{0, 5, 0};

}  // namespace

void BossDeathFromSky::Describe(engine::Type<BossDeathFromSky>& type) {
    type.Base<ISkillCell>()
        .Property("m_bossDeathFromSkyDesc", &BossDeathFromSky::Desc)
        .Fields<&BossDeathFromSky::m_WarningDecel>()
        .ScriptOnlyFields<&BossDeathFromSky::m_aimActorObject, &BossDeathFromSky::m_efxObj>()
        .Methods<&BossDeathFromSky::RiseToSky, &BossDeathFromSky::PrepareDownTime, &BossDeathFromSky::DownOnGround>();
}

void BossDeathFromSky::OnUse() {
    ActorObj& caster = *Caster();
    m_aimActorObject = caster.GetAttackObj();
    // If this is null too, PrepareDownTime sets the boss down below the place where he hovers,
    // without marks.
    if (!m_aimActorObject) m_aimActorObject = m_skillBase->m_hitActor;
    caster.HideBlobShadow();
    m_boss = &caster;
    m_risen = false;
    Schedule<&BossDeathFromSky::RiseToSky>(DescOrDefaults().riseTime);
    Schedule<&BossDeathFromSky::PrepareDownTime>(DescOrDefaults().prepareDownTime);
    Schedule<&BossDeathFromSky::DownOnGround>(DescOrDefaults().downTime);
}

void BossDeathFromSky::RiseToSky() {
    ActorObj* caster = Caster();
    if (!caster) return;
    m_risen = true;
    // The lift is one jump relative to where he stands: from (3, 1, 7) he goes to (3, 6, 7).
    caster->SetPosition(caster->GetPosition() + skyOffset);
    CoreEntry::gEventMgr()->TriggerEvent(GE_BOSS_RISE_TO_SKY_START);
}

void BossDeathFromSky::PrepareDownTime() {
    CoreEntry::gEventMgr()->TriggerEvent(GE_BOSS_RISE_TO_SKY_STATED);
    engine::Ref<ActorObj> caster = Caster();
    if (!caster) return;
    if (!IsActiveInWorld(m_aimActorObject)) m_aimActorObject = nullptr;
    // Runs before the move and empties m_boss, so the later call from OnUseEnd doesn't touch him
    // again.
    PutBossDown();
    if (m_aimActorObject) caster->SetPosition(m_aimActorObject->GetPosition());
    caster->ForcedMotion().PutOnGround();  // his target may be in the air
    m_skillBase->Syncm_transform();        // what is put down now stays where it is
    if (m_aimActorObject && !DescOrDefaults().efxPrefab.empty()) ShowWarningMarks(*caster, *m_aimActorObject);
}

void BossDeathFromSky::ShowWarningMarks(const ActorObj& caster, const ActorObj& target) {
    if (engine::SceneObject* effect = CoreEntry::gResLoader()->ClonePre(DescOrDefaults().efxPrefab)) {
        effect->GetTransform().SetPosition(target.GetPosition());
        engine::Runtime::Current().Destroy(effect, 5);
    }
    // The caster has already been moved to the target here, so the decal marks the place where he
    // comes down.
    if (m_WarningDecel) {
        m_WarningDecel->SetPositionOnGround(caster.GetPosition());
        m_WarningDecel->ShowDecal();
        return;
    }
    auto* damage = m_skillBase->Owner().FindBelow<DamageCell>();
    auto area = damage ? damage->GetOneDamageInfo() : nullptr;
    if (!area) return;
    m_efxObj =
        SkillEfx::CreateFacingLikeCaster(DescOrDefaults().efxPrefab, caster, caster.GetPosition() + Vec3{0, 0.2f, 0});
    // A radius of 2 gives a scale of 2 * 2 * 1.2 = 4.8: the diameter and a fifth more.
    if (m_efxObj && (area->type == DTID_FUN || area->type == DTID_RECT))
        SkillEfx::SetHorizontalScale(*m_efxObj, area->damageNode.funDamage.radius * 2 * 1.2f);
}

void BossDeathFromSky::DownOnGround() {
    // Hidden, not destroyed: this decal belongs to the cell's template, and the next cast needs it.
    if (m_WarningDecel) m_WarningDecel->Owner().SetActive(false);
    engine::Runtime::Current().Destroy(m_efxObj);
    m_efxObj = nullptr;
    auto events = CoreEntry::gEventMgr();
    // Clearing the flag while reading it raises the event once for each rise, although this runs
    // both as a scheduled step and from OnUseEnd.
    if (std::exchange(m_risen, false) && events) events->TriggerEvent(GE_BOSS_RISE_TO_SKY_END);
}

void BossDeathFromSky::OnUseEnd() {
    PutBossDown();  // if the cast was broken off, he may still be up there
    DownOnGround();
}

void BossDeathFromSky::PutBossDown() {
    engine::Ref<ActorObj> boss = std::exchange(m_boss, nullptr);
    if (!boss) return;
    // m_risen stays set, because DownOnGround still needs it to raise the closing event; so
    // OnUseEnd has to call this method first.
    if (m_risen) boss->ForcedMotion().PutOnGround();
    boss->ShowBlobShadow();
}

}  // namespace QEND
