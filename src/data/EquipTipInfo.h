// All that the tip of a piece of equipment shows. EquipDataMgr makes it; a chat link carries it as a text, so that
// others see the piece as its owner does.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "data/EquipRecords.h"
#include "data/ItemInfo.h"
#include "engine/text/OrderedMap.h"

namespace QEND {

struct EquipTipInfo : engine::Record {
    // Nobody can read a link that unpacks to more bytes.
    static constexpr size_t Most = 2048;

    static void Describe(engine::Type<EquipTipInfo>& type);

    // Fails with MsgError when it is too much for a link.
    std::string Serialize() const;
    // False for a text that is no link: what is here then is of no use.
    bool Deserialize(const std::string& text);

    engine::Ptr<ItemInfo> itemInfo;
    engine::Ptr<EquipAttInfo> attrInfo;
    int32_t isWear = 0;
    std::optional<std::vector<int64_t>> equipPosList;  // what its owner wears

    // Its set: how many worn pieces there are, at each level of the set, and what is active for them.
    int32_t groupId = 0;  // 0 or less without a set
    int32_t isActive = 0;
    int32_t activeGroupLevel = 0;
    int32_t activeGroupCount = 0;
    std::optional<engine::OrderedMap<int64_t, int32_t>> equipGroupPosList;  // the slots of these pieces
    int32_t equipGroupListCount = 0;
    std::map<int32_t, int32_t> groupLevels;

    // Its slot.
    engine::Ptr<EquipPosInfo> posInfo;
    engine::OrderedMap<int64_t, engine::Ptr<ItemInfo>> stoneList;
    int32_t stoneListCount = 0;
};

}  // namespace QEND
