#include "data/BossFuBenDataMgr.h"

#include <algorithm>

#include "core/EventNames.h"
#include "core/Log.h"
#include "data/Sum.h"
#include "engine/text/Format.h"

namespace QEND {

void PersonalBossVO::Describe(engine::Type<PersonalBossVO>& type) {
    type.Constructor<>()
        .Field("id", &PersonalBossVO::id)
        .Field("num", &PersonalBossVO::num)
        .Field("isfirst", &PersonalBossVO::isfirst)
        .Field("remainTime", &PersonalBossVO::remainTime)
        .Field("passFlag", &PersonalBossVO::passFlag)
        .Field("leftNum", &PersonalBossVO::leftNum)
        .Field("m_nBuyNum", &PersonalBossVO::m_nBuyNum)
        .Field("m_i8NextTimeStamp", &PersonalBossVO::m_i8NextTimeStamp)
        .Field("date", &PersonalBossVO::date)
        .Method("GetRemainTime", &PersonalBossVO::GetRemainTime);
}

void BossDropItem::Describe(engine::Type<BossDropItem>& type) {
    type.Constructor<>().Field("ItemID", &BossDropItem::ItemID).Field("Count", &BossDropItem::Count);
}

void BossFuBenDataMgr::Describe(engine::Type<BossFuBenDataMgr>& type) {
    type.StaticProperty("Instance", &BossFuBenDataMgr::Instance)
        .State("mStage", &BossFuBenDataMgr::mStage)
        .State("Stage", &BossFuBenDataMgr::mStage)
        .State("EnterId", &BossFuBenDataMgr::EnterId)
        .State("DropItem", &BossFuBenDataMgr::DropItem)
        .Method("GetStagevo", &BossFuBenDataMgr::GetStagevo)
        .Method("UpdateStagevo", &BossFuBenDataMgr::UpdateStagevo)
        .Method("Reset", &BossFuBenDataMgr::Reset)
        .Method("DropItemToString", &BossFuBenDataMgr::DropItemToString)
        .Method("OnDropItem", &BossFuBenDataMgr::OnDropItem)
        .Method("ResisterMsg", &BossFuBenDataMgr::ResisterMsg)
        .Method("OnPersonalBossList", Heard<&BossFuBenDataMgr::OnPersonalBossList>)
        .Method("OnBackEnterResultPersonalBoss", Heard<&BossFuBenDataMgr::OnBackEnterResultPersonalBoss>)
        .Method("OnBackQuitPersonalBoss", &BossFuBenDataMgr::OnBackQuitPersonalBoss);
    DescribeIdle(type, {"OnPersonalBossResult"});
}

void BossFuBenDataMgr::ResisterMsg() {
    Hear<&BossFuBenDataMgr::OnPersonalBossList>(GE_PersonalBossList);
    Hear<&BossFuBenDataMgr::OnBackEnterResultPersonalBoss>(GE_BackEnterResultPersonalBoss);
    Hear<&BossFuBenDataMgr::OnBackQuitPersonalBoss>(GE_BackQuitPersonalBoss);
    Hear<&BossFuBenDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

engine::Ptr<PersonalBossVO> BossFuBenDataMgr::GetStagevo(int32_t id) const {
    if (auto boss = mStage.find(id); boss != mStage.end()) return boss->second;
    auto unknown = engine::New<PersonalBossVO>();
    unknown->id = id;
    unknown->leftNum = -1;
    return unknown;
}

void BossFuBenDataMgr::UpdateStagevo(const MsgData_sPersonalBossVO& item) {
    auto boss = engine::New<PersonalBossVO>();
    boss->id = item.id;
    boss->num = item.num;
    boss->isfirst = item.isfirst;
    boss->remainTime = item.remainTime;
    boss->passFlag = item.passFlag;
    boss->leftNum = item.leftNum;
    boss->m_nBuyNum = item.m_nBuyNum;
    boss->m_i8NextTimeStamp = item.m_i8NextTimeStamp;
    mStage[item.id] = boss;
}

void BossFuBenDataMgr::OnPersonalBossList(MsgData_sPersonalBossList& msg) {
    for (const auto& item : Sent(msg.items)) UpdateStagevo(*item);
    Tell(GE_CC_PersonalBossList);
}

void BossFuBenDataMgr::OnBackEnterResultPersonalBoss(MsgData_sBackEnterResultPersonalBoss& msg) {
    if (msg.result == 0) EnterId = msg.id;
    DropItem.clear();
}

void BossFuBenDataMgr::OnBackQuitPersonalBoss(GameEvent, EventParameter*) { EnterId = 0; }

void BossFuBenDataMgr::OnDropItem(GameEvent, EventParameter* parameter) {
    if (EnterId == 0 || !parameter) return;
    auto same =
        std::ranges::find_if(DropItem, [&](const auto& item) { return item->ItemID == parameter->intParameter; });
    if (same == DropItem.end()) {
        same = DropItem.insert(same, engine::New<BossDropItem>());
        (*same)->ItemID = parameter->intParameter;
    }
    (*same)->Count = Sum((*same)->Count, parameter->intParameter1);
}

std::string BossFuBenDataMgr::DropItemToString() const {
    std::string text;
    for (const auto& item : DropItem)
        text += engine::Format("{0}{1},{2}", text.empty() ? "" : "#", item->ItemID, item->Count);
    log::Info("{0}", text);
    return text;
}

}  // namespace QEND
