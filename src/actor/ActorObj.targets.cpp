// The targets of a character: whom it may fight, and whom it does.
#include "actor/ActorMgr.h"
#include "combat/ArenaMgr.h"
#include "combat/SkillMgr.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "data/PlayerData.h"

namespace QEND {

void ActorObj::DescribeTargets(engine::Type<ActorObj>& type) {
    type.Methods<&ActorObj::IsAimActorType, &ActorObj::IsSkillAim, &ActorObj::IsSameCamp, &ActorObj::IsCanAttack,
                 &ActorObj::SetTarget, &ActorObj::SelectTarget, &ActorObj::AutoSelTarget, &ActorObj::OnSelectTarget,
                 &ActorObj::GetSelTargetID, &ActorObj::GetAttackObj, &ActorObj::GetTargetFromSelector,
                 &ActorObj::SelectNpc>();
}

ActorObj* ActorObj::GetAttackObj(bool) const {
    ArenaMgr& arena = ArenaMgr::Instance();
    if (!arena.IsArenaFight()) return m_SelectTargetObject.Get();
    return CoreEntry::gActorMgr()->GetPlayerActorByServerID(arena.FindOpponentID(ServerID));
}

bool ActorObj::IsAimActorType(const ActorObj& target) const {
    if (target.mActorType == AT_NON_ATTACK || target.mActorType == AT_TRAP || target.mActorType == AT_SCENE_BUFF)
        return false;
    // Among players, only the selected one counts as an enemy of a player or a pet, and only if he may be attacked.
    const ActorList list = ListedAs();
    if (target.ListedAs() == ActorList::Players && (list == ActorList::Players || list == ActorList::Pets)) {
        ActorObj* chosen = GetAttackObj();
        return chosen == &target && IsCanAttack(chosen);
    }
    // Other players have the side of the monsters (3), but they fight monsters, too: here they count as side 1.
    const auto sideOf = [](const ActorObj& actor) {
        return actor.mActorType == AT_REMOTE_PLAYER ? 1 : actor.m_TeamType;
    };
    const int32_t side = sideOf(*this), other = sideOf(target);
    if (side == 3) return other != 3;
    return (side == 1 || side == 2) && other == 3;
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
    engine::SceneObject* ring = CoreEntry::gSkillMgr()->GetNpcRing();
    if (!ring) return;
    engine::Transform& mark = ring->GetTransform();
    ring->SetActive(bSet);
    mark.SetParent(&npc->GetTransform());
    mark.SetLocalPosition({0, 0.1f, 0});
    mark.SetLocalRotation({});
}

}  // namespace QEND
