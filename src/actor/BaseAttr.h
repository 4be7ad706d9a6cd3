// The figures of a character: what it is worth in a fight, what state it is in, and what its model shows. The main
// player's data has one, and so has every actor.
#pragma once

#include <array>
#include <bitset>
#include <memory>

#include "engine/math/Number.h"
#include "engine/type/Type.h"

namespace QEND {

struct MsgData_sSceneObjectEnterHuman;
struct MsgData_sSceneObjectEnterMonster;
struct MsgData_sSceneObjectEnterVirtualPlayer;

// `BasicAttr.def` has the names.
enum class BasicAttrEnum : int32_t {
    Unkonw,
#define BASIC_ATTR(name, property, type, stat) name,
#include "actor/BasicAttr.def"
#undef BASIC_ATTR
    Max
};
void Describe(engine::Type<BasicAttrEnum>& type);

// The states that the server sets and clears, by their numbers.
enum UnitBit : int32_t {
    UNIT_BIT_MOVING = 1,
    UNIT_BIT_DEAD = 2,
    UNIT_BIT_CASTING = 3,
    UNIT_BIT_GOD = 4,
    UNIT_BIT_STEALTH = 5,
    UNIT_BIT_STIFF = 6,
    UNIT_BIT_POISONED = 7,
    UNIT_BIT_HOLD = 8,
    UNIT_BIT_PALSY = 9,
    UNIT_BIT_STUN = 10,
    UNIT_BIT_SILENCE = 11,
    UNIT_BIT_INCOMBAT = 12,
    UNIT_BIT_INBACK = 13,
    UNTT_BIT_CHANGE_SCENE = 14,
    UNIT_BIT_FORBID_USERITEM = 15,
    UNIT_BIT_FORBID_RIDE = 16,
    UNIT_BIT_FORBID_RECOVER_HP = 17,
    UNIT_BIT_FORBID_SLOW = 18,
    UNIT_BIT_FORBID_RECOVER_SP = 19,
    UNIT_BIT_CERTAINLY_CRIT = 20,
    UNIT_BIT_CERTAINLY_HIT = 21,
    UNIT_BIT_IN_PK = 22,
    UNIT_BIT_IN_BATI = 23,
    UNIT_BIT_CREATE_SCENE = 24,
    UNIT_BIT_RAMPAGE = 25,
    UNIT_BIT_MIDNIGHT = 26,
    UNIT_BIT_REBIRTTH = 27,
    UNIT_BIT_BEHEADED = 28,
    UNIT_BIT_FOLLOW = 29,
    UNIT_BIT_NOUSE_TILI = 30,
    UNIT_BIT_FLY = 31,
    UNIT_BIT_PROTECTED = 32,
    UNIT_BIT_CLOSE_LINK = 33
};

class BaseAttr : public engine::Record {
public:
    using Values = std::array<double, static_cast<size_t>(BasicAttrEnum::Max)>;

    static void Describe(engine::Type<BaseAttr>& type);

    BaseAttr() = default;
    BaseAttr(const BaseAttr&) = delete;  // a copy would share the states

    // The basic attributes by name: `Level()` and `SetLevel(5)`, `Speed()`, `CurHP()`. Whole numbers are cut towards 0.
#define BASIC_ATTR(name, property, type, stat)                        \
    type property() const { return Read<type>(BasicAttrEnum::name); } \
    void Set##property(type value) { mBasicAttrs[Slot(BasicAttrEnum::name)] = static_cast<double>(value); }
#include "actor/BasicAttr.def"
#undef BASIC_ATTR

    // The same by number. `Unkonw` and what lies beyond the last one read as 0 and are not stored.
    double GetBasicAttrValue(BasicAttrEnum t) const { return IsBasicAttr(t) ? mBasicAttrs[Slot(t)] : 0; }
    void SetBasicAttrValue(BasicAttrEnum t, double v) {
        if (IsBasicAttr(t)) mBasicAttrs[Slot(t)] = v;
    }
    void AddBasicAttrValue(BasicAttrEnum t, double v) { SetBasicAttrValue(t, GetBasicAttrValue(t) + v); }
    void ClearBasicAttr() { mBasicAttrs.fill(0); }
    void ClearUnitBits() { mUnitBits->reset(); }
    Values& Attrs() { return mBasicAttrs; }

    // `Unkonw` for what the server counts and the game does not.
    static BasicAttrEnum GetBasicAttrTypeFromStatType(int8_t type);
    // For the player to read.
    static std::string GetBasicAttrName(BasicAttrEnum t);

    // Other numbers than those of UnitBit are no states.
    bool GetUnitBit(int32_t bit) const { return IsUnitBit(bit) && mUnitBits->test(bit); }
    void SetUnitBit(int32_t bit, bool set) {
        if (IsUnitBit(bit)) mUnitBits->set(bit, set);
    }

    // What the server tells of somebody who comes into sight.
    void InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes);
    void InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& hes);
    void InitEnterVirtualAttr(const MsgData_sSceneObjectEnterVirtualPlayer& hes);
    // For the main player's actor. From then on it has its states in common with the player's data.
    void InitFromPlayerData();

    int32_t WorldLevel = 0;
    std::string Name;
    std::string GuildName;
    int32_t Lord = 0;  // the official title
    int64_t TeamID = 0;
    int64_t GuildID = 0;

    // What the model shows, by the ids of the tables.
    int32_t Wing = 0;
    int32_t ZhanNuLevel = 0;  // of the companion on the back
    int32_t Dress = 0;
    int32_t EquipStarMin = 0;  // the lowest star level of the equipment
    int32_t Weapon = 0;
    int32_t FashionWing = 0;
    int32_t FashionWeapon = 0;
    int32_t FashionDress = 0;
    int32_t FashionState = 0;  // not 0: fashion is hidden
    int32_t ShenBing = 0;      // the divine weapon
    int32_t HeroTitle = 0;
    int32_t ZhenFa = 0;   // the formation
    int32_t Faction = 0;  // the camp
    int32_t HonourWeapon = 0;

private:
    static constexpr size_t Slot(BasicAttrEnum t) { return static_cast<size_t>(t); }
    static constexpr bool IsBasicAttr(BasicAttrEnum t) { return t > BasicAttrEnum::Unkonw && t < BasicAttrEnum::Max; }
    static constexpr bool IsUnitBit(int32_t bit) { return bit >= UNIT_BIT_MOVING && bit <= UNIT_BIT_CLOSE_LINK; }
    template <class T>
    T Read(BasicAttrEnum t) const {
        if constexpr (std::integral<T>)
            return engine::ToInt<T>(mBasicAttrs[Slot(t)]);
        else
            return static_cast<T>(mBasicAttrs[Slot(t)]);
    }

    Values mBasicAttrs{};
    std::shared_ptr<std::bitset<UNIT_BIT_CLOSE_LINK + 1>> mUnitBits =
        std::make_shared<std::bitset<UNIT_BIT_CLOSE_LINK + 1>>();
};

// The kinds of pills that raise attributes for good.
struct AttrDanType {
    enum : int32_t {
        Ride = 1,
        LingShou,
        ShenBing,
        LingZhen,
        RideWar,
        PiFeng,
        ShengLing,
        PiFengPer,
        BaoJia,
        BaoJiaPer,
        TianGang,
        TianGangPer,
        ZhanNu,
        ZhanNuPer,
        RidePer,
        ShenBingPer,
        RideWarPer,
        WuXing,
        MingLun,
        MingLunPer,
        HunQi,
        HunQiPer,
        WuXingPer,
        ShengQi,
        ShengQiPer,
        ZhenFa,
        ZhenFaPer,
        Qilinbi,
        QilinbiPer,
        JianYu,
        JianYuPer
    };
};

}  // namespace QEND
