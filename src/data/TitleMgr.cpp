/*
 * Keeps the player's rank record, his spare points and his task counts in step with the server.
 * Requests go out through the Send_CS_ methods; an answer reaches one of the registered handlers,
 * which updates the fields first and calls SendMsg last, so that listeners of
 * GE_CC_PlayerTitleUpdate find the new state in place.
 */
#include "data/TitleMgr.h"

#include "core/EventNames.h"
#include "data/Sum.h"
#include "data/TableOf.h"
#include "engine/text/Format.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

using Ranks = TableOf<"t_guanzhi">;

}  // namespace

void TitleMgr::Describe(engine::Type<TitleMgr>& type) {
    using Mgr = TitleMgr;
    type.StaticProperties<&Mgr::Instance>()
        .StaticProperty("CacheTitleConfig", &Ranks::Rows, &Ranks::SetRows)
        .ScriptOnlyFields<&Mgr::info, &Mgr::SendType, &Mgr::SendStartVital, &Mgr::SendEndVital, &Mgr::curContValue,
                          &Mgr::Power>()
        .Methods<&Mgr::GetCurVitalityCount, &Mgr::GetCurLordText, &Mgr::Send_CS_GuanZhiInfo, &Mgr::Send_CS_ContValue,
                 &Mgr::Send_CS_GuanZhiLevelUp, &Mgr::Send_CS_HuoYueReward, &Mgr::SendMsg>();
    DescribeHandlers<&Mgr::OnGuanZhiInfo, &Mgr::OnGuanZhiLevelUp, &Mgr::OnInterServiceContValue, &Mgr::OnHuoYueDu,
                     &Mgr::OnHuoYueDuFinish, &Mgr::OnHuoYueReward>(type);
}

void TitleMgr::RegisterNetMsg() {
    m_openRequests.clear();  // requests of an earlier connection get no answer
    RegisterHandler<&TitleMgr::OnGuanZhiInfo>(GE_SC_GuanZhiInfo);
    RegisterHandler<&TitleMgr::OnGuanZhiLevelUp>(GE_SC_GuanZhiLevelUp);
    RegisterHandler<&TitleMgr::OnInterServiceContValue>(GE_SC_InterServiceContValue);
    RegisterHandler<&TitleMgr::OnHuoYueDu>(GE_SC_HuoYueDu);
    RegisterHandler<&TitleMgr::OnHuoYueDuFinish>(GE_SC_HuoYueDuFinish);
    RegisterHandler<&TitleMgr::OnHuoYueReward>(GE_SC_HuoYueReward);
    RegisterHandler<&TitleMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

std::string TitleMgr::GetCurLordText(int32_t lordId, bool bColor) const {
    const ConfigRow& row = Ranks::Row(lordId);
    const auto name = Column<std::string>(row, "title_name");
    // An unknown rank has an empty name and ends here, before `row` is read directly for its
    // quality.
    if (name.empty() || !bColor) return name;
    return engine::Format("<color=#{0}>[{1}]</color>", UiUtil::GetQualitycolor(row->Get<int32_t>("quality")), name);
}

void TitleMgr::Send_CS_GuanZhiInfo() { Send<MsgData_cGuanZhiInfo>(); }
void TitleMgr::Send_CS_ContValue() { Send<MsgData_cInterServiceContValue>(); }
void TitleMgr::Send_CS_HuoYueReward() { Send<MsgData_cHuoYueReward>(0); }

void TitleMgr::Send_CS_GuanZhiLevelUp(int32_t type) {
    // OnGuanZhiLevelUp falls back on this kind when its queue of open requests is empty.
    SendType = type;
    m_openRequests.emplace_back(type, PendingRequest(10));
    Send<MsgData_cGuanZhiLevelUp>(type);
}

void TitleMgr::SendMsg(TitleEnum enumType, MsgData& msg) {
    auto parameter = EventParameter::Get(engine::Ptr<MsgData>(&msg));
    parameter->intParameter = static_cast<int32_t>(enumType);
    RaiseEvent(GE_CC_PlayerTitleUpdate, parameter);
}

void TitleMgr::OnGuanZhiInfo(MsgData_sGuanZhiInfo& msg) {
    info = engine::Ptr<MsgData_sGuanZhiInfo>(&msg);
    SendMsg(TitleEnum::info, msg);
}

void TitleMgr::OnGuanZhiLevelUp(MsgData_sGuanZhiLevelUp& msg) {
    // Lapsed requests have to go first, or this answer would be matched with one of them.
    std::erase_if(m_openRequests, [](const auto& request) { return !request.second; });
    int32_t type = SendType;
    if (!m_openRequests.empty()) {
        // Oldest first: after an investment and then a promotion, the first answer counts as 1 and
        // the second as 2.
        type = m_openRequests.front().first;
        m_openRequests.pop_front();
    }
    if (!info && msg.result == 0) info = engine::New<MsgData_sGuanZhiInfo>();
    if (msg.result == 0 && type == invest) {
        // `msg.val` is the new total in the rank, so only the difference leaves the spare points:
        // 500 spare and 200 invested become 500 + 200 - 350 = 350 for a total of 350. This line
        // and the next need the old `info->val`, before it is overwritten.
        curContValue = Sum(curContValue, info->val, -int64_t{msg.val});
        SendStartVital = info->val;
        SendEndVital = info->val = msg.val;
    } else if (msg.result == 0 && type == promote) {
        // For a promotion `msg.val` is taken off whole: 500 less 120 leaves 380.
        curContValue = Sum(curContValue, -int64_t{msg.val});
        SendStartVital = SendEndVital = 0;
        // Read before `info` is replaced, because the old id leads to the next rank.
        const auto next = Column<int32_t>(Ranks::Row(info->id), "next_id");
        info = engine::New<MsgData_sGuanZhiInfo>();
        info->id = next;
    }
    // A refusal is told too, with rank and points unchanged.
    SendMsg(TitleEnum::levelUp, msg);
}

void TitleMgr::OnInterServiceContValue(MsgData_sInterServiceContValue& msg) { SendMsg(TitleEnum::constValue, msg); }

void TitleMgr::OnHuoYueDu(MsgData_sHuoYueDu& msg) {
    for (const auto& task : WithoutGaps(msg.list)) vitalityList[task->id] = task->num;
    // `vitality` is the whole balance here, but a gain to be added in OnHuoYueDuFinish.
    curContValue = msg.vitality;
    SendMsg(TitleEnum::huoyueInfo, msg);
}

void TitleMgr::OnHuoYueDuFinish(MsgData_sHuoYueDuFinish& msg) {
    vitalityList[msg.id] = msg.num;
    curContValue = Sum(curContValue, msg.vitality);
    SendMsg(TitleEnum::huoyueFinish, msg);
}

void TitleMgr::OnHuoYueReward(MsgData_sHuoYueReward& msg) { SendMsg(TitleEnum::huoyueReward, msg); }

}  // namespace QEND
