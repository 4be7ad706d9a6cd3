// Whom a character may fight, and whom it does.
#include "actor/ActorMgr.h"
#include "combat/ArenaMgr.h"
#include "combat/SkillMgr.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "data/PlayerData.h"

namespace QEND {

void ActorObj::DescribeTargets(engine::Type<ActorObj>& type) {
    type.Method("IsAimActorType", &ActorObj::IsAimActorType)
        .Method("IsSkillAim", &ActorObj::IsSkillAim)
        .Method("IsSameCamp", &ActorObj::IsSameCamp)
        .Method("IsCanAttack", &ActorObj::IsCanAttack)
        .Method("SetTarget", &ActorObj::SetTarget)
        .Method("SelectTarget", &ActorObj::SelectTarget)
        .Method("AutoSelTarget", &ActorObj::AutoSelTarget)
        .Method("OnSelectTarget", &ActorObj::OnSelectTarget)
        .Method("GetSelTargetID", &ActorObj::GetSelTargetID)
        .Method("GetAttackObj", &ActorObj::GetAttackObj)
        .Method("GetTargetFromSelector", &ActorObj::GetTargetFromSelector)
        .Method("SelectNpc", &ActorObj::SelectNpc);
}

ActorObj* ActorObj::GetAttackObj(bool) const {
    ArenaMgr& arena = ArenaMgr::Instance();
    if (!arena.IsArenaFight()) return m_SelectTargetObject.Get();
    return CoreEntry::gActorMgr()->GetPlayerActorByServerID(arena.OpponentOf(ServerID));
}

bool ActorObj::IsAimActorType(const ActorObj& target) const {
    if (target.mActorType == AT_NON_ATTACK || target.mActorType == AT_TRAP || target.mActorType == AT_SCENE_BUFF)
        return false;
    if (m_TeamType == 3) return target.m_TeamType != 3;
    return (m_TeamType == 1 || m_TeamType == 2) && target.m_TeamType == 3;
}

bool ActorObj::IsSameCamp() const {
    constexpr int32_t firstCamp = 14, lastCamp = 16;  // others fight for themselves
    return Faction >= firstCamp && Faction <= lastCamp && Faction == PlayerData::Instance().BaseAttr->Faction;
}

bool ActorObj::IsSkillAim(int8_t AimType, const ActorObj& target) const {
    return target.mActorType != AT_NON_ATTACK && IsAimActorType(target) != (AimType == FriendlySkill);
}

void ActorObj::SelectNpc(ActorObj* npc, bool bSet) {
    if (!m_SelectTargetObject || !npc) return;
    auto skills = CoreEntry::gSkillMgr();
    if (!skills->m_beSelectTagFriend) skills->m_beSelectTagFriend = skills->GetSelectTag(0);
    if (!skills->m_beSelectTagFriend) return;
    engine::Transform& mark = skills->m_beSelectTagFriend->GetTransform();
    mark.Owner().SetActive(bSet);
    mark.SetParent(&npc->GetTransform());
    mark.SetLocalPosition({0, 0.1f, 0});
    mark.SetLocalRotation({});
}

}  // namespace QEND
