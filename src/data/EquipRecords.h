// The client's records of the player's equipment: one for each slot, and one for each item that can be worn. Chat links
// carry them, too.
#pragma once

#include <vector>

#include "engine/type/Type.h"
#include "net/msg/Equip.h"
#include "net/msg/OtherPlayer.h"

namespace QEND {

// The slots in which the player wears his equipment.
struct PlayerEquipPos {
    enum Slot : int32_t { Weapon, Shoulder, Cloth, Belt, Pant, Shoes, Gloves, Necklace, Accessory, RingL };
    static constexpr int32_t Count = RingL + 1;
    static void Describe(engine::Type<PlayerEquipPos>& type);
};

// The levels of a slot. They strengthen whatever is worn in it.
struct EquipPosInfo : engine::Record {
    static void Describe(engine::Type<EquipPosInfo>& type);

    // Takes over the values of any message about a slot.
    template <class T>
    void UpdateEquipInfo(const T& msg) {
        level = msg.level;
        exp = msg.exp;
        starLevel = msg.starLevel;
        vip1 = msg.vip1;
        vip2 = msg.vip2;
        vip3 = msg.vip3;
        madness = msg.madness;
    }
    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);

    int32_t level = 0;
    int32_t exp = 0;
    int32_t starLevel = 0;
    int32_t vip1 = 0;
    int32_t vip2 = 0;
    int32_t vip3 = 0;
    int32_t madness = 0;
};

// An attribute of an item beyond those that its kind has.
struct EquipSuperVO : engine::Record {
    static void Describe(engine::Type<EquipSuperVO>& type);
    EquipSuperVO(int64_t entryId = 0, int32_t kind = 0, int32_t value = 0) : uid(entryId), id(kind), val(value) {}
    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);

    int64_t uid;
    int32_t id;  // the kind of the attribute
    int32_t val;
};

// An attribute that can be cultivated.
struct EquipNewSuperVO : engine::Record {
    static void Describe(engine::Type<EquipNewSuperVO>& type);
    EquipNewSuperVO(int32_t kind = 0, int32_t reached = 0) : id(kind), wash(reached) {}
    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);

    int32_t id;    // the kind of the attribute; 0: none
    int32_t wash;  // the value that cultivating has reached
};

// The properties of one piece of equipment: its levels and its attributes.
struct EquipAttInfo : engine::Record {
    static void Describe(engine::Type<EquipAttInfo>& type);

    // --- From the server's messages. A null one changes nothing

    void UpdateEquipItemInfo(const engine::Ptr<MsgData_sItemEquipVO>& msg);
    void UpdateExtra(const engine::Ptr<MsgData_sEquipExtraVO>& msg);
    // Takes over everything, also the attributes.
    void UpdateAll(const MsgData_sEquipAdd& msg);
    // Takes over a piece that another player wears, without its attributes.
    void UpdateOtherHumanEquipVO(const engine::Ptr<MsgData_sOtherHumanItemEquipVO>& msg);

    // --- Attributes, by their own ids

    engine::Ptr<EquipSuperVO> GetEquipSuperVO(int64_t id) const;
    void AddEquipSuperVO(const engine::Ptr<MsgData_sSuperVO>& msg);
    void AddEquipSuperVOlua(int64_t id, int32_t kind, int32_t value);
    void UpdateEquipSuperVO(const engine::Ptr<MsgData_sSuperVO>& msg);

    engine::Ptr<EquipNewSuperVO> GetEquipNewSuperVO(int32_t id) const;
    bool HasEquipNewSuperVO() const;
    // Returns how many attributes have been cultivated.
    int32_t GetNewSuperNum() const;
    void AddEquipNewSuperVO(const engine::Ptr<MsgData_sNewSuperVO>& msg);
    void AddEquipNewSuperVOlua(int32_t id, int32_t wash);
    void UpdateEquipNewSuperVO(const engine::Ptr<MsgData_sNewSuperVO>& msg);

    // --- For chat links, without `grades`

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);

    int64_t uid = 0;  // the item's own id
    int32_t strenLvl = 0;
    int32_t strenVal = 0;
    int32_t attrAddLvl = 0;
    int32_t groupId = 0;  // the set that it belongs to, 0 or less without one
    int32_t groupId2 = 0;
    int32_t groupId2Bind = 0;
    int32_t group2Level = 0;
    int32_t superNum = 0;
    int32_t isyuangu = 0;
    int32_t godLevel = 0;
    int32_t blessLevel = 0;
    int32_t grades = 0;
    std::vector<engine::Ptr<EquipSuperVO>> Superitems;
    std::vector<engine::Ptr<EquipNewSuperVO>> NewSuperitems;

private:
    template <class T>
    void CopyCommonFields(const T& msg);
};

}  // namespace QEND
