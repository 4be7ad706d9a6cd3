/*
 * Turns a touch of the portal's trigger sphere into a request to travel. While m_IgnoreEnter is
 * set, OnTriggerEnter does nothing; OnTriggerExit clears the flag once the main player leaves, and
 * OnFrame clears it early if his route across the maps begins here. OnTriggerEnter and OnFrame
 * both lead to RequestPassage, which refuses him, enters an activity, sends the server the
 * portal's id, or starts m_wait while the map is being downloaded. That task ends by calling
 * RequestPassage again.
 */
#include "scene/PortalObj.h"

#include <cmath>

#include "actor/ActorMgr.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/ActivityMgr.h"
#include "data/PlayerData.h"
#include "data/RegisterHandler.h"
#include "data/TaskMgr.h"
#include "engine/physics/SphereCollider.h"
#include "motion/ActorState.h"
#include "motion/MulScenesPathFinder.h"
#include "res/GameObjPoolMgr.h"
#include "scene/MapMgr.h"
#include "session/NetLogicGame.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"
#include "update/CVersionManager.h"

namespace QEND {
namespace {

constexpr int32_t activityPortalType = 3;

PlayerObj* FindMainPlayer(const engine::Collider& collider) {
    auto* player = collider.Owner().GetComponent<PlayerObj>();  // null for the colliders of his mount and weapons
    // A PlayerObj that isn't MainPlayer, such as a body he has just exchanged, gives null as well;
    // OnTriggerExit relies on this.
    return player && CoreEntry::gActorMgr()->MainPlayer == player ? player : nullptr;
}

void ShowRefusal(const char* textKey, int32_t requiredLevel) {
    std::string tip = engine::Format(MyLoc::Get(textKey), requiredLevel);
    UITips::ShowTips(tip);
    log::DebugWarning("{0}(客户端主动判断)", tip);
}

}  // namespace

void PortalObj::Describe(engine::Type<PortalObj>& type) {
    type.Base<Entity>()
        .ScriptOnlyFields<&PortalObj::m_IgnoreEnter>()
        .Properties<&PortalObj::PortalCfg, &PortalObj::EffectObj>();
}

void PortalObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    m_shadowType = 0;
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
    // An effect from an earlier Init goes back before m_EffectObj is overwritten. The flag, too,
    // is reset before the row is checked, as a portal without a row stops here.
    ReturnEffectToPool();
    m_IgnoreEnter = false;
    m_PortalCfg = ConfigManager::Instance().Map().GetPortalConfig(configID);
    if (!m_PortalCfg) return;

    // If the server has put the player here, he has just come out of the gate, and it ignores him until he has left it.
    // If he has walked here before the gate appeared, he wants to go through.
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) {
        const engine::Vec2 arrivalPlace = MapMgr::Instance().PlayerInitPos;
        // With a trigger_dist of 2 and a player radius of 0.5, somebody who arrived 1 away and
        // still stands there is ignored; somebody who arrived 10 away and has walked up to 1 is
        // not.
        m_IgnoreEnter =
            WouldTouch(*player, player->GetPosition()) && WouldTouch(*player, {arrivalPlace.x, 0, arrivalPlace.y});
    }
    RegisterHandler<&PortalObj::IgnorePlayerRevivedInside>(GE_EVENT_REBORN, *this);
    auto* sphere = Owner().GetOrAddComponent<engine::SphereCollider>();
    sphere->SetTrigger(true);
    sphere->SetCenter({});
    sphere->SetRadius(m_PortalCfg->Get<float>("trigger_dist"));

    // The trigger is complete by now, so a portal whose effect can't be made still works.
    m_EffectObj = CoreEntry::gGameObjPoolMgr()->Instantiate(m_PortalCfg->Get<std::string>("pfx"));
    if (!m_EffectObj) return;
    engine::Transform& effect = m_EffectObj->GetTransform();
    effect.SetParent(&GetTransform(), false);
    effect.SetLocalPosition({0, m_PortalCfg->Get<float>("effect_high"), 0});
    effect.SetLocalScale({1, 1, 1});
}

void PortalObj::RecycleObj() {
    // A wait left running would request the passage for a recycled portal.
    StopTask(m_wait);
    ReturnEffectToPool();
    Entity::RecycleObj();
}

void PortalObj::ReturnEffectToPool() { CoreEntry::gGameObjPoolMgr()->Destroy(std::exchange(m_EffectObj, nullptr)); }

// Measures on the ground only, whatever the height. Callers must have checked m_PortalCfg.
bool PortalObj::WouldTouch(const PlayerObj& player, const engine::Vec3& place) const {
    const engine::Vec3 portalPosition = GetPosition();
    const float touchDistance = m_PortalCfg->Get<float>("trigger_dist") + player.GetColliderRadius();
    return std::hypot(place.x - portalPosition.x, place.z - portalPosition.z) < touchDistance;
}

void PortalObj::IgnorePlayerRevivedInside(GameEvent, EventParameter* parameter) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (m_PortalCfg && player && parameter->goParameter == &player->Owner())
        m_IgnoreEnter |= WouldTouch(*player, player->GetPosition());
}

void PortalObj::OnFrame() {
    // Somebody who already stands inside causes no new OnTriggerEnter, so his route is checked in
    // each frame while he is ignored.
    if (!m_PortalCfg || !m_IgnoreEnter || !MulScenesPathFinder::Instance().IsFirstPortal(ConfigID)) return;
    m_IgnoreEnter = false;  // only once: the portal may refuse him
    RequestPassage();
}

void PortalObj::OnTriggerEnter(engine::Collider& other) {
    const PlayerObj* player = FindMainPlayer(other);
    if (!m_PortalCfg || m_IgnoreEnter || !player) return;
    // A player whom fear or a spell moves about doesn't want to go.
    const ACTOR_STATE state = player->curActorState();
    if (state != AS_FEAR && state != AS_SHEEP && !IsPassingBy(*player)) RequestPassage();
}

bool PortalObj::IsPassingBy(const PlayerObj& player) const {
    // A player who steers, or has touched the ground behind the portal, wants to go through.
    if (!player.AutoPathFind() || player.WasLastGoalTapped()) return false;
    const std::vector<engine::Vec3> path = player.GetRestPathPos();
    // The end of his path decides, or his own place if no path is left. With a reach of 2.5, a
    // goal 6 from the portal means that he is passing by; a goal 1 away leaves it to the next
    // line.
    if (!WouldTouch(player, path.empty() ? player.GetPosition() : path.back())) return true;
    return TaskMgr::RunTaskType() > 0 && !MulScenesPathFinder::Instance().IsUnderWay;
}

void PortalObj::OnTriggerExit(engine::Collider& other) {
    if (!m_PortalCfg || !other.Owner().GetComponent<PlayerObj>()) return;
    // If the player has only got another body, he still stands here.
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // His own exit clears the flag. When his former body leaves while he is within reach, the flag
    // is set, so that the new body's touch doesn't count as walking in, and a running wait goes
    // on.
    m_IgnoreEnter = player && !FindMainPlayer(other) && WouldTouch(*player, player->GetPosition());
    if (!m_IgnoreEnter) StopTask(m_wait);
}

// Takes the scene by value, since the caller's string is gone by the time this task resumes.
engine::Task PortalObj::RequestPassageWhenDownloaded(std::string scene) {
    auto updater = CVersionManager::Instance();
    while (updater && updater->IsOnItsWay(scene)) {
        UITips::ShowTips(MyLoc::Format("UI.Map.Coming", updater->PackageProgress()));
        co_await engine::Seconds(3);
    }
    RequestPassage();
}

void PortalObj::RequestPassage() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player->IsDeath()) return;
    const BaseAttr& attr = *PlayerData::Instance().BaseAttr;
    auto requiredLevel = m_PortalCfg->Get<int32_t>("limitLv"), requiredRealm = m_PortalCfg->Get<int32_t>("dianfengLv");
    // The limit itself is enough: with a limitLv of 50, level 49 is refused and level 50 passes.
    if (attr.Level() < requiredLevel) return ShowRefusal("CS.PortalObj.97.0", requiredLevel);
    if (attr.JingJieLevel() < requiredRealm) return ShowRefusal("CS.PortalObj.104.0", requiredRealm);
    if (m_PortalCfg->Get<int32_t>("type") == activityPortalType)
        return ActivityMgr::Instance().Send_CS_ActivityEnter(m_PortalCfg->Get<int32_t>("targetActivity"), 0);
    const auto& map = ConfigManager::Instance().Map().GetMapConfig(Column<int32_t>(m_PortalCfg, "targetMap"));
    const std::string scene = "Scenes/" + Column<std::string>(map, "res");
    auto updater = CVersionManager::Instance();
    // Without a row for the target map there is nothing to wait for, and the server is asked at
    // once.
    if (map && updater && updater->IsOnItsWay(scene)) {
        m_wait = StartTask(RequestPassageWhenDownloaded(scene));
        return;
    }
    player->StopMove(true);
    NetLogicGame::Instance().SendReqStaticTrigger(ServerID);
}

}  // namespace QEND
