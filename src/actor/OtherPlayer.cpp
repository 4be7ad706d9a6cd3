/*
 * Sets up a player whom the server steers, and keeps his looks, health bar and pets in step with
 * him. Init comes first; InitAttr or InitEnterHumanAttr then fills the attributes from the
 * server's message and refreshes the health display. ShowModel and HideModel go through SetShown
 * to SetShownWithShadow, which passes the change on to his outfit and pets.
 */
#include "actor/OtherPlayer.h"

#include "actor/ActorBuffs.h"
#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/PetObj.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "engine/physics/Layers.h"
#include "motion/IActorState.h"
#include "motion/ServerMoveAgent.h"
#include "net/msg/SceneObject.h"

namespace QEND {

void OtherPlayer::Describe(engine::Type<OtherPlayer>& type) {
    using Self = OtherPlayer;
    type.Base<PersonObj>()
        .Constant("IS_TOUCH_CONTROL", true)
        .Properties<&Self::PKStatus>()
        .Methods<&Self::InitAttr, &Self::InitEnterHumanAttr>()
        .Properties<&Self::SkillBindsDict>()
        .Methods<&Self::OnAccelerator, &Self::UpdateSelectTarget, &Self::LookAtDir, &Self::PlayerMove, &Self::ShowModel,
                 &Self::HideModel>();
}

void OtherPlayer::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
                       bool isNpc) {
    PersonObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    // Replaces what the base's Init may have set, so it has to follow that call. Here `isNpc`
    // tells the two kinds of player apart.
    mActorType = isNpc ? AT_PVP_PLAYER : AT_REMOTE_PLAYER;
    BodyType = 3;
    m_TeamType = 3;
    m_move = Owner().GetOrAddComponent<ServerMoveAgent>();
    m_move->DoInit(this);
    if (Health) Health->OnCreateHPBar();
    CommonTools::SetLayer(&Owner(), engine::LayerNumber("player"));
}

void OtherPlayer::RecycleObj() {
    // The player's pets may stay in the world, but they don't belong to the next player with this body.
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPetActors()) {
        if (auto pet = actor.As<PetObj>(); pet && pet->m_MasterActor == this) pet->m_MasterActor = nullptr;
    }
    PersonObj::RecycleObj();
}

void OtherPlayer::InitAttr(const MsgData_sSceneObjectEnterHuman& record) {
    mBaseAttr->Read(record);
    Faction = mBaseAttr->Faction;
    if (Health) Health->OnResetHP();
}

void OtherPlayer::InitEnterHumanAttr(const MsgData_sSceneObjectEnterVirtualPlayer& record) {
    mBaseAttr->Read(record);
    if (Health) Health->OnResetHP();
}

void OtherPlayer::ChangePKStatus(int32_t value) {
    // The new value is stored before the health bar is told, and the bar hears of it only if the
    // value has changed: a second message with the same status does nothing.
    if (mBaseAttr && std::exchange(mBaseAttr->PKStatus, value) != value && Health) Health->OnPKModeStatus();
}

void OtherPlayer::SetShown(bool shown) {
    Visiable = shown;
    // Visiable is set before IsSeen() is asked, and that answer, not `shown`, decides about the
    // body.
    SetShownWithShadow(IsSeen());
    Buffs().OnStealth(!shown);
}

void OtherPlayer::SetShownWithShadow(bool shown) {
    const bool isReplaced = m_IActorState && !m_IActorState->CanShowSelf();  // something else stands in his place
    // Hiding goes through in each case, but showing leaves the body alone while something else
    // stands in for it. The outfit and the pets below follow `shown` either way.
    if (!shown || !isReplaced) {
        PersonObj::SetShownWithShadow(shown);
        if (!shown) HideEffect();
    }
    Outfit().ShowAll(shown);
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPetActors()) {
        auto pet = actor.As<PetObj>();
        // Finds pets by the master's server id, whereas RecycleObj goes by the pointer
        // m_MasterActor.
        if (pet && pet->m_MasterServerID == ServerID) pet->OnStealthState(!shown, true);
    }
}

}  // namespace QEND
