/*
 * Takes the server's messages about movement, looks up the agent registered under the character's
 * server id, and hands it the values, with whole-number coordinates converted to client units.
 * Messages for an id without an agent are mostly dropped; a stop is also passed to the scene's
 * object manager, and a change of place works on the actor itself. The same object keeps the
 * deadline of a pending teleport, which OnChangePos ends. Init must have registered the handlers
 * before messages can arrive here.
 */
#include "motion/MoveDispatcher.h"

#include <cmath>

#include "actor/ActorForcedMotion.h"
#include "actor/ActorMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "motion/ServerPositionConverter.h"
#include "net/msg/Activity.h"
#include "net/msg/SceneObject.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

// Measured in unscaled time, so slowing or halting the game clock does not stretch it.
constexpr double answerTimeout = 5;  // seconds

engine::Vec2 ToClient(int32_t x, int32_t y) {
    return ServerPositionConverter::ConvertToClientPositionVector2({static_cast<float>(x), static_cast<float>(y)});
}

}  // namespace

// Scripts see the teleport state as a plain property, bFly. The cast picks the RemoveHandler that
// takes only an id, since the name has two overloads.
void MoveDispatcher::Describe(engine::Type<MoveDispatcher>& type) {
    type.StaticProperties<&MoveDispatcher::Instance>()
        .StaticProperty(
            "bFly", +[] { return Instance().IsTeleporting(); },
            +[](bool teleports) { Instance().SetTeleporting(teleports); })
        .Methods<&MoveDispatcher::Init, &MoveDispatcher::AddMoveHandler>()
        .Method("RemoveHandler", static_cast<void (MoveDispatcher::*)(int64_t)>(&MoveDispatcher::RemoveHandler));
}

bool MoveDispatcher::IsTeleporting() const { return UnscaledTime() < m_teleportEnd; }
// Stores an end, not a flag: set at second 100, it holds until 105 and then lapses by itself. Zero
// ends it at once.
void MoveDispatcher::SetTeleporting(bool teleports) { m_teleportEnd = teleports ? UnscaledTime() + answerTimeout : 0; }

void MoveDispatcher::Init() {
    // The answer to an earlier teleport may have been lost with the map.
    SetTeleporting(false);
    RegisterHandler<&MoveDispatcher::OnMoveTo>(GE_OTHER_MOVE_TO);
    RegisterHandler<&MoveDispatcher::OnChangeDir>(GE_OTHER_CHANGE_DIR);
    RegisterHandler<&MoveDispatcher::OnMoveStop>(GE_OTHER_MOVE_STOP);
    RegisterHandler<&MoveDispatcher::OnMonsterMoveTo>(GE_MONSTER_MOVE_TO);
    RegisterHandler<&MoveDispatcher::OnChangePos>(GE_CHANGE_POS);
}

// --- Who walks whom

ServerMoveAgent* MoveDispatcher::Find(int64_t id) const { return engine::Find(mMoveHandlerDict, id).Get(); }

void MoveDispatcher::AddMoveHandler(int64_t id, ServerMoveAgent& handler) {
    ServerMoveAgent* current = Find(id);
    bool stays = current && current->Running() && current->actorObj && !current->actorObj->IsDeath();
    // A handler that is turned away here is not remembered; it gets messages only if it is added
    // again later.
    if (!stays) mMoveHandlerDict[id] = &handler;
}

void MoveDispatcher::RemoveHandler(int64_t id, const ServerMoveAgent& handler) {
    auto found = mMoveHandlerDict.find(id);
    // Compares the agent too, so one that was replaced or turned away can sign off without cutting
    // off the agent now in charge.
    if (found != mMoveHandlerDict.end() && found->second == &handler) mMoveHandlerDict.erase(found);
}

// --- Messages of the server

void MoveDispatcher::OnMoveTo(const MsgData_sOtherMoveTo& move) {
    if (auto* agent = Find(move.RoleID))
        agent->OnMoveTo(ToClient(move.SrcX, move.SrcY), ToClient(move.DestX, move.DestY));
}

void MoveDispatcher::OnChangeDir(const MsgData_sOtherChangeDir& turn) {
    // The direction goes on unscaled here, unlike in OnMoveStop, where it is multiplied by
    // ClientScale.
    if (!std::isfinite(turn.Dir)) return;
    if (auto* agent = Find(turn.GUID)) agent->OnChangeDir(static_cast<float>(turn.Dir));
}

// The agent gets client units, while the object manager gets the raw numbers of the message,
// whether or not an agent was found.
void MoveDispatcher::OnMoveStop(const MsgData_sOtherMoveStop& stop) {
    if (auto* agent = Find(stop.RoleID))
        agent->OnMoveStop(ToClient(stop.StopX, stop.StopY),
                          static_cast<float>(stop.Dir) * ServerPositionConverter::ClientScale);
    // Not everybody who is announced has a body yet.
    CoreEntry::gSceneObjMgr()->UpdateObjMove(stop.RoleID, stop.StopX, stop.StopY, stop.Dir);
}

void MoveDispatcher::OnMonsterMoveTo(const MsgData_sMonsterMoveTo& move) {
    if (auto* agent = Find(move.RoleID)) agent->OnMonsterMoveTo(ToClient(move.DestX, move.DestY));
}

void MoveDispatcher::OnChangePos(const MsgData_sChangePos& change) {
    // Comes before the checks, so that an answer with unusable numbers or for an unknown character
    // also ends the waiting.
    SetTeleporting(false);
    if (!std::isfinite(change.PosX) || !std::isfinite(change.PosY)) return;
    // These coordinates are used as they come, without ToClient.
    const engine::Vec2 position{static_cast<float>(change.PosX), static_cast<float>(change.PosY)};
    auto& map = CurrentMap::Instance();
    if (map.IsChangingMap() && change.RoleID == PlayerData::Instance().RoleID)
        map.PlayerInitPos = position;  // he comes up there
    // During a change of map there may be no actor yet; the place noted above is then all that is
    // kept.
    ActorObj* actor = CoreEntry::gActorMgr()->GetActorByServerID(change.RoleID);
    if (!actor) return;
    // The order matters: the old walk ends first, then he is moved, and the position reported last
    // is the new one.
    actor->StopMove(false);
    PutAtServerPosition(*actor, position);
    // The server ignores the player's steps as outdated until his game has told it that he stands at this place.
    actor->SendPositionIfMainPlayer();
}

void MoveDispatcher::PutAtServerPosition(ActorObj& actor, const engine::Vec2& worldPosition) {
    // Not everybody has an agent; the actor is moved and its forced motion ended in either case.
    if (auto* agent = Find(actor.ServerID)) agent->SetExpectedPosition(worldPosition);
    actor.SetPosition(worldPosition.x, worldPosition.y);
    actor.ForcedMotion().EndAllMotion();
}

}  // namespace QEND
