// The contents of the tip of a piece of equipment. EquipDataMgr makes it; a chat link carries it as a text, so that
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
    // The most bytes that a link may unpack to: nobody can read a longer one.
    static constexpr size_t MaxUnpackedBytes = 2048;

    static void Describe(engine::Type<EquipTipInfo>& type);

    // Returns the text for a link. Throws MsgError if it is too much for one.
    std::string Serialize() const;
    // Reads the text of a link. Returns false if it is none; the members are of no use then.
    bool Deserialize(const std::string& text);

    engine::Ptr<ItemInfo> itemInfo;
    engine::Ptr<EquipAttInfo> attrInfo;
    int32_t isWear = 0;
    std::optional<std::vector<int64_t>> equipPosList;  // the own ids of the items that its owner wears

    // The set of the piece: how many pieces are worn, how many at each level of the set, and the active bonus.
    int32_t groupId = 0;  // 0 or less without a set
    int32_t isActive = 0;
    int32_t activeGroupLevel = 0;
    int32_t activeGroupCount = 0;
    std::optional<engine::OrderedMap<int64_t, int32_t>> equipGroupPosList;  // the slots of the set's worn pieces
    int32_t equipGroupListCount = 0;
    std::map<int32_t, int32_t> groupLevels;

    // The slot of the piece, and the gems in it.
    engine::Ptr<EquipPosInfo> posInfo;
    engine::OrderedMap<int64_t, engine::Ptr<ItemInfo>> stoneList;
    int32_t stoneListCount = 0;
};

}  // namespace QEND
