// All managers of the player's data: the order in which they start to listen to the server, their names for scripts,
// and the features whose power the server tells.
#include "data/PlayerData.h"
#include "actor/NpcMgr.h"
#include "core/EventNames.h"
#include "data/ActivityMgr.h"
#include "data/BagData.h"
#include "data/BeautyWomanMgr.h"
#include "data/BossFuBenDataMgr.h"
#include "data/ChatData.h"
#include "data/CrownData.h"
#include "data/DailyMgr.h"
#include "data/DungeonMgr.h"
#include "data/EquipDataMgr.h"
#include "data/ExpFuBenDataMgr.h"
#include "data/FashionData.h"
#include "data/FriendData.h"
#include "data/FunctionData.h"
#include "data/GuildData.h"
#include "data/JingJieData.h"
#include "data/LevelFuBenDataMgr.h"
#include "data/MagicKeyDataMgr.h"
#include "data/MailDataMgr.h"
#include "data/NeiGonginDataMgr.h"
#include "data/PerfusionMgr.h"
#include "data/ResLevelData.h"
#include "data/RideData.h"
#include "data/SecretDuplDataMgr.h"
#include "data/ShenBingMgr.h"
#include "data/ShieldMgr.h"
#include "data/SkillData.h"
#include "data/StoneData.h"
#include "data/TaskMgr.h"
#include "data/TeamData.h"
#include "data/TitleMgr.h"
#include "data/TongJiMgr.h"
#include "data/TreasureFuBenDataMgr.h"
#include "data/TreasureMgr.h"

namespace QEND {
namespace {

// Some managers call this function RegisterNetMsg, others ResisterMsg. Scripts know these names, so both stay.
template <class T>
void RegisterManager() {
    // The choice is made while compiling, and the branch not taken is never instantiated, so a
    // manager needs just one of the two functions. One that has both is registered through
    // RegisterNetMsg. The test takes the function's address, so an overloaded or inaccessible
    // RegisterNetMsg counts as absent and the call goes to ResisterMsg.
    if constexpr (requires { &T::RegisterNetMsg; })
        T::Instance().RegisterNetMsg();
    else
        T::Instance().ResisterMsg();
}

// The listeners of one event are called in this order. TaskMgr lists the day's work, whose counts the first two
// managers store.
constexpr void (*registerFunctions[])() = {
    RegisterManager<ExpFuBenDataMgr>,   RegisterManager<SecretDuplDataMgr>,
    RegisterManager<TaskMgr>,           RegisterManager<DungeonMgr>,
    RegisterManager<ShenBingMgr>,       RegisterManager<ShieldMgr>,
    RegisterManager<PerfusionMgr>,      RegisterManager<TongJiMgr>,
    RegisterManager<TitleMgr>,          RegisterManager<ActivityMgr>,
    RegisterManager<TreasureMgr>,       RegisterManager<DailyMgr>,
    RegisterManager<RideData>,          RegisterManager<BagData>,
    RegisterManager<SkillData>,         RegisterManager<TeamData>,
    RegisterManager<GuildData>,         RegisterManager<ResLevelData>,
    RegisterManager<JingJieData>,       RegisterManager<ChatData>,
    RegisterManager<EquipDataMgr>,      RegisterManager<MagicKeyDataMgr>,
    RegisterManager<LevelFuBenDataMgr>, RegisterManager<BossFuBenDataMgr>,
    RegisterManager<NeiGonginDataMgr>,  RegisterManager<StoneData>,
    RegisterManager<BeautyWomanMgr>,    RegisterManager<CrownData>,
    RegisterManager<MailDataMgr>,       RegisterManager<FashionData>,
    RegisterManager<FriendData>,        RegisterManager<TreasureFuBenDataMgr>,
    RegisterManager<FunctionData>,
};

// Gives every manager a setter of the same signature, whatever the type of its Power, so that one
// table of plain function pointers can hold them all.
template <class T>
void SetPower(int64_t value) {
    using Limits = std::numeric_limits<decltype(T::Power)>;
    // Power may be narrower than the 64 bits of the message, so the value is limited to what the
    // field can hold. With an int32_t field, 3,000,000,000 is stored as 2,147,483,647; the cast
    // alone would make it -1,294,967,296. For an int64_t field the limits change nothing.
    T::Instance().Power = static_cast<decltype(T::Power)>(std::clamp<int64_t>(value, Limits::min(), Limits::max()));
}

// The managers that keep a power, by the kinds of MsgData_sModleFightChange. Other kinds only raise the event.
constexpr struct {
    // Compared with ModleType. Each kind may stand here once; with a second entry, one message
    // would set two managers.
    int32_t kind;
    // Looks up the manager's instance only when it is called, so the table itself can be a
    // compile-time constant.
    void (*set)(int64_t value);
} powers[] = {
    {1, SetPower<RideData>},  {2, SetPower<MagicKeyDataMgr>}, {5, SetPower<ShenBingMgr>},
    {6, SetPower<ShieldMgr>}, {7, SetPower<TitleMgr>},        {8, SetPower<NeiGonginDataMgr>},
    {9, SetPower<SkillData>}, {10, SetPower<FashionData>},    {11, SetPower<TreasureMgr>},
};

}  // namespace

// Scripts find a manager by the string, which may differ from the class name: "Task" gives TaskMgr
// and "EquipMgr" gives EquipDataMgr. Renaming a string still compiles but breaks the scripts that
// use it. NpcMgr is offered here although it is not in registerFunctions; a new manager that
// listens and is used by scripts needs an entry in both lists.
void PlayerData::DescribeManagers(engine::Type<PlayerData>& type) {
    type.Property("BagData", &PlayerData::Manager<BagData>)
        .Property("SkillData", &PlayerData::Manager<SkillData>)
        .Property("ChatData", &PlayerData::Manager<ChatData>)
        .Property("TeamData", &PlayerData::Manager<TeamData>)
        .Property("GuildData", &PlayerData::Manager<GuildData>)
        .Property("RideData", &PlayerData::Manager<RideData>)
        .Property("FriendData", &PlayerData::Manager<FriendData>)
        .Property("ResLevelData", &PlayerData::Manager<ResLevelData>)
        .Property("EquipMgr", &PlayerData::Manager<EquipDataMgr>)
        .Property("MagicKeyDataMgr", &PlayerData::Manager<MagicKeyDataMgr>)
        .Property("MailDataMgr", &PlayerData::Manager<MailDataMgr>)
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
        .Property("CrownData", &PlayerData::Manager<CrownData>)
        .Property("FashionData", &PlayerData::Manager<FashionData>)
        .Property("JingJieData", &PlayerData::Manager<JingJieData>)
        .Property("NeiGonginDataMgr", &PlayerData::Manager<NeiGonginDataMgr>)
        .Property("BeautyWomanMgr", &PlayerData::Manager<BeautyWomanMgr>)
        .Property("StoneData", &PlayerData::Manager<StoneData>)
        .Property("FuncData", &PlayerData::Manager<FunctionData>)
        .Property("mShenBingMgr", &PlayerData::Manager<ShenBingMgr>)
        .Property("mShieldMgr", &PlayerData::Manager<ShieldMgr>)
        .Property("mPerfusionMgr", &PlayerData::Manager<PerfusionMgr>)
        .Property("mTitleMgr", &PlayerData::Manager<TitleMgr>)
        .Property("mTreasureMgr", &PlayerData::Manager<TreasureMgr>)
        .Property("Npc", &PlayerData::Manager<NpcMgr>);
}

// RegisterManagerHandlers brings these handlers back, since FunctionData is in its table, too.
void PlayerData::UnregisterNetMsg() { FunctionData::Instance().UnregisterNetMsg(); }

// Needs no PlayerData object. The order of the table is the order of the calls, so moving an entry
// also changes who hears a shared event first.
void PlayerData::RegisterManagerHandlers() {
    for (auto registerManager : registerFunctions) registerManager();
}

// Stores the new power before it raises the event, so that a listener which reads the manager
// finds the new value. For kind 2 with value 5000, MagicKeyDataMgr gets 5000, then the event
// carries 5000 and kind 2.
void PlayerData::OnPowerChange(MsgData_sModleFightChange& msg) {
    // No kind occurs twice in the table, so at most one setter runs; kind 3, for example, matches
    // none.
    for (const auto& power : powers) {
        if (power.kind == msg.ModleType) power.set(msg.Value);
    }
    // This kind is missing from the table because its power is a field of PlayerData itself, not
    // the Power of a manager.
    constexpr int32_t magicGardenPowerKind = 14;
    if (msg.ModleType == magicGardenPowerKind) MagicGardenPower = msg.Value;
    // Raised for every kind, with the value as the server sent it in longParameter and the kind in
    // intParameter. The value is not limited here, so it can be larger than the one that a manager
    // with a narrower Power has stored.
    RaiseEvent(GE_MODLE_POWER_CHANGE, LongParameter(msg.Value, msg.ModleType));
}

}  // namespace QEND
