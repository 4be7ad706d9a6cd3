// The steps of the automatic fight; AutoAIMgr puts them together. Three keep the player alive: they check his health,
// find or buy a potion, and drink it. Three fight: they find a target, walk there, and attack it.
#pragma once

#include <array>

#include "actor/ActorObj.h"
#include "combat/AutoActions.h"
#include "config/SkillConfig.h"
#include "core/EventMgr.h"
#include "core/IsInWorld.h"
#include "core/PendingRequest.h"
#include "data/ItemInfo.h"

namespace QEND {
class PlayerObj;
}

namespace QEND::AutoAI {

// A step that writes to the log what it does, and listens to one event while it runs.
class AutoStep : public Action {
public:
    static void Describe(engine::Type<AutoStep>& type) { type.Base<Action>(); }

    void Reset() override;
    void OnStart() override;
    void OnStop() override;

protected:
    explicit AutoStep(const char* name, std::optional<GameEvent> handledEvent = {})
        : m_name(name), m_handledEvent(handledEvent) {}
    virtual void Begin() {}
    virtual void OnEvent(GameEvent ge, EventParameter* parameter) { (void)ge, (void)parameter; }

private:
    void Log(const char* what) const;
    EventMgr::EventFunction Handler() { return {this, &AutoStep::OnEvent}; }

    const char* m_name;
    std::optional<GameEvent> m_handledEvent;
};

// Waits until the player's health is low, then succeeds.
class AutoAICheckLife : public AutoStep {
public:
    static void Describe(engine::Type<AutoAICheckLife>& type);
    AutoAICheckLife();

    void CheckLife();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { CheckLife(); }
    void OnEvent(GameEvent, EventParameter*) override { CheckLife(); }

private:
    bool m_IsNeedUseItem = false;
};

// Succeeds if the player has a potion. If he has none and the options allow it, buys some.
class AutoAICheckPotion : public AutoStep {
public:
    static constexpr std::array<int32_t, 9> Potions = {110120001, 110120002, 110120003, 110120004, 110120005,
                                                       110120006, 110120007, 110120008, 110120009};

    static void Describe(engine::Type<AutoAICheckPotion>& type);
    AutoAICheckPotion();

    // Returns the first potion in the bag that the player may drink at his level; null if there is none.
    static engine::Ptr<ItemInfo> GetPotion();
    // Returns the id of the best potion that the player may drink at his level; 0 if there is none.
    static int32_t GetBuyPotionID();

    void CheckItem();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { CheckItem(); }
    void OnEvent(GameEvent ge, EventParameter* parameter) override;

private:
    bool m_IsHaveItem = false;
    PendingRequest m_purchase;
};

class AutoAIUsePotion : public AutoStep {
public:
    static void Describe(engine::Type<AutoAIUsePotion>& type);
    AutoAIUsePotion();

    void TryUseItem();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { TryUseItem(); }
    void OnEvent(GameEvent ge, EventParameter* parameter) override;

private:
    float m_CD = 0;
    PendingRequest m_use;
    int32_t m_UseID = 0;
    bool m_UseSuccee = false;
};

// Looks for a target in the neighbourhood. If there is none, it asks the server in dungeons where monsters are left.
class AutoAIFindTarget : public AutoStep {
public:
    static void Describe(engine::Type<AutoAIFindTarget>& type);
    AutoAIFindTarget();

    static float FindGap();
    static void SetFindGap(float seconds);
    // Whether to ask the server outside of dungeons, too.
    static bool WildQuery();
    static void SetWildQuery(bool outsideDungeons);
    static bool IsInDungeon();
    // Returns up to 50 places where monsters appear on this map, the nearest first.
    static std::vector<engine::Vec3> GetSortedEntList(const engine::Vec3& pos);

    engine::Vec3 GetTargetPosition() { return m_TargetPosition; }
    void TryFindTarget();
    void FindTarget();
    // Gives up the present target, or the place that the server has named, because it leads to nothing: for a while,
    // others are tried. Does nothing while the player can't run.
    void GiveUpTarget();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { TryFindTarget(); }
    void OnEvent(GameEvent ge, EventParameter* parameter) override;

private:
    struct GivenUpTarget {
        InWorldRef<ActorObj> actor;
        bool isPosition;  // a position was given up, not an actor
        engine::Vec3 position;
        double endTime;
        double durationSeconds;  // twice as long each time
        bool isUnreachable;      // no way led there
        uint64_t groundVersion;  // SceneDataMgr::FreeGroundVersion() when he last looked for a way
    };
    bool IsGivenUp(ActorObj* actor) const;
    // Lets a target count again that was given up because no way led there, once there is a way. Looks for one only
    // after a door has opened or closed, or when nothing stands between the player and the target.
    void ReadmitReachableTargets(const PlayerObj& player);
    ActorObj* KeepOrSelectTarget(PlayerObj& player, float range);
    // Selects and returns the nearest attacker of the player: monsters first, then players, then pets. Returns null
    // without one.
    ActorObj* SelectAttackerAsTarget(PlayerObj& player, float range);
    void SendNextMonsterQuery(PlayerObj& player);

    engine::Vec3 m_TargetPosition;
    PendingRequest m_query;
    std::vector<engine::Vec3> m_QueryList;
    size_t m_QueryIndex = 0;
    bool m_IsHaveTarget = false;
    float m_FindGapCount = 0;
    std::vector<GivenUpTarget> m_givenUpTargets;
};

// Moves a character to a place, or to the one that `call` returns at the start.
class MoveAction : public Action {
public:
    using GetMoveTargetDelegate = engine::Callback<engine::Vec3()>;
    static void Describe(engine::Type<MoveAction>& type);
    // `actid` is the id of the moving character's row; 0 for the main player.
    MoveAction(const engine::Vec3& target, int32_t actid, GetMoveTargetDelegate call);

    const engine::Vec3& Target() const { return m_Target; }
    void SetTarget(const engine::Vec3& target) { m_Target = target; }
    engine::Callback<void()> OnStuck;  // the way is blocked

    bool IsMoveToEnd();
    void Reset() override { m_Ok = false; }
    void OnStart() override;
    void OnStop() override;
    ActionState Update() override;

private:
    engine::Vec3 m_Target;
    GetMoveTargetDelegate m_GetTargetCall;
    int32_t m_ActorID;
    engine::Ref<ActorObj> m_Actor;
    bool m_Ok = false;
};

class AutoAIAttackTarget : public AutoStep {
public:
    static constexpr int32_t MorphShowType = MorphSkill;
    static constexpr int32_t SpecialSkillType = SpecialSkill;

    static void Describe(engine::Type<AutoAIAttackTarget>& type);
    AutoAIAttackTarget() : AutoStep("AutoAIAttackTarget") {}

    static bool CanAttack(ActorObj* actor);
    static bool IsCastSkillOver(ActorObj* actor, int32_t skillid);
    static bool CastSkill(ActorObj* actor, int32_t skillid);

    engine::Callback<void()> OnStuck;  // there is no target, no way to it, or no blow hurts it

    // Returns a ready skill with a high priority, if possible not the one of last time; 0 without one.
    int32_t ChooseSkill();
    void TryAttack();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override;

private:
    // Has to be called in each frame.
    void NoteProgress();
    // Returns whether to give up the target: no blow has taken health from it for 10 seconds, or no way leads there.
    bool ShouldGiveUp() const;

    engine::Ref<PlayerObj> m_Actor;
    engine::Ref<ActorObj> m_Target;
    int32_t m_CurSkillID = 0;
    float m_StiffCount = 0;
    int32_t preSkill = 0;
    int64_t m_targetHealth = 0;  // of the target, a frame ago
    double m_lastHurtTime = 0, m_lastNotStuckTime = 0;
};

}  // namespace QEND::AutoAI
