// The main player's equipment: the levels of its slots, the attributes of each piece, and the contents of the tips. The
// pieces themselves lie in the bags.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "data/EquipTipInfo.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {

class EquipDataMgr : public DataMgr<EquipDataMgr> {
public:
    using Item = engine::Ptr<ItemInfo>;
    using Piece = engine::Ptr<EquipAttInfo>;
    using Slot = engine::Ptr<EquipPosInfo>;
    using Tip = engine::Ptr<EquipTipInfo>;
    using Items = engine::OrderedMap<int64_t, Item>;    // by the items' own ids
    using Pieces = engine::OrderedMap<int64_t, Piece>;  // by the own ids of their items

    static void Describe(engine::Type<EquipDataMgr>& type);

    void ResisterMsg();

    int32_t selectstar = 0;                     // the star that the player shows, a row of t_equipstarup
    std::map<int32_t, Slot> mEquipPosInfoData;  // by PlayerEquipPos
    Pieces mEquipAttinfo;
    std::vector<engine::Ptr<EquipNewSuperVO>> PeiYangitems;  // the values that the latest cultivation offers

    // --- Slots

    // Returns the record of a slot, and makes it if need be.
    Slot GetEquipPosInfo(int32_t pos);
    int32_t GetMinEqupStar();
    Item GetCurPosWearEquip(int32_t pos) const;
    // Returns the slot that a kind of equipment belongs to, -1 for an unknown one.
    int32_t GetEquipItemPos(int32_t equipid) const;
    // Returns the gems in a slot.
    Items GetCurItemInfoStoneDataByPos(int32_t pos) const;
    // Returns the gems in the slot of an item; none if the item is not worn.
    Items GetCurItemInfoStoneData(const Item& item) const;

    // --- Pieces, by the ids of their items

    // Returns null for a piece that the server has not told of.
    Piece EquipAttrInfo(int64_t uid) const { return GetCurEquipAttInfo(uid, mEquipAttinfo); }
    // Returns the record of a piece, and makes it if need be.
    Piece GetEquipAttrInfo(int64_t uid);
    void DelEquipAttrInfo(int64_t uid) { mEquipAttinfo.erase(uid); }
    Piece GetCurEquipAttInfo(int64_t uid, const Pieces& pieces) const;
    bool IsWearEquip(int64_t uid, const std::vector<int64_t>& worn) const;

    // --- Sets

    // Returns how many worn pieces belong to a set.
    int32_t GetEquipCurGroupNum(int32_t groupId) const;
    bool IsEquipGroupListPos(int32_t pos, const engine::OrderedMap<int64_t, int32_t>& slots) const;
    // Returns how many of the items there are at each level of their set. `groupId` has no effect.
    std::map<int32_t, int32_t> GetEquipCurGroupLevel(int32_t groupId, const Items& items, const Pieces& pieces) const;

    // --- Stars. These return 0 for unknown ones

    int32_t GetEquipStarByEquipLevel(int32_t equipid, int32_t equipstarid) const;
    // Returns the model of the body of a player who shows this star.
    int32_t GetEquipStarModelID(int32_t prof, int32_t equipstarid) const;
    // Returns how much this star makes fashions shine.
    int32_t GetFashionStar(int32_t equipstarid) const;

    // --- Tips

    Tip CreatEquipTipInfo() const { return engine::New<EquipTipInfo>(); }
    Tip GetMyTipInfo(ItemInfo& item);
    // Returns the tip of `item`, but with the attributes of `other`: it shows what `item` would be once it is blessed.
    Tip GetMyTipInfoBless(ItemInfo& item, ItemInfo& other);
    Tip GetTipInfo(ItemInfo& item, const std::vector<Item>& worn, const Pieces& pieces, const Slot& slot) const;
    // Returns the tip of a piece that another player wears; `info` has the other pieces of the set.
    Tip GetOtherTipInfo(const engine::Ptr<MsgData_sOtherHumanBSInfoRet>& info,
                        const engine::Ptr<MsgData_sOtherHumanItemEquipVO>& item, int32_t pos) const;

    // --- Requests

    void Send_CS_EquipGroup(int64_t equipUid, int64_t itemUid);
    void Send_CS_EquipGroupTwo(int64_t equipUid, int32_t groupId, int32_t isBind);
    void Send_CS_EquipSmelt(int32_t flag, int64_t uid, int32_t number);
    void Send_CS_EquipGroupLvlUp(int64_t equipUid, int32_t type);
    void Send_CS_EquipGroupPeel(int64_t equipUid);
    // Tells panels which piece has been touched.
    void Send_CC_MyEquipSelectClick(const engine::Value& piece);

    // --- Messages of the server

    void OnEquipPosInfo(MsgData_sEquipPosInfo& msg);
    void onEquipStarSelect(MsgData_sEquipPosStarSelect& msg);
    void OnEquipAdd(MsgData_sEquipAdd& msg);
    void OnEquipSuper(MsgData_sEquipSuper& msg);
    void OnEquipExtra(MsgData_sEquipExtra& msg);
    void OnEquipNewSuper(MsgData_sEquipNewSuper& msg);
    void OnEquipInfo(MsgData_sEquipInfo& msg);
    void OnItemDel(GameEvent ge, EventParameter* parameter);
    void OnEquipGroup(MsgData_sEquipGroup& msg);
    void OnEquipGroupTwo(MsgData_sEquipGroupTwo& msg);
    void OnEquipGroupPeel(MsgData_sEquipGroupPeel& msg);
    void OnEquipGroupLvlUp(MsgData_sEquipGroupLvlUp& msg);
    void OnEquipPeiYang(MsgData_sEquipPeiYang& msg);
};

}  // namespace QEND
