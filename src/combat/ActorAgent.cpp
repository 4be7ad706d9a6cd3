/*
 * Lets a behaviour tree drive a character: TreeAgent steps the tree from frame to frame, and the
 * tree asks ActorAgent's questions and runs its actions. It first tries to fight, through
 * CanAttack, a skill choice, SetAttackTarget, PlayerRunToAttackPos and CastSkill in that order,
 * then to move, then to stand. The steps hand the target on in m_AttackObj. InitData has to find
 * the character before the first step, since outside MOBA play IsDeath counts a missing one as
 * dead, which ends the tree.
 */
#include "combat/ActorAgent.h"

#include <algorithm>
#include <cmath>

#include "actor/ActorCasts.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoLeaves.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/ScriptSetting.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "motion/ServerMoveAgent.h"

namespace QEND {
namespace {

using engine::Vec3;
using Status = engine::BehaviorStatus;

struct ModelOfAgents {
    int32_t id = 10003;
};

// The behaviour tree of all agents. The {0} stands for the action in `trees`, the 2 for monsters.
constexpr std::string_view treeText = R"(
until failure
  sequence
    if not IsDeath
    always
      selector
        sequence
          CanAttack 2
          PlayerGoToPos
          skill = ChooseSkillOld
          SetAttackTarget 2 skill
          PlayerRunToAttackPos skill
          wait 10
          CastSkill skill
          until success
            if IsCastSkillOver skill
        sequence
          {0}
          wait 10
        Stand
)";

// The name of each tree, with the action that it runs while there is nobody to fight.
using TreeMove = std::pair<std::string_view, std::string_view>;
// InitPlayer looks up the agent's tree name here and puts the action into the {0} of treeText; a
// name that isn't listed loads no tree.
constexpr TreeMove trees[] = {{"pet", "FollowPlayer"}, {"player", "PlayerAutoMove"}};

// Compared with the squared length of a frame's movement, so less than about 0.003 units in a
// frame counts as standing still.
constexpr float maxStandingMovement = 0.00001f;  // squared

float GroundDistance(const Vec3& a, const Vec3& b) { return std::hypot(a.x - b.x, a.z - b.z); }

}  // namespace

void ActorAgent::Describe(engine::Type<ActorAgent>& type) {
    using Self = ActorAgent;
    type.Base<engine::BehaviorAgent>()
        .ScriptOnlyFields<&Self::m_actor>()
        .ScriptOnlyField("m_actorObject", &Self::m_actor)
        .Property("m_transform", &Self::GetTransform)
        .ScriptOnlyFields<&Self::m_movePos, &Self::bStartFlee, &Self::m_FleeStartPos, &Self::m_nFleeCount,
                          &Self::m_AutoNavPos, &Self::m_bHitDown, &Self::m_bNeedRandom, &Self::m_fBattleBeginTime,
                          &Self::m_nCurWayPointIndex, &Self::m_AttackObj, &Self::m_NpcMoveIndex, &Self::fMonsterMinDist,
                          &Self::nSkillIndex, &Self::m_AIEventObjID, &Self::StartAttackTimer, &Self::LastPosition,
                          &Self::LastSkillID, &Self::StartRunningTimer, &Self::ShouldUseSpecialSkillAsMainPlayer,
                          &Self::normalAttackCounter>()
        .Methods<&Self::InitData>();
    type.Methods<&Self::BattleBeginTimeIsValid, &Self::IsDeath, &Self::IsRunningTimeOut, &Self::CanCastSpecialSkill,
                 &Self::ChooseSkillOld, &Self::ChooseSkill, &Self::PickUpANormalAttack, &Self::QuerySkillCDOverTime,
                 &Self::IsCastSkillOver, &Self::CanAttack, &Self::SetAttackTarget, &Self::PlayerGoToPos,
                 &Self::PlayerRunToAttackPos, &Self::PlayerAutoMove, &Self::FollowPlayer, &Self::CastSkill,
                 &Self::Stand>();
}

void ActorAgent::InitData() { m_actor = GetComponent<ActorObj>(); }

// --- Questions

bool ActorAgent::IsDeath() const { return !CoreEntry::IsMobaGamePlay() && (!m_actor || m_actor->IsDeath()); }

bool ActorAgent::CanCastSpecialSkill() const {
    return ShouldUseSpecialSkillAsMainPlayer || !m_actor || !m_actor->IsMainPlayer();
}

float ActorAgent::QuerySkillCDOverTime(int32_t nSkillID) const {
    return m_actor ? m_actor->Cooldowns().MillisecondsLeft(nSkillID) + 100 : 0;
}

// Needs a character. The timers passed in share LastPosition, so a second call in the same frame
// would compare the position with itself and count a moving character as standing.
float ActorAgent::UpdateStandingTime(float& seconds) {
    const Vec3 position = m_actor->GetPosition(), movement = position - LastPosition;
    seconds = engine::Dot(movement, movement) < maxStandingMovement ? seconds + FrameTime() : 0;
    LastPosition = position;
    return seconds;
}

bool ActorAgent::IsRunningTimeOut() {
    if (!m_actor || UpdateStandingTime(StartRunningTimer) <= 2) return false;
    StartRunningTimer = 0;
    return true;
}

int32_t ActorAgent::ChooseSkillOld() {
    if (ArenaMgr& arena = ArenaMgr::Instance(); arena.IsArenaFight()) {
        const int32_t choice = arena.ChooseSkillID(m_actor.Get());
        return choice == -1 ? PickUpANormalAttack() : choice;
    }
    auto* player = dynamic_cast<PlayerObj*>(m_actor.Get());
    if (!player) return -1;
    int32_t best = 0, choice = -1;
    for (const auto& [button, skill] : player->SkillBindsDict()) {
        const ConfigRow& row = SkillRow(skill);
        // The comparison keeps the first of equals and passes over priority 0: with ready skills
        // of priority 0, 3 and 3 and a cooling one of 5, the first 3 is taken.
        if (!row || player->Cooldowns().IsCooling(skill) || row->Get<int32_t>("priority") <= best) continue;
        best = row->Get<int32_t>("priority");
        choice = skill;
    }
    return choice == -1 ? PickUpANormalAttack() : choice;
}

int32_t ActorAgent::ChooseSkill() {
    log::DebugError("===选择攻击技能==");
    return ChooseSkillOld();
}

int32_t ActorAgent::PickUpANormalAttack() {
    return m_actor ? m_actor->Casts().NextNormalAttack(normalAttackCounter) : 0;
}

bool ActorAgent::IsCastSkillOver(int32_t nSkillID) {
    if (m_actor && m_actor->IsAttacking()) m_bNeedRandom = true;
    return AutoAI::AutoAIAttackTarget::IsCastSkillOver(m_actor.Get(), nSkillID);
}

// --- Fighting

Status ActorAgent::CanAttack(ActorType) {
    // A running character can't start an attack, so PlayerAutoMove has to stop him near the target
    // before it reports success.
    if (!m_actor || !m_actor->CanChangeAttack() || m_actor->IsRunning() || m_actor->IsNonControl())
        return Status::Failure;
    // In an arena fight, the blows of a pet would count as the opponent's.
    if (m_actor->mActorType == AT_PET && ArenaMgr::Instance().IsArenaFight()) return Status::Failure;
    // A target that is already selected is kept whatever its distance; the reach of 10 limits just
    // the search for a new one.
    m_AttackObj = m_actor->GetSelTarget();
    if (m_AttackObj) return Status::Success;
    constexpr float reach = 10;
    m_AttackObj = m_actor->AutoSelTarget(reach);
    if (!m_AttackObj) return Status::Failure;
    m_actor->SelectTarget(m_AttackObj.Get());
    return Status::Success;
}

Status ActorAgent::SetAttackTarget(ActorType, int32_t nSkillID) {
    StartAttackTimer = 0;
    if (!m_actor || nSkillID == 0) return Status::Failure;
    if (!m_AttackObj) return Status::Success;
    if (!SkillRow(nSkillID)) return Status::Failure;
    // While charmed, or when the target is in stealth, the character takes over the selected
    // target; if there is none, the step still succeeds.
    if (m_actor->Holds().IsCharmed || m_AttackObj->IsInStealthState(m_actor.Get()))
        m_AttackObj = m_actor->GetSelTarget();
    // A dead target is deselected, so that the next CanAttack looks for a new one instead of
    // taking the same one again.
    if (!m_AttackObj || !m_AttackObj->IsDeath()) return Status::Success;
    m_actor->SelectTarget(nullptr);
    return Status::Failure;
}

Status ActorAgent::PlayerRunToAttackPos(int32_t nSkillID) {
    if (!m_actor) return Status::Failure;
    ActorObj* target = m_AttackObj.Get();
    if (nSkillIndex > 1 || !target || target->IsDeath() || target->IsInStealthState(m_actor.Get()))
        return Status::Success;
    const Vec3 from = m_actor->GetPosition(), to = target->GetPosition();
    // The second test ends the run when the target is straight above or below: the full distance
    // may exceed the reach, but walking on can't shorten it.
    if (engine::Distance(from, to) < m_actor->Casts().ReachOf(nSkillID, target) || GroundDistance(from, to) < 0.1f) {
        if (m_actor->AutoPathFind()) m_actor->StopMove(true);  // else he would run into the target
        return Status::Success;
    }
    // A new skill gets a fresh half second. After more than that without moving the step fails, so
    // the tree can try its other branches instead of waiting at an obstacle.
    if (std::exchange(LastSkillID, nSkillID) != nSkillID) StartAttackTimer = 0;
    if (UpdateStandingTime(StartAttackTimer) > 0.5f) return Status::Failure;
    RunTowards(to);
    return Status::Running;
}

Status ActorAgent::CastSkill(int32_t nSkillID) {
    return AutoAI::AutoAIAttackTarget::CastSkill(m_actor.Get(), nSkillID) ? Status::Success : Status::Failure;
}

// --- Moving

void ActorAgent::RunTowards(const Vec3& destination) {
    // Keeps a run that is under way from being started anew at each call. At first m_movePos is
    // minus infinity, which no real destination equals.
    if (m_movePos == destination && m_actor->IsRunning()) return;
    // The server moves this character: it must not walk by itself.
    if (dynamic_cast<ServerMoveAgent*>(m_actor->m_move.Get())) return;
    m_actor->FaceTo(destination);
    if (m_actor->MoveToPos(destination, true)) m_movePos = destination;
}

Status ActorAgent::PlayerAutoMove() {
    if (!m_actor || !CoreEntry::GameStart() || CoreEntry::IsMobaGamePlay()) return Status::Failure;
    m_AttackObj = m_actor->GetAttackObj();
    if (m_AttackObj && engine::Distance(m_actor->GetPosition(), m_AttackObj->GetPosition()) < fMonsterMinDist) {
        m_actor->StopMove(true);
        return Status::Success;
    }
    // Outside the arena a target farther off is left to the fighting branch: nSkillIndex goes back
    // to 0, so that PlayerRunToAttackPos runs again, and the failure lets the tree go on to Stand.
    if (m_AttackObj && !ArenaMgr::Instance().IsArenaFight()) {
        m_actor->StopMove(true);
        nSkillIndex = 0;
        return Status::Failure;
    }
    if (m_AttackObj) m_AutoNavPos = m_AttackObj->GetPosition();
    if (IsRunningTimeOut()) {
        log::Warning("Main Player is running time out...");
        return Status::Failure;
    }
    RunTowards(m_AutoNavPos);
    return Status::Running;
}

Status ActorAgent::FollowPlayer() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!m_actor || !player) return Status::Failure;
    const Vec3 position = m_actor->GetPosition(), masterPosition = player->GetPosition();
    const bool attacks = m_actor->IsAttacking();
    // A pet that fights or has a target may be up to 8 away before it follows, an idle one 4.5.
    // Both exceed the 3 of the spot behind the player, so a pet that gets there stops following.
    if (GroundDistance(position, masterPosition) < (attacks || m_AttackObj ? 8 : 4.5f)) return Status::Success;
    // Three units behind the player, turned by 30 degrees about the upright axis so that the pet
    // stands a little to one side.
    const Vec3 behind = engine::FromEuler({0, 30, 0}) * (player->GetTransform().ForwardAxis() * -3.0f);
    if (!attacks && engine::Distance(position, masterPosition) > 20) m_actor->SetPosition(masterPosition + behind);
    RunTowards(masterPosition + behind);
    return Status::Running;
}

Status ActorAgent::Stand() {
    if (!m_actor || m_actor->IsNonControl() || m_actor->IsHitDownState()) return Status::Failure;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (m_actor->IsMainPlayer() && !(player && player->m_bUseAI)) return Status::Failure;
    m_actor->Stand();
    return Status::Success;
}

// --- By a tree

void PlayerAgent::Describe(engine::Type<PlayerAgent>& type) {
    type.Base<TreeAgent>().StaticField<&ScriptSetting<&ModelOfAgents::id>>("m_resid");
}

void TreeAgent::Describe(engine::Type<TreeAgent>& type) {
    type.Base<ActorAgent>()
        .ScriptOnlyFields<&TreeAgent::m_behaviorTree, &TreeAgent::m_btLoadResult>()
        .Properties<&TreeAgent::PlayerObj>()
        .Property("mPlayerObj", &TreeAgent::PlayerObj)
        .Methods<&TreeAgent::InitPlayer>();
}

engine::Ref<PlayerObj> TreeAgent::PlayerObj() const { return CoreEntry::gActorMgr()->MainPlayer; }

void TreeAgent::InitPlayer() {
    Init();
    if (m_behaviorTree.empty()) return;
    const auto* entry = std::ranges::find(trees, m_behaviorTree, &TreeMove::first);
    m_btLoadResult = entry != std::end(trees) && LoadTree(engine::Format(treeText, entry->second));
    if (!m_btLoadResult) log::Error("load bt tree failed! {0}", m_behaviorTree);
}

void TreeAgent::OnFrame() {
    // Step runs just while a tree is loaded and the game has started. When the tree ends, as after
    // a death, it is unloaded, and m_btLoadResult keeps later frames from stepping it; enabling
    // the agent again loads a new one.
    if (!m_btLoadResult || !CoreEntry::GameStart() || Step() == Status::Running) return;
    UnloadTree();
    m_btLoadResult = false;
}

void BehaviourTreeSystem::Describe(engine::Type<BehaviourTreeSystem>& type) {
    type.Base<engine::Component>().StaticProperties<&BehaviourTreeSystem::WorkspaceExportPath>();
}

std::string BehaviourTreeSystem::WorkspaceExportPath() {
    return engine::Shared<engine::Folders>().applicationData + "/BehaviourTrees";
}

}  // namespace QEND
