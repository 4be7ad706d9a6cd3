/*
 * Keeps the client's copy of the won crowns, which the server's answers fill: the requests at the
 * end only send. OnCrownInfo replaces the whole map, later answers change single entries, and
 * events then tell the listeners. A crown's state isn't stored but worked out from the map and the
 * config. The entry time needs both the server's consent and the loading of a crown's map, so the
 * handlers of both lead to StoreCrownMapEntryTime.
 */
#include "data/CrownData.h"

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "data/TableOf.h"
#include "net/NetMsgDef.h"
#include "ui/UiUtil.h"

namespace QEND {

void CrownData::Describe(engine::Type<CrownData>& type) {
    using Data = CrownData;
    type.StaticProperties<&Data::Instance>()
        .Property("Crowns", &Data::Get<&Data::mCrowns>)
        .Property("EnterFightTime", &Data::Get<&Data::EnterFightTime>)
        .ScriptOnlyFields<&Data::CurShowCrown, &Data::CurTabIndex>()
        .Properties<&Data::CurCrownMapID>()
        .Methods<&Data::GetCrownSkill, &Data::GetCrwonState, &Data::ReqCrownInfo, &Data::ReqwCrownSkillUp,
                 &Data::ReqCrownFightEnter, &Data::ReqCrownFightLeave, &Data::RegisterNetMsg, &Data::OnCrownInfo,
                 &Data::OnCrownSkillUp, &Data::OnCrownActive, &Data::OnCrownResult>();
    DescribeHandlers<&Data::OnEnterFuben>(type);
}

void CrownData::RegisterNetMsg() {
    CurTabIndex = 1;
    RegisterHandler<&CrownData::OnCrownInfo>(NetMsgDef::S_CROWNINFO);
    RegisterHandler<&CrownData::OnCrownSkillUp>(NetMsgDef::S_CROWNSKILLUP);
    RegisterHandler<&CrownData::OnCrownActive>(NetMsgDef::S_CROWNACTIVE);
    RegisterHandler<&CrownData::OnCrownResult>(NetMsgDef::S_CROWNRESULT);
    RegisterHandler<&CrownData::OnEnterFuben>(GE_SC_EnterDungeonResult);
    RegisterHandler<&CrownData::StoreCrownMapEntryTime>(GE_BEGIN_LOADSCENE);
    RegisterHandler<&CrownData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void CrownData::OnCrownInfo(MsgData_sResCrownInfo& msg) {
    mCrowns.clear();
    for (const auto& crown : WithoutGaps(msg.List)) mCrowns[crown->ID] = crown->SkillID;
    RaiseEvent(GE_SC_CROWNINFO);
}

void CrownData::OnCrownSkillUp(MsgData_sResCrownSkillUp& msg) {
    // A refusal leaves the map alone, but the event is raised all the same, with the result for
    // the listeners to check.
    if (msg.Result == 0) mCrowns[msg.ID] = msg.SkillID;
    RaiseEvent(GE_SC_CROWNSKILLUP, msg.Result, msg.ID, msg.SkillID);
}

void CrownData::OnCrownActive(MsgData_sResCrownActive& msg) {
    mCrowns[msg.ID] = msg.SkillID;
    RaiseEvent(GE_SC_CROWNACTIVE, msg.ID, msg.SkillID);
    // A crown won without a skill is stored with 0 and doesn't change which crown is shown.
    if (msg.SkillID != 0) CurShowCrown = msg.ID;
}

void CrownData::OnCrownResult(MsgData_sResCrownFightResult& msg) { RaiseEvent(GE_SC_CROWNRESULT, msg.Result); }

void CrownData::OnEnterFuben(MsgData_sEnterDungeonResult& msg) {
    m_isEntryPending = msg.result == 0;
    StoreCrownMapEntryTime();
}

// The map may begin to load before the server has let the player in, or after it.
void CrownData::StoreCrownMapEntryTime(GameEvent, EventParameter*) {
    // If the consent comes first, the call from OnEnterFuben may still see the former map and
    // return, and the loading event then stores the time. If loading begins first, nothing is
    // pending yet, and OnEnterFuben stores it. Clearing the flag makes this happen once for each
    // consent.
    if (!m_isEntryPending ||
        ConfigManager::Instance().Map().GetSceneType(CurrentMap::Instance().EnterMapId) != SCENE_TYPE_CRWON)
        return;
    m_isEntryPending = false;
    EnterFightTime = UiUtil::GetNowTimeStamp();
}

CROWNSTATE CrownData::GetCrwonState(int32_t id) const {
    const ConfigRow& crown = ConfigManager::Instance().Common().GetCrownConfig(id);
    if (!crown) return CROWNSTATE::CLOSE;
    // The crown itself is checked before the one in front of it. With FrontID 2, crown 3 is CLOSE
    // until 2 is in the map, then PROCESS; once won it is FIGHT with skill 0 and GAINED with any
    // other.
    if (mCrowns.contains(id)) return GetCrownSkill(id) != 0 ? CROWNSTATE::GAINED : CROWNSTATE::FIGHT;
    const auto previous = crown->Get<int32_t>("FrontID");
    return previous == 0 || mCrowns.contains(previous) ? CROWNSTATE::PROCESS : CROWNSTATE::CLOSE;
}

int32_t CrownData::CurCrownMapID() const {
    for (const auto& [id, boss] : TableOf<"t_crownboss">::Rows()) {
        if (boss->Get<int32_t>("mapId") == CurrentMap::Instance().EnterMapId) return id;
    }
    return 0;
}

void CrownData::ReqCrownInfo() { Send<MsgData_cReqCrownInfo>(); }
void CrownData::ReqwCrownSkillUp(int32_t id, int32_t skillID) { Send<MsgData_cReqCrownSkillUp>(id, skillID); }
void CrownData::ReqCrownFightEnter(int32_t id) { Send<MsgData_cReqCrownFight>(id); }
void CrownData::ReqCrownFightLeave() { Send<MsgData_cReqCrownFightLeave>(); }

}  // namespace QEND
