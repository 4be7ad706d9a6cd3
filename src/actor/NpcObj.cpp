/*
 * Sets up an NPC's actor on top of PersonObj: Init picks the component that moves him and takes
 * his size from his config row, and RecycleObj ends his patrol before the body is given back. The
 * choice of mover depends on NpcMgr::isAutoMove, so it follows the same column as the patrols.
 */
#include "actor/NpcObj.h"

#include "actor/NpcMgr.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "motion/MoveController.h"
#include "motion/ServerMoveAgent.h"

namespace QEND {

void NpcObj::Describe(engine::Type<NpcObj>& type) {
    type.Base<PersonObj>()
        .ScriptOnlyFields<&NpcObj::m_bWuDi, &NpcObj::m_EditTest, &NpcObj::m_bUseAI>()
        .Property("m_NPCConfig", &NpcObj::NPCConfig)
        .Method("GetSelTarget", static_cast<ActorObj* (NpcObj::*)(int32_t)>(&NpcObj::GetSelTarget));
}

ActorObj* NpcObj::GetSelTarget(int32_t nSkillID) {
    // The target is cleared, not just withheld, so it stays gone for later skills too.
    if (m_SelectTargetObject && m_SelectTargetObject->mActorType == mActorType &&
        Column<int32_t>(SkillRow(nSkillID), "faction_limit") == FriendlySkill)
        m_SelectTargetObject = nullptr;
    return m_SelectTargetObject.Get();
}

void NpcObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    PersonObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    // A body may serve another NPC later, and the initial values in the class apply only at
    // construction.
    m_bWuDi = m_EditTest = m_bUseAI = false;
    BodyType = 3;
    m_TeamType = 2;
    // This client walks an NPC who patrols (MoveController); all others go where the server says.
    if (NpcMgr::isAutoMove(configID))
        m_move = Owner().GetOrAddComponent<MoveController>();
    else
        m_move = Owner().GetOrAddComponent<ServerMoveAgent>();
    m_move->DoInit(this);
    m_NPCConfig = ConfigManager::Instance().Actor().GetNPCConfig(configID);
    // Without a row the NPC keeps the scale that his body has; his mover is ready by then.
    if (!m_NPCConfig) return;
    auto scale = m_NPCConfig->Get<float>("scale");
    GetTransform().SetLocalScale({scale, scale, scale});
}

void NpcObj::RecycleObj() {
    // Comes first, while Owner() is still this NPC's body, by which the patrol is found. For an
    // NPC who isn't noted there it does nothing.
    NpcMgr::Instance().ForgetPatrolOf(Owner());
    PersonObj::RecycleObj();
}

}  // namespace QEND
