// The main player's data: how the server's messages change them, and which events they raise.
#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "core/EventNames.h"
#include "data/BagData.h"
#include "data/EquipDataMgr.h"
#include "data/GuildData.h"
#include "data/Hub.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/RoleUtility.h"
#include "data/SkillData.h"
#include "data/TeamData.h"
#include "net/msg/Activity.h"
#include "net/msg/EquipGrowth.h"
#include "net/msg/Growth.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Two roles for the attack rules: the first joins the player's team, the second later his guild.
constexpr int64_t teamMate = 6, stranger = 7;

TEST_F(Hub, ServerProfileFillsPlayerData) {
    Begin();
    MsgData_sMeInfo info;
    info.RoleID = me;
    info.RoleName = "[12]Anna";
    info.Job = 3;
    info.Gender = 1;
    info.ZhenYing = 14;
    info.ShenBing = 8;
    info.ZhenFaID = 9;
    // The profile below sets no level, so the 50 would stay if the message didn't reset the
    // attributes.
    data.BaseAttr->SetLevel(50);  // of the role before
    // The last argument is the chosen role. CurRoleID has to answer with it before the profile has
    // arrived.
    Account::Instance().SendReqEnterGame("anna", "", "", "", "", "", 1, 5, 0, 0, me);
    EXPECT_EQ(RoleUtility::CurRoleID(), me) << "he has chosen it, and may stand in the map before he is told";
    EXPECT_THAT(Tell(NetMsgDef::S_MEINFO, info), ElementsAre(Heard{GE_PLAYER_INFO}, Heard{GE_MEINFO}));
    EXPECT_EQ(data.RoleID, me);
    // The name "[12]Anna" is taken apart: 12 becomes the server group, and the rest is the name to
    // show.
    EXPECT_EQ(data.BaseAttr->Name, "Anna");
    EXPECT_EQ(data.ServerGroup, 12);
    EXPECT_EQ(data.Job(), 3);
    EXPECT_EQ(data.BaseAttr->Level(), 0);
    EXPECT_EQ(data.BaseAttr->ZhenFa, 9);
    EXPECT_EQ(data.ShenBingId, 8);
    // MainRole keeps its own copy of id and faction, and the same message must fill both.
    EXPECT_EQ(MainRole::Instance().serverID, me);
    EXPECT_EQ(MainRole::Instance().faction, 14);

    // Scripts read the same values. They can't replace the role's id or its bag.
    Run(R"(
        local data = Q.PlayerData.Instance
        data.BindGold = 70
        seen = {data.Name, data.Faction, data.BaseAttr.Level, data.BindGold, data:GetCurrency(0), data.RoleID}
        blocked = not pcall(function() data.RoleID = 9 end) and not pcall(function() data.BagData = nil end)
    )");
    EXPECT_EQ(Global<std::vector<std::string>>("ModelManager.calls"), (std::vector<std::string>{"register", "role"}));
    EXPECT_THAT(Global<engine::Ptr<engine::ScriptTable>>("seen")->Get<std::string>(1), "Anna");
    // Entry 5 is GetCurrency(0). It returns the 70 that the script has set as BindGold, so the
    // property and the currency are one value.
    EXPECT_EQ(Global<engine::Ptr<engine::ScriptTable>>("seen")->Get<int64_t>(5), 70);
    EXPECT_TRUE(Global<bool>("blocked"));
}

TEST_F(Hub, ExistingActorGetsMainPlayerId) {
    Begin();
    // The body is in the map and listed with the actors before the profile names its role. The
    // message has to file it under the new id; otherwise a lookup by id would miss the player's
    // own body.
    auto* body = runtime.Create()->AddComponent<PlayerObj>();
    body->Init(0, 0, 0, {}, false);
    auto actors = CoreEntry::gActorMgr();
    actors->MainPlayer = body;
    actors->AddActorObj(body);
    MsgData_sMeInfo info;
    info.RoleID = me;
    Tell(NetMsgDef::S_MEINFO, info);
    EXPECT_EQ(actors->GetActorByServerID(me), body);
    EXPECT_TRUE(actors->IsMainPlayer(me));
    Update({{eaSpeed, 5}});
    // An infinite speed must not reach the body, which keeps the 5.
    Update({{eaSpeed, std::numeric_limits<double>::infinity()}});
    EXPECT_EQ(body->GetSpeed(), 5);
}

TEST_F(Hub, ChangedAttributesRaiseEventsOnce) {
    Begin();
    data.RoleID = me;
    // The first level that the server sends isn't a level-up: GE_PLAYER_LV isn't raised.
    EXPECT_THAT(Update({{eaLevel, 1}}), ElementsAre(Heard{GE_PLAYER_INFO}, Heard{GE_PLAYER_EXP, 1}));
    // The same level and an unknown type: neither raises an event, and the unknown one does no
    // harm.
    EXPECT_THAT(Update({{eaLevel, 1}, {static_cast<EStatType>(99), 5}}), IsEmpty());

    // The events don't follow the order of the message: health is sent before the VIP level, but
    // its event comes second. The power has no earlier value, so its event carries 9'000'000'000
    // twice, a number too large for 32 bits.
    EXPECT_THAT(Update({{eaExp, 40}, {eaPower, 9e9}, {eaHp, 5}, {eaVipLevel, 2}, {eaGloryLevel, 3}}),
                ElementsAre(Heard{GE_PLAYER_VIP}, Heard{GE_PLAYER_HP},
                            Heard{GE_PLAYER_POWER, 0, 0, 9'000'000'000, 9'000'000'000}, Heard{GE_PLAYER_EXP, 1, 0, 40},
                            Heard{GE_PLAYER_JINGJIE_LV}, Heard{GE_PALYER_JINGJIE_EXP, 3}));
    // After a reconnect the server sends all values again. Unchanged ones raise no events.
    MsgData_sMeInfo profile;
    profile.RoleID = me;
    Tell(NetMsgDef::S_MEINFO, profile);
    EXPECT_THAT(Update({{eaLevel, 1}, {eaExp, 40}, {eaPower, 9e9}, {eaHp, 5}, {eaVipLevel, 2}, {eaGloryLevel, 3}}),
                IsEmpty());
    // Here the power event carries the old and the new value, 9'000'000'000 and 1.
    EXPECT_THAT(Update({{eaLevel, 2}, {eaExp, 3}, {eaPower, 1}}),
                ElementsAre(Heard{GE_PLAYER_POWER, 0, 0, 9'000'000'000, 1}, Heard{GE_PLAYER_INFO},
                            Heard{GE_PLAYER_LV, 1}, Heard{GE_PLAYER_EXP, 1, 0, 40}));

    // Each message with money raises GE_PLAYER_CURRENCY, whether the amount has changed or not.
    Account::Instance().isRecharging = true;
    // Amounts come as floating-point numbers. 7.9 is cut to 7, and 1e300 is held at the largest
    // 64-bit integer. Two currencies in one message raise one event.
    EXPECT_THAT(Update({{eaUnbindMoney, 7.9}, {eaBindMoney, 1e300}}), ElementsAre(Heard{GE_PLAYER_CURRENCY}));
    EXPECT_EQ(data.GetCurrency(CurrencyType::CURRENCY_TYPE_UNBIND_MONEY), 7);
    EXPECT_EQ(data.GetCurrencyByStatType(eaBindMoney), std::numeric_limits<int64_t>::max());
    // Money that arrives ends the recharging state.
    EXPECT_FALSE(Account::Instance().isRecharging);
    log.Take();
    // A level isn't money, so it maps to type -1, which gives 0 and a log entry. Setting type 8 is
    // logged as well.
    EXPECT_EQ(data.GetCurrencyByStatType(eaLevel), 0);
    data.SetCurrency(8, 5);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Unkown currency type -1"), HasSubstr("Unkown currency type 8")));
}

TEST_F(Hub, AttributeGainsFlyAfterEnteringMap) {
    Begin();
    data.RoleID = me;
    std::vector<double> before, after;
    // The event brings two lists with the values before and after the change. Index 0 is the power
    // and index 1 the attack.
    CoreEntry::gEventMgr()->AddListener(GE_FLY_ATTR, [&](GameEvent, EventParameter* parameter) {
        before = engine::FromValue<std::vector<double>>(parameter->objParameter);
        after = engine::FromValue<std::vector<double>>(parameter->objParameter1);
    });
    // Before the role is in the map, values are stored but no gain is shown.
    Update({{eaPower, 100}, {eaHpPool, 50}});
    EXPECT_THAT(before, IsEmpty());
    Tell(NetMsgDef::S_MAINPLAYERENTERSCENE, MsgData_sMainPlayerEnterScene());
    EXPECT_THAT(Update({{eaPower, 130}}), ElementsAre(Heard{GE_PLAYER_POWER, 0, 0, 100, 130}, Heard{GE_FLY_ATTR}));
    EXPECT_EQ(std::pair(before.at(0), after.at(0)), std::pair(100.0, 130.0));

    // Hands one attribute straight to the player's data, without a message, and returns the change
    // in attack that the last event has shown.
    auto getGainAfter = [&](EStatType type, double value) {
        auto attr = engine::New<MsgData_sClientAttr>();
        attr->AttrType = static_cast<int8_t>(type);
        attr->AttrValue = value;
        data.OnUpdateAttr({attr});
        return after.at(1) - before.at(1);
    };
    // A value that first comes with the role's entry into the map isn't a gain, however long the map has loaded. Some
    // seconds later it is one.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    // The waiting time lies before the entry here and after it in the second half. The same attack
    // of 8 counts as a gain of 0 in the first case and of 8 in the second, so the time runs from
    // the entry.
    getGainAfter(eaPower, 100);
    runtime.Step(5);
    Tell(NetMsgDef::S_MAINPLAYERENTERSCENE, MsgData_sMainPlayerEnterScene());
    EXPECT_EQ(getGainAfter(eaAtk, 8), 0) << "he has come with it";
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    getGainAfter(eaPower, 100);
    Tell(NetMsgDef::S_MAINPLAYERENTERSCENE, MsgData_sMainPlayerEnterScene());
    runtime.Step(5);
    EXPECT_EQ(getGainAfter(eaAtk, 8), 8) << "he had none";
    // The cleanup has set the id to 0, so it has to be restored before Update is used again.
    data.RoleID = me;
    EXPECT_THAT(Update({{eaExp, 40}, {eaGloryExp, 15}}),
                ElementsAre(Heard{GE_PLAYER_EXP}, Heard{GE_PALYER_JINGJIE_EXP}, Heard{GE_FLY_ATTR}))
        << "from 0";
}

TEST_F(Hub, FeaturePowersAndWorldLevelAreStored) {
    Begin();
    MsgData_sModleFightChange power;
    // The event is raised for each type with the type and its value. Beyond that, 9 ends up in the
    // skill data as 109 and 14 as the garden's power, 114.
    for (int32_t type : {3, 9, 14}) {
        power.ModleType = type;
        power.Value = 100 + type;
        EXPECT_THAT(Tell(NetMsgDef::S_MODLE_FIGHT_CHANGE, power),
                    ElementsAre(Heard{GE_MODLE_POWER_CHANGE, type, 0, 100 + type}));
    }
    EXPECT_EQ(SkillData::Instance().Power, 109);
    EXPECT_EQ(data.MagicGardenPower, 114);

    MsgData_sWorldLevel level;
    level.level = 60;
    // The world level is stored without an event.
    EXPECT_THAT(Tell(NetMsgDef::S_WORLDLEVEL, level), IsEmpty());
    EXPECT_EQ(data.BaseAttr->WorldLevel, 60);
}

// Goes through the rules from weak to strong: first the mode with the other's status and team,
// then the guild, and last the camps, which overrule the rest.
TEST_F(Hub, PkModeDecidesAttackablePlayers) {
    Begin();
    MsgData_sTeamInfo team;
    team.TeamID = 1;
    Tell(NetMsgDef::S_TEAM_INFO, team);
    MsgData_sTeamRoleJoin joins;
    joins.RoleID = teamMate;
    joins.RoleName = "Ben";
    Tell(NetMsgDef::S_TEAM_ROLE_JOIN, joins);
    ASSERT_TRUE(TeamData::Instance().GetTeamRole(teamMate));
    EXPECT_EQ(TeamData::Instance().GetTeamRole(teamMate)->RoleName, "Ben");

    struct Case {
        int32_t mode;
        int64_t role;
        int32_t status;
        bool allowed;
    };
    using M = PKMode;
    using S = PKStatus;
    // One actor serves all cases. canAttack sets its id, camp and status before it asks, so
    // nothing of one case reaches the next.
    auto* other = runtime.Create()->AddComponent<OtherPlayer>();
    other->mBaseAttr = engine::New<BaseAttr>();
    auto canAttack = [&](int64_t role, int32_t faction, int32_t status) {
        other->ServerID = role;
        other->Faction = faction;
        other->ChangePKStatus(status);
        return data.IsCanAttack(*other);
    };
    // Newbies and protected players are spared even in the mode for all. The evil mode needs a
    // status such as gray. A team mate is spared in the team and ally modes, but not in the mode
    // for all.
    const Case cases[] = {
        {M::PK_MODE_PEACE, stranger, S::PK_STATUS_RED, false},  {M::PK_MODE_ALL, teamMate, S::PK_STATUS_NONE, true},
        {M::PK_MODE_ALL, stranger, S::PK_STATUS_NEWBIE, false}, {M::PK_MODE_ALL, stranger, S::PK_STATUS_PROTECT, false},
        {M::PK_MODE_EVIL, stranger, S::PK_STATUS_NONE, false},  {M::PK_MODE_EVIL, stranger, S::PK_STATUS_GRAY, true},
        {M::PK_MODE_TEAM, teamMate, S::PK_STATUS_RED, false},   {M::PK_MODE_TEAM, stranger, S::PK_STATUS_NONE, true},
        {M::PK_MODE_ALLY, teamMate, S::PK_STATUS_NONE, false},  {M::PK_MODE_ALLY, stranger, S::PK_STATUS_NONE, true}};
    for (const Case& testCase : cases) {
        data.CurPKMode = testCase.mode;
        EXPECT_EQ(canAttack(testCase.role, 0, testCase.status), testCase.allowed)
            << testCase.mode << " " << testCase.status;
    }

    // Members of the player's guild can't be attacked in ally mode.
    MsgData_sQueryMyGuildInfo guild;
    guild.GuidId = 3;
    guild.GuildName = "[12]Owls";
    Tell(NetMsgDef::S_GUILD_INFO, guild);
    EXPECT_EQ(GuildData::Instance().GuildName, "Owls");
    MsgData_sQueryMyGuildMems members;
    members.Size = 1;
    members.GuildMemList = {engine::New<MsgData_sRespGuildMemsVo>()};
    // The stranger could be attacked in ally mode in the last case of the table. Now he is a
    // member, and after the player has left the guild he can be attacked again.
    members.GuildMemList[0]->Gid = stranger;
    Tell(NetMsgDef::S_GUILD_MEMBER_LIST, members);
    data.CurPKMode = PKMode::PK_MODE_ALLY;
    EXPECT_FALSE(canAttack(stranger, 0, PKStatus::PK_STATUS_NONE));
    Tell(NetMsgDef::S_GUILD_QUIT, MsgData_sQuitGuild());
    EXPECT_TRUE(canAttack(stranger, 0, PKStatus::PK_STATUS_NONE));

    // If both players have a camp, only their camps decide who may be attacked.
    data.BaseAttr->Faction = 14;
    data.CurPKMode = PKMode::PK_MODE_PEACE;
    // The peace mode, the common team and the newbie status would each forbid this attack; camps
    // 14 and 15 allow it.
    EXPECT_TRUE(canAttack(teamMate, 15, PKStatus::PK_STATUS_NEWBIE));
    data.CurPKMode = PKMode::PK_MODE_ALL;
    // The same camp forbids what the mode for all would allow. With camp 0 on the other side the
    // mode decides again.
    EXPECT_FALSE(canAttack(stranger, 14, PKStatus::PK_STATUS_RED));
    EXPECT_TRUE(canAttack(stranger, 0, PKStatus::PK_STATUS_RED));
    // The actor still has the values of the last check, so a script must get the same answer,
    // true.
    CoreEntry::gLuaMgr()->Globals()->Set("other", engine::Ref<OtherPlayer>(other));
    Run("may = Q.PlayerData.Instance:IsCanAttack(other)");
    EXPECT_TRUE(Global<bool>("may"));
}

TEST_F(Hub, PkModeChangesOnlyByServer) {
    Begin();
    MsgData_sSetPKRule rule;
    rule.ID = PKMode::PK_MODE_TEAM;
    rule.SelfPK = 4;
    rule.State = PKStatus::PK_STATUS_RED;
    EXPECT_THAT(Tell(NetMsgDef::S_SET_PK_RULE, rule), ElementsAre(Heard{GE_PLAYER_PK_MODE, 1, 4}));
    requests.clear();
    // The current mode is asked for first and must send nothing. A request for it would arrive
    // ahead of the other and fail the match.
    data.SendSetPKRuleRequest(PKMode::PK_MODE_TEAM);
    data.SendSetPKRuleRequest(PKMode::PK_MODE_ALL);
    ASSERT_TRUE(Until([&] { return !requests.empty(); }));
    EXPECT_THAT(requests, ElementsAre(HasSubstr("ID=6 SelfPK=4")));
    // Asking changes nothing yet: the mode stays until the server's next rule message, while the
    // request repeats the stored SelfPK of 4.
    EXPECT_EQ(data.CurPKMode, PKMode::PK_MODE_TEAM);
    EXPECT_EQ(data.CurPKState, PKStatus::PK_STATUS_RED);
}

TEST_F(Hub, WornItemsShowUnlessFashionHidesThem) {
    Begin();
    MsgData_sItemAdd coat;
    coat.UID = 1;
    coat.ID = 300;
    coat.Count = 1;
    coat.Bag = ITEM_BAG_TYPE_COMMON;
    coat.Pos = 4;
    // The event names bag 0 and position 4, the place of the item.
    EXPECT_THAT(Tell(NetMsgDef::S_ITEM_ADD, coat), ElementsAre(Heard{GE_BAG_ITEM_ADD, 0, 4}));
    EXPECT_EQ(data.BaseAttr->Dress, 0) << "it is still in the bag";

    MsgData_sSwapItemResult wear;
    wear.SrcBag = ITEM_BAG_TYPE_COMMON;
    wear.SrcPos = 4;
    wear.DstBag = ITEM_BAG_TYPE_EQUIP;
    wear.DstPos = PlayerEquipPos::Cloth;
    // The order counts: the item leaves the bag, the look changes, and then the item appears in
    // its new place. The look is therefore up to date when a listener hears of the worn item.
    EXPECT_THAT(Tell(NetMsgDef::S_SWAP_ITEM_RESULT, wear),
                ElementsAre(Heard{GE_BAG_ITEM_DEL, 0, 4}, Heard{GE_PLAYER_SHOW_CHANGED, MODEL_CHANGE_DRESS},
                            Heard{GE_BAG_ITEM_ADD, 1, PlayerEquipPos::Cloth}, Heard{GE_CC_BAGCHANGEOVER}));
    EXPECT_EQ(data.BaseAttr->Dress, 300);

    MsgData_sPlayerShowChanged look;
    look.RoleID = data.RoleID = me;
    // The player now shows a fashion weapon, so the sword below changes the stored Weapon but
    // raises no event for the look.
    look.Type = MODEL_CHANGE_FASHION_WEAPON;
    look.Value = 9;
    Tell(NetMsgDef::S_PLAYER_SHOW_CHANGED, look);
    // A copy of the coat's message, which keeps the Count of 1.
    MsgData_sItemAdd sword = coat;
    sword.UID = 2;
    sword.ID = 400;
    sword.Bag = ITEM_BAG_TYPE_EQUIP;
    sword.Pos = PlayerEquipPos::Weapon;
    EXPECT_THAT(Tell(NetMsgDef::S_ITEM_ADD, sword), ElementsAre(Heard{GE_BAG_ITEM_ADD, 1}));
    EXPECT_EQ(data.BaseAttr->Weapon, 400);

    // While the player hides his fashion, his equipment shows.
    look.Type = MODEL_CHANGE_FASHION;
    look.Value = 1;
    Tell(NetMsgDef::S_PLAYER_SHOW_CHANGED, look);
    // The position isn't set: the weapon's place is 0, as the event for the sword shows. With the
    // fashion hidden, its loss changes the look.
    MsgData_sItemDel taken;
    taken.Bag = ITEM_BAG_TYPE_EQUIP;
    EXPECT_THAT(Tell(NetMsgDef::S_ITEM_DEL, taken),
                testing::Contains(Heard{GE_PLAYER_SHOW_CHANGED, MODEL_CHANGE_WEAPON}));

    taken.Pos = PlayerEquipPos::Cloth;
    Tell(NetMsgDef::S_ITEM_DEL, taken);
    EXPECT_EQ(data.BaseAttr->Dress, 0);
    log.Take();
    // A bag that doesn't exist must raise no event and leave one entry in the log.
    taken.Bag = 99;
    EXPECT_THAT(Tell(NetMsgDef::S_ITEM_DEL, taken), IsEmpty());
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("未知背包编号 id:99")));
}

TEST_F(Hub, EquipmentSlotLevelsFollowServer) {
    Begin();
    MainRole::Instance().RegisterNetMsg();  // as at the start
    MsgData_sEquipPosInfo slots;
    slots.selectstar = 3;
    slots.count = 1;
    slots.items = {engine::New<MsgData_sEquipData>()};
    slots.items[0]->pos = 2;
    slots.items[0]->level = 5;
    Tell(NetMsgDef::S_EQUIPPOSINFO, slots);
    // The slot is fetched once and read after each later message, so the manager has to change
    // this record and not replace it.
    auto slot = EquipDataMgr::Instance().GetEquipPosInfo(2);
    EXPECT_EQ(slot->level, 5);
    EXPECT_EQ(EquipDataMgr::Instance().selectstar, 3);

    MsgData_sEquipPosLevelUp grown;
    grown.pos = 2;
    grown.level = 5;
    grown.exp = 70;
    // The level is still 5 and only the experience grows, so the event for the display of a new
    // level is left out.
    EXPECT_THAT(Tell(NetMsgDef::S_EQUIPPOSLEVELUP, grown), ElementsAre(Heard{GE_EQUIP_POSLEVELUP}));
    EXPECT_EQ(slot->exp, 70);
    grown.level = 6;
    // The second event carries the slot, 2, and the level before the rise, 5.
    EXPECT_THAT(Tell(NetMsgDef::S_EQUIPPOSLEVELUP, grown),
                ElementsAre(Heard{GE_EQUIP_POSLEVELUP}, Heard{GE_EQUIP_POSLEVELUPUI, 2, 5}));
    grown.level = 7;
    grown.result = 1;
    Tell(NetMsgDef::S_EQUIPPOSLEVELUP, grown);
    EXPECT_EQ(slot->level, 6) << "refused";
}

TEST_F(Hub, LogoutClearsRoleAndKeepsListeners) {
    Begin();
    // Registering twice must not make a listener hear a message twice; the last check of the test
    // counts on it.
    data.RegisterNetMsg();  // as after a reconnect
    data.RoleID = me;
    data.BaseAttr->Name = "Anna";
    data.SetCurrency(CurrencyType::CURRENCY_TYPE_UNBIND_MONEY, 5);
    data.SetCurrency(CurrencyType::CURRENCY_TYPE_BIND_GOLD, 6);
    data.CurPKMode = PKMode::PK_MODE_ALL;
    data.BaseAttr->SetUnitBit(UNIT_BIT_IN_PK, true);
    Account::Instance().ServerId = 4;
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(data.RoleID, 0);
    EXPECT_FALSE(data.BaseAttr->GetUnitBit(UNIT_BIT_IN_PK));
    // The empty name is a single space, not an empty text.
    EXPECT_EQ(data.BaseAttr->Name, " ");
    EXPECT_EQ(data.GetBindDiomandCost(), 0);
    EXPECT_EQ(data.GetCurrency(CurrencyType::CURRENCY_TYPE_BIND_GOLD), 0);
    EXPECT_EQ(data.CurPKMode, PKMode::PK_MODE_PEACE);
    EXPECT_EQ(Account::Instance().ServerId, 4) << "he may choose another role there";

    MsgData_sSetPKRule rule;
    // The listeners have outlived the logout, and the double registration still gives one event.
    EXPECT_EQ(Tell(NetMsgDef::S_SET_PK_RULE, rule).size(), 1);
}

TEST(MainRoleHelpers, DecodeServerBitsAndTime) {
    engine::Runtime runtime;
    // 7 has its three lowest bits set, which gives 3. 8 has only the fourth, which isn't counted.
    EXPECT_EQ(MainRole::getFubenCompleteCnt(7), 3);
    EXPECT_EQ(MainRole::getFubenCompleteCnt(8), 0);
    EXPECT_TRUE(MainRole::isCompleteTarget(4, 2));
    // The target number is taken modulo 32, so 34 tests the same bit as 2, and 4 has that bit set.
    EXPECT_TRUE(MainRole::isCompleteTarget(4, 34));
    // 255 fills the bits 0 to 7, so bit 8 is the first one missing.
    EXPECT_FALSE(MainRole::isCompleteTarget(255, 8));
    // A job of -1 still gets a picture, so a caller has a name to load.
    EXPECT_EQ(MainRole::GetActorSprite(-1), "ZY_tx3");

    MainRole& role = MainRole::Instance();
    // Bits 1 and 31 are set. Bit 1 is reported, but the sign bit isn't.
    role.reserved4 = static_cast<int32_t>(0x80000002);
    EXPECT_TRUE(role.isReserved4Status(1));
    EXPECT_FALSE(role.isReserved4Status(31));

    using namespace std::chrono;
    // 86400 seconds are one day. The expected result is the second of January 2010, so the server
    // counts from the first.
    role.curtime = 86400;
    role.localtime = system_clock::now();
    // Rounding down to days keeps the moments that pass between setting localtime and this call
    // out of the result.
    EXPECT_EQ(floor<days>(role.GetServerCurTime()), sys_days(2010y / January / 2));
}

}  // namespace
}  // namespace QEND
