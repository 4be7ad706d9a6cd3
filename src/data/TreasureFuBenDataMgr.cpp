/*
 * Holds what the server last said about the treasure dungeon and its boss, and walks the player to
 * a monster. The message handlers only store values and raise no event, so readers have to ask for
 * them. MoveToMonster works without the server's messages: it searches the configuration of the
 * current map and hands the position to TaskMgr.
 */
#include "data/TreasureFuBenDataMgr.h"

#include "config/GameDBMgr.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/TaskMgr.h"

namespace QEND {

void TreasurebossInfo::Describe(engine::Type<TreasurebossInfo>& type) {
    type.Constructor<>()
        .Fields<&TreasurebossInfo::bossState, &TreasurebossInfo::id, &TreasurebossInfo::mremainTimer,
                &TreasurebossInfo::date>()
        .Property<&TreasurebossInfo::remainTimer, &TreasurebossInfo::SetRemainTimer>()
        .Methods<&TreasurebossInfo::GetRemainTime>();
}

void TreasurebossInfo::SetRemainTimer(int32_t secondsLeft) {
    // The number and its moment belong together: GetRemainTime counts down from both, so 60 set
    // now gives 40 after 20 seconds, while `remainTimer` stays 60. Writing `mremainTimer` alone
    // would keep the old start.
    mremainTimer = secondsLeft;
    date = engine::DateTime::LocalNow();
}

void TreasureFuBenDataMgr::Describe(engine::Type<TreasureFuBenDataMgr>& type) {
    using Self = TreasureFuBenDataMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::EnterId, &Self::addedTimer, &Self::remainTime, &Self::date, &Self::BossInfo,
                          &Self::monsterPostion>()
        .Methods<&Self::GetRemainTime, &Self::MoveToMonster, &Self::ResisterMsg>();
    DescribeHandlers<&Self::onEnterTreasureDupl, &Self::onTreasureTodayAddedTimer, &Self::onTreasureRemainTime,
                     &Self::onTreasureUpdateBoss>(type);
    DescribeNoOps(type, {"onQueryMonsterPostion_Start", "onQueryMonsterPostion_End"});
}

void TreasureFuBenDataMgr::ResisterMsg() {
    RegisterHandler<&TreasureFuBenDataMgr::onEnterTreasureDupl>(GE_EnterTreasureDupl);
    RegisterHandler<&TreasureFuBenDataMgr::onTreasureTodayAddedTimer>(GE_TreasureTodayAddedTimer);
    RegisterHandler<&TreasureFuBenDataMgr::onTreasureRemainTime>(GE_TreasureRemainTime);
    RegisterHandler<&TreasureFuBenDataMgr::onTreasureUpdateBoss>(GE_TreasureUpdateBoss);
    RegisterHandler<&TreasureFuBenDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void TreasureFuBenDataMgr::MoveToMonster(int32_t monsterID) {
    const auto& sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(CurrentMap::Instance().EnterMapId);
    // Stays null when the map has no configuration or doesn't place the monster; both cases end in
    // the log line below.
    const engine::Vec3* position = nullptr;
    if (sets) {
        for (const auto& set : *sets) {
            if (set->type != ECT_MONSTER) continue;
            for (const auto& monster : set->entityList) {
                if (monster->configID == monsterID) position = &monster->position;
            }
        }
    }
    if (!position) return log::Info("没有找到怪物id坐标: {0}", monsterID);
    // Written only for a monster that was found; a later walk to the same id replaces the
    // position.
    monsterPostion[monsterID] = *position;
    TaskMgr::Instance().MoveToPos(*position, 0, false);
}

void TreasureFuBenDataMgr::onEnterTreasureDupl(MsgData_sEnterTreasureDupl& msg) {
    // A refused entry leaves the earlier id in place.
    if (msg.result == 0) EnterId = msg.id;
}

void TreasureFuBenDataMgr::onTreasureTodayAddedTimer(MsgData_sTreasureTodayAddedTimer& msg) {
    addedTimer = msg.addedTimer;
}

// Stored without a start time, so the value stands still between messages; GetRemainTime only
// turns a negative one into 0.
void TreasureFuBenDataMgr::onTreasureRemainTime(MsgData_sTreasureRemainTime& msg) { remainTime = msg.remainTime; }

void TreasureFuBenDataMgr::onTreasureUpdateBoss(MsgData_sTreasureUpdateBoss& msg) {
    // `front` needs an entry, so the list itself is checked besides the count. Only the first boss
    // is used.
    if (msg.count == 0 || msg.items.empty()) return;
    const auto& boss = msg.items.front();
    BossInfo->bossState = boss->bossState;
    BossInfo->id = boss->id;
    // Goes through the setter so that the countdown starts at this message.
    BossInfo->SetRemainTimer(boss->remainTimer);
}

}  // namespace QEND
