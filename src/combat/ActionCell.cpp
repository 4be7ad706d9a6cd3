/*
 * Presents one step of a skill: a warning on the ground, then the caster's animation, up to two
 * sounds and an effect. OnUse shows the warning at once and schedules DoAction after the
 * configured delay; OnUseEnd hides the warning and lets go of the effect. The warning object
 * belongs to the cell and is reused from cast to cast until OnDestroyed. The effect is borrowed
 * from a pool, so m_actionEfx refers to it only while this cast may still act on it.
 */
#include "combat/ActionCell.h"

#include "actor/ActorMgr.h"
#include "combat/SkillBase.h"
#include "combat/SkillEfx.h"
#include "combat/SkillMgr.h"
#include "core/CoreEntry.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/object/Runtime.h"
#include "fx/AudioMgr.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/AnimationMgr.h"
#include "motion/BaseTool.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"

namespace QEND {

using engine::Vec3;

void ActionCell::Describe(engine::Type<ActionCell>& type) {
    type.Base<ISkillCell>()
        .Property("m_actionCellDesc", &ActionCell::Desc)
        .ScriptOnlyFields<&ActionCell::m_WarningefxObj, &ActionCell::m_actionEfx>()
        .Methods<&ActionCell::DoAction, &ActionCell::ForgetActionEfx>();
}

void ActionCell::OnUse() {
    CallAfter<&ActionCell::DoAction>(DescOrDefaults().delayTime);
    if (ActorObj* caster = DescOrDefaults().efxWarning.empty() ? nullptr : Caster()) ShowWarning(*caster);
}

void ActionCell::OnUseEnd() {
    // Only hidden, so that the next use can show the same object again without cloning it.
    if (m_WarningefxObj) m_WarningefxObj->SetActive(false);
    // The effect stops following the skill object, which another cast may get next. One on the caster stays with him.
    if (m_actionEfx && m_cellData && !DescOrDefaults().shouldAttachToOwner) m_actionEfx->DetachObject();
    // From here on, SE_DESTROY_ACTION_EFX no longer reaches the effect, even one that is still
    // attached to the caster.
    m_actionEfx = nullptr;
}

void ActionCell::OnDestroyed() { engine::Runtime::Current().Destroy(m_WarningefxObj); }

void ActionCell::OnEvent(SkillCellEventType eventType, const Arguments&) {
    if (eventType != SE_DESTROY_ACTION_EFX) return;
    if (m_actionEfx) m_actionEfx->DestoryObject();
    m_actionEfx = nullptr;
}

void ActionCell::Preload(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Preload(cellData, skillBase);
    if (m_cellData && !DescOrDefaults().efx.empty())
        CoreEntry::gGameObjPoolMgr()->CreateInAdvance(DescOrDefaults().efx);
}

// --- The warning

void ActionCell::ShowWarning(const ActorObj& caster) {
    // A skill that can't hurt the player gets a warning in another colour: he need not step out of it.
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // Without a main player, the warning keeps its ordinary colour.
    const bool friendly = player && !caster.IsAimActorType(*player);
    const std::string path =
        friendly ? SkillEfx::FriendlyWarningPath(DescOrDefaults().efxWarning) : DescOrDefaults().efxWarning;
    // The path differs when the caster's relation to the player has changed since the last use.
    // The old object is then destroyed and its reference emptied, which makes the next line clone
    // the right one.
    if (std::exchange(m_warningPath, path) != path)
        engine::Runtime::Current().Destroy(std::exchange(m_WarningefxObj, nullptr));
    if (!m_WarningefxObj) m_WarningefxObj = CoreEntry::gResLoader()->ClonePre(path);
    if (!m_WarningefxObj) return;
    m_WarningefxObj->SetActive(true);
    Vec3 ground = CoreEntry::gBaseTool()->GetGroundPoint(
        DescOrDefaults().shouldAttachToOwner ? caster.GetPosition() : m_skillBase->GetTransform().Position());
    engine::Transform& transform = m_WarningefxObj->GetTransform();
    Vec3 ahead = caster.GetTransform().ForwardAxis();
    float offset;
    if (DescOrDefaults().type == DTID_FUN) {
        const FunDamageNode& fan = DescOrDefaults().damageNode.funDamage;
        // A radius of 5 gives a scale of 11 for a full circle, but 5.5 for any other angle.
        SkillEfx::SetHorizontalScale(*m_WarningefxObj, fan.radius * (fan.angle == 360 ? 2.2f : 1.1f));
        if (fan.angle <= 360) {
            transform.SetPosition(ground + Vec3{0, 0.4f, 0});
            transform.SetForwardAxis(ahead);
        }
        offset = fan.offDistance;
    } else if (DescOrDefaults().type == DTID_RECT) {
        const RectDamageNode& rect = DescOrDefaults().damageNode.rectDamage;
        // A rectangle 2 wide and 6 long gives a flat warning scaled to 2.2 by 6.6.
        transform.SetLocalScale({rect.width * 1.1f, 0, rect.length * 1.1f});
        transform.SetForwardAxis(ahead);
        transform.SetPosition(ground + Vec3{0, 0.3f, 0});
        offset = rect.offDistance;
    } else {
        return;
    }
    // A positive offset moves the warning ahead of the caster, a negative one behind him.
    if (offset != 0) transform.SetLocalPosition(transform.LocalPosition() + ahead * offset);
}

// --- The action

void ActionCell::DoAction() {
    // Scripts can call this method too; a call before the delay is over replaces the scheduled
    // one, so the action doesn't play twice.
    CancelScheduled<&ActionCell::DoAction>();
    engine::Ref<ActorObj> caster = Caster();
    // The delay has passed since OnUse, so the caster is looked up anew and may be missing.
    if (!caster || !m_cellData) return;
    if (!DescOrDefaults().name.empty()) {
        caster->PlayAction(DescOrDefaults().name, false);
        caster->SetActionTime(DescOrDefaults().name, DescOrDefaults().setStartTime);
        caster->Clips().SetSpeedUntilNextClip(DescOrDefaults().name, DescOrDefaults().speed);
    }
    std::string clip;
    if (AudioCore::GenerateAudio(DescOrDefaults().sound1, clip) && !clip.empty()) caster->PlaySound(clip);
    if (AudioCore::GenerateAudio(DescOrDefaults().sound2, clip) && !clip.empty()) caster->PlaySound2(clip);
    if (!DescOrDefaults().efx.empty()) ShowEffect(*caster);
}

void ActionCell::ShowEffect(const ActorObj& caster) {
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(DescOrDefaults().efx);
    if (!effect) return;
    // Always sets the pace: the effect comes from a pool, and may still have that of its last use.
    for (auto* part : effect->FindAllBelow<engine::CurveAnimation>(true))
        part->speed = DescOrDefaults().speed > 0 ? DescOrDefaults().speed : 1;
    float life = engine::CurveAnimation::LengthOf(*effect);
    // A positive skillEfxLength wins over the length of the animations. With animations of 1.2 s,
    // a column of 3 gives 3 s and a column of 0 gives 1.2 s; if both are 0, the effect gets 5 s.
    float configuredLife = Column<float>(SkillMgr::GetSkillActon(m_skillBase->m_skillID), "skillEfxLength");
    if (configuredLife > 0) life = configuredLife;
    if (life <= 0.001f) life = 5;

    // A pooled effect may still have this component from an earlier use.
    m_actionEfx = effect->GetOrAddComponent<EfxAttachActionPool>();
    if (DescOrDefaults().shouldAttachToOwner) {
        m_actionEfx->Init(&caster.GetTransform(), life, true);
        SkillEfx::AttachPartsToBody(*effect, caster);
    } else {
        // The effect follows the skill object; when the cast ends, it stays where it is then (OnUseEnd).
        m_actionEfx->InitRemain(&m_skillBase->GetTransform(), life, true);
    }
    // Once the lifetime given to the effect is over, the cell must not detach or destroy it any
    // more: the pool may have handed it to another cast.
    Schedule<&ActionCell::ForgetActionEfx>(life);
}

void ActionCell::ForgetActionEfx() {
    CancelScheduled<&ActionCell::ForgetActionEfx>();
    m_actionEfx = nullptr;
}

}  // namespace QEND
