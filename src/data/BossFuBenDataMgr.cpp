/*
 * Keeps what the server tells of the bosses in `mStage`, and tallies the items that drop in the
 * fight going on. The list message fills the records and then tells listeners; the answer to
 * entering sets `EnterId`, and the one to quitting sets it back to 0. Drops come from scripts
 * through `OnDropItem` and count only between those two answers, so `ResisterMsg` must have run
 * before the player enters.
 */
#include "data/BossFuBenDataMgr.h"

#include "core/EventNames.h"
#include "core/Log.h"
#include "data/Sum.h"
#include "engine/text/Format.h"

namespace QEND {

void PersonalBossVO::Describe(engine::Type<PersonalBossVO>& type) {
    using Self = PersonalBossVO;
    type.Constructor<>()
        .Fields<&Self::id, &Self::num, &Self::isfirst, &Self::remainTime, &Self::passFlag, &Self::leftNum,
                &Self::m_nBuyNum, &Self::m_i8NextTimeStamp, &Self::date>()
        .Methods<&Self::GetRemainTime>();
}

void BossDropItem::Describe(engine::Type<BossDropItem>& type) {
    type.Constructor<>().Fields<&BossDropItem::ItemID, &BossDropItem::Count>();
}

void BossFuBenDataMgr::Describe(engine::Type<BossFuBenDataMgr>& type) {
    using Self = BossFuBenDataMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::mStage>()
        .ScriptOnlyField("Stage", &Self::mStage)
        .ScriptOnlyFields<&Self::EnterId, &Self::DropItem>()
        .Methods<&Self::GetStagevo, &Self::UpdateStagevo, &Self::Reset, &Self::DropItemToString, &Self::OnDropItem,
                 &Self::ResisterMsg, &Self::OnBackQuitPersonalBoss>();
    DescribeHandlers<&Self::OnPersonalBossList, &Self::OnBackEnterResultPersonalBoss>(type);
    DescribeNoOps(type, {"OnPersonalBossResult"});
}

void BossFuBenDataMgr::ResisterMsg() {
    RegisterHandler<&BossFuBenDataMgr::OnPersonalBossList>(GE_PersonalBossList);
    RegisterHandler<&BossFuBenDataMgr::OnBackEnterResultPersonalBoss>(GE_BackEnterResultPersonalBoss);
    RegisterHandler<&BossFuBenDataMgr::OnBackQuitPersonalBoss>(GE_BackQuitPersonalBoss);
    RegisterHandler<&BossFuBenDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

engine::Ptr<PersonalBossVO> BossFuBenDataMgr::GetStagevo(int32_t id) const {
    if (auto boss = mStage.find(id); boss != mStage.end()) return boss->second;
    auto unknown = engine::New<PersonalBossVO>();
    unknown->id = id;
    // -1 tells an unknown boss from a known one with 0 entries left.
    unknown->leftNum = -1;
    return unknown;
}

void BossFuBenDataMgr::UpdateStagevo(const MsgData_sPersonalBossVO& item) {
    // A new record replaces the old one, so its `date` starts at the current time and
    // `GetRemainTime` counts from this message. Whoever reuses the old record must set `date` too.
    // A pointer taken earlier from `GetStagevo` keeps the old values.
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
    // Bosses that the message leaves out keep their records until `Reset`.
    for (const auto& item : WithoutGaps(msg.items)) UpdateStagevo(*item);
    RaiseEvent(GE_CC_PersonalBossList);
}

void BossFuBenDataMgr::OnBackEnterResultPersonalBoss(MsgData_sBackEnterResultPersonalBoss& msg) {
    if (msg.result == 0) EnterId = msg.id;
    DropItem.clear();
}

// `DropItem` stays filled, so `DropItemToString` still gives the drops of the last fight after the
// player has left.
void BossFuBenDataMgr::OnBackQuitPersonalBoss(GameEvent, EventParameter*) { EnterId = 0; }

void BossFuBenDataMgr::OnDropItem(GameEvent, EventParameter* parameter) {
    if (EnterId == 0 || !parameter) return;
    // Each item has one entry: a drop of 1 and then one of 3 of item 2001 give a single entry with
    // `Count` 4.
    auto drop = engine::Find(DropItem, parameter->intParameter, &BossDropItem::ItemID);
    if (!drop) {
        drop = DropItem.emplace_back(engine::New<BossDropItem>());
        drop->ItemID = parameter->intParameter;
    }
    drop->Count = Sum(drop->Count, parameter->intParameter1);
}

std::string BossFuBenDataMgr::DropItemToString() const {
    std::string text;
    for (const auto& item : DropItem)
        text += engine::Format("{0}{1},{2}", text.empty() ? "" : "#", item->ItemID, item->Count);
    log::Info("{0}", text);
    return text;
}

}  // namespace QEND
