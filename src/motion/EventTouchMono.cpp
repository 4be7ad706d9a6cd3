/*
 * Turns a tap on the screen into an order for the player's character. Each frame first finishes
 * what an earlier tap left waiting, then reads a new tap, sends a ray from the main camera through
 * it and passes the nearest hit that is not faded to Tap, which chooses a handler by tag or,
 * without a tag, by layer. If the goal is too far away, the object is remembered with the end of
 * the walk, and Tap runs on it again on arrival. Gathering holds bCollectFinish false until the
 * bar, a timer, running, death or a new level releases it.
 */
#include "motion/EventTouchMono.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "actor/ActorCasts.h"
#include "actor/ActorMgr.h"
#include "actor/NpcMgr.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/RaiseEvent.h"
#include "data/TaskMgr.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "fx/CameraFollow.h"
#include "fx/FreeCameraControl.h"
#include "hud/JoyStickMgr.h"
#include "motion/ActorState.h"
#include "motion/IMoveAgent.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/SceneDataMgr.h"
#include "net/Send.h"
#include "net/msg/Player.h"
#include "scene/CollectionObj.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Vec3;

constexpr double tapPauseSeconds = 1;  // after a tap that led to somebody
constexpr float talkDistance = 3;      // how near one has to be to talk
constexpr float gatherDistance = 1;    // how near he goes to what he gathers
constexpr float talkEndDistance = 10;  // from this distance on, the talk is over

const engine::Ref<PlayerObj>& Player() { return CoreEntry::gActorMgr()->MainPlayer; }

bool IsInBlow(ACTOR_STATE state) { return state == AS_ATTACK || state == AS_BEHIT; }

int32_t MapKind() { return ConfigManager::Instance().Map().GetSceneType(CurrentMap::Instance().EnterMapId); }

const ConfigRow& CollectionRow(const Entity& collection) {
    return ConfigManager::Instance().Map().GetCollectionConfig(collection.ConfigID);
}

bool IsInReach(const Entity& collection) {
    return NpcMgr::Instance().bInArea(collection.GetPosition(), Column<float>(CollectionRow(collection), "distance"));
}

// Walks to a place, and ends any way through portals.
bool WalkTo(const Vec3& place) {
    MulScenesPathFinder::Instance().CancelMove();
    return Player()->MoveToPos(place, true);
}

// Turns the player to something beside him, and ends everything that was taking him elsewhere.
void StopAndTurnTo(const Vec3& place) {
    MulScenesPathFinder::Instance().CancelMove();
    PlayerObj& player = *Player();
    player.Casts().RunsToAttack = false;
    player.EndScriptedWalk();
    player.StopMove(true);
    player.FaceTo(place);
}

// Returns whether the player is where he can do what he has come for.
bool HasArrivedAt(const SceneObject& object) {
    // Within the row's distance he still walks on to gatherDistance; the wider distance is enough
    // only once his path has ended. With a distance of 3 he passes 3 and stops at 1, but a path
    // that ends at 2 counts as arrived too.
    if (const auto* collection = object.FindAbove<CollectionObj>())
        return IsInReach(*collection) &&
               (NpcMgr::Instance().bInArea(collection->GetPosition(), gatherDistance) || !Player()->AutoPathFind());
    return NpcMgr::Instance().bInArea(object.GetTransform().Position(), talkDistance);
}

}  // namespace

void EventTouchMono::Describe(engine::Type<EventTouchMono>& type) {
    using Self = EventTouchMono;
    // Scripts know m_lastTapTime as "dt", so that string has to stay even if the member gets
    // another name.
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::bMove, &Self::bCollectFinish, &Self::cancelAuto, &Self::mClickMask, &Self::targetObj>()
        .ScriptOnlyField("dt", &Self::m_lastTapTime)
        .Methods<&Self::CollectFinished, &Self::AllowCollecting>();
}

void EventTouchMono::OnCreated() {
    // The mask is inverted: the ray meets every layer except these two.
    mClickMask = ~engine::LayerMask({"ignore", "tree"});
    // Starts the pause at once, so taps in the first second after creation lead nowhere.
    m_lastTapTime = UnscaledTime();
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_DEATH, {this, &EventTouchMono::OnPlayerDeath}, false);
}

void EventTouchMono::OnFrame() {
    engine::Ref<engine::Camera> camera = CoreEntry::GetMainCamera();
    if (!camera || !Player()) return;
    const auto autoFight = CoreEntry::gAutoAIMgr();
    // The stick, a film or a change of map overrides earlier taps. Whatever was waiting is dropped
    // here, or the player would set off for an old goal afterwards.
    if (CoreEntry::gJoystickMgr()->IsTouch() || autoFight->IsPausedByFilm() || CurrentMap::Instance().IsChangingMap()) {
        cancelAuto = false;
        m_tappedObject = nullptr;
        m_goalAfterBlow.reset();
        return;
    }
    if (Player()->IsRunning()) AllowCollecting();  // he has left what he was gathering
    // The automatic fight waits while the player talks or gathers.
    if (!bCollectFinish || (targetObj && CoreEntry::gMainPanelMgr()->IsShow("NPCCommonTkPanel"))) autoFight->GiveWay();
    // Runs before the new tap is read, so a tap made in the frame of arrival finds the earlier
    // order already carried out.
    UpdateTapWalk();
    if (targetObj && !NpcMgr::Instance().bInArea(targetObj->GetPosition(), talkEndDistance)) {
        targetObj->SelectNpc(targetObj.Get(), false);
        targetObj = nullptr;
    }
    // The tap is taken before the pause is checked, so one made during the pause is used up and
    // does not come back later. After a tap on an NPC at 10.0 s, one at 10.6 s is dropped and one
    // at 11.0 s counts.
    const auto tap = TakeTap();
    if (!tap || UnscaledTime() - m_lastTapTime < tapPauseSeconds) return;
    auto hits = engine::Shared<engine::Physics>().FindHitsUnsorted(camera->ScreenRay(*tap), engine::Physics::unlimited,
                                                                   mClickMask);
    // Has to come before the search for the nearest hit: something faded in front of the camera
    // would otherwise catch the tap meant for what is seen behind it.
    std::erase_if(hits, [](const auto& hit) { return CameraFollow::IsFaded(hit.collider->Owner()); });
    auto nearest = std::ranges::min_element(hits, {}, &engine::RayHit::distance);
    if (nearest != hits.end()) Tap(nearest->collider->Owner(), nearest->point);
}

std::optional<engine::Vec2> EventTouchMono::TakeTap() {
    // A tap reported by the stick comes first and skips the UI check below.
    if (const auto besideStick = CoreEntry::gJoystickMgr()->TakeTap()) return besideStick;
    const auto& touches = engine::Shared<engine::Input>().Touches();
    if (touches.empty()) return std::nullopt;
    if (CommonTools::CheckGuiRaycastObjects()) {
        cancelAuto = false;
        return std::nullopt;
    }
    return FreeCameraControl::CountsAsTap(touches.front()) ? std::optional(touches.front().position) : std::nullopt;
}

// Call this only after the walk has been started, because it notes the end of the path the player
// has at that moment. UpdateTapWalk compares later paths with that end to notice that he was sent
// elsewhere.
void EventTouchMono::PostponeTap(SceneObject& object) {
    m_tappedObject = &object;
    m_tappedObjectPosition = object.GetTransform().Position();
    const auto restPath = Player()->GetRestPathPos();
    m_tapWalkEnd = restPath.empty() ? Vec3() : restPath.back();
}

void EventTouchMono::UpdateTapWalk() {
    // The goal is emptied before it is used, so a ground tap that is refused now is not tried
    // again in the next frame.
    if (m_goalAfterBlow && !IsInBlow(Player()->curActorState()))
        HandleGroundTap(*std::exchange(m_goalAfterBlow, std::nullopt));
    if (!m_tappedObject) return;
    // Somebody else may have taken what he goes for, or has sent him elsewhere.
    const auto restPath = Player()->GetRestPathPos();
    // An empty path means that the walk is over, not that he has another goal. That case is
    // decided below.
    const bool wasSentElsewhere = !restPath.empty() && restPath.back() != m_tapWalkEnd;
    if (wasSentElsewhere || !m_tappedObject->ActiveInHierarchy()) {
        m_tappedObject = nullptr;
        return;
    }
    if (HasArrivedAt(*m_tappedObject)) {
        // Tap clears m_tappedObject and may set it anew, so a reference of its own is held here
        // for the length of the call.
        engine::Ref<SceneObject> object = std::exchange(m_tappedObject, nullptr);
        Player()->StopMove(true);
        Tap(*object, object->GetTransform().Position());
    } else if (!Player()->AutoPathFind()) {
        engine::Ref<SceneObject> object = std::exchange(m_tappedObject, nullptr);
        // Somebody who patrols has walked on meanwhile. The player sets out for him anew.
        const Vec3 place = object->GetTransform().Position();
        // He must have reached the end of the walk, and the object must have moved since. Somebody
        // who stands still 4 away from that end, with a talkDistance of 3, is given up; without
        // the second condition the same walk would be started over and over.
        const bool arrived = IMoveAgent::XZDistance(Player()->GetPosition(), m_tapWalkEnd) < 0.1f;
        if (arrived && place != m_tappedObjectPosition) Tap(*object, place);
    }
}

void EventTouchMono::Tap(SceneObject& object, const Vec3& point) {
    if (!Player()) return;
    // Cleared before the handlers run, since they may store a new goal. Any tap that gets here
    // thus replaces the one before, even if nothing comes of it.
    m_tappedObject = nullptr;
    m_goalAfterBlow.reset();
    const std::string& tag = object.Tag();
    if (tag.empty()) {
        if (object.Layer() == engine::LayerNumber("ground")) HandleGroundTap(point);
        return;
    }
    cancelAuto = false;
    if (tag != "npc" && tag != "collect" && tag != "monster" && tag != "boss" && tag != "player") return;
    RaiseEvent(GE_CC_MyTakeAction, EventParameter::Get());
    if (tag == "npc")
        HandleNpcTap(object, point);
    else if (tag == "collect")
        HandleCollectionTap(object);
    else
        HandleTargetTap(object, point);
}

// --- The ground

void EventTouchMono::HandleGroundTap(const Vec3& point) {
    PlayerObj& player = *Player();
    const ACTOR_STATE state = player.curActorState();
    auto autoFight = CoreEntry::gAutoAIMgr();
    const bool isAutoFighting = autoFight->AutoFight();
    // A blow counts as free only during the automatic fight, and then the walk is put off below.
    // In a fight by hand the tap is ignored until the blow is over.
    const bool isFree = state == AS_STAND || state == AS_RUN || state == AS_NONE || state == AS_COLLECT ||
                        (isAutoFighting && (IsInBlow(state) || state == AS_RUN_TO_ATTACK));
    if (!isFree || !CoreEntry::gJoystickMgr()->IsShow() || ArenaMgr::Instance().IsArenaFight() ||
        MapKind() == SCENE_TYPE_ARENA || SceneDataMgr::Instance().IsBlocked(point))
        return;
    // UpdateTapWalk calls this method again with the same point once the state is neither attack
    // nor hit, and all conditions above are checked anew then.
    if (IsInBlow(state)) {
        m_goalAfterBlow = point;
        return autoFight->GiveWay();
    }
    // On an automatic way the first tap only shows a tip and sets cancelAuto; a second tap gets
    // past this and walks. During the automatic fight one tap is enough.
    if (player.AutoPathFind() && !cancelAuto && !isAutoFighting) {
        cancelAuto = true;
        return UITips::ShowTips(MyLoc::Get("CS.EventTouchMono.313.0"));
    }
    RaiseEvent(GE_CC_MyTakeAction, EventParameter::Get());
    TaskMgr::SetbRunAndTasking(false);
    player.ShowMoveArrow(point);
    WalkTo(point);
}

// --- Somebody

void EventTouchMono::HandleNpcTap(SceneObject& object, const Vec3& point) {
    auto* npc = object.FindAbove<ActorObj>();
    if (!npc) return;
    const ConfigRow& row = ConfigManager::Instance().Actor().GetNPCConfig(npc->ConfigID);
    if (!row) return log::Error("NPC配置表中不存在 resid:  " + std::to_string(npc->ConfigID));
    // The order matters: an NPC without a dialog is dropped before WalkIfTooFar, so he neither
    // makes the player walk nor starts the pause.
    if (row->Get<int32_t>("open_dialog") < 1 || WalkIfTooFar(object, point)) return;
    // From here on OnFrame watches him: it holds back the automatic fight while the talk panel
    // shows, and deselects him once the player is too far away.
    targetObj = npc;
    StopAndTurnTo(npc->GetPosition());
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);  // as on the way to him
    NpcMgr::Instance().OpenNpcTk(npc->ConfigID);
    npc->m_SelectTargetObject = npc;
    npc->SelectNpc(npc, true);
}

// The first tap on an opponent selects him, and a second one on the same target starts the
// automatic fight. Other players are handled before the camp is looked at, so they can be selected
// whatever their camp.
void EventTouchMono::HandleTargetTap(SceneObject& object, const Vec3& point) {
    PlayerObj& player = *Player();
    auto* target = object.FindAbove<ActorObj>();
    if (!target || target->IsInStealthState(&player)) return;
    if (target->mActorType == AT_LOCAL_PLAYER) {
        WalkIfTooFar(object, point);  // he is there already, so this only starts the pause after a tap
    } else if (target->mActorType == AT_REMOTE_PLAYER || object.Tag() == "player") {  // whatever he rides
        player.SelectTarget(target);
    } else if (player.m_SelectTargetObject == target) {
        log::Info("点击选中同一个目标");
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    } else if (!target->IsSameCamp()) {
        player.SelectTarget(target);
    }
}

// The pause starts in either case. A point 2 away returns false and the caller goes on; one 5 away
// returns true and the caller stops, even if bMove is false and nobody walks.
bool EventTouchMono::WalkIfTooFar(SceneObject& object, const Vec3& point) {
    m_lastTapTime = UnscaledTime();
    if (NpcMgr::Instance().bInArea(point, talkDistance)) return false;
    if (bMove) {
        log::Info("距离不够，点击移动");
        TaskMgr::Instance().MoveToPos(point, 0, false);
        PostponeTap(object);
    }
    return true;
}

// --- Gathering

void EventTouchMono::HandleCollectionTap(SceneObject& object) {
    auto* collection = object.FindAbove<CollectionObj>();
    if (!collection || collection->Type() == CollectionType::ME || collection->Type() == CollectionType::FRIEND) return;
    const ConfigRow& row = CollectionRow(*collection);
    if (!row) return log::Error("采集配置表中不存在 resid:  " + std::to_string(collection->ConfigID));
    if (row->Get<int32_t>("click") != 1 || !bCollectFinish) return;
    if (!IsInReach(*collection)) {
        // Without a path nothing is remembered, so UpdateTapWalk does not wait for a walk that
        // never began.
        if (WalkTo(collection->GetPosition())) PostponeTap(object);
        return;
    }
    StopAndTurnTo(collection->GetPosition());
    bCollectFinish = false;
    m_gatheredObject = collection;
    // In a garden the request waits for CollectFinished; elsewhere it goes out as the bar starts.
    if (MapKind() != SCENE_TYPE_GARDEN) SendGather();
    const auto duration = row->Get<int32_t>("cast_time");
    UITips::ShowSliderProgress(row->Get<std::string>("tips"), duration, {this, &EventTouchMono::CollectFinished});
    // The bar may be closed before it is full, and then nobody tells.
    CancelScheduled<&EventTouchMono::AllowCollecting>();
    // The duration is in milliseconds and the timer in seconds, with one second to spare so that
    // the bar comes first: 3000 gives 4 seconds.
    Schedule<&EventTouchMono::AllowCollecting>(duration * 0.001 + 1);
    collection->SelectTarget();
}

void EventTouchMono::CollectFinished() {
    // If running, death or the timer has already ended the gathering, a bar that fills up late
    // must not send a request.
    if (bCollectFinish) return;
    AllowCollecting();
    // The object may have gone while the bar was filling, and the player may have moved, so both
    // are checked again before the request.
    if (MapKind() != SCENE_TYPE_GARDEN || !m_gatheredObject) return;
    if (IsInReach(*m_gatheredObject))
        SendGather();
    else
        UITips::ShowTips(MyLoc::Get("CS.EventTouchMono.179.0"));
}

// May be called at any time, also when nothing is being gathered. Cancelling the timer keeps it
// from cutting into the next gathering.
void EventTouchMono::AllowCollecting() {
    CancelScheduled<&EventTouchMono::AllowCollecting>();
    bCollectFinish = true;
}

// Needs m_gatheredObject to be set; both callers see to that. An object with a ServerID below 1 is
// not reported.
void EventTouchMono::SendGather() const {
    if (m_gatheredObject->ServerID < 1) return;
    log::Info("发送采集请求rsp.cID   {0}", m_gatheredObject->ServerID);
    Send<MsgData_cStructDef>(m_gatheredObject->ServerID);
}

// The event tells of other deaths too, so the id is compared with the player's own.
void EventTouchMono::OnPlayerDeath(GameEvent, EventParameter* parameter) {
    if (parameter && Player() && parameter->intParameter == Player()->EntityID) AllowCollecting();
}

}  // namespace QEND
