/*
 * Sets up a monster's body from its config row and keeps what is special to monsters on top of
 * ActorObj. OnCreated finds the colliders of the body; Init then applies the row each time the
 * body becomes a certain monster, and InitAttr takes over the server's attributes. Events remove
 * the foot effect, bring up the boss bar or revive the monster. The row may be missing, so methods
 * that can run without Init's check read it through Column.
 */
#include "actor/MonsterObj.h"

#include <algorithm>

#include "actor/ActorHealth.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/EventParameter.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "fx/GameEffectManager.h"
#include "hud/BossBloodShow.h"
#include "motion/ServerMoveAgent.h"
#include "motion/StateParameter.h"
#include "net/msg/SceneObject.h"
#include "res/ResourceLoader.h"
#include "scene/GameLogicMgr.h"

namespace QEND {

void MonsterObj::Describe(engine::Type<MonsterObj>& type) {
    using Self = MonsterObj;
    type.Base<ActorObj>()
        .Fields<&Self::IsVip, &Self::StandTimeWhenBehitAsVip, &Self::m_IsUpperAndBasePart, &Self::ProtectedOffset,
                &Self::IndexAsTower, &Self::m_bNoUseBehit>()
        .ScriptOnlyFields<&Self::IsUnderAttackAsVip, &Self::footEffect>()
        .Properties<&Self::m_gameMgr, &Self::IsBoss, &Self::MonsterConfig, &Self::ColliderType>()
        .Methods<&Self::InitAttr, &Self::AddFootEffect, &Self::VipIsUnderAttack, &Self::AttackTimeOut,
                 &Self::GetProtectedOffset>();
}

engine::Ref<GameLogicMgr> MonsterObj::m_gameMgr() const { return CoreEntry::gGameMgr(); }

// --- Its stay

void MonsterObj::OnCreated() {
    ActorObj::OnCreated();
    m_capCollider = GetComponent<engine::CapsuleCollider>();
    m_boxCollider = GetComponent<engine::BoxCollider>();
    // A capsule wins over a box if the body has both; GetColliderRadius and GetCollider keep to
    // the same order.
    m_colliderType = m_capCollider ? CT_CAPSULE : m_boxCollider ? CT_BOX : CT_NONE;
}

void MonsterObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool) {
    // The row is set before ActorObj::Init, because ResolveType reads it to tell a boss and must
    // not see the row of an earlier monster.
    m_MonsterConfig = ConfigManager::Instance().Actor().GetMonsterConfig(configID);
    mIsBoss = IsUnderAttackAsVip = false;
    // The base is told false for the last argument, whatever the caller passed.
    ActorObj::Init(resID, configID, serverID, strEnterAction, false);
    // Without a row the monster keeps what the base gave it, but gets no scale, no move agent, no
    // speed and no foot effect from here.
    if (!m_MonsterConfig) return;
    const ConfigRow& row = m_MonsterConfig;
    mIsBoss = mActorType == AT_BOSS;
    m_TeamType = 3;
    auto scale = row->Get<float>("scale");
    GetTransform().SetLocalScale({scale, scale, scale});
    m_iHitTurn = row->Get<int32_t>("hit_turn");
    BodyType = row->Get<int32_t>("size");
    DieSound = row->Get<int32_t>("DeathSound");
    CanKnock = row->Get<int32_t>("can_knock");
    // A body that is used again may already have its agent, so one is added only where none is
    // found.
    m_move = Owner().GetOrAddComponent<ServerMoveAgent>();
    m_move->DoInit(this);
    auto speed = row->Get<float>("chase_speed");
    mBaseAttr->SetSpeed(speed);
    SetSpeed(speed);
    AddFootEffect();
}

int32_t MonsterObj::ConfigIDInStories() const {
    const auto young = Column<int32_t>(m_MonsterConfig, "young");
    return young != 0 ? young : ConfigID;
}

ActorType MonsterObj::ResolveType(ActorType modelType) const {
    // An hpCount above 0 makes a boss of any model; with 0 the model's own type stands.
    return Column<int32_t>(m_MonsterConfig, "hpCount") > 0 ? AT_BOSS : modelType;
}

void MonsterObj::InitAttr(const MsgData_sSceneObjectEnterMonster& record) {
    // The attributes come first, so that the health is reset with the new values in place.
    mBaseAttr->InitMonsterAttr(record);
    if (Health) Health->OnResetHP();
}

void MonsterObj::RecycleObj() {
    // The effect hangs on this body's transform, so it goes before the base recycles the body.
    DestroyFootEffect();
    ActorObj::RecycleObj();
}

// --- Under its feet

void MonsterObj::DestroyFootEffect() { engine::Runtime::Current().Destroy(std::exchange(footEffect, nullptr)); }

void MonsterObj::AddFootEffect() {
    auto path = Column<std::string>(m_MonsterConfig, "foot_pfx");
    if (path.empty()) return;
    // Scripts can call this too, so the former effect is removed first and there is never a second
    // one under the feet.
    DestroyFootEffect();
    footEffect = CoreEntry::gResLoader()->ClonePre(path, &GetTransform(), true);
    if (!footEffect) log::Error("找不到 prefab: " + path);
}

// --- What it hears of

void MonsterObj::EventFunction(GameEvent ge, EventParameter* parameter) {
    ActorObj::EventFunction(ge, parameter);
    // The base gets every event, but what follows is only for this monster: the event has to carry
    // its EntityID.
    if (!parameter || parameter->intParameter != EntityID) return;
    if (ge == GE_MONSTER_DEATH) DestroyFootEffect();
    if (ge == GE_ACTOR_CAN_BEHIT && mActorType == AT_BOSS) Owner().GetOrAddComponent<BossBloodShow>()->m_actor = this;
    // The recovery depends on the state machine: if it refuses the change to the revival state,
    // Recover isn't called.
    if (ge == GE_PVP_PLAYER_RECOVER && RequestChangeState(StateParameter::ForRevival())) Recover(true);
}

// --- Whom the player protects

void MonsterObj::VipIsUnderAttack() {
    // Each hit starts the wait again. With the default of 3 seconds, hits at second 0 and second 2
    // keep the flag up until second 5.
    CancelScheduled<&MonsterObj::AttackTimeOut>();
    IsUnderAttackAsVip = true;
    Schedule<&MonsterObj::AttackTimeOut>(StandTimeWhenBehitAsVip);
}

void MonsterObj::AttackTimeOut() {
    // Scripts can call this directly, so a timer that is still pending is cancelled as well.
    CancelScheduled<&MonsterObj::AttackTimeOut>();
    IsUnderAttackAsVip = false;
}

engine::Vec3 MonsterObj::GetProtectedOffset() const {
    const engine::Quat rotation = GetTransform().Rotation();
    // Turns with the monster: with the default ProtectedOffset of 2, the place is 2 units ahead of
    // it and 1 unit to its right.
    return rotation * engine::axis::Forward * ProtectedOffset + rotation * engine::axis::Right;
}

// --- How large it is

float MonsterObj::GetColliderRadius() const {
    // One axis is enough, since Init gives all three the same scale. A capsule of radius 0.5 at
    // scale 2 gives 1.
    const float scale = GetTransform().LocalScale().x;
    if (m_capCollider) return m_capCollider->Radius() * scale;
    if (!m_boxCollider) return 0.5f;
    engine::Vec3 size = m_boxCollider->Size();
    return std::min(size.x, size.z) * scale;
}

engine::Vec3 MonsterObj::GetBoxColliderSize() const { return m_boxCollider ? m_boxCollider->Size() : engine::Vec3(); }

engine::Collider* MonsterObj::GetCollider() const {
    if (m_capCollider) return m_capCollider.Get();
    return m_boxCollider.Get();
}

float MonsterObj::GetDeathDuration() const {
    // For a boss, a lying_time of 3 and an effect of 2.5 seconds give 5.5. The lower bound of 0
    // keeps a negative length from shortening the time.
    const auto lyingSeconds = Column<float>(m_MonsterConfig, "lying_time");
    // The death of a boss fills the screen, where there is something for it.
    return mActorType == AT_BOSS ? lyingSeconds + std::max(CoreEntry::GameEffectMgr()->BossDeadEffect->Length(), 0.0f)
                                 : lyingSeconds;
}

}  // namespace QEND
