// The managers of the player's data, by rows: in which order they hear of the server, what scripts call them, and whose
// strength the server tells.
#include "data/PlayerData.h"
#include "data/ActivityMgr.h"
#include "data/BagData.h"
#include "data/BossFuBenDataMgr.h"
#include "data/CrownData.h"
#include "data/DailyMgr.h"
#include "data/DungeonMgr.h"
#include "data/EquipDataMgr.h"
#include "data/ExpFuBenDataMgr.h"
#include "data/FriendData.h"
#include "data/GuildData.h"
#include "data/LevelFuBenDataMgr.h"
#include "data/MagicKeyDataMgr.h"
#include "data/ResLevelData.h"
#include "data/RideData.h"
#include "data/SecretDuplDataMgr.h"
#include "data/SkillData.h"
#include "data/TaskMgr.h"
#include "data/TeamData.h"
#include "data/TongJiMgr.h"
#include "data/TreasureFuBenDataMgr.h"

namespace QEND {
namespace {

template <class Binder>
struct OwnerOf;
template <class T>
struct OwnerOf<void (T::*)()> {
    using Type = T;
};

template <auto binder>
void Listen() {
    (OwnerOf<decltype(binder)>::Type::Instance().*binder)();
}

// Listeners of one event hear it in this order.
constexpr void (*binders[])() = {
    Listen<&TaskMgr::RegisterNetMsg>,           Listen<&DungeonMgr::RegisterNetMsg>,
    Listen<&TongJiMgr::RegisterNetMsg>,         Listen<&ActivityMgr::RegisterNetMsg>,
    Listen<&DailyMgr::RegisterNetMsg>,          Listen<&RideData::RegisterNetMsg>,
    Listen<&BagData::RegisterNetMsg>,           Listen<&SkillData::RegisterNetMsg>,
    Listen<&TeamData::RegisterNetMsg>,          Listen<&GuildData::RegisterNetMsg>,
    Listen<&ResLevelData::RegisterNetMsg>,      Listen<&EquipDataMgr::ResisterMsg>,
    Listen<&MagicKeyDataMgr::ResisterMsg>,      Listen<&LevelFuBenDataMgr::ResisterMsg>,
    Listen<&BossFuBenDataMgr::ResisterMsg>,     Listen<&ExpFuBenDataMgr::ResisterMsg>,
    Listen<&FriendData::RegisterNetMsg>,        Listen<&SecretDuplDataMgr::ResisterMsg>,
    Listen<&TreasureFuBenDataMgr::ResisterMsg>,
};

template <class T>
void SetPower(int64_t value) {
    T::Instance().Power = static_cast<decltype(T::Power)>(value);
}

// By the kinds of MsgData_sModleFightChange. Others are only told of.
constexpr struct {
    int32_t kind;
    void (*set)(int64_t value);
} powers[] = {
    {2, SetPower<MagicKeyDataMgr>},
    {9, SetPower<SkillData>},
};

}  // namespace

void PlayerData::DescribeManagers(engine::Type<PlayerData>& type) {
    type.Property("BagData", &PlayerData::Manager<BagData>)
        .Property("SkillData", &PlayerData::Manager<SkillData>)
        .Property("TeamData", &PlayerData::Manager<TeamData>)
        .Property("GuildData", &PlayerData::Manager<GuildData>)
        .Property("RideData", &PlayerData::Manager<RideData>)
        .Property("FriendData", &PlayerData::Manager<FriendData>)
        .Property("ResLevelData", &PlayerData::Manager<ResLevelData>)
        .Property("EquipMgr", &PlayerData::Manager<EquipDataMgr>)
        .Property("MagicKeyDataMgr", &PlayerData::Manager<MagicKeyDataMgr>)
        .Property("LevelFuBenDataMgr", &PlayerData::Manager<LevelFuBenDataMgr>)
        .Property("BossFuBenDataMgr", &PlayerData::Manager<BossFuBenDataMgr>)
        .Property("ExpFuBenDataMgr", &PlayerData::Manager<ExpFuBenDataMgr>)
        .Property("SecretDuplDataMgr", &PlayerData::Manager<SecretDuplDataMgr>)
        .Property("TreasureFuBenDataMgr", &PlayerData::Manager<TreasureFuBenDataMgr>)
        .Property("Task", &PlayerData::Manager<TaskMgr>)
        .Property("Dungeon", &PlayerData::Manager<DungeonMgr>)
        .Property("mTongJiMgr", &PlayerData::Manager<TongJiMgr>)
        .Property("mActivityMgr", &PlayerData::Manager<ActivityMgr>)
        .Property("mDailyMgr", &PlayerData::Manager<DailyMgr>)
        .Property("CrownData", &PlayerData::Manager<CrownData>);
}

void PlayerData::RegisterManagers() {
    for (auto listen : binders) listen();
}

void PlayerData::OnPowerChange(MsgData_sModleFightChange& msg) {
    for (const auto& power : powers) {
        if (power.kind == msg.ModleType) power.set(msg.Value);
    }
    constexpr int32_t ofTheMagicGarden = 14;
    if (msg.ModleType == ofTheMagicGarden) MagicGardenPower = msg.Value;
    auto parameter = Numbers(msg.ModleType);
    parameter->longParameter = msg.Value;
    Tell(GE_MODLE_POWER_CHANGE, parameter);
}

}  // namespace QEND
