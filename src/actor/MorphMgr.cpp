#include "actor/MorphMgr.h"

#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/Hear.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/RideData.h"
#include "data/Tell.h"
#include "engine/base/Find.h"
#include "fx/SceneEfxPool.h"
#include "motion/ActorState.h"
#include "res/GameObjPoolMgr.h"
#include "scene/SceneObjMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

const ConfigRow& ChangeRow(int32_t id) { return ConfigManager::Instance().Actor().GetChangeConfig(id); }

bool IsOwn(int64_t serverID) { return serverID == MainRole::Instance().serverID; }

void TellOf(GameEvent event, int64_t serverID, int32_t changeID = 0) {
    auto parameter = EventParameter::Get(changeID);
    parameter->longParameter = serverID;
    Tell(event, parameter);
}

}  // namespace

void MorphMgr::Describe(engine::Type<MorphMgr>& type) {
    using Self = MorphMgr;
    type.Base<engine::Component>()
        .States<&Self::mUIEffectPath, &Self::mPlayerEffectPath>()
        .Properties<&Self::IsMorphing, &Self::MorphModelID, &Self::Scale>()
        .Methods<&Self::IsInMorph, &Self::SetInMorph, &Self::GetMorphWeaponScale, &Self::OnChangeBegin,
                 &Self::OnChangeEnd, &Self::DoMorphing, &Self::DoMorphingFinish, &Self::PreLoad>();
}

void MorphMgr::OnCreated() {
    Hear<&MorphMgr::OnSceneLoadBegin>(GE_BEGIN_LOADSCENE, *this);
    Hear<&MorphMgr::OnSceneLoaded>(GE_AFTER_LOADSCENE, *this);
    Hear<&MorphMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA, *this);
}

void MorphMgr::OnSceneLoadBegin(GameEvent, EventParameter*) {
    bSceneLoaded = false;
    mMorDict.clear();
    mMorChangeDict.clear();
}

bool MorphMgr::IsInMorph(int64_t serverID) const { return IsOwn(serverID) ? isMorphing : mMorDict.contains(serverID); }

float MorphMgr::GetMorphWeaponScale(int64_t serverID) const {
    const ConfigRow& row = ChangeRow(engine::Lookup(mMorChangeDict, serverID));
    return row && IsInMorph(serverID) ? row->Get<float>("scale_hb") : 1;
}

// --- The server's word

void MorphMgr::OnChangeBegin(const MsgData_sChangeBegin& msg) {
    auto parameter = EventParameter::Get();
    parameter->longParameter = msg.EndTime;
    parameter->longParameter1 = msg.ID;
    Tell(GE_EU_MOSHENCHANGE_CD, parameter);
    DoMorphing(msg.ID, static_cast<int32_t>(msg.ChangeID));
}

void MorphMgr::OnChangeEnd(const MsgData_sChangeEnd& msg) { DoMorphingFinish(msg.ID); }

void MorphMgr::DoMorphing(int64_t serverID, int32_t changeID) {
    const ConfigRow& row = ChangeRow(changeID);
    if (!row) return;
    mMorChangeDict[serverID] = changeID;
    if (IsOwn(serverID)) {
        if (isMorphing) return;
        isMorphing = true;
        morphModelID = row->Get<int32_t>("model_id");
        morphModelScale = row->Get<float>("scale");
        engine::Guard("the main player's transformation", [&] { BeginOwn(); });
    } else {
        mMorDict.insert(serverID);
        ChangeOther(serverID, changeID);
    }
    TellOf(GE_SC_CHANGE_BEGIN, serverID, changeID);
}

void MorphMgr::DoMorphingFinish(int64_t serverID) {
    mMorChangeDict[serverID] = 0;
    if (IsOwn(serverID)) {
        if (!isMorphing) return;
        isMorphing = false;
        // While a map loads there is nothing to do: he appears there in his own body.
        if (bSceneLoaded) engine::Guard("the end of the main player's transformation", [&] { EndOwn(); });
    } else {
        mMorDict.erase(serverID);
        ChangeOther(serverID, 0);
    }
    TellOf(GE_SC_CHANGE_END, serverID);
}

// --- The bodies

void MorphMgr::BeginOwn() {
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return;
    RideData& rides = RideData::Instance();
    if (rides.mRideState == 1) rides.SendChangeRideStateRequest(0);
    player->Outfit().Dismount();
    if (!CoreEntry::gSceneLoader()->ChangeBody(*player, morphModelID)) return;
    player = CoreEntry::gActorMgr()->MainPlayer;
    player->GetTransform().SetLocalScale({morphModelScale, morphModelScale, morphModelScale});
    ShowEffects();
    player->ChangeState(AS_ENTER);
}

void MorphMgr::EndOwn() {
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    const int32_t model = PlayerData::Instance().GetDressModelID();
    if (player && !CoreEntry::gSceneLoader()->ChangeBody(*player, model)) log::Warning("加载衣服id:{0}失败", model);
}

void MorphMgr::ChangeOther(int64_t serverID, int32_t changeID) {
    const auto being = CoreEntry::gSceneObjMgr()->Find(serverID);
    if (!being || being->ObjType != EnEntType_Player) return;
    if (changeID != 0) being->attr->Ride = 0;
    being->attr->Shape = changeID;
    auto* player = dynamic_cast<OtherPlayer*>(CoreEntry::gActorMgr()->GetPlayerActorByServerID(serverID));
    if (player) CoreEntry::gSceneLoader()->ChangeBody(*player);
}

// --- What is seen of it

void MorphMgr::PreLoad() {
    for (const auto& path : {mUIEffectPath, mPlayerEffectPath}) CoreEntry::gGameObjPoolMgr()->Warm(path);
}

void MorphMgr::ShowEffects() {
    PanelBase* main = CoreEntry::gMainPanelMgr()->GetLoadedPanel("UIMain");
    engine::SceneObject* screen = SceneEfxPool::Play(mUIEffectPath, GetTransform().Position(), 2);
    if (screen && main) {
        screen->GetTransform().SetParent(&main->GetTransform(), false);
        screen->GetTransform().SetLocalPosition({});
        screen->GetTransform().SetLocalScale({1, 1, 1});
    }
    SceneEfxPool::Play(mPlayerEffectPath, CoreEntry::gActorMgr()->MainPlayer->GetPosition(), 2);
}

}  // namespace QEND
