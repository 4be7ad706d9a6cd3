#include "actor/BaseAttr.h"

#include "core/CommonTools.h"
#include "data/PlayerData.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "ui/MyLoc.h"

namespace QEND {

void Describe(engine::Type<BasicAttrEnum>& type) { type.AllNames().AnyNumber(); }

void BaseAttr::Describe(engine::Type<BaseAttr>& type) {
    using Self = BaseAttr;
    type.Constructor<>()
        .Properties<&Self::Attrs>()
        .Methods<&Self::GetBasicAttrValue, &Self::SetBasicAttrValue, &Self::AddBasicAttrValue, &Self::ClearBasicAttr>()
        .Statics<&Self::GetBasicAttrTypeFromStatType, &Self::GetBasicAttrName>()
        .Methods<&Self::GetUnitBit, &Self::SetUnitBit, &Self::InitMonsterAttr, &Self::InitOtherPlayerAttr,
                 &Self::InitEnterVirtualAttr, &Self::InitFromPlayerData>()
        .ScriptOnlyFields<&Self::WorldLevel, &Self::Name, &Self::GuildName, &Self::Lord, &Self::TeamID, &Self::GuildID,
                          &Self::Wing, &Self::ZhanNuLevel, &Self::Dress, &Self::EquipStarMin, &Self::Weapon,
                          &Self::FashionWing, &Self::FashionWeapon, &Self::FashionDress, &Self::FashionState,
                          &Self::ShenBing, &Self::HeroTitle, &Self::ZhenFa, &Self::Faction, &Self::HonourWeapon>();
#define BASIC_ATTR(name, property, ctype, stat) type.Property(#property, &Self::property, &Self::Set##property);
#include "actor/BasicAttr.def"
#undef BASIC_ATTR
}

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

std::string BaseAttr::GetBasicAttrName(BasicAttrEnum t) {
    // The keys of their texts are numbers that follow each other. The last attributes have none.
    constexpr int32_t firstText = 109, texts = 30;
    auto number = static_cast<int32_t>(t);
    if (number >= 0 && number < texts) {
        std::string key = "CS.BaseAttr." + std::to_string(firstText + number) + ".0";
        if (std::string text = MyLoc::Get(key); text != key) return text;
    }
    return MyLoc::Get("CS.BaseAttr.152.0") + std::to_string(number);
}

void BaseAttr::InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes) {
    SetSpeed(CommonTools::ServerValueToClient(mes.Speed));
    SetMaxHP(engine::ToInt<int64_t>(mes.MaxHp));
    SetCurHP(engine::ToInt<int64_t>(mes.CurHp));
}

void BaseAttr::InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& hes) {
    Name = PlayerData::PlainName(hes.RoleName);
    SetVIPLevel(hes.VipLv);
    Lord = hes.GuanZhi;
    SetProf(hes.Prof);
    SetLevel(hes.Level);
    SetGender(hes.Sex);
    SetSpeed(CommonTools::ServerValueToClient(hes.Speed));
    SetMaxHP(hes.MaxHp);
    SetCurHP(hes.CurHp);
    Dress = hes.Dress;
    EquipStarMin = hes.EquipStarMin;
    Weapon = hes.Weapon;
    FashionDress = hes.FashionDress;
    FashionWeapon = hes.FashionWeapon;
    ShenBing = hes.ShenBin;
    FashionState = hes.FashionState;
    HonourWeapon = hes.HonourWeapon;
    TeamID = hes.TeamID;
    GuildID = hes.GuildID;
    HeroTitle = hes.Title[0];
}

void BaseAttr::InitEnterVirtualAttr(const MsgData_sSceneObjectEnterVirtualPlayer& hes) {
    Name = PlayerData::PlainName(hes.Name);
    SetVIPLevel(0);
    Lord = 0;
    SetProf(hes.Job);
    SetLevel(hes.Level);
    SetGender(hes.Gender);
    SetMaxHP(engine::ToInt<int64_t>(hes.HP));
    SetCurHP(MaxHP());
    Dress = hes.Dress;
    EquipStarMin = 0;
    Weapon = hes.Weapon;
    FashionDress = hes.FashionDress;
    FashionWeapon = hes.FashionWeapon;
    HonourWeapon = hes.HonourWeapon;
    GuildID = hes.Guid;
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

void BaseAttr::InitFromPlayerData() { *this = *PlayerData::Instance().BaseAttr; }

}  // namespace QEND
