/*
 * Animates a trap, counts its strikes and marks its area on the ground. OnTriggerEnter plays the
 * attack and counts; once the limit is passed, IsSpent holds back both the attack and showDecal.
 * getSize takes shape and size from a skill, and showDecal reads them when it first makes the
 * decal, so getSize has to be called before that.
 */
#include "scene/TriggerTrap.h"

#include "config/SkillCellData.h"
#include "config/SkillDescs.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "motion/BaseTool.h"
#include "res/ResourceLoader.h"

namespace QEND {

void TriggerTrap::Describe(engine::Type<TriggerTrap>& type) {
    using Trap = TriggerTrap;
    type.Base<ActorObj>()
        .ScriptOnlyFields<&Trap::Pos>()
        .Fields<&Trap::m_widthX, &Trap::m_widthZ, &Trap::m_shape, &Trap::m_nTriggerNum, &Trap::m_startTime,
                &Trap::m_sleepTime, &Trap::m_warningTime, &Trap::m_workTime, &Trap::m_trapType>()
        .Methods<&Trap::playAction, &Trap::damagePlayer, &Trap::getSize, &Trap::showDecal, &Trap::hideDecel>();
}

void TriggerTrap::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
                       bool isNpc) {
    ActorObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    playAction("stand");
}

void TriggerTrap::OnFirstFrame() {
    m_anim = GetComponent<engine::ClipPlayer>();
    // Repeats what Init asks for, because playAction does nothing as long as m_anim isn't set, and
    // that happens only here.
    playAction("stand");
}

void TriggerTrap::OnFrame() {
    // A body that sleeps would not notice a player who stands still in it.
    if (auto* body = GetComponent<engine::RigidBody>()) body->Wake();
}

void TriggerTrap::playAction(const std::string& strAction) {
    // Without a player nothing is played or logged; the message is for a clip that the player
    // can't fade to.
    if (m_anim && !m_anim->CrossFade(strAction, 0.5f))
        log::Info("陷阱没有找到动作名:{0} msg:{1}", strAction, "there is no such clip");
}

void TriggerTrap::OnTriggerEnter(engine::Collider& other) {
    // The count goes up after the strike. With m_nTriggerNum 2, entries at counts 0, 1 and 2
    // strike, and at 3 the trap is spent: three strikes.
    if (IsSpent()) return;
    const ActorObj* actor = ActorObj::FindByBodyPart(other);
    // Others who walk in neither set off the trap nor use up a strike.
    if (!actor || !actor->IsMainPlayer()) return;
    damagePlayer();
    ++m_nCurTriggerNum;
}

engine::Vec2 TriggerTrap::getSize(const engine::Ptr<SkillClassDisplayDesc>& skill) {
    // Only the first stage of the skill counts. If there is none, or its area is neither of the
    // two kinds below, shape and size stay as they were.
    const auto damageInfo =
        skill && !skill->castStageDataList.empty() ? skill->castStageDataList[0].As<OneDamageInfo>() : nullptr;
    if (damageInfo && damageInfo->type == DTID_FUN) {
        m_shape = SHAPE_circel;
        m_widthX = m_widthZ = damageInfo->damageNode.funDamage.radius;
    } else if (damageInfo && damageInfo->type == DTID_RECT) {
        m_shape = SHAPE_rectangle;
        m_widthX = damageInfo->damageNode.rectDamage.width;
        m_widthZ = damageInfo->damageNode.rectDamage.length;
    }
    return {};
}

void TriggerTrap::showDecal() {
    if (IsSpent()) return;
    // The decal is made once and then only shown again, so later changes of shape, size or
    // position don't reach it.
    if (m_warningDecel) return m_warningDecel->SetActive(true);
    const bool isCircle = m_shape == SHAPE_circel;
    m_warningDecel = CoreEntry::gResLoader()->ClonePre(isCircle ? "Effect/skill/remain/fx_yujing_yuan"
                                                                : "Effect/skill/remain/fx_yujing_changfang");
    if (!m_warningDecel) return;
    engine::Transform& decal = m_warningDecel->GetTransform();
    // Lifted by 0.1 so that it doesn't lie exactly in the ground.
    decal.SetPosition(CoreEntry::gBaseTool()->GetGroundPoint(GetTransform().Position()) + engine::Vec3{0, 0.1f, 0});
    // A radius of 2 gives a scale of 4.8, which is 1.2 times the diameter.
    if (isCircle) return decal.SetLocalScale({2.4f * m_widthX, 0, 2.4f * m_widthX});
    decal.SetLocalPosition(decal.LocalPosition() - engine::Vec3{0, 0, m_widthX / 2});
    decal.SetLocalScale({m_widthX, 0, m_widthZ});
}

void TriggerTrap::hideDecel() {
    if (m_warningDecel) m_warningDecel->SetActive(false);
}

}  // namespace QEND
