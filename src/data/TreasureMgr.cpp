/*
 * Joins the server's record of each treasure with two tables: one lists the treasures of a map,
 * the other gives a treasure's limit and item. OnZhenBaoGe fills `list`, while GetCurMapInfo
 * builds `mapIdsList` from the table at its first use. IsHaveSubmitItem and
 * Send_CS_ZhenBaoGeSubmit both start from GetCurMapInfo.
 */
#include "data/TreasureMgr.h"

#include <algorithm>

#include "core/EventNames.h"
#include "data/BagData.h"
#include "data/TableOf.h"
#include "engine/base/Find.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

using Maps = TableOf<"t_zhenbaoMap">;
using Treasures = TableOf<"t_zhenbao">;

}  // namespace

void TreasureMgr::Describe(engine::Type<TreasureMgr>& type) {
    using Mgr = TreasureMgr;
    type.StaticProperties<&Mgr::Instance>()
        .StaticProperty("CacheExtConfig", &Maps::Rows, &Maps::SetRows)
        .StaticProperty("CacheZhenbaoExtConfig", &Treasures::Rows, &Treasures::SetRows)
        .ScriptOnlyFields<&Mgr::list, &Mgr::mapIdsList, &Mgr::Power>()
        .Methods<&Mgr::GetCurMsg, &Mgr::GetCurMapInfo, &Mgr::IsHaveSubmitItem, &Mgr::Send_CS_ZhenBaoGeSubmit,
                 &Mgr::Send_CS_ZhenBaoGeSpeItem>();
    DescribeHandlers<&Mgr::OnZhenBaoGe>(type);
}

void TreasureMgr::RegisterNetMsg() {
    RegisterHandler<&TreasureMgr::OnZhenBaoGe>(GE_SC_ZhenBaoGe);
    RegisterHandler<&TreasureMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void TreasureMgr::OnZhenBaoGe(MsgData_sZhenBaoGe& msg) {
    // Records are merged by id: a treasure that this message leaves out keeps its earlier record.
    for (const auto& treasure : WithoutGaps(msg.list)) list[treasure->id] = treasure;
    RaiseEvent(GE_CC_ZhenBaoGeUpdate, msg);
}

std::optional<std::vector<int32_t>> TreasureMgr::GetCurMapInfo(int32_t zhenbaoMapId) {
    // The table is parsed once and the result kept, so rows that are set later don't show while
    // the list has entries.
    if (mapIdsList.empty()) {
        for (const auto& [line, row] : Maps::Rows()) {
            std::vector<int32_t> treasures;
            for (const auto& part : engine::Split(row->Get<std::string>("zhenbaoID"), '#')) {
                // Pieces that aren't numbers and repeated ids are dropped: "101#x#101#102" gives
                // 101 and 102.
                auto id = engine::TryParse<int32_t>(part);
                if (id && !engine::Contains(treasures, *id)) treasures.push_back(*id);
            }
            mapIdsList[row->Get<int32_t>("id")] = treasures;
        }
    }
    // `find` rather than `[]`, which would add an empty entry for an unknown map and make it look
    // known.
    auto found = mapIdsList.find(zhenbaoMapId);
    return found == mapIdsList.end() ? std::nullopt : std::optional(found->second);
}

bool TreasureMgr::IsHaveSubmitItem(int32_t mapId) {
    const auto treasures = GetCurMapInfo(mapId);
    return treasures && std::ranges::any_of(*treasures, [&](int32_t id) {
               const ConfigRow& row = Treasures::Row(id);
               const Treasure treasure = GetCurMsg(id);
               // The null checks come first because the rest reads both records. `imgUrl` serves
               // as the item's id in the bag. With 3 of 5 handed in, one such item is enough; at 5
               // of 5 no number of items helps.
               return row && treasure && treasure->submitNum < row->Get<int32_t>("maxSubmit") &&
                      BagData::Instance().GetItemNumber(ITEM_BAG_TYPE_COMMON, row->Get<int32_t>("imgUrl")) > 0;
           });
}

void TreasureMgr::Send_CS_ZhenBaoGeSubmit(int32_t mapId) {
    std::vector<engine::Ptr<MsgData_cZhenBaoGeSubmitList>> treasures;
    // Names every treasure of the map, whether or not the player has items for it; an unknown map
    // sends an empty list.
    for (int32_t id : GetCurMapInfo(mapId).value_or(std::vector<int32_t>()))
        treasures.emplace_back(engine::New<MsgData_cZhenBaoGeSubmitList>())->id = id;
    Send<MsgData_cZhenBaoGeSubmit>(treasures);
}

void TreasureMgr::Send_CS_ZhenBaoGeSpeItem(int32_t id, int32_t itemId) { Send<MsgData_cZhenBaoGeSpeItem>(id, itemId); }

}  // namespace QEND
