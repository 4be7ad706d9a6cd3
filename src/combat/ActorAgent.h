// The artificial intelligence of both fighters in an arena fight that this client decides (ArenaMgr). The player's pet
// has an agent, too, but the server moves the pet: its agent only keeps it from being left behind. This class has the
// questions and actions; a behaviour tree says when each is used (see BehaviorTree.h).
#pragma once

#include <limits>

#include "actor/ActorObj.h"
#include "engine/behavior/BehaviorAgent.h"

namespace QEND {

class PlayerObj;

class ActorAgent : public engine::BehaviorAgent {
public:
    using Status = engine::BehaviorStatus;

    static void Describe(engine::Type<ActorAgent>& type);

    engine::Ref<ActorObj> m_actor;
    engine::Ref<ActorObj> m_AttackObj;
    engine::Vec3 m_AutoNavPos;  // where PlayerAutoMove goes
    float m_fBattleBeginTime = 0;
    float fMonsterMinDist = 2.3f;
    int32_t nSkillIndex = 0;  // above 1, PlayerRunToAttackPos no longer runs to the target
    bool ShouldUseSpecialSkillAsMainPlayer = true;
    bool m_bNeedRandom = true;
    bool bStartFlee = false, m_bHitDown = false;  // these and the next five for scripts
    int32_t m_nFleeCount = 0;
    engine::Vec3 m_FleeStartPos;
    int32_t m_nCurWayPointIndex = 0;
    int32_t m_NpcMoveIndex = 0;
    int32_t m_AIEventObjID = 0;

    void InitData();

    // --- Questions of the trees

    bool BattleBeginTimeIsValid() const { return m_fBattleBeginTime > 0.01f; }
    bool IsDeath() const;
    // Returns true once the character has stood still for more than two seconds, and then counts from 0 again. Has to
    // be called in each frame.
    bool IsRunningTimeOut();
    bool CanCastSpecialSkill() const;
    // Returns the most important skill that is ready, else a normal attack; -1 for others than players outside of arena
    // fights.
    int32_t ChooseSkillOld();
    // Does the same as ChooseSkillOld. With debug information on, it also logs an error at each call.
    int32_t ChooseSkill();
    int32_t PickUpANormalAttack();
    float QuerySkillCDOverTime(int32_t nSkillID) const;
    bool IsCastSkillOver(int32_t nSkillID);

    // --- Actions of the trees

    // Chooses a target if the character has none. Fails if it can't attack now, or if nobody is in reach.
    // `aimActorType` has no effect.
    Status CanAttack(ActorType aimActorType);
    // Fails if there is no skill, or if the target is dead. `aimActorType` has no effect.
    Status SetAttackTarget(ActorType aimActorType, int32_t nSkillID);
    Status PlayerGoToPos() { return Status::Success; }
    Status PlayerRunToAttackPos(int32_t nSkillID);
    Status PlayerAutoMove();
    Status FollowPlayer();
    Status CastSkill(int32_t nSkillID);
    Status Stand();

protected:
    void RunTowards(const engine::Vec3& destination);
    // Has to be called in each frame: `seconds` grows while the character stands still, and goes back to 0 when it
    // moves. Returns `seconds`.
    float UpdateStandingTime(float& seconds);

    static constexpr float nowhere = -std::numeric_limits<float>::infinity();
    engine::Vec3 m_movePos{nowhere, nowhere, nowhere};  // where it runs to
    engine::Vec3 LastPosition;
    int32_t LastSkillID = -1;
    float StartAttackTimer = 0;
    float StartRunningTimer = 0;
    int32_t normalAttackCounter = 0;
};

// An agent that takes one step of its behaviour tree in each frame, until the tree ends.
class TreeAgent : public ActorAgent {
public:
    static void Describe(engine::Type<TreeAgent>& type);

    void InitPlayer();
    engine::Ref<QEND::PlayerObj> PlayerObj() const;
    void OnEnabled() override { InitPlayer(); }
    void OnFirstFrame() override { InitData(); }
    void OnFrame() override;

protected:
    explicit TreeAgent(const char* tree) : m_behaviorTree(tree) {}

    std::string m_behaviorTree;  // the name of the tree; a change takes effect when the agent is enabled the next time
    bool m_btLoadResult = false;
};

// Follows the main player.
class PetAgent : public TreeAgent {
public:
    static void Describe(engine::Type<PetAgent>& type) { type.Base<TreeAgent>(); }
    PetAgent() : TreeAgent("pet") {}
};

// Runs to its opponent, or to `m_AutoNavPos`, while it can't attack.
class PlayerAgent : public TreeAgent {
public:
    static void Describe(engine::Type<PlayerAgent>& type);
    PlayerAgent() : TreeAgent("player") {}
};

// BehaviourTreeSystem and AISystem exist for scripts; the trees work without them.
class BehaviourTreeSystem : public engine::Component {
public:
    static void Describe(engine::Type<BehaviourTreeSystem>& type);
    // Returns the folder into which tools may write trees.
    static std::string WorkspaceExportPath();
};
class AISystem : public engine::Component {
public:
    static void Describe(engine::Type<AISystem>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
