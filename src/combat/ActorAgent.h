// Decides for both fighters of an arena fight that scripts let happen here (ArenaMgr). The player's pet has one, too,
// but the server steers it: this only sees that it isn't left behind. What a fighter can ask and do stands here; when
// he does so is written in his tree (see BehaviorTree.h).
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
    int32_t nSkillIndex = 0;  // above 1 it has begun to strike and runs no more
    bool ShouldUseSpecialSkillAsMainPlayer = true;
    bool m_bNeedRandom = true;
    bool bStartFlee = false, m_bHitDown = false;  // these and the next five for scripts
    int32_t m_nFleeCount = 0;
    engine::Vec3 m_FleeStartPos;
    int32_t m_nCurWayPointIndex = 0;
    int32_t m_NpcMoveIndex = 0;
    int32_t m_AIEventObjID = 0;

    void InitData();

    // --- What the trees ask

    bool BattleBeginTimeIsValid() const { return m_fBattleBeginTime > 0.01f; }
    bool IsDeath() const;
    // It has not moved for two seconds.
    bool IsRunningTimeOut();
    bool CanCastSpecialSkill() const;
    // The most important skill that is ready, else a normal attack.
    int32_t ChooseSkillOld();
    int32_t ChooseSkill();
    int32_t PickUpANormalAttack();
    float QuerySkillCDOverTime(int32_t nSkillID) const;
    bool IsCastSkillOver(int32_t nSkillID);

    // --- What they have it do

    // Finds somebody to attack.
    Status CanAttack(ActorType aimActorType);
    Status SetAttackTarget(ActorType aimActorType, int32_t nSkillID);
    Status PlayerGoToPos() { return Status::Success; }
    Status PlayerRunToAttackPos(int32_t nSkillID);
    Status PlayerAutoMove();
    Status FollowPlayer();
    Status CastSkill(int32_t nSkillID);
    Status Stand();

protected:
    Status RunTo(const engine::Vec3& place);
    // How long it has stood still, when it is asked again and again.
    float StandsStill(float& seconds);

    static constexpr float nowhere = -std::numeric_limits<float>::infinity();
    engine::Vec3 m_movePos{nowhere, nowhere, nowhere};  // where it runs to
    engine::Vec3 LastPosition;
    int32_t LastSkillID = -1;
    float StartAttackTimer = 0;
    float StartRunningTimer = 0;
    int32_t normalAttackCounter = 0;
};

// One that goes by a tree, a step a frame, until that ends.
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

    std::string m_behaviorTree;  // its name; another one counts from the next time that the agent is enabled
    bool m_btLoadResult = false;
};

// Follows the main player.
class PetAgent : public TreeAgent {
public:
    static void Describe(engine::Type<PetAgent>& type) { type.Base<TreeAgent>(); }
    PetAgent() : TreeAgent("pet") {}
};

// Goes its own way.
class PlayerAgent : public TreeAgent {
public:
    static void Describe(engine::Type<PlayerAgent>& type);
    PlayerAgent() : TreeAgent("player") {}
};

// For scripts: the trees need neither.
class BehaviourTreeSystem : public engine::Component {
public:
    static void Describe(engine::Type<BehaviourTreeSystem>& type);
    // Where tools may put trees.
    static std::string WorkspaceExportPath();
};
class AISystem : public engine::Component {
public:
    static void Describe(engine::Type<AISystem>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
