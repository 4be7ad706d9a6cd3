/*
 * Fills a character's attributes from the server's enter messages or from the main player's data,
 * and opens them to scripts. The values for fights go through setters into one array of doubles,
 * while names, ids and looks are plain fields. Both Read functions first run the matching Init
 * function, then add fields that it leaves out. BasicAttr.def is included twice here with
 * different meanings of BASIC_ATTR, so a new row there becomes both a property and a case of the
 * stat lookup.
 */
#include "actor/BaseAttr.h"

#include "core/CommonTools.h"
#include "data/PlayerData.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "ui/MyLoc.h"

namespace QEND {

void Describe(engine::Type<BasicAttrEnum>& type) { type.AddNamesOfSmallValues().AllowUnnamedNumbers(); }

void BaseAttr::Describe(engine::Type<BaseAttr>& type) {
    using Self = BaseAttr;
    // Attrs has a const and a non-const overload. The cast picks the one that returns a changeable
    // reference; without it the address would be ambiguous.
    type.Constructor<>()
        .Property("Attrs", static_cast<Values& (Self::*)()>(&Self::Attrs))
        .Methods<&Self::GetBasicAttrValue, &Self::SetBasicAttrValue, &Self::AddBasicAttrValue, &Self::ClearBasicAttr>()
        .Statics<&Self::GetBasicAttrTypeFromStatType, &Self::GetBasicAttrName>()
        .Methods<&Self::GetUnitBit, &Self::SetUnitBit, &Self::InitMonsterAttr, &Self::InitOtherPlayerAttr,
                 &Self::InitEnterVirtualAttr, &Self::InitFromPlayerData>()
        .ScriptOnlyFields<&Self::WorldLevel, &Self::Name, &Self::GuildName, &Self::Lord, &Self::TeamID, &Self::GuildID,
                          &Self::Wing, &Self::ZhanNuLevel, &Self::Dress, &Self::EquipStarMin, &Self::Weapon,
                          &Self::FashionWing, &Self::FashionWeapon, &Self::FashionDress, &Self::FashionState,
                          &Self::ShenBing, &Self::HeroTitle, &Self::ZhenFa, &Self::Faction, &Self::HonourWeapon>();
// The row's property gives the script name and both accessors: Level becomes "Level", read by
// Level() and written by SetLevel().
#define BASIC_ATTR(name, property, ctype, stat) type.Property(#property, &Self::property, &Self::Set##property);
#include "actor/BasicAttr.def"
#undef BASIC_ATTR
}

// Each row supplies a case label, so two rows with the same stat would not compile.
BasicAttrEnum BaseAttr::GetBasicAttrTypeFromStatType(int8_t type) {
    switch (type) {
#define BASIC_ATTR(name, property, ctype, stat) \
    case stat:                                  \
        return BasicAttrEnum::name;
#include "actor/BasicAttr.def"
#undef BASIC_ATTR
        default:
            return BasicAttrEnum::Unkonw;
    }
}

// Attribute 0 looks up "CS.BaseAttr.109.0" and attribute 29 "CS.BaseAttr.138.0". From 30 on, or
// below 0, the result is the general text with the number behind it.
std::string BaseAttr::GetBasicAttrName(BasicAttrEnum t) {
    // The keys of their texts are numbers that follow each other. The last attributes have none.
    constexpr int32_t firstText = 109, texts = 30;
    auto number = static_cast<int32_t>(t);
    if (number >= 0 && number < texts) {
        std::string key = "CS.BaseAttr." + std::to_string(firstText + number) + ".0";
        // A text equal to its key counts as missing, and the general text below takes over.
        if (std::string text = MyLoc::Get(key); text != key) return text;
    }
    return MyLoc::Get("CS.BaseAttr.152.0") + std::to_string(number);
}

// Writes speed and health alone; the other attributes keep their values.
void BaseAttr::InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes) {
    SetSpeed(CommonTools::ServerValueToClient(mes.Speed));
    SetMaxHP(engine::ToInt<int64_t>(mes.MaxHp));
    SetCurHP(engine::ToInt<int64_t>(mes.CurHp));
}

void BaseAttr::InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& record) {
    Name = PlayerData::NameWithoutServer(record.RoleName);
    SetVIPLevel(record.VipLv);
    Lord = record.GuanZhi;
    SetProf(record.Prof);
    SetLevel(record.Level);
    SetGender(record.Sex);
    SetSpeed(CommonTools::ServerValueToClient(record.Speed));
    SetMaxHP(record.MaxHp);
    SetCurHP(record.CurHp);
    Dress = record.Dress;
    EquipStarMin = record.EquipStarMin;
    Weapon = record.Weapon;
    FashionDress = record.FashionDress;
    FashionWeapon = record.FashionWeapon;
    ShenBing = record.ShenBin;
    FashionState = record.FashionState;
    HonourWeapon = record.HonourWeapon;
    TeamID = record.TeamID;
    GuildID = record.GuildID;
    HeroTitle = record.Title[0];
}

// The message has a single health value, which serves as maximum and current: 5000 gives 5000 of
// 5000. SetMaxHP has to come first, because the current value is read back from it. Speed is not
// written here and stays as it was.
void BaseAttr::InitEnterVirtualAttr(const MsgData_sSceneObjectEnterVirtualPlayer& record) {
    Name = PlayerData::NameWithoutServer(record.Name);
    SetVIPLevel(0);
    Lord = 0;
    SetProf(record.Job);
    SetLevel(record.Level);
    SetGender(record.Gender);
    SetMaxHP(engine::ToInt<int64_t>(record.HP));
    SetCurHP(MaxHP());
    Dress = record.Dress;
    EquipStarMin = 0;
    Weapon = record.Weapon;
    FashionDress = record.FashionDress;
    FashionWeapon = record.FashionWeapon;
    HonourWeapon = record.HonourWeapon;
    GuildID = record.Guid;
}

void BaseAttr::Read(const MsgData_sSceneObjectEnterHuman& record) {
    InitOtherPlayerAttr(record);
    Wing = record.Wing;
    FashionWing = record.FashionWing;
    ZhanNuLevel = record.ZhanNuLevel;
    ZhenFa = record.ZhenfaId;
    Faction = record.Faction;
    Ride = record.Ride;
    MagicKey = record.MagicKey;
    MagicKeyStar = record.MagicKeyStar;
    PKStatus = record.PKStatus;
    MorphID = static_cast<int32_t>(record.ChangeID);
}

void BaseAttr::Read(const MsgData_sSceneObjectEnterVirtualPlayer& record) {
    InitEnterVirtualAttr(record);
    Wing = record.Wing;
    ShenBing = record.ShenBing;
    ZhenFa = record.ZhenfaId;
    Ride = record.WuHunID;
    MagicKey = record.MagicKey;
    MagicKeyStar = record.MagicKeyStar;
}

// The numbers and looks become separate copies, but the pointer to the states is copied as a
// pointer. A later SetLevel on one side stays there, while SetUnitBit or ClearUnitBits on either
// side shows on both.
void BaseAttr::InitFromPlayerData() { *this = *PlayerData::Instance().BaseAttr; }

}  // namespace QEND
