/*
 * Carries out the server's word that a player is transformed or himself again. The main player is
 * kept in flags of his own and gets his new body at once through the scene loader; the others are
 * kept in mMorDict, and their scene record is changed before their body is refreshed. In both
 * cases the state is written first, the body follows, and an event tells the rest of the game. A
 * failure while the main player's body changes is logged and takes back neither the state nor the
 * event.
 */
#include "actor/MorphMgr.h"

#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "data/RideData.h"
#include "engine/base/Find.h"
#include "fx/SceneEfxPool.h"
#include "motion/ActorState.h"
#include "res/GameObjPoolMgr.h"
#include "scene/SceneObjMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

const ConfigRow& ChangeRow(int32_t id) { return ConfigManager::Instance().Actor().GetChangeConfig(id); }

bool IsMainPlayerID(int64_t serverID) { return serverID == MainRole::Instance().serverID; }

// The row's id travels in the parameter itself and the player's id in longParameter. At the end of
// a transformation the row's id is 0.
void RaiseMorphEvent(GameEvent event, int64_t serverID, int32_t changeID = 0) {
    auto parameter = EventParameter::Get(changeID);
    parameter->longParameter = serverID;
    RaiseEvent(event, parameter);
}

}  // namespace

void MorphMgr::Describe(engine::Type<MorphMgr>& type) {
    using Self = MorphMgr;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::mUIEffectPath, &Self::mPlayerEffectPath>()
        .Properties<&Self::IsMorphing, &Self::MorphModelID, &Self::Scale>()
        .Methods<&Self::IsInMorph, &Self::SetInMorph, &Self::GetMorphWeaponScale, &Self::OnChangeBegin,
                 &Self::OnChangeEnd, &Self::DoMorphing, &Self::DoMorphingFinish, &Self::PreLoad>();
}

void MorphMgr::OnCreated() {
    RegisterHandler<&MorphMgr::OnSceneLoadBegin>(GE_BEGIN_LOADSCENE, *this);
    RegisterHandler<&MorphMgr::OnSceneLoaded>(GE_AFTER_LOADSCENE, *this);
    RegisterHandler<&MorphMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA, *this);
}

void MorphMgr::OnSceneLoadBegin(GameEvent, EventParameter*) {
    // Until GE_AFTER_LOADSCENE sets this again, DoMorphingFinish leaves the main player's body
    // alone. His flag and model are not touched here.
    bSceneLoaded = false;
    mMorDict.clear();
    mMorChangeDict.clear();
}

bool MorphMgr::IsInMorph(int64_t serverID) const {
    // For the main player the flag alone decides, whatever mMorDict holds.
    return IsMainPlayerID(serverID) ? isMorphing : mMorDict.contains(serverID);
}

float MorphMgr::GetMorphWeaponScale(int64_t serverID) const {
    // Needs both a row and a running transformation: a player who was only marked by SetInMorph
    // has no row and gets 1.
    const ConfigRow& row = ChangeRow(engine::Lookup(mMorChangeDict, serverID));
    return row && IsInMorph(serverID) ? row->Get<float>("scale_hb") : 1;
}

// --- The server's word

void MorphMgr::OnChangeBegin(const MsgData_sChangeBegin& msg) {
    // In this event longParameter is the end time and longParameter1 the player. RaiseMorphEvent
    // puts the player into longParameter, so handlers of the two can't share their reading. It is
    // raised before the row is looked up, so it comes even for an unknown ChangeID.
    auto parameter = EventParameter::Get();
    parameter->longParameter = msg.EndTime;
    parameter->longParameter1 = msg.ID;
    RaiseEvent(GE_EU_MOSHENCHANGE_CD, parameter);
    DoMorphing(msg.ID, static_cast<int32_t>(msg.ChangeID));
}

void MorphMgr::OnChangeEnd(const MsgData_sChangeEnd& msg) { DoMorphingFinish(msg.ID); }

void MorphMgr::DoMorphing(int64_t serverID, int32_t changeID) {
    const ConfigRow& row = ChangeRow(changeID);
    // For an id without a row nothing is recorded and no GE_SC_CHANGE_BEGIN follows.
    if (!row) return;
    mMorChangeDict[serverID] = changeID;
    if (IsMainPlayerID(serverID)) {
        // A second begin while he is transformed stops here: his body and scale stay, and the
        // event isn't raised again.
        if (isMorphing) return;
        isMorphing = true;
        // BeginOwnMorph takes the model and the scale from these members, so they are set before
        // it runs.
        morphModelID = row->Get<int32_t>("model_id");
        morphModelScale = row->Get<float>("scale");
        engine::RunAndLogFailure("the main player's transformation", [&] { BeginOwnMorph(); });
    } else {
        mMorDict.insert(serverID);
        MorphOtherPlayer(serverID, changeID);
    }
    RaiseMorphEvent(GE_SC_CHANGE_BEGIN, serverID, changeID);
}

void MorphMgr::DoMorphingFinish(int64_t serverID) {
    // The entry is set to 0 and not erased; 0 means no transformation, as it does for
    // MorphOtherPlayer.
    mMorChangeDict[serverID] = 0;
    if (IsMainPlayerID(serverID)) {
        // An end without a begin, or a second end, is dropped without an event.
        if (!isMorphing) return;
        isMorphing = false;
        // While a map loads there is nothing to do: he appears there in his own body.
        if (bSceneLoaded)
            engine::RunAndLogFailure("the end of the main player's transformation", [&] { RestoreMainPlayerBody(); });
    } else {
        mMorDict.erase(serverID);
        MorphOtherPlayer(serverID, 0);
    }
    RaiseMorphEvent(GE_SC_CHANGE_END, serverID);
}

// --- The bodies

void MorphMgr::BeginOwnMorph() {
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return;
    RideData& rides = RideData::Instance();
    // The server is asked to end the ride, but its answer isn't awaited: the mount is taken off
    // here at once, so that the body changes without it.
    if (rides.mRideState == 1) rides.SendChangeRideStateRequest(0);
    player->Outfit().Dismount();
    // If the new body can't be had, the scale, the effects and the entry state are left out;
    // isMorphing stays set until the server ends it.
    if (!CoreEntry::gSceneLoader()->ChangeBody(*player, morphModelID)) return;
    // The change may have put another actor in his place, so he is fetched again; the earlier
    // reference must not be used from here on.
    player = CoreEntry::gActorMgr()->MainPlayer;
    player->GetTransform().SetLocalScale({morphModelScale, morphModelScale, morphModelScale});
    ShowOwnMorphEffects();
    player->ChangeState(AS_ENTER);
}

void MorphMgr::RestoreMainPlayerBody() {
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    const int32_t model = PlayerData::Instance().GetDressModelID();
    // Without a main player there is nothing to restore, and no warning is logged.
    if (player && !CoreEntry::gSceneLoader()->ChangeBody(*player, model)) log::Warning("加载衣服id:{0}失败", model);
}

void MorphMgr::MorphOtherPlayer(int64_t serverID, int32_t changeID) {
    const auto sceneObj = CoreEntry::gSceneObjMgr()->FindRecord(serverID);
    if (!sceneObj || sceneObj->ObjType != EnEntType_Player) return;
    // The ride is cleared at the beginning only; the end doesn't bring it back.
    if (changeID != 0) sceneObj->attr->Ride = 0;
    sceneObj->attr->MorphID = changeID;
    // The record is already changed at this point, so it holds the right MorphID even if the
    // player has no actor now. The refresh needs one that is an OtherPlayer.
    auto* player = dynamic_cast<OtherPlayer*>(CoreEntry::gActorMgr()->GetPlayerActorByServerID(serverID));
    if (player) CoreEntry::gSceneLoader()->RefreshBodyAsync(*player);
}

// --- What is seen of it

void MorphMgr::PreLoad() {
    for (const auto& path : {mUIEffectPath, mPlayerEffectPath}) CoreEntry::gGameObjPoolMgr()->CreateInAdvance(path);
}

void MorphMgr::ShowOwnMorphEffects() {
    PanelBase* main = CoreEntry::gMainPanelMgr()->GetLoadedPanel("UIMain");
    engine::SceneObject* screen = SceneEfxPool::Play(mUIEffectPath, GetTransform().Position(), 2);
    // The effect moves under the main panel if both are there. The local position and scale are
    // then reset, so that it sits at the panel's origin at the panel's size; without the panel it
    // stays where it was played.
    if (screen && main) {
        screen->GetTransform().SetParent(&main->GetTransform(), false);
        screen->GetTransform().SetLocalPosition({});
        screen->GetTransform().SetLocalScale({1, 1, 1});
    }
    // Takes a main player for granted, which holds because BeginOwnMorph calls this only after his
    // body has been changed.
    SceneEfxPool::Play(mPlayerEffectPath, CoreEntry::gActorMgr()->MainPlayer->GetPosition(), 2);
}

}  // namespace QEND
