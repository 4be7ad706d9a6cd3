/*
 * Launches the projectiles of a skill once its action reaches the fire time. OnUse books Fire,
 * which finds the launch point on the skill and calls LoadAndShoot for each projectile. That
 * clones the template, aims it, and hands it a BulletParam begun by CreateBulletParam and
 * completed according to the kind of bullet. From Init on, the bullet works from that parameter
 * object.
 */
#include "combat/FireflyCell.h"

#include "actor/ActorCasts.h"
#include "actor/ActorHits.h"
#include "actor/ActorObj.h"
#include "combat/Bullet.h"
#include "combat/SkillBase.h"
#include "combat/SkillEfx.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {

using engine::Vec3;

void FireflyCell::Describe(engine::Type<FireflyCell>& type) {
    type.Base<ISkillCell>().Property("m_fireFlyAttackDesc", &FireflyCell::Desc).Methods<&FireflyCell::Fire>();
}

void FireflyCell::OnUse() {
    // With a fireTime of 0.5 and the action at 0.2, the shot waits 0.3 seconds.
    CallAfter<&FireflyCell::Fire>(DescOrDefaults().fireTime - m_skillBase->GetCurActionTime());
}

void FireflyCell::Fire() {
    // Scripts can call Fire too; the cancel keeps a booked call from shooting a second time.
    CancelScheduled<&FireflyCell::Fire>();
    ActorObj* caster = Caster();
    if (!caster || !m_cellData) return;
    if (DescOrDefaults().cameraShakeDesc && (caster->IsMainPlayer() || caster->mActorType == AT_BOSS))
        engine::RunAndLogFailure("a part of a skill", [&] { m_skillBase->AddCell(DescOrDefaults().cameraShakeDesc); });
    engine::Ref<engine::Transform> from = m_skillBase->FindChildTransform(DescOrDefaults().firePos);
    if (!from) return log::Error("FireflyCell没有找到绑定点 \"" + DescOrDefaults().firePos + "\"");
    // The skill and the launch point are looked at again before each shot, since either may be
    // gone after the last one. A template that can't be loaded ends the loop, as the others use
    // the same one.
    for (int32_t i = 0; i < DescOrDefaults().bulletNum && m_skillBase && from; ++i) {
        if (!LoadAndShoot(i, *from)) return;
    }
}

// Fills in what both kinds of bullet need. It reads the caster and the skill, so both must exist.
engine::Ptr<BulletParam> FireflyCell::CreateBulletParam() const {
    auto param = engine::New<BulletParam>();
    param->flySpeed = DescOrDefaults().flySpeed;
    param->flyTime = DescOrDefaults().flyTime;
    param->skillID = m_skillBase->m_skillID;
    param->castObj = &Caster()->Owner();
    param->damageActorTypeList = DescOrDefaults().aimActorTypeList;
    param->bThroughFlag = DescOrDefaults().bThroughFlag;
    param->projectile = DescOrDefaults().projectile;
    return param;
}

bool FireflyCell::LoadAndShoot(int32_t bulletIndex, const engine::Transform& from) {
    engine::SceneObject* object = CoreEntry::gResLoader()->ClonePre(DescOrDefaults().bulletPrefab);
    if (!object) return false;
    auto param = CreateBulletParam();
    const ActorObj& caster = *Caster();
    engine::Transform& transform = object->GetTransform();
    transform.SetPosition(from.Position());
    // Only a lone projectile aims at the selected target; several spread around the caster's
    // facing.
    ActorObj* target = DescOrDefaults().bulletNum == 1 ? m_skillBase->GetSelTarget() : nullptr;
    bool hasDirection = true;
    if (target) {
        param->targetpos = target->Hits().AimPoint();
        Vec3 direction = param->targetpos - from.Position();
        // A projectile with bThroughFlag flies level, whatever the height of its target. If
        // nothing is left of the direction, there is no way to face, and the object is removed
        // below.
        if (DescOrDefaults().bThroughFlag) direction.y = 0;
        hasDirection = engine::Length(direction) > 0;
        if (hasDirection) transform.SetForwardAxis(engine::Unit(direction));
    } else {
        Vec3 angles = caster.GetTransform().Angles();
        // Even indices turn one way and odd ones the other, ever wider: an fAngle of 20 gives +10,
        // -20, +30, -40 degrees.
        float sideAngle = DescOrDefaults().fAngle * static_cast<float>(bulletIndex + 1) * 0.5f;
        transform.SetAngles({angles.x, angles.y + (bulletIndex % 2 == 0 ? sideAngle : -sideAngle), angles.z});
    }

    auto* bullet = object->GetComponent<Bullet>();
    if (!bullet || !hasDirection) {
        // Without a Bullet that runs, nothing would ever remove the object.
        engine::Runtime::Current().Destroy(object);
        return true;
    }
    if (dynamic_cast<TanTanLe*>(bullet)) {
        param->TanTanLeCount = DescOrDefaults().TanTanLeCount;
        param->TanTanLeDis = DescOrDefaults().TanTanLeDis;
        param->dizzyTime = DescOrDefaults().dizzyTime;
        // The actor that the skill has hit takes precedence over the selected one.
        ActorObj* aim = m_skillBase->m_hitActor ? m_skillBase->m_hitActor.Get() : m_skillBase->GetSelTarget();
        if (aim) param->aimTransform = &aim->GetTransform();
    } else {
        param->m_skillBase = m_skillBase;
        // Taken at launch, so the bullet keeps the number of the cast that shot it.
        param->castNumber = m_skillBase->CastNumber();
        param->bTakeAwayTarget = DescOrDefaults().bTakeAwayTarget;
        param->disappearWhenTouchWall = DescOrDefaults().disappearWhenTouchWall;
        param->bCanNotMoveWhenTakenAway = DescOrDefaults().bCanNotMoveWhenTakenAway;
        param->bTraceTarget = DescOrDefaults().bTraceTarget;
        param->bAttachToSkill = DescOrDefaults().bAttachToSkill;
        param->bAttackMoreThanOnce = DescOrDefaults().bAttackMoreThanOnce;
        param->bEndTheSkillWhenDisappear = DescOrDefaults().bEndTheSkillWhenDisappear;
    }
    // Comes last, because the bullet must find its position, direction and settings complete.
    bullet->Init(param);
    return true;
}

void FireflyCell::ShowSkillScope() {
    ActorObj* caster = Caster();
    // Shares the caster's single slot with the marks of DamageCell, so only one shows at a time.
    if (!caster || !m_cellData || caster->Casts().Warning) return;
    engine::SceneObject* mark = SkillEfx::CreateFacingLikeCaster("Effect/skill/remain/fx_yujing_changfanglan", *caster,
                                                                 caster->GetPosition() + Vec3{0, 0.35f, 0});
    if (!mark) return;
    caster->Casts().Warning = mark;
    mark->GetTransform().SetLocalScale({DescOrDefaults().displayWidth, 0, DescOrDefaults().displayLength});
}

}  // namespace QEND
