/*
 * Dresses, binds and moves a companion on top of what PersonObj does. Init gives it its type,
 * mover, scale and halo; RecycleObj takes back the halo, the added agent and the link to the
 * owner. Two values make up its speed: mBaseAttr holds the one to reach, m_CurSpeed the one in
 * force. UpdateAttr starts a change between them and OnFrame carries it out.
 */
#include "actor/PetObj.h"

#include <algorithm>
#include <cmath>

#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "combat/ActorAgent.h"
#include "config/ConfigManager.h"
#include "config/HeroConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "motion/IMove.h"
#include "motion/ServerMoveAgent.h"
#include "net/msg/Growth.h"
#include "res/ResourceLoader.h"

namespace QEND {

void PetObj::Describe(engine::Type<PetObj>& type) {
    type.Base<PersonObj>()
        .ScriptOnlyFields<&PetObj::m_MasterActor, &PetObj::m_MasterServerID, &PetObj::Starlevel, &PetObj::Qua,
                          &PetObj::OwnName, &PetObj::m_skillList, &PetObj::m_rarityHalo>()
        .Properties<&PetObj::PetConfig, &PetObj::PetAgent>()
        .Method("SetMaster", static_cast<void (PetObj::*)(ActorObj*)>(&PetObj::SetMaster))
        .Method("SetMaster", static_cast<void (PetObj::*)(int64_t)>(&PetObj::SetMaster))
        .Methods<&PetObj::InitSpeed, &PetObj::InitPetAgent>();
}

void PetObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    PersonObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    BodyType = 3;
    m_TeamType = 1;
    mActorType = AT_PET;
    m_PetConfig = ConfigManager::Instance().HeroConfig().GetHeroConfig(configID);
    if (m_PetConfig) ApplyScaleAndHalo();
    m_move = Owner().GetOrAddComponent<ServerMoveAgent>();
    m_move->DoInit(this);
    if (Health) Health->OnCreateHPBar();
}

// Clears the pet's own things before the base takes over. Only an agent that InitPetAgent has
// added is destroyed; one that came with the body stays.
void PetObj::RecycleObj() {
    engine::Runtime::Current().Destroy(std::exchange(m_rarityHalo, nullptr));
    engine::Runtime::Current().DestroyNow(std::exchange(m_addedAgent, nullptr));  // the next one may come at once
    m_MasterActor = nullptr;
    m_MasterServerID = 0;
    m_skillList.clear();
    PersonObj::RecycleObj();
}

void PetObj::ApplyScaleAndHalo() {
    auto scale = m_PetConfig->Get<float>("scale");
    GetTransform().SetLocalScale({scale, scale, scale});
    engine::Runtime::Current().Destroy(std::exchange(m_rarityHalo, nullptr));
    auto path = m_PetConfig->Get<std::string>("rarityHalo");
    engine::Transform* feet = GetTransform().FindChild("E_Root");
    if (path.empty() || !feet) return;
    // Whatever hangs at the feet goes before the clone is made, or the new halo would be among the
    // children destroyed here.
    for (engine::SceneObject* child : feet->Owner().Children()) engine::Runtime::Current().DestroyNow(child);
    m_rarityHalo = CoreEntry::gResLoader()->ClonePre(path, feet);
    if (!m_rarityHalo) return;
    m_rarityHalo->GetTransform().SetLocalPosition({});
    m_rarityHalo->GetTransform().SetLocalRotation(engine::FromEuler({90, 0, 0}));
    m_rarityHalo->GetTransform().SetLocalScale({1, 1, 1});
}

// --- Whose it is

void PetObj::SetMaster(ActorObj* master) {
    // A null master leaves the server ID as it was, so the pet still tells whose it is.
    if (master) m_MasterServerID = master->ServerID;
    m_MasterActor = master;
    if (Health) Health->OnPetLevelChange();
}

void PetObj::SetMaster(int64_t ownerID) {
    m_MasterServerID = ownerID;
    m_MasterActor = CoreEntry::gActorMgr()->GetPlayerActorByServerID(ownerID);
}

void PetObj::CopyMasterVisibility() {
    // Without a master at hand the pet counts as not hidden.
    const bool isHidden = m_MasterActor && !m_MasterActor->IsSeen();
    if (isHidden != m_bStealthState) OnStealthState(isHidden, true);
}

void PetObj::UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) {
    Starlevel = attrs.Level;
    Qua = attrs.Qua;
    OwnName = attrs.RoleName;
    if (Health) Health->OnPetLevelChange();
}

void PetObj::InitPetAgent() {
    m_actorAI = GetComponent<QEND::PetAgent>();
    if (m_actorAI)
        m_actorAI->SetEnabled(false);
    else
        m_actorAI = m_addedAgent = Owner().AddComponent<QEND::PetAgent>();
}

void PetObj::NavigateTo(const engine::Vec3& pos) {
    SetScriptedWalk(true);
    if (m_AutoMove) m_AutoMove->MovePos(pos);
}

// --- How fast it is

void PetObj::InitSpeed(float speed) {
    mBaseAttr->SetSpeed(speed);
    m_CurSpeed = speed;
    m_IsLerp = false;
}

void PetObj::UpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs) {
    PersonObj::UpdateAttr(attrs);
    if (!mBaseAttr) return;
    // A change under way starts over from the speed reached so far. The wider the gap, the sooner
    // it ends: from 4 to 8 the scale is 2, so progress is full after 0.5 seconds; from 4 to 5 it
    // is 0.5, so after 2 seconds.
    m_IsLerp = mBaseAttr->Speed() != m_CurSpeed;
    m_TimeScale = std::abs(mBaseAttr->Speed() - m_CurSpeed) / 2;
    m_TimeParam = 0;
}

void PetObj::OnFrame() {
    PersonObj::OnFrame();
    if (!m_IsLerp) return;
    m_IsLerp = mBaseAttr && m_CurSpeed != mBaseAttr->Speed();
    if (!m_IsLerp) return;
    m_TimeParam += FrameTime();
    // Each frame covers a share of the gap that is left, not of the whole. From 4 to 8 with frames
    // of 0.1 seconds, progress is 0.2, then 0.4, and the speed 4.8, then 6.08. Full progress takes
    // the target itself, so the exact comparison above ends the change.
    const float progress = std::min(1.0f, m_TimeParam * m_TimeScale);
    const float targetSpeed = mBaseAttr->Speed();
    m_CurSpeed = progress == 1 ? targetSpeed : m_CurSpeed + (targetSpeed - m_CurSpeed) * progress;
}

}  // namespace QEND
