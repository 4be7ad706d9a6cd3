// The attributes of a character: its values for fights, its states (UnitBit), and what its model shows. The main
// player's data has one, and so has every actor.
#pragma once

#include <array>
#include <bitset>
#include <memory>

#include "engine/math/Number.h"
#include "engine/type/Type.h"
#include "net/msg/Player.h"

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

class BaseAttr : public engine::Record {
public:
    using Values = std::array<double, static_cast<size_t>(BasicAttrEnum::Max)>;

    static void Describe(engine::Type<BaseAttr>& type);

    BaseAttr() = default;
    BaseAttr(const BaseAttr&) = delete;

    // The basic attributes by name: `Level()` and `SetLevel(5)`, `Speed()`, `CurHP()`. Whole numbers are cut towards 0.
#define BASIC_ATTR(name, property, type, stat)                        \
    type property() const { return Read<type>(BasicAttrEnum::name); } \
    void Set##property(type value) { mBasicAttrs[Slot(BasicAttrEnum::name)] = static_cast<double>(value); }
#include "actor/BasicAttr.def"
#undef BASIC_ATTR

    // Reads an attribute by its number. `Unkonw` and numbers beyond the last attribute read as 0 and are not stored;
    // nor is a value that is no number.
    double GetBasicAttrValue(BasicAttrEnum t) const { return IsKnownAttr(t) ? mBasicAttrs[Slot(t)] : 0; }
    void SetBasicAttrValue(BasicAttrEnum t, double v) {
        if (IsKnownAttr(t) && std::isfinite(v)) mBasicAttrs[Slot(t)] = v;
    }
    void AddBasicAttrValue(BasicAttrEnum t, double v) { SetBasicAttrValue(t, GetBasicAttrValue(t) + v); }
    void ClearBasicAttr() { mBasicAttrs.fill(0); }
    void ClearUnitBits() { mUnitBits->reset(); }
    Values& Attrs() { return mBasicAttrs; }
    const Values& Attrs() const { return mBasicAttrs; }

    // Returns the attribute for one of the server's EStatType; `Unkonw` if the game doesn't have it.
    static BasicAttrEnum GetBasicAttrTypeFromStatType(int8_t type);
    // Returns the attribute's name in the player's language.
    static std::string GetBasicAttrName(BasicAttrEnum t);

    // The states of the character, by the numbers of UnitBit. Any other number reads as false and is not stored.
    bool GetUnitBit(int32_t bit) const { return IsKnownUnitBit(bit) && mUnitBits->test(bit); }
    void SetUnitBit(int32_t bit, bool set) {
        if (IsKnownUnitBit(bit)) mUnitBits->set(bit, set);
    }

    // Reads the attributes from the server's message about a character that comes into sight.
    void InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes);
    void InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& record);
    void InitEnterVirtualAttr(const MsgData_sSceneObjectEnterVirtualPlayer& record);
    // Copies the attributes of the player's data, for the main player's actor. From then on, both share the states.
    void InitFromPlayerData();
    // Reads everything in the server's message about a player who comes into sight, also his looks.
    void Read(const MsgData_sSceneObjectEnterHuman& record);
    void Read(const MsgData_sSceneObjectEnterVirtualPlayer& record);

    int32_t WorldLevel = 0;
    std::string Name;
    std::string GuildName;
    int32_t Lord = 0;  // the official title
    int64_t TeamID = 0;
    int64_t GuildID = 0;

    // The parts that the model shows, by the ids of the tables.
    int32_t Wing = 0;
    int32_t ZhanNuLevel = 0;  // of the crossbow on the back
    int32_t Dress = 0;
    int32_t EquipStarMin = 0;  // the lowest star level of the equipment
    int32_t Weapon = 0;
    int32_t FashionWing = 0;
    int32_t FashionWeapon = 0;
    int32_t FashionDress = 0;
    int32_t FashionState = 0;  // not 0: fashion is hidden
    int32_t ShenBing = 0;      // the divine weapon
    int32_t HeroTitle = 0;
    int32_t ZhenFa = 0;   // the disc under the feet
    int32_t Faction = 0;  // the camp
    int32_t HonourWeapon = 0;
    int32_t Ride = 0;
    int32_t MagicKey = 0;
    int32_t MagicKeyStar = 0;
    int32_t PKStatus = 0;  // a value of the enum PKStatus (PlayerData.h)
    int32_t MorphID = 0;   // the row in t_change, if he is something else

private:
    BaseAttr& operator=(const BaseAttr&) = default;  // shares the states

    static constexpr size_t Slot(BasicAttrEnum t) { return static_cast<size_t>(t); }
    static constexpr bool IsKnownAttr(BasicAttrEnum t) { return t > BasicAttrEnum::Unkonw && t < BasicAttrEnum::Max; }
    static constexpr bool IsKnownUnitBit(int32_t bit) { return bit >= UNIT_BIT_MOVING && bit <= UNIT_BIT_CLOSE_LINK; }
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

}  // namespace QEND
