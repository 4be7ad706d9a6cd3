/*
 * Derives answers from the few stored facts about the main role: the server's present time, single
 * status bits and dungeon goals.
 */
#include "data/MainRole.h"

#include <bit>

#include "data/EquipDataMgr.h"
#include "data/NetMsgClientWarpper.h"
#include "engine/object/Runtime.h"

namespace QEND {

MainRole& MainRole::Instance() { return engine::Shared<MainRole>(); }

void MainRole::RegisterNetMsg() {
    NetMsgClientWarpper::Instance().ResisterMsg();
    EquipDataMgr::Instance().ResisterMsg();
}

MainRole::Time MainRole::GetServerCurTime() const {
    using namespace std::chrono;
    constexpr sys_days ServerRelativeTime = 2010y / January / 1;
    // The local clock only supplies the time that has passed since localtime: with curtime 60 and
    // localtime five seconds ago, the result is 00:01:05 on 1 January 2010.
    return ServerRelativeTime + seconds(curtime) + (system_clock::now() - localtime);
}

bool MainRole::isReserved4Status(int32_t no) const { return (reserved4 & 1 << (no & 31)) > 0; }

// Only the three lowest bits count: grade 13 is cut down to 5, which gives 2.
int32_t MainRole::getFubenCompleteCnt(uint8_t grade) { return std::popcount(static_cast<uint8_t>(grade & 7)); }

bool MainRole::isCompleteTarget(uint8_t grade, int32_t no) { return (grade >> (no & 31) & 1) != 0; }

std::string MainRole::GetActorSprite(int32_t sex) { return sex == 0 ? "ZY_tx2" : sex == 1 ? "ZY_tx1" : "ZY_tx3"; }

}  // namespace QEND
