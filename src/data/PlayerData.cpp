/*
 * Keeps the main player's own state as the server tells it and turns changes into events.
 * OnInitData takes over a role, OnUpdateAttr writes later values and HandleAttributeChanges
 * compares them with a snapshot to decide which events go out. BaseAttr here is separate from the
 * mBaseAttr of the player's body in the map, so some values are written to both. RegisterNetMsg
 * has to run before messages can arrive, and OnCleanupUserData empties the state for the next
 * role.
 */
#include "data/PlayerData.h"

#include <charconv>
#include <cmath>

#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "combat/AutoAIMgr.h"
#include "config/WornModels.h"
#include "core/Clock.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/BagData.h"
#include "data/EquipDataMgr.h"
#include "data/GuildData.h"
#include "data/MainRole.h"
#include "data/TeamData.h"
#include "hud/FlyAttrManager.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/SceneDataMgr.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Growth.h"
#include "net/msg/Item.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "session/Account.h"

namespace QEND {
namespace {

constexpr double initialDataSeconds = 2;  // seconds for which the server tells a player who has just come what he has

// Returns the currencies by the server's EStatType.
const std::map<int32_t, int32_t>& StatTypeToCurrencyType() {
    static const std::map<int32_t, int32_t> currencies = {{eaBindGold, CurrencyType::CURRENCY_TYPE_BIND_GOLD},
                                                          {eaUnbindGold, CurrencyType::CURRENCY_TYPE_UNBIND_GOLD},
                                                          {eaBindMoney, CurrencyType::CURRENCY_TYPE_BIND_MONEY},
                                                          {eaUnbindMoney, CurrencyType::CURRENCY_TYPE_UNBIND_MONEY},
                                                          {eaHonorMoney, CurrencyType::CURRENCY_TYPE_HONOR_MONEY},
                                                          {eaLingZhi, CurrencyType::CURRENCY_TYPE_LingZhi_MONEY},
                                                          {eaRongyao, CurrencyType::CURRENCY_TYPE_Rongyao_MONEY},
                                                          {eaGuBi, CurrencyType::CURRENCY_TYPE_GUBI_MONEY}};
    return currencies;
}

// Lets 0 up to CURRENCY_TYPE_NUMBER - 1 through, which keeps GetCurrency and SetCurrency inside
// mCurrency. The -1 for a stat type that is no currency ends here too, with a line in the log.
bool CheckCurrencyType(int32_t type) {
    if (type >= 0 && type < CurrencyType::CURRENCY_TYPE_NUMBER) return true;
    log::Error("Unkown currency type {0}", type);
    return false;
}

// Returns null before the first map.
engine::Ptr<BaseAttr> FindActorAttributes() {
    // The body's attributes are a record of their own; callers copy single values into it and have
    // to check for null.
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    return player ? player->mBaseAttr : nullptr;
}

// Returns 0 while the player hides his fashions.
int32_t VisibleFashion(const BaseAttr& attr, int32_t fashion) { return attr.FashionState != 0 ? 0 : fashion; }

}  // namespace

void CurrencyType::Describe(engine::Type<CurrencyType>& type) {
    type.Statics<&CurrencyType::GetCurrencyTypeFromStatType>()
        .StaticProperty("StatTypeToCurrencyType", &StatTypeToCurrencyType)
        .Constant("CURRENCY_TYPE_BIND_GOLD", int32_t{CURRENCY_TYPE_BIND_GOLD})
        .Constant("CURRENCY_TYPE_UNBIND_GOLD", int32_t{CURRENCY_TYPE_UNBIND_GOLD})
        .Constant("CURRENCY_TYPE_BIND_MONEY", int32_t{CURRENCY_TYPE_BIND_MONEY})
        .Constant("CURRENCY_TYPE_UNBIND_MONEY", int32_t{CURRENCY_TYPE_UNBIND_MONEY})
        .Constant("CURRENCY_TYPE_HONOR_MONEY", int32_t{CURRENCY_TYPE_HONOR_MONEY})
        .Constant("CURRENCY_TYPE_LingZhi_MONEY", int32_t{CURRENCY_TYPE_LingZhi_MONEY})
        .Constant("CURRENCY_TYPE_Rongyao_MONEY", int32_t{CURRENCY_TYPE_Rongyao_MONEY})
        .Constant("CURRENCY_TYPE_GUBI_MONEY", int32_t{CURRENCY_TYPE_GUBI_MONEY})
        .Constant("CURRENCY_TYPE_NUMBER", int32_t{CURRENCY_TYPE_NUMBER});
}

// Returns -1 for a stat type that is not money. OnUpdateAttr relies on this to tell the two apart.
int32_t CurrencyType::GetCurrencyTypeFromStatType(int32_t type) { return Lookup(StatTypeToCurrencyType(), type, -1); }

void PlayerData::Describe(engine::Type<PlayerData>& type) {
    using Data = PlayerData;
    using Attr = QEND::BaseAttr;
    using Money = CurrencyType;
    // Names such as Wing or Dress look like members of PlayerData to scripts but are read from
    // BaseAttr. The currencies are given as pairs of a getter and a setter on mCurrency.
    type.StaticProperties<&Data::Instance>()
        .Methods<&Data::RegisterNetMsg, &Data::UnregisterNetMsg>()
        .Property("RoleID", &Data::Get<&Data::RoleID>)
        .Property("Icon", &Data::Get<&Data::Icon>)
        .Property("ServerGroup", &Data::Get<&Data::ServerGroup>)
        .Property("CurPKMode", &Data::Get<&Data::CurPKMode>)
        .Property("SelfPK", &Data::Get<&Data::SelfPK>)
        .Property("CurPKState", &Data::Get<&Data::CurPKState>)
        .Property("MagicGardenPower", &Data::Get<&Data::MagicGardenPower>)
        .Property("PathTarget", &Data::Get<&Data::PathTarget>)
        .ScriptOnlyFields<&Data::ShenBingId, &Data::TeleportFreeTime>()
        .StaticField<&Data::MemberOfInstance<&Data::LastNoteSwitchPKTime>>("LastNoteSwitchPKTime")
        .ScriptOnlyFields<&Data::ReviceHideLessTime>()

        .Property("BaseAttr", &Data::Get<&Data::BaseAttr>)

        .Property<&Data::Job, &Data::SetJob>()
        .Property("Name", &Data::BaseAttrField<&Attr::Name>)
        .Property("Wing", &Data::BaseAttrField<&Attr::Wing>)
        .Property("ZhanNuLevel", &Data::BaseAttrField<&Attr::ZhanNuLevel>)
        .Property("ZhenFa", &Data::BaseAttrField<&Attr::ZhenFa>)
        .Property("Faction", &Data::BaseAttrField<&Attr::Faction>)
        .Property("Dress", &Data::BaseAttrField<&Attr::Dress>)
        .Property("Weapon", &Data::BaseAttrField<&Attr::Weapon>)
        .Property("FashionWing", &Data::BaseAttrField<&Attr::FashionWing>)
        .Property("FashionDress", &Data::BaseAttrField<&Attr::FashionDress>)
        .Property("FashionWeapon", &Data::BaseAttrField<&Attr::FashionWeapon>)
        .Property("FashionState", &Data::BaseAttrField<&Attr::FashionState>)
        .Property("HonourWeapon", &Data::BaseAttrField<&Attr::HonourWeapon>)

        .Methods<&Data::GetCurrency, &Data::SetCurrency, &Data::GetCurrencyByStatType, &Data::GetBindDiomandCost>()
        .Property("BindGold", &Data::Currency<Money::CURRENCY_TYPE_BIND_GOLD>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_BIND_GOLD>)
        .Property("UnbindGold", &Data::Currency<Money::CURRENCY_TYPE_UNBIND_GOLD>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_UNBIND_GOLD>)
        .Property("BindMoney", &Data::Currency<Money::CURRENCY_TYPE_BIND_MONEY>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_BIND_MONEY>)
        .Property("UnbindMoney", &Data::Currency<Money::CURRENCY_TYPE_UNBIND_MONEY>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_UNBIND_MONEY>)
        .Property("HonorMoney", &Data::Currency<Money::CURRENCY_TYPE_HONOR_MONEY>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_HONOR_MONEY>)
        .Property("LingZhi", &Data::Currency<Money::CURRENCY_TYPE_LingZhi_MONEY>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_LingZhi_MONEY>)
        .Property("Rongyao", &Data::Currency<Money::CURRENCY_TYPE_Rongyao_MONEY>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_Rongyao_MONEY>)
        .Property("GuBi", &Data::Currency<Money::CURRENCY_TYPE_GUBI_MONEY>,
                  &Data::SetCurrencyOf<Money::CURRENCY_TYPE_GUBI_MONEY>)

        .Methods<&Data::MoveToPos, &Data::GetDressModelID, &Data::GetWeaponModelID, &Data::GetWingModelID,
                 &Data::GetZhanNuModelID, &Data::GetPlayer, &Data::IsCanAttack, &Data::SendSetPKRuleRequest,
                 &Data::SendUseAttrDanRequest, &Data::OnUpdateAttr, &Data::OnShowChanged>()
        .Statics<&Data::GetPlayerName>()

        .Methods<&Data::OnTeleportFreeTime, &Data::OnInitData, &Data::OnInitWorldlevel, &Data::OnPowerChange,
                 &Data::OnSetPKRule, &Data::OnGameEventEnterScene, &Data::OnBagChange, &Data::OnCleanupUserData>();
    DescribeManagers(type);
}

void PlayerData::RegisterNetMsg() {
    RegisterHandler<&PlayerData::OnTeleportFreeTime>(NetMsgDef::S_TELEPORT_FREE_TIME);
    RegisterHandler<&PlayerData::OnInitData>(NetMsgDef::S_MEINFO);
    RegisterHandler<&PlayerData::OnInitWorldlevel>(NetMsgDef::S_WORLDLEVEL);
    RegisterHandler<&PlayerData::OnPowerChange>(NetMsgDef::S_MODLE_FIGHT_CHANGE);
    RegisterHandler<&PlayerData::OnSetPKRule>(NetMsgDef::S_SET_PK_RULE);
    RegisterHandler<&PlayerData::OnGameEventEnterScene>(GE_SC_MAINPLAYER_ENTER_SCENE);
    RegisterHandler<&PlayerData::OnPlayerShowChanged>(GE_SC_PLAYER_SHOW_CHANGED);
    // These four events are raised for other bags too, so OnBagChange looks at the bag's type
    // first.
    for (GameEvent change : {GE_BAG_INFO, GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE})
        RegisterHandler<&PlayerData::OnBagChange>(change);
    RegisterHandler<&PlayerData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterManagerHandlers();
    CallModelManager("RegisterNetMsg");
}

// Calls a function of the scripts' ModelManager table and passes the table itself as the first
// argument, as a colon call in Lua does. Without the table or the function nothing happens.
void PlayerData::CallModelManager(const char* function) {
    // A failing script ends up in the log and does not stop the caller: OnCleanupUserData, for
    // one, starts with such a call and must still clear everything after it.
    engine::RunAndLogFailure(function, [&] {
        using Table = engine::Ptr<engine::ScriptTable>;
        auto manager = CoreEntry::gLuaMgr()->Globals()->Get<Table>("ModelManager");
        auto call = manager ? manager->Get<engine::Callback<void(const Table&)>>(function) : nullptr;
        if (call) call(manager);
    });
}

// --- Money

int64_t PlayerData::GetCurrency(int32_t type) const { return CheckCurrencyType(type) ? mCurrency[type] : 0; }

void PlayerData::SetCurrency(int32_t type, int64_t num) {
    if (CheckCurrencyType(type)) mCurrency[type] = num;
}

// A stat type that is not money gives 0 and an error in the log.
int64_t PlayerData::GetCurrencyByStatType(int32_t serverType) const {
    return GetCurrency(CurrencyType::GetCurrencyTypeFromStatType(serverType));
}

// Adds the bound and the unbound money; gold is not part of it. Both indexes are constants, so no
// check is needed.
int64_t PlayerData::GetBindDiomandCost() const {
    return mCurrency[CurrencyType::CURRENCY_TYPE_BIND_MONEY] + mCurrency[CurrencyType::CURRENCY_TYPE_UNBIND_MONEY];
}

// --- Fights between players

bool PlayerData::IsCanAttack(const OtherPlayer& player) const {
    // When both players have a faction, that alone decides: 1 may attack 2 in any PK mode, even if
    // the other is a newbie, and never another 1.
    if (BaseAttr->Faction != 0 && player.Faction != 0) return player.Faction != BaseAttr->Faction;
    const int64_t roleID = player.ServerID;
    const int32_t pkStatus = player.PKStatus();
    // Comes before the modes, so that PK_MODE_ALL does not reach newbies and protected players
    // either.
    if (pkStatus == PKStatus::PK_STATUS_NEWBIE || pkStatus == PKStatus::PK_STATUS_PROTECT) return false;
    switch (CurPKMode) {
        case PKMode::PK_MODE_ALL:
            return true;
        case PKMode::PK_MODE_EVIL:
            return pkStatus == PKStatus::PK_STATUS_GRAY || pkStatus == PKStatus::PK_STATUS_RED;
        case PKMode::PK_MODE_TEAM:
            return !TeamData::Instance().IsInTeam(roleID);
        case PKMode::PK_MODE_ALLY:
            // Ally mode spares the team and the guild; being in one of them is enough.
            return !TeamData::Instance().IsInTeam(roleID) && !GuildData::Instance().IsInGuild(roleID);
        // Peace mode ends up here, as does a mode that is not known.
        default:
            return false;
    }
}

void PlayerData::SendSetPKRuleRequest(int32_t mode) {
    // CurPKMode is what the server confirmed last. It does not change on sending but only in
    // OnSetPKRule, so asking twice before the answer sends two requests.
    if (mode == CurPKMode) return;
    Send<MsgData_cSetPKRule>(mode, SelfPK);
}

void PlayerData::OnSetPKRule(MsgData_sSetPKRule& msg) {
    CurPKMode = msg.ID;
    SelfPK = msg.SelfPK;
    CurPKState = msg.State;
    // Raised after the three fields are set, so that listeners may read them here as well as from
    // the event.
    RaiseEvent(GE_PLAYER_PK_MODE, msg.ID, msg.SelfPK, msg.State);
}

// --- The role

void PlayerData::OnInitData(MsgData_sMeInfo& msg) {
    // After a lost connection the server tells the same role again, which keeps its attributes.
    if (msg.RoleID != RoleID) ResetAttributes();
    // The check above needs the previous RoleID, so the ids are overwritten only after it.
    MainRole::Instance().serverID = msg.RoleID;
    MainRole::Instance().faction = msg.ZhenYing;
    RoleID = msg.RoleID;
    Icon = msg.Icon;
    ShenBingId = msg.ShenBing;

    QEND::BaseAttr& attr = *BaseAttr;
    attr.Wing = msg.Wing;
    attr.ZhanNuLevel = msg.ZhanNuLevel;
    attr.ZhenFa = msg.ZhenFaID;
    attr.Faction = msg.ZhenYing;
    attr.Dress = msg.Dress;
    attr.EquipStarMin = msg.EquipStarMin;
    attr.Weapon = msg.Weapon;
    attr.HonourWeapon = msg.HonourWeapon;
    attr.FashionWing = msg.FashionWing;
    attr.FashionDress = msg.FashionDress;
    attr.FashionWeapon = msg.FashionWeapon;
    attr.FashionState = msg.FashionState;
    attr.ShenBing = msg.ShenBing;
    // Also fills ServerGroup: the name [12]Ann is stored as Ann, with group 12.
    attr.Name = GetPlayerName(msg.RoleName, ServerGroup);
    attr.SetGender(msg.Gender);
    attr.SetProf(msg.Job);
    attr.Lord = msg.GuanZhi;
    // The player's body may be in the map already.
    auto actors = CoreEntry::gActorMgr();
    if (auto player = actors->MainPlayer) {
        // GetPlayer looks for the body by RoleID, so the actor has to carry the same id.
        actors->Renumber<&Entity::ServerID>(*player, msg.RoleID);
        // Read before InitFromPlayerData, which takes the values kept here and may replace the
        // life of the body.
        const int64_t hp = player->curHp();
        player->mBaseAttr->InitFromPlayerData();
        if (player->IsDeath()) player->SetcurHp(hp);  // keeps the life that the server has told since the player died
        // The faction is kept both in the body's attributes and on the actor; IsCanAttack reads
        // the one on the actor.
        player->mBaseAttr->Faction = player->Faction = attr.Faction;
    }
    CoreEntry::gAutoAIMgr()->ReloadConfig();
    // The events come when the fields and the body are up to date, because listeners read both.
    RaiseEvent(GE_PLAYER_INFO);
    RaiseEvent(GE_MEINFO);

    // These requests follow whenever S_MEINFO comes, so also for the same role after a lost
    // connection.
    Send<MsgData_cDianfengInfo>();
    log::Info("SendReqGetMailList");
    Send(NetMsgDef::C_GetMailList);
    TeamData::Instance().SendTeamInfoRequest(0);
    // Comes last, so that the scripts find the new role's data in place.
    CallModelManager("InitPlayerData");
}

// Splits a name that starts with the server's number in brackets. Without a valid prefix it
// returns the whole name and sets the server to 0.
std::string PlayerData::GetPlayerName(const std::string& sname, int32_t& server) {
    server = 0;
    if (!sname.starts_with('[')) return sname;
    const char* end = sname.data() + sname.size();
    int32_t number = 0;
    auto [after, error] = std::from_chars(sname.data() + 1, end, number);
    // Leaves names like [12, []Ann and [-3]Ann whole, and also those with a number too large for
    // 32 bits. The comparison with the end has to come before the character is read.
    if (error != std::errc() || number < 0 || after == end || *after != ']') return sname;
    server = number;
    // Nothing needs to follow the bracket: [12] alone gives an empty name.
    return std::string(after + 1, end);
}

std::string PlayerData::NameWithoutServer(const std::string& fullName) {
    int32_t server = 0;
    return GetPlayerName(fullName, server);
}

void PlayerData::OnGameEventEnterScene(GameEvent, EventParameter*) {
    // From now on attribute changes may raise GE_FLY_ATTR.
    mInit = true;
    // Only the first scene of a role starts the period: entering at 100 seconds ends it at 102,
    // and later changes of the map do not start it again. ResetAttributes clears it for the next
    // role.
    if (!m_initialDataEndTime) m_initialDataEndTime = UnscaledTime() + initialDataSeconds;
}

void PlayerData::OnCleanupUserData(GameEvent, EventParameter*) {
    // The scripts are told first, while the old role's data is still here.
    CallModelManager("Reset");
    ResetAttributes();
    BaseAttr->Name = " ";
    // With 0 here, the next S_MEINFO counts as a different role, even when the same one logs in
    // again, and OnInitData resets the attributes.
    RoleID = MainRole::Instance().serverID = 0;
    // The next role may have no money at all, and the server need not tell of that.
    mCurrency = {};
    CurPKMode = PKMode::PK_MODE_PEACE;
    SelfPK = 0;
    CurPKState = PKStatus::PK_STATUS_NONE;
    TeleportFreeTime = 0;
}

// --- Attributes

void PlayerData::ResetAttributes() {
    BaseAttr->ClearBasicAttr();
    BaseAttr->ClearUnitBits();
    // These two belong together: the next role's first values must count as initial again, and its
    // period must start with its own first scene.
    m_receivedAttributes = {};
    m_initialDataEndTime.reset();
}

// Stores a batch of values, each an attribute or an amount of money, and has the events raised
// once for the whole batch. Scripts can call it too.
void PlayerData::OnUpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs) {
    QEND::BaseAttr& attributes = *BaseAttr;
    // The first snapshot holds the real old values and shows what changed. In the second, an
    // attribute that comes for the first time already has its new value, so no gain results: power
    // that first comes as 5000 is 0 in one and 5000 in the other.
    QEND::BaseAttr before, beforeWithInitialValues;
    before.Attrs() = beforeWithInitialValues.Attrs() = attributes.Attrs();
    bool moneyChanged = false;
    for (const auto& attr : attrs) {
        // A value that is not finite is dropped, because it would spoil the comparisons and has no
        // whole number for money.
        if (!attr || !std::isfinite(attr->AttrValue)) continue;  // scripts may leave gaps
        auto type = QEND::BaseAttr::GetBasicAttrTypeFromStatType(attr->AttrType);
        int32_t currency = CurrencyType::GetCurrencyTypeFromStatType(attr->AttrType);
        if (type != BasicAttrEnum::Unkonw) {
            attributes.SetBasicAttrValue(type, attr->AttrValue);
            const auto index = static_cast<size_t>(type);
            // The index is checked before the flag is touched. Only the first value moves the
            // baseline: if 100 and then 120 come for a new attribute in one batch, the baseline
            // stays at 100 and the gain is 20.
            if (index < m_receivedAttributes.size() && !std::exchange(m_receivedAttributes[index], true))
                beforeWithInitialValues.Attrs()[index] = attr->AttrValue;
        } else if (currency >= 0) {
            mCurrency[currency] = engine::ToInt<int64_t>(attr->AttrValue);
            // Set even when the amount is the same as before, so GE_PLAYER_CURRENCY does not prove
            // a change.
            moneyChanged = true;
            // The arrival of unbound money ends the wait for a purchase.
            if (currency == CurrencyType::CURRENCY_TYPE_UNBIND_MONEY) Account::Instance().isRecharging = false;
        }
    }
    // While the server tells a player who has just come what he has, an attribute that comes for the first time is no
    // gain. Later it is one: the server tells of a thing that the player has none of only when he gets some.
    const bool isInitialData = !m_initialDataEndTime || UnscaledTime() < *m_initialDataEndTime;
    // Before the first scene the end time is not set, which counts as initial data as well. After
    // the period both arguments are the same snapshot, and a first value shows up as a gain.
    HandleAttributeChanges(before, isInitialData ? beforeWithInitialValues : before, moneyChanged);
}

// Raises the events for a finished batch. What differs from before decides whether an event goes
// out; most old values inside the events come from gainBaseline, so that panels do not show
// initial data as a gain.
void PlayerData::HandleAttributeChanges(const QEND::BaseAttr& before, const QEND::BaseAttr& gainBaseline,
                                        bool moneyChanged) {
    const QEND::BaseAttr& attributes = *BaseAttr;
    if (attributes.Speed() != before.Speed()) {
        // The body has its own copy of the speed, which would otherwise stay at the old value. The
        // VIP level below is copied for the same reason.
        if (auto actor = FindActorAttributes()) actor->SetSpeed(attributes.Speed());
    }
    if (attributes.VIPLevel() != before.VIPLevel()) {
        if (auto actor = FindActorAttributes()) actor->SetVIPLevel(attributes.VIPLevel());
        RaiseEvent(GE_PLAYER_VIP);
    }
    if (attributes.CurHP() != before.CurHP() || attributes.MaxHP() != before.MaxHP()) RaiseEvent(GE_PLAYER_HP);
    if (attributes.Power() != before.Power()) {
        // Carries the old and the new power. For power of 5000 that comes first during the initial
        // data, both are 5000: the event still goes out, but without a gain.
        auto parameter = LongParameter(gainBaseline.Power());
        parameter->longParameter1 = attributes.Power();
        RaiseEvent(GE_PLAYER_POWER, parameter);
    }
    if (attributes.Level() != before.Level()) {
        RaiseEvent(GE_PLAYER_INFO);
        // Level 0 means that no level had come yet. From 0 to 50 is therefore no level-up, while
        // 50 to 51 raises the event with 50.
        if (before.Level() != 0) RaiseEvent(GE_PLAYER_LV, before.Level());
    }
    if (moneyChanged) RaiseEvent(GE_PLAYER_CURRENCY);
    // The level is compared too, since after a level-up the experience may by chance be the same
    // number as before. Listeners get the old experience together with the old level, as one is
    // meaningless without the other.
    if (attributes.Level() != before.Level() || attributes.Exp() != before.Exp())
        RaiseEvent(GE_PLAYER_EXP, LongParameter(gainBaseline.Exp(), gainBaseline.Level()));
    if (attributes.JingJieLevel() != before.JingJieLevel()) RaiseEvent(GE_PLAYER_JINGJIE_LV, before.JingJieLevel());
    if (attributes.JingJieLevel() != before.JingJieLevel() || attributes.JingJieExp() != before.JingJieExp())
        RaiseEvent(GE_PALYER_JINGJIE_EXP, LongParameter(gainBaseline.JingJieExp(), gainBaseline.JingJieLevel()));
    // Goes out for a batch even if nothing in it differs; the listener gets the old and the new
    // values to compare.
    if (mInit) {
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(FlyAttrManager::GetShowAttr(gainBaseline.Attrs()));
        parameter->objParameter1 = engine::ToValue(FlyAttrManager::GetShowAttr(attributes.Attrs()));
        RaiseEvent(GE_FLY_ATTR, parameter);
    }
    // Above 0 the pool was filled, below 0 it was used up.
    const int32_t filled = attributes.HpPoolNum() - before.HpPoolNum();
    // Leaves the function when the pool is the same, so events for other attributes have to be
    // raised above this line.
    if (filled == 0) return;
    RaiseEvent(GE_PLAYERE_BLOODPOOL_CHANGE);
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    if (filled > 0 || !player) return;
    // The blood pool has healed the player.
    constexpr int32_t bloodPoolTextKind = 3;
    // The number is negative here: a pool that falls from 1000 to 800 passes on -200.
    auto parameter = IntParameter(bloodPoolTextKind, filled, 1);
    parameter->goParameter = &player->Owner();
    RaiseEvent(GE_FLYTEXT, parameter);
}

void PlayerData::OnInitWorldlevel(MsgData_sWorldLevel& msg) {
    BaseAttr->WorldLevel = msg.level;
    // The body may not exist yet; the level is kept in BaseAttr in any case.
    if (auto actor = FindActorAttributes()) actor->WorldLevel = msg.level;
}

void PlayerData::OnTeleportFreeTime(MsgData_sTeleportFreeTime& msg) {
    TeleportFreeTime = msg.Time;
    RaiseEvent(GE_TELEPORT_FREE_TIME);
}

// Sends the same message as PerfusionMgr, which also keeps the counts when the answer comes.
void PlayerData::SendUseAttrDanRequest(int32_t type) { Send<MsgData_cUseAttrDan>(type); }

// --- Looks

int32_t PlayerData::GetDressModelID() const {
    if (Job() == 0) return 0;  // the server has not told yet which role plays
    // A hidden fashion is passed as 0, as if none were worn, so that the dress below it can show.
    return WornModels::GetClothesModelID(VisibleFashion(*BaseAttr, BaseAttr->FashionDress), BaseAttr->Dress, Job(),
                                         EquipDataMgr::Instance().selectstar);
}

int32_t PlayerData::GetWeaponModelID() const {
    if (Job() == 0) return 0;
    return WornModels::GetWeaponModelID(VisibleFashion(*BaseAttr, BaseAttr->FashionWeapon), BaseAttr->HonourWeapon,
                                        ShenBingId, BaseAttr->Weapon, Job());
}

int32_t PlayerData::GetWingModelID() const {
    return WornModels::GetWingModelID(VisibleFashion(*BaseAttr, BaseAttr->FashionWing), BaseAttr->Wing, Job());
}

int32_t PlayerData::GetZhanNuModelID() const { return WornModels::GetZhanNuModelID(BaseAttr->ZhanNuLevel, 0); }

engine::Transform* PlayerData::GetPlayer() const {
    // Searches by id, so the result is null both before a role is known to the map and while its
    // body is missing.
    ActorObj* player = CoreEntry::gActorMgr()->GetActorByServerID(RoleID);
    return player ? &player->GetTransform() : nullptr;
}

// Starts a walk to a point near the given one, possibly in another map. True means that the search
// for a path was started, not that the player will arrive.
bool PlayerData::MoveToPos(const engine::Vec3& end, int32_t mapId, int32_t near) {
    const engine::Transform* player = GetPlayer();
    if (!player) return false;
    // Map 0 stands for the map that the player is in.
    if (mapId == 0) mapId = CurrentMap::Instance().EnterMapId;
    engine::Vec3 target;
    if (!SceneDataMgr::Instance().GetNearPoint(mapId, player->Position(), end, target, near)) return false;
    // Stored only once a reachable point was found, so a failed call leaves the previous target in
    // place.
    PathTarget = target;
    MulScenesPathFinder::Instance().StartPathFinder(mapId, target);
    return true;
}

void PlayerData::OnPlayerShowChanged(MsgData_sPlayerShowChanged& msg) {
    // The server also reports other players' looks, which must not end up in the main player's
    // attributes.
    if (msg.RoleID == RoleID) OnShowChanged(msg.Type, msg.Value);
}

void PlayerData::OnShowChanged(int32_t type, int32_t value) {
    using Attr = QEND::BaseAttr;
    // Ties a kind of change to the attribute that it sets, so a further look needs only one more
    // row.
    static constexpr std::pair<int32_t, int32_t Attr::*> looks[] = {
        {MODEL_CHANGE_DRESS, &Attr::Dress},
        {MODEL_CHANGE_WEAPON, &Attr::Weapon},
        {MODEL_CHANGE_FASHION_WING, &Attr::FashionWing},
        {MODEL_CHANGE_FASHION_DRESS, &Attr::FashionDress},
        {MODEL_CHANGE_FASHION_WEAPON, &Attr::FashionWeapon},
        {MODEL_CHANGE_SHENBING, &Attr::ShenBing},
        {MODEL_CHANGE_FACTION, &Attr::Faction},
        {MODEL_CHANGE_WING, &Attr::Wing},
        {MODEL_CHANGE_HONOURSUIT_WEAPON, &Attr::HonourWeapon},
        {MODEL_CHANGE_GUANZHI, &Attr::Lord},
        {MODEL_CHANGE_ZHANNU, &Attr::ZhanNuLevel},
        {MODEL_CHANGE_ZHENFA, &Attr::ZhenFa},
        {MODEL_CHANGE_FASHION, &Attr::FashionState},
        {MODEL_CHANGE_EQUIPSTAR, &Attr::EquipStarMin},
    };
    auto look = std::ranges::find(looks, type, &std::pair<int32_t, int32_t Attr::*>::first);
    // A kind without a row leaves the attributes alone.
    if (look != std::end(looks)) (*BaseAttr).*look->second = value;
    // The PK state is a field of PlayerData rather than of BaseAttr and so cannot be in the table.
    if (type == MODEL_CHANGE_PK_STATUS) CurPKState = value;
    // The table has already stored the new state, so listeners that ask for a model get the right
    // one.
    if (type == MODEL_CHANGE_FASHION) RaiseEvent(GE_FASHION_STATE);
}

void PlayerData::OnBagChange(GameEvent, EventParameter* parameter) {
    if (!parameter || parameter->intParameter != ITEM_BAG_TYPE_EQUIP) return;
    const BagInfo& worn = *BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_EQUIP);
    // BaseAttr holds the item worn last. If OnShowChanged has stored the same item already, no
    // event follows here.
    StoreWornItemAndRaiseEvent(BaseAttr->Dress, worn.GetItemID(PlayerEquipPos::Cloth),
                               VisibleFashion(*BaseAttr, BaseAttr->FashionDress), MODEL_CHANGE_DRESS);
    StoreWornItemAndRaiseEvent(BaseAttr->Weapon, worn.GetItemID(PlayerEquipPos::Weapon),
                               VisibleFashion(*BaseAttr, BaseAttr->FashionWeapon), MODEL_CHANGE_WEAPON);
}

// A fashion hides the item below it: then nobody sees the change.
void PlayerData::StoreWornItemAndRaiseEvent(int32_t& lastWornItem, int32_t wornItem, int32_t coveringFashion,
                                            int32_t modelChange) {
    // The item is stored before the fashion is looked at: if dress 101 becomes 102 below a
    // fashion, 102 is kept without an event and is right once the fashion comes off.
    if (std::exchange(lastWornItem, wornItem) != wornItem && coveringFashion == 0)
        RaiseEvent(GE_PLAYER_SHOW_CHANGED, modelChange);
}

}  // namespace QEND
