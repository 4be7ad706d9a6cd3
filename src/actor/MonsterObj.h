// Monsters and bosses. The server walks them and decides their fights.
#pragma once

#include "actor/ActorObj.h"

namespace engine {
class BoxCollider;
class CapsuleCollider;
}  // namespace engine

namespace QEND {

class GameLogicMgr;
struct MsgData_sSceneObjectEnterMonster;

// The collider that tells how large a monster is.
enum Collider_Type : int32_t { CT_NONE = 0, CT_CAPSULE = 1, CT_BOX = 2 };

class MonsterObj : public ActorObj {
public:
    static void Describe(engine::Type<MonsterObj>& type);

    // Set by the template or by scripts.
    bool IsVip = false;  // whom the player has to protect
    float StandTimeWhenBehitAsVip = 3;
    bool m_IsUpperAndBasePart = false;
    float ProtectedOffset = 2;
    int32_t IndexAsTower = 1;
    bool m_bNoUseBehit = false;

    bool IsUnderAttackAsVip = false;  // until he is left alone
    void VipIsUnderAttack();
    void AttackTimeOut();
    // Returns the offset from the monster to where its protector stands.
    engine::Vec3 GetProtectedOffset() const;

    bool IsBoss() const { return mIsBoss; }
    // Returns the monster's row; none if the table doesn't have it.
    const ConfigRow& MonsterConfig() const { return m_MonsterConfig; }
    // Returns the id of the row by which films and quests name this monster: the "young" of its row, or, without one,
    // its own id.
    int32_t ConfigIDInStories() const;
    Collider_Type ColliderType() const { return m_colliderType; }
    engine::Ref<GameLogicMgr> m_gameMgr() const;

    // Reads the attributes from the server's message about the monster.
    void InitAttr(const MsgData_sSceneObjectEnterMonster& record);
    // Shows the effect under its feet, if its row names one.
    void AddFootEffect();

    void OnCreated() override;
    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    void EventFunction(GameEvent ge, EventParameter* parameter) override;
    ActorList ListedAs() const override { return ActorList::Monsters; }
    bool HasTwoPartBody() const override { return m_IsUpperAndBasePart; }
    engine::Vec3 GetBoxColliderSize() const override;
    engine::Collider* GetCollider() const override;
    float GetColliderRadius() const override;
    ActorObj* AutoSelTarget(float) override { return m_SelectTargetObject.Get(); }
    float GetDeathDuration() const override;

private:
    ActorType ResolveType(ActorType modelType) const override;
    void DestroyFootEffect();

    Collider_Type m_colliderType = CT_NONE;
    engine::Ref<engine::CapsuleCollider> m_capCollider;
    engine::Ref<engine::BoxCollider> m_boxCollider;
    bool mIsBoss = false;
    ConfigRow m_MonsterConfig;
    engine::Ref<engine::SceneObject> footEffect;
};

}  // namespace QEND
