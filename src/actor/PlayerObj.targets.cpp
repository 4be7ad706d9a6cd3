// How the main player gets his targets.
#include <algorithm>

#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "combat/ArenaMgr.h"
#include "combat/SkillMgr.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "fx/CameraMgr.h"
#include "motion/SceneDataMgr.h"

namespace QEND {
namespace {

// The upper bound of a search, even if the caller asks for more.
constexpr float maxTargetDistance = 100000;

float Distance(const ActorObj& a, const ActorObj& b) { return engine::Length(a.GetPosition() - b.GetPosition()); }

// Returns whether the rules allow an attack on this player, or on the master of this pet.
bool MayAttack(const ActorObj& actor) {
    // A pet is judged by its master. If he is out of sight, or is the main player himself, the
    // second cast yields null and the pet may not be attacked.
    auto* pet = dynamic_cast<const PetObj*>(&actor);
    auto* player = dynamic_cast<const OtherPlayer*>(pet ? pet->m_MasterActor.Get() : &actor);
    return player && PlayerData::Instance().IsCanAttack(*player);
}

bool IsMonster(const ActorObj& actor) { return actor.mActorType == AT_MONSTER || actor.mActorType == AT_BOSS; }

// Returns the nearest of those whom the player may attack and for whom `isEligible` returns true; null without one.
// `maxDistance` becomes the distance of the one who was found.
template <class F>
ActorObj* FindNearestAmong(const PlayerObj& player, const PlayerObj::Actors& actors, float& maxDistance,
                           const F& isEligible) {
    // The limit shrinks with each find. With a limit of 10 and distances of 7, 9 and 4, it becomes
    // 7, the second is passed over, and the third makes it 4. Somebody exactly at the limit still
    // counts, so of two at the same distance the later one wins. If nobody is found, the limit
    // stays as it was.
    ActorObj* nearest = nullptr;
    for (const auto& actor : actors) {
        if (!actor || actor->IsInStealthState(&player) || actor->IsDeath()) continue;
        const ActorType type = actor->mActorType;
        if (type == AT_LOCAL_PLAYER || type == AT_MECHANICS) continue;
        if ((type == AT_REMOTE_PLAYER || type == AT_PET) && !MayAttack(*actor)) continue;
        const float distance = Distance(player, *actor);
        if (distance > maxDistance) continue;
        if (actor->ListedAs() == ActorList::Monsters && actor->IsSameCamp()) continue;
        // Comes last because it can be costly: CheckSkillTarget tests for a clear line here, and
        // that is needed only for those who are near enough.
        if (!isEligible(*actor)) continue;
        maxDistance = distance;
        nearest = actor.Get();
    }
    return nearest;
}

// Returns the nearest player; without one, or in peace mode, the nearest monster.
template <class F>
ActorObj* FindNearestEnemy(const PlayerObj& player, float distance, const F& isEligible) {
    const auto findAmong = [&](const PlayerObj::Actors& actors) {
        // Each list starts with a limit of its own, since the search overwrites it.
        float maxDistance = std::min(distance, maxTargetDistance);
        return FindNearestAmong(player, actors, maxDistance, isEligible);
    };
    const bool peace = PlayerData::Instance().CurPKMode == PKMode::PK_MODE_PEACE;
    // A player comes before any monster, however near that one is. In peace mode players are not
    // even looked at.
    ActorObj* found = peace ? nullptr : findAmong(CoreEntry::gActorMgr()->GetAllPlayerActors());
    return found ? found : findAmong(CoreEntry::gActorMgr()->GetAllMonsterActors());
}

}  // namespace

ActorObj* PlayerObj::GetNearestActor(const Actors& objList, float& distance, int32_t monsterID) const {
    return FindNearestAmong(*this, objList, distance, [monsterID](const ActorObj& actor) {
        // With an ID, the actor type must fit as well, as the same number could also be the
        // ConfigID of somebody who is no monster.
        return monsterID == 0 || (IsMonster(actor) && actor.ConfigID == monsterID);
    });
}

ActorObj* PlayerObj::AutoSelTarget(float fSelectDist) {
    // Only looks; the caller has to select the one who is found.
    return FindNearestEnemy(*this, fSelectDist, [](const ActorObj&) { return true; });
}

ActorObj* PlayerObj::FindTarget(float maxDistance, int32_t monsterID) {
    // Drops a target that is dead, hidden or too far away, so that the test below can't keep it.
    UpdateSelectTarget();
    ActorObj* present = m_SelectTargetObject.Get();
    // The present monster stays even if it is farther away than maxDistance. The ID serves only to
    // keep it: the search below takes any enemy.
    if (monsterID != 0 && present && IsMonster(*present) && present->ConfigID == monsterID) return present;
    ActorObj* found = AutoSelTarget(maxDistance);
    // If there is nobody to fight, a friend whom the player has selected stays selected.
    if (found || IsCanAttack(present)) SelectTarget(found);
    return found;
}

ActorObj* PlayerObj::CheckSkillTarget() {
    if (m_SelectTargetObject) return m_SelectTargetObject.Get();
    const engine::Vec3 position = GetPosition();
    const auto camera = CoreEntry::gCameraMgr()->MainCamera();
    const auto isAhead = [&](const ActorObj& actor) {
        const engine::Vec3 otherPosition = actor.GetPosition();
        // A positive product means the front half around him. Without a camera, facing alone
        // decides.
        return engine::Dot(otherPosition - position, GetTransform().ForwardAxis()) > 0 &&
               (!camera || camera->ViewedSpace().Touches({otherPosition, {}}));
    };
    // Returns whether no wall and no shut door is between the player and this character.
    const auto hasClearLine = [&](const ActorObj& actor) {
        return SceneDataMgr::Instance().CanWalkStraight(position, actor.GetPosition());
    };
    ActorObj* found = FindNearestEnemy(*this, m_SkillSelectDis, isAhead);
    // An enemy who stands close behind him comes before a monster three times as far away, or one behind a wall.
    if (found && found->ListedAs() == ActorList::Monsters) {
        // For a monster 9 units away in a clear line, another enemy has to be within 3 units to
        // replace it. If a wall is between them, anybody within 9 units who can be reached
        // straight will do, whether in front or behind. A player found above is never replaced.
        const float distanceFactor = hasClearLine(*found) ? 1.0f / 3 : 1;
        if (ActorObj* closerEnemy = FindNearestEnemy(*this, Distance(*this, *found) * distanceFactor, hasClearLine))
            found = closerEnemy;
    }
    // Nobody is ahead, so now those behind him and out of view count too.
    if (!found) found = AutoSelTarget(m_SkillSelectDis);
    if (found) SelectTarget(found);
    return m_SelectTargetObject.Get();
}

ActorObj* PlayerObj::GetSelTarget() {
    const ArenaMgr& arena = ArenaMgr::Instance();
    // In the arena the opponent is fixed. He is returned without being selected, so no mark
    // appears and no event is raised.
    if (arena.IsArenaFight()) return CoreEntry::gActorMgr()->GetPlayerActorByServerID(arena.FindOpponentID(ServerID));
    // CheckSkillTarget returns a present target unchecked, so a stale one has to go first.
    UpdateSelectTarget();
    return CheckSkillTarget();
}

void PlayerObj::UpdateSelectTarget() {
    if (!m_SelectTargetObject) return;
    const ActorObj& target = *m_SelectTargetObject;
    const float maxDistance =
        target.mActorType == AT_REMOTE_PLAYER ? m_CancelPlayerTargetDis : m_CancelMonsterTargetDis;
    // The limit itself is already too far: at 18, a target is kept at 17.9 and lost at 18. Pets
    // are measured by the distance for monsters.
    if (target.IsDeath() || target.IsInStealthState(this) || Distance(*this, target) >= maxDistance)
        SelectTarget(nullptr);
}

void PlayerObj::SelectTarget(ActorObj* selObject) {
    engine::Ref<ActorObj> old = m_SelectTargetObject;
    // Set before OnSelectTarget, so that listeners to its event already find the new target here.
    m_SelectTargetObject = selObject;
    OnSelectTarget(old.Get(), selObject);
}

void PlayerObj::OnSelectTarget(ActorObj* oldobj, ActorObj* newobj) {
    // The old target is cleared before the new one is marked; the other way round, HideSelectTag
    // could hide the new mark. Choosing the same monster again takes its health bar away and
    // brings it back.
    if (oldobj) {
        if (oldobj->ListedAs() == ActorList::Monsters && oldobj->Health) oldobj->Health->OnRemoveHPBar(false);
        if (auto skills = CoreEntry::gSkillMgr()) skills->HideSelectTag();
    }
    if (newobj) {
        if (newobj->ListedAs() == ActorList::Monsters && newobj->Health) newobj->Health->OnCreateHPBar();
        // Such a target gets neither a mark nor an event.
        if (newobj->mActorType == AT_MECHANICS) return;
        MarkTarget(*newobj);
    }
    auto parameter = EventParameter::Get();
    // The event also comes when the target is null, which tells listeners that there is none any
    // more.
    parameter->objParameter = engine::ToValue(newobj);
    CoreEntry::gEventMgr()->TriggerEvent(GE_SELECT_TARGET, parameter);
}

void PlayerObj::MarkTarget(ActorObj& target) {
    // Monsters always get the hostile mark, players only if the rules allow an attack on them;
    // anybody else gets the friendly one.
    const bool hostile =
        target.ListedAs() == ActorList::Monsters || (target.mActorType == AT_REMOTE_PLAYER && MayAttack(target));
    auto skills = CoreEntry::gSkillMgr();
    engine::SceneObject* mark = skills ? skills->GetSelectTag(hostile) : nullptr;
    if (!mark) return;
    mark->SetActive(true);
    AttachEffect(*mark, target.GetTransform(), {0, 0.1f, 0});
}

void PlayerObj::RefreshTargetMark() {
    // Only a player's mark depends on rules that can change, so other targets keep theirs.
    if (m_SelectTargetObject && m_SelectTargetObject->mActorType == AT_REMOTE_PLAYER) MarkTarget(*m_SelectTargetObject);
}

bool PlayerObj::IsCanAttack(ActorObj* obj) const {
    const ActorType type = obj ? obj->mActorType : AT_NONE;
    const bool isPlayerOrPet = type == AT_REMOTE_PLAYER || type == AT_MECHANICS || type == AT_PET;
    // Null and monsters count as attackable. FindTarget relies on that to clear a monster for
    // which it finds no successor. Distance and death play no part here.
    return !isPlayerOrPet || MayAttack(*obj);
}

}  // namespace QEND
