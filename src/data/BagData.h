// What the main player owns: his bags, what he wears among them, each with its slots.
#pragma once

#include <array>
#include <map>

#include "core/EventMgr.h"
#include "net/msg/Item.h"

namespace QEND {

// A stack of items in its slot.
struct ItemInfo : engine::Record {
    static void Describe(engine::Type<ItemInfo>& type);

    void Init(const MsgData_sItemInfo& info);

    int64_t UID = 0;  // of this very stack
    int32_t ID = 0;   // the row of the item or equipment table
    int32_t Count = 0;
    int32_t Bag = 0;
    int32_t Pos = 0;
};

// The bags that the game itself looks into, by the server's numbers. There are more.
enum BagType : int32_t { ITEM_BAG_TYPE_COMMON = 0, ITEM_BAG_TYPE_EQUIP = 1, ITEM_BAG_TYPE_NUM = 27 };

class BagInfo : public engine::Record {
public:
    static void Describe(engine::Type<BagInfo>& type);

    // None, or 0, when the slot is empty.
    engine::Ptr<ItemInfo> GetItemInfo(int32_t pos) const;
    int32_t GetItemID(int32_t pos) const;

    int32_t Size = 0;  // the open slots
    std::map<int32_t, engine::Ptr<ItemInfo>> ItemInfos;
};

class BagData : public engine::Record {
public:
    static void Describe(engine::Type<BagData>& type);
    static BagData& Instance();
    BagData();

    void RegisterNetMsg();

    // None for a bag that does not exist.
    engine::Ptr<BagInfo> GetBagInfo(int32_t bag) const;

private:
    void OnBagInfo(MsgData_sQueryItemResult& msg);
    void OnItemAdd(MsgData_sItemAdd& msg);
    void OnItemDel(MsgData_sItemDel& msg);
    void OnItemUpdate(MsgData_sItemUpdate& msg);
    void OnSwapItem(MsgData_sSwapItemResult& msg);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    // The bag that a message names; one that does not exist is an error in the log.
    engine::Ptr<BagInfo> Find(int32_t bag) const;

    std::array<engine::Ptr<BagInfo>, ITEM_BAG_TYPE_NUM> mBags;  // they stay the same
};

}  // namespace QEND
