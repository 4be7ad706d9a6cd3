/*
 * Keeps a client-side picture of the activities, built from server messages. RegisterNetMsg ties
 * each message to a handler, the handlers merge what arrives into maps by id, and most then raise
 * an event so that listeners can read the maps again. The table t_activity decides through bShow
 * which activities get into `list`. A world boss lands in two maps, its own and, when shown, the
 * one of open activities.
 */
#include "data/ActivityMgr.h"

#include "core/EventNames.h"
#include "core/Log.h"

namespace QEND {
namespace {

// Gives the rows a type of their own, which is what engine::Shared is asked for in CacheExtConfig;
// constructing it reads the table.
struct ActivityTable {
    ConfigRows rows = ReadRows("t_activity");
};

}  // namespace

void ActivityMgr::Describe(engine::Type<ActivityMgr>& type) {
    using Self = ActivityMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::CurActiveId, &Self::list, &Self::list1, &Self::list2, &Self::worldBossList,
                          &Self::worldBossHurts, &Self::wabaoList>()
        .StaticProperties<&Self::CacheExtConfig>()
        .Methods<&Self::GetCurActivyMsg, &Self::GetCurWabaoMsg, &Self::GetCurMapActivyId, &Self::bShow,
                 &Self::Send_CW_WorldBoss, &Self::Send_CS_ActivityEnter, &Self::Send_CS_ActivityQuit,
                 &Self::Send_CS_GetWaBaoList, &Self::Send_CS_GetWaBaoReward>();
    DescribeHandlers<&Self::OnActivityState, &Self::OnWorldBoss, &Self::OnActivityEnter, &Self::OnActivityQuit,
                     &Self::OnActivity, &Self::OnActivityFinish, &Self::OnWorldBossHurt, &Self::OnWaBaoList,
                     &Self::OnGetWaBaoReward>(type);
    DescribeNoOps(type, {"OnWorldBossDamage"});
}

void ActivityMgr::RegisterNetMsg() {
    RegisterHandler<&ActivityMgr::OnActivityState>(GE_WC_ActivityState);
    RegisterHandler<&ActivityMgr::OnWorldBoss>(GE_WC_WorldBoss);
    RegisterHandler<&ActivityMgr::OnActivityEnter>(GE_SC_ActivityEnter);
    RegisterHandler<&ActivityMgr::OnActivityQuit>(GE_SC_ActivityQuit);
    RegisterHandler<&ActivityMgr::OnActivity>(GE_SC_Activity);
    RegisterHandler<&ActivityMgr::OnActivityFinish>(GE_SC_ActivityFinish);
    RegisterHandler<&ActivityMgr::OnWorldBossHurt>(GE_SC_WorldBossHurt);
    RegisterHandler<&ActivityMgr::OnWaBaoList>(GE_SC_WaBaoList);
    RegisterHandler<&ActivityMgr::OnGetWaBaoReward>(GE_SC_GetWaBaoReward);
    RegisterHandler<&ActivityMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

const ConfigRows& ActivityMgr::CacheExtConfig() { return engine::Shared<ActivityTable>().rows; }

engine::Ptr<MsgData_sActivityStateList> ActivityMgr::GetCurActivyMsg(int32_t activityId) const {
    return Lookup(list, activityId);
}
engine::Ptr<MsgData_sBossWabaoList> ActivityMgr::GetCurWabaoMsg(int32_t bossId) const {
    return Lookup(wabaoList, bossId);
}

// The map is keyed by activity, so this searches all of it by mapId. If several activities share a
// map, the one with the lowest id is returned.
int32_t ActivityMgr::GetCurMapActivyId(int32_t mapId) const {
    auto activity = std::ranges::find_if(list, [&](const auto& each) { return each.second->mapId == mapId; });
    return activity == list.end() ? 0 : activity->first;
}

// --- Open activities

void ActivityMgr::OnActivityState(MsgData_sActivityState& msg) {
    constexpr int32_t open = 1;
    // Items are merged in: an activity that the message doesn't name keeps its last known state.
    for (const auto& item : WithoutGaps(msg.items, msg.count)) {
        if (!bShow(item->id)) continue;
        list[item->id] = item;
        // An activity counts as announced when its state is 0 and its forecast is 1; with state 0
        // and forecast 0 it goes into `list` alone.
        if (item->state == open || (item->state == 0 && item->forecast == 1)) list1[item->id] = item;
    }
    RaiseEvent(GE_CC_ActivityUpdate);
}

void ActivityMgr::OnActivityEnter(MsgData_sActivityEnter& msg) {
    log::Info("receive Activity enter");
    // Result 0 means success. After a refusal the player is still where he was, so the id stays as
    // it is.
    if (msg.result == 0) CurActiveId = msg.id;
}

void ActivityMgr::OnActivityQuit(MsgData_sActivityQuit& msg) {
    log::Info("receive ActivityQuit");
    if (msg.result == 0) CurActiveId = 0;
}

void ActivityMgr::OnActivity(MsgData_sActivity& msg) {
    for (const auto& item : WithoutGaps(msg.list, msg.count)) list2[item->id] = item;
}

void ActivityMgr::OnActivityFinish(MsgData_sActivityFinish&) { log::DebugError("receive ActivityFinish"); }

// --- World bosses

void ActivityMgr::OnWorldBoss(MsgData_sWorldBoss& msg) {
    for (const auto& boss : WithoutGaps(msg.items, msg.count)) {
        // Every boss is recorded here, even one that t_activity hides; the check below only keeps
        // hidden ones out of `list`.
        worldBossList[boss->id] = boss;
        if (!bShow(boss->id)) continue;
        // A new record replaces the one in `list`, with only the id and the state filled in. State
        // 1 is what OnActivityState takes for open.
        auto& activity = list[boss->id] = engine::New<MsgData_sActivityStateList>();
        activity->id = boss->id;
        activity->state = 1;
    }
    RaiseEvent(GE_CC_WorldBossUpdate);
}

void ActivityMgr::OnWorldBossHurt(MsgData_sWorldBossHurt& msg) {
    // Sorts the message itself, highest damage first, so the event below carries the sorted list
    // too. A gap counts as 0, and equal entries keep the server's order.
    std::ranges::stable_sort(msg.hurtList, std::greater(), [](const auto& entry) { return entry ? entry->hurt : 0; });
    // The ranking is rebuilt each time; otherwise a shorter list would leave old entries at the
    // lower ranks.
    worldBossHurts.clear();
    for (int32_t rank = 1; const auto& entry : msg.hurtList) {
        // The rank rises only when an entry is stored, so ranks have no holes. Damage of 50, a
        // gap, 80 and 0 gives rank 1 to 80 and rank 2 to 50, and nothing else.
        if (entry && entry->hurt > 0) worldBossHurts[rank++] = entry;
    }
    RaiseEvent(GE_CC_WorldBossDamageUpdate, msg);
}

// --- Treasures

void ActivityMgr::OnWaBaoList(MsgData_sWaBaoList& msg) {
    for (const auto& boss : WithoutGaps(msg.list, msg.count)) wabaoList[boss->bossId] = boss;
    // The same event as after a dig, but without a message, so listeners must cope with both
    // forms.
    RaiseEvent(GE_CC_WorldBossGetReward);
}

void ActivityMgr::OnGetWaBaoReward(MsgData_sGetWaBaoReward& msg) {
    log::DebugError("receive GetWaBaoReward");
    if (msg.result != 0) {
        log::Error("探宝失败");
    } else {
        // Replaces the boss's record as a whole; only these two fields come from the answer.
        auto& boss = wabaoList[msg.bossId] = engine::New<MsgData_sBossWabaoList>();
        boss->bossId = msg.bossId;
        boss->num = msg.num;
    }
    // Raised after a failure as well, so a listener has to look at the result in the message.
    RaiseEvent(GE_CC_WorldBossGetReward, msg);
}

}  // namespace QEND
