/*
 * Tests the sample server from both sides: players send packets through WirePlayer and await the
 * answers, while the test reads and changes the accounts, roles and maps of the same World. A
 * request takes effect when the server is next stepped, so tests step it or wait for answers
 * before they look at the world. The later tests restart worlds from saved files, cut connections,
 * and load worlds from tiny Lua tables in a temporary folder, some of which have to be refused.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <deque>
#include <random>

#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "net/MsgError.h"
#include "net/MsgInfo.h"
#include "net/msg/Arena.h"
#include "net/msg/Equip.h"
#include "net/msg/Social.h"
#include "sample/SampleWorld.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Fight.h"
#include "server/Handlers.h"
#include "server/Login.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/Things.h"
#include "server/View.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// Each case sends one faulty packet on a connection of its own. The server has to close that
// connection, log the reason and go on serving others.
TEST_F(SampleServer, ClosesAConnectionForABadPacket) {
    using Bytes = std::vector<uint8_t>;
    auto packet = [](WirePlayer& player) {
        MsgData_cLogin request;
        request.Account = "anna";
        return player.MakePacket(NetMsgDef::C_LOGIN, request);
    };
    auto heartbeat = [](WirePlayer& player, int16_t cmd) { return player.MakePacket(cmd, MsgData_cHeartBeat()); };
    // log is a part of the line expected in the log. bytes needs the player who sends, since
    // packets are numbered per connection: with index set to 2, the first packet claims the second
    // place.
    struct {
        const char* log;
        std::function<Bytes(WirePlayer&)> bytes;
    } cases[] = {
        {"the sign",
         [&](auto& player) {
             Bytes bytes = packet(player);
             return bytes[0] ^= 1, bytes;
         }},
        {"checksum",
         [&](auto& player) {
             Bytes bytes = packet(player);
             return bytes[7] ^= 1, bytes;
         }},
        {"checksum",
         [&](auto& player) {
             Bytes bytes = heartbeat(player, NetMsgDef::C_HEART_BEAT);
             return bytes[20] ^= 1, bytes;
         }},
        {"decompressed",
         [&](auto& player) {
             Bytes bytes = packet(player);
             return bytes.back() ^= 0xF0, bytes;
         }},
        {"body of -",
         [&](auto& player) {
             Bytes bytes = packet(player);
             // Byte 5 is the highest byte of the body's size. With 0xFF its sign bit is set, so
             // the size reads as negative.
             return bytes[5] = 0xFF, bytes;
         }},
        {"body of 16777",
         [&](auto& player) {
             Bytes bytes = packet(player);
             // A 1 in the highest byte stands for 2 to the power of 24, which is 16777216. The
             // small true size is added to that, so the number still begins with 16777.
             return bytes[5] = 1, bytes;
         }},
        {"packet 2 came in the place of 1", [&](auto& player) { return player.index = 2, packet(player); }},
        {"no request 12345", [&](auto& player) { return heartbeat(player, 12345); }},
        {"no request S_HEART_BEAT 7136", [&](auto& player) { return heartbeat(player, NetMsgDef::S_HEART_BEAT); }},
        {"C_LOGIN 1001: ", [&](auto& player) { return heartbeat(player, NetMsgDef::C_LOGIN); }},
        {"C_LOGOUT 1903 has 389 bytes too many",
         [&](WirePlayer& player) { return player.MakePacket(NetMsgDef::C_LOGOUT, MsgData_cLogin()); }},
    };
    // It connects before the bad packets and logs in after them, which shows that the other
    // connections are left alone.
    WirePlayer witness(server, util);
    for (const auto& test : cases) {
        WirePlayer player(server, util);
        player.Write(test.bytes(player));
        EXPECT_FALSE(player.Read()) << test.log;
        EXPECT_THAT(Log(), HasSubstr(test.log));
    }
    EXPECT_EQ(witness.LogIn("anna").ResultCode, 0);
}

TEST_F(SampleServer, ReassemblesFragmentedPackets) {
    WirePlayer player(server, util);
    MsgData_cHeartBeat request;
    std::vector<uint8_t> bytes;
    for (request.Time = 1; request.Time <= 3; ++request.Time) {
        auto packet = player.MakePacket(NetMsgDef::C_HEART_BEAT, request);
        bytes.insert(bytes.end(), packet.begin(), packet.end());
    }
    std::span<const uint8_t> rest(bytes);
    // The sizes add up to 72, the length of three packets of 24 bytes. The pieces end at bytes 5,
    // 16, 17, 37 and 72: the fourth completes the first packet and starts the second, and the last
    // brings the rest of the second and the whole third. If the packets change their length, these
    // sizes have to change too, as first and subspan must not reach past the end.
    for (size_t size : {5, 11, 1, 20, 35}) {
        player.Write(rest.first(size));
        // Stepping after each piece lets the server deal with it alone, before the next one can
        // join it.
        server.Step(0);
        rest = rest.subspan(size);
    }
    for (int64_t time = 1; time <= 3; ++time)
        EXPECT_EQ(player.Await<MsgData_sHeartBeat>(NetMsgDef::S_HEART_BEAT).Time, time);
}

TEST_F(SampleServer, ValidatesLoginsAndNewRoles) {
    WirePlayer player(server, util);
    EXPECT_EQ(player.LogIn("").ResultCode, sample::LOGIN_NO_NAME);
    EXPECT_EQ(player.EnterGame(1), sample::ENTER_GAME_NOT_LOGGED_IN);
    player.LogIn("anna");
    for (const char* name : {"", " ", "x]y", "Two\nlines", " Anna", "An  na", "An\u200Bna", "\u3000", "Anna\u202E"})
        EXPECT_EQ(player.CreateRole(name).Result, sample::CREATE_ROLE_BAD_NAME) << "\"" << name << "\"";
    // Only the job is wrong here. The refusal must not reserve the name, as the next request uses
    // it.
    EXPECT_EQ(player.CreateRole("Anna", 9).Result, sample::CREATE_ROLE_NO_SUCH_JOB);
    auto role = player.CreateRole("Anna", 2);
    EXPECT_EQ(role.Result, sample::CREATE_ROLE_OK);
    for (const char* name : {"Anna", "Selma", "Old Tom"})  // a player, a fighter of the arena, the leader of a cart
        EXPECT_EQ(player.CreateRole(name).Result, sample::CREATE_ROLE_NAME_TAKEN) << name;
    EXPECT_EQ(player.EnterGame(role.ID + 1), sample::ENTER_GAME_NO_SUCH_ROLE);

    WirePlayer again(server, util);
    EXPECT_EQ(again.LogIn("anna").RoleCount, 1);
    EXPECT_THAT(Log(), HasSubstr("its player came by another connection"));
    auto roles = again.Await<MsgData_sRoleInfo>(NetMsgDef::S_ROLEINFO);
    ASSERT_EQ(roles.Roles.size(), 1u);
    EXPECT_EQ(roles.Roles[0]->Name, "Anna");
    EXPECT_EQ(roles.Roles[0]->Level, 1);
    EXPECT_NE(roles.Roles[0]->Dress, 0) << "what it wears, for the stage of the roles";
    EXPECT_NE(roles.Roles[0]->Weapon, 0);

    // The key of the older login no longer opens anything.
    WirePlayer late(server, util);
    late.login = player.login;
    EXPECT_EQ(late.EnterGame(role.ID), sample::ENTER_GAME_NOT_LOGGED_IN);
}

// What a player is told depends on whether the game has loaded the map and on knownIds, the
// objects it knows already. S_QUERY_ITEM_RESULT stands four times in the first list because
// IsSupersetOf needs a separate message for each entry.
TEST_F(SampleMaps, PlayersSeeObjectsAndEachOther) {
    // Features send further messages.
    EXPECT_THAT(anna.Answers(),
                testing::IsSupersetOf(std::vector<int16_t>{
                    NetMsgDef::S_MEINFO, NetMsgDef::S_ROLEATTRINFO, NetMsgDef::S_WORLDLEVEL, NetMsgDef::S_SET_PK_RULE,
                    NetMsgDef::S_SKILL_LIST_RESULT, NetMsgDef::S_SKILL_CDLIST, NetMsgDef::S_QUERY_ITEM_RESULT,
                    NetMsgDef::S_QUERY_ITEM_RESULT, NetMsgDef::S_QUERY_ITEM_RESULT, NetMsgDef::S_QUERY_ITEM_RESULT,
                    NetMsgDef::S_UPDATEMAGICKEYINFO, NetMsgDef::S_RIDE_INFO, NetMsgDef::S_StatueInfo,
                    NetMsgDef::S_ENTERSCENE}));
    Load(anna);
    auto seen = anna.Answers();
    EXPECT_EQ(seen[0], NetMsgDef::S_MAINPLAYERENTERSCENE);
    EXPECT_EQ(Count(seen, NetMsgDef::S_OBJENTERSCENE), RoleOf("anna").knownIds.size());
    EXPECT_THAT(RoleOf("anna").knownIds, testing::Not(Contains(bertsRole))) << "he still loads the map";
    // The game asks again when it has made its player's body anew.
    Load(anna);
    // knownIds outlasts the second request, so no object is announced again.
    EXPECT_EQ(Count(anna.Answers(0), NetMsgDef::S_OBJENTERSCENE), 0u);

    Load(bert);
    seen = bert.Answers();
    EXPECT_EQ(Count(seen, NetMsgDef::S_OBJENTERSCENE), RoleOf("bert").knownIds.size());
    EXPECT_THAT(RoleOf("anna").knownIds, Contains(bertsRole));
    anna.Answers();
    SendStop(bert, 31000, 24000);
    // Others in the map can stop as well and use the same message, so theirs are passed over until
    // Bert's comes.
    auto stop = anna.Await<MsgData_sOtherMoveStop>(NetMsgDef::S_OTHERMOVESTOP);
    while (stop.RoleID != bertsRole) stop = anna.Await<MsgData_sOtherMoveStop>(NetMsgDef::S_OTHERMOVESTOP);
    EXPECT_EQ(stop.StopX, 31000);

    bert.Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
    EXPECT_THAT(bert.Answers(),
                testing::IsSupersetOf(std::vector<int16_t>{NetMsgDef::S_ROLEINFO, NetMsgDef::S_LEAVE_GAME}));
    EXPECT_EQ(anna.Await<MsgData_sSceneObjectLeaveNotify>(NetMsgDef::S_OBJLEAVESCENE).ObjectID,
              static_cast<uint64_t>(bertsRole));
    // The connection stays open after leaving the game, so a late movement can still arrive. It is
    // logged and ignored.
    SendStop(bert, 0, 0);
    bert.Answers();
    EXPECT_THAT(Log(), HasSubstr("C_MOVESTOP 3006 is ignored: its player is not in the game"));
}

TEST_F(SampleMaps, MonstersRoamNearHomeWithFewPackets) {
    sample::EnterMap(world, RoleOf("anna"), Monster(101).map->data->start);
    // The count starts before the map is loaded, so the limit of 160 below includes the packets of
    // loading. Over 20 rounds that is 8 a round.
    anna.packetCount = 0;
    Load(anna);
    anna.Answers();
    size_t walks = 0;
    for (int second = 0; second < 20; ++second) walks += Count(anna.Answers(10), NetMsgDef::S_OTHERMOVETO);
    EXPECT_GT(walks, 4u);
    EXPECT_LE(anna.packetCount, 160);
    for (const sample::Thing& thing : RoleOf("anna").map->things) {
        if (thing.monster && thing.data) {
            // A monster's home may lie up to spread away from spawnPlace, and it may stray by
            // leash from there. With a spread of 3 and a leash of 6, the limit is 9.
            EXPECT_LE(sample::Distance(thing.place.at, thing.data->spawnPlace.at),
                      thing.monster->leash + thing.data->spread);
        }
    }
}

TEST_F(SampleMaps, TeleportsAndPortalsChangeMapIfAllowed) {
    Load(anna);
    auto teleport = [&](int32_t map) {
        MsgData_cTeleport request;
        request.MapID = map;
        request.X = 7;
        anna.Send(NetMsgDef::C_TELEPORT, request);
        return anna.Await<MsgData_sTeleportResult>(NetMsgDef::S_TELEPORT_RESULT).Result;
    };
    EXPECT_EQ(teleport(999), sample::TELEPORT_REFUSED);
    EXPECT_EQ(teleport(2001), sample::TELEPORT_REFUSED);  // only by way of the cross server
    sample::Thing loot;
    loot.id = world.nextObjectId++;
    loot.kind = EnEntType_Item;
    loot.place.at = {8, 1};
    loot.map = RoleOf("anna").map;
    loot.owner = annasRole;
    loot.map->things.push_back(loot);
    PutAt(RoleOf("anna"), {7, 1});
    // Lets the server show her the loot before she teleports. Otherwise it would be new to her
    // anyway, and the count below would prove nothing.
    anna.Answers(2);
    // 1001 is the map she is in, so she gets a new position instead of a new scene. The loot has
    // to be announced again, but nothing else, hence exactly one object below.
    EXPECT_EQ(teleport(1001), sample::TELEPORT_OK);
    EXPECT_EQ(anna.Await<MsgData_sChangePos>(NetMsgDef::S_CHANGE_POS).PosX, 7);
    EXPECT_EQ(Count(anna.Answers(), NetMsgDef::S_OBJENTERSCENE), 1u) << "her game has cleared the loot away";

    // Searched after the loot has been added, because push_back may invalidate iterators into
    // things.
    auto portal = std::ranges::find_if(world.maps.front().things,
                                       [](const auto& thing) { return thing.data && thing.data->to.has_value(); });
    auto use = [&](int64_t id) {
        MsgData_cStructDef request;
        request.cID = id;
        anna.Send(NetMsgDef::C_STRUCT_DEF, request);
        return anna.Await<MsgData_sStructDefResult>(NetMsgDef::S_STRUCT_DEF).result;
    };
    EXPECT_EQ(use(annasRole), USE_THING_NONE);
    EXPECT_EQ(use(portal->id), USE_THING_TOO_FAR);
    PutAt(RoleOf("anna"), {30, 57});
    EXPECT_EQ(use(portal->id), USE_THING_OK);
    EXPECT_EQ(anna.Await<MsgData_sEnterScene>(NetMsgDef::S_ENTERSCENE).MapID, 1003);
    // The winter field asks for level 4.
    EXPECT_EQ(teleport(1002), sample::TELEPORT_REFUSED);
    RoleOf("anna").attributes[eaLevel] = 4;
    EXPECT_EQ(teleport(1002), sample::TELEPORT_OK);
    world.testers = {"anna"};
    EXPECT_EQ(teleport(2001), sample::TELEPORT_OK) << "testers get everywhere";
}

// A map that a game can't load must not lock its player out, so a login can lead back to an
// earlier map. Being put into a map by EnterMap doesn't count as having loaded it.
TEST_F(SampleMaps, LoginFallsBackFromUnloadableMap) {
    Load(anna);
    anna.Answers();
    // The connection ends on return, without a word that the map has been loaded. To the server
    // this looks like a game that ended while loading.
    auto logInAnew = [&] {
        WirePlayer again(server, util);
        again.LogIn("anna");
        again.EnterGame(annasRole);
        return again.Await<MsgData_sEnterScene>(NetMsgDef::S_ENTERSCENE).MapID;
    };
    sample::EnterMap(world, RoleOf("anna"), {1003, {47, 45}});
    EXPECT_EQ(logInAnew(), 1001);
    EXPECT_EQ(logInAnew(), 1001) << "nor has this one loaded anything";
    sample::EnterMap(world, RoleOf("anna"), {1003, {47, 45}});
    sample::EnterLoadedMap(world, RoleOf("anna"));
    EXPECT_EQ(logInAnew(), 1003);
    EXPECT_EQ(logInAnew(), 1003) << "his game may have ended for another reason";
    {
        // Here the game says goodbye by C_LOGOUT without having loaded the map. Unlike a lost
        // connection, this gives up 1003 at once.
        WirePlayer again(server, util);
        again.LogIn("anna");
        again.EnterGame(annasRole);
        again.Send(NetMsgDef::C_LOGOUT, MsgData_cLogout());
        again.Answers();
    }
    EXPECT_EQ(logInAnew(), 1001) << "his game has given up the map where he was last";

    sample::EnterMap(world, RoleOf("anna"), {1003, {47, 45}});
    sample::EnterLoadedMap(world, RoleOf("anna"));
    // Nobody has loaded 1011. The first login still goes there; since that game ends without
    // loading it, the second returns to 1003, which was loaded before.
    sample::Visit(RoleOf("anna"), {1011, {20, 8}}, *world.FindMap(1011));
    EXPECT_EQ(logInAnew(), 1011) << "his game may have ended for another reason";
    EXPECT_EQ(logInAnew(), 1003);
}

// The three connections share the key of one login, so it has to stay valid as the player moves
// between them, even after a refusal.
TEST_F(SampleMaps, CrossServerVisitReturnsToSamePlace) {
    Load(anna);
    anna.Answers();
    PutAt(RoleOf("anna"), {3, 4});
    WirePlayer away(server, util);
    away.login = anna.login;
    EXPECT_EQ(away.EnterGame(annasRole, 7), sample::ENTER_GAME_NO_SUCH_ACTIVITY);
    EXPECT_EQ(away.EnterGame(annasRole, 1), sample::ENTER_GAME_OK);
    EXPECT_EQ(away.Await<MsgData_sEnterScene>(NetMsgDef::S_ENTERSCENE).MapID, 2001);
    EXPECT_FALSE(anna.Read());
    WirePlayer home(server, util);
    home.login = anna.login;
    EXPECT_EQ(home.EnterGame(annasRole), sample::ENTER_GAME_OK);
    auto enter = home.Await<MsgData_sEnterScene>(NetMsgDef::S_ENTERSCENE);
    EXPECT_EQ(enter.MapID, 1001);
    EXPECT_EQ(enter.PosX, 3);
}

TEST_F(SampleMaps, RandomRequestsDoNotCrashServer) {
    sample::Client& client = *world.accounts.at("bert").client;
    MsgData_cLogin login;
    login.Account = "bert";
    MsgData_cEnterGame enter;
    enter.SelectedRole = bertsRole;
    std::mt19937 random(1);
    int played = 0;
    for (int round = 0; round < 50; ++round) {
        for (const MsgInfo& info : AllMsgInfos()) {
            if (!info.fromClient || !info.type) continue;
            NetWriteBuffer body;
            // A packed default message gives the body its right length, so the noise isn't refused
            // for its size before it reaches the handler.
            NewMsg(info.type())->pack(body);
            RecvBuffer message;
            message.cmd = info.cmd;
            message.data.assign(body.Written().begin(), body.Written().end());
            // About two of three bytes become zero, so that small and empty values are frequent. A
            // field of four bytes is zero in about one case of five, as two thirds to the power of
            // four are 16/81.
            for (uint8_t& byte : message.data) byte = random() % 3 ? 0 : static_cast<uint8_t>(random());
            message.body = message.data;
            if (client.role) {
                ++played;
            } else {
                // An earlier request has taken Bert out of the game. He enters again with the key
                // that this new login has made, so loginKey must be read after LogIn.
                sample::LogIn(world, client, login);
                enter.AccountGUID = client.account->loginKey;
                sample::EnterGame(world, client, enter);
            }
            try {
                sample::Handle(world, client, message);
            } catch (const MsgError&) {
            }
        }
        // Takes the answers away after each round, because a game that doesn't read is
        // disconnected in the end.
        bert.Answers();
    }
    EXPECT_GT(played, 5000);
    Load(anna);
    EXPECT_GT(Count(anna.Answers(), NetMsgDef::S_OBJENTERSCENE), 0u);
}

TEST_F(SampleMaps, MisbehavingClientsAreDisconnected) {
    Load(anna);
    Load(bert);
    // 1e300 is beyond the range of a float, but 1e37 is within it, as that ends near 3.4e38. It
    // has to be refused all the same.
    for (const double direction : {std::nan(""), 1e300, 1e37}) {
        WirePlayer eve(server, util);
        eve.LogIn("eve");
        const sample::Account& account = world.accounts.at("eve");
        const int64_t role = account.roles.empty() ? eve.CreateRole("Eve").ID : account.roles[0].id;
        eve.EnterGame(role);
        Load(eve);
        MsgData_cChangeDir turn;
        turn.Dir = direction;
        eve.Send(NetMsgDef::C_CHANGEDIR, turn);
        bert.Answers(5);
        EXPECT_THAT(Log(), HasSubstr("Dir is infinite"));
        EXPECT_EQ(account.client, nullptr);
        EXPECT_TRUE(std::isfinite(account.roles[0].place.facing)) << "or nothing can be saved any more";
    }

    // A game that sends requests without end and never reads is disconnected.
    sample::Client& client = *world.accounts.at("bert").client;
    MsgData_sChangePos answer;
    // Bert doesn't read, so the answers pile up. The condition asks the account first, because the
    // reference client must not be used once the server has let go of the connection.
    for (int i = 0; i < 2'000'000 && world.accounts.at("bert").client; ++i) {
        client.SendAlone(NetMsgDef::S_CHANGE_POS, answer);
        // However much is waiting, SendAlone must not close the connection itself, since a handler
        // that called it may still work with the client. That is left to Step, which runs after
        // each 100000 answers.
        ASSERT_FALSE(client.IsClosed()) << "while a request of it may be under way";
        if (i % 100'000 == 99'999) server.Step(0.1);
    }
    EXPECT_EQ(world.accounts.at("bert").client, nullptr);
}

TEST(SampleAccounts, RolesSurviveServerRestart) {
    engine::TempFolder folder;
    const std::string file = folder / "accounts.json";
    int64_t id = 0;
    {
        // This world saves its accounts when the block ends, and only then can the second one read
        // them.
        sample::World world("sample/content", file);
        sample::Account& account = world.accounts["anna"];
        account.guid = world.nextRoleId++;
        sample::Role role = world.MakeRole("Anna \"A\"", 2);
        id = role.id;
        // The level belongs to the role and is read back. The speed follows from the job, so after
        // the restart the 5000 has given way to the 5 of the job's data.
        role.attributes = {{eaLevel, 3}, {eaSpeed, 5000}};
        role.place = {1002, {1.5f, -2}, 90};
        account.roles.push_back(role);
        role.place = {1011, {20, 20}, 0};  // in the old mine, whose way out ends with the server
        account.roles.push_back(role);
    }
    sample::World world("sample/content", file);
    EXPECT_EQ(world.accounts.at("anna").roles.at(1).place.map, 1001);
    const sample::Role& role = world.accounts.at("anna").roles.at(0);
    EXPECT_EQ(role.name, "Anna \"A\"");
    EXPECT_EQ(role.attributes.at(eaLevel), 3);
    EXPECT_EQ(role.attributes.at(eaSpeed), 5) << "as the job's data says";
    EXPECT_EQ(role.place.map, 1002);
    EXPECT_EQ(role.place.at.x, 1.5f);
    // The counter must be past the ids in the file, or a new role could get the id of an old one.
    EXPECT_GT(world.nextRoleId, id);
}

TEST(SampleAccounts, NewRoleIsSavedAtOnce) {
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    engine::TempFolder folder;
    sample::World world("sample/content", folder / "accounts.json");
    sample::GameServer server(world, util);
    server.Step(1);
    WirePlayer anna(server, util);
    anna.LogIn("anna");
    const int64_t id = anna.CreateRole("Anna").ID;
    server.Step(0.1);
    // Copies the file while the first world still lives, as if the server had been killed now. The
    // end of a world saves too, and would hide that the new role wasn't saved at once.
    engine::files::Copy(folder / "accounts.json", folder / "killed.json");

    sample::World next("sample/content", folder / "killed.json");
    sample::GameServer restarted(next, util);
    WirePlayer again(restarted, util);
    MsgData_cReconnect request;
    request.Account = "anna";
    request.Cookie = world.accounts.at("anna").cookie;
    request.RoleID = id;
    request.Status = 1;
    again.Send(NetMsgDef::C_RECONNECT, request);
    EXPECT_EQ(again.Await<MsgData_sReconnect>(NetMsgDef::S_RECONNECT).Result, RESUME_FAILED) << "nobody else plays her";
    EXPECT_EQ(next.accounts.at("anna").roles.front().id, id);
}

TEST(SampleAccounts, PlayersAreWarnedWhenSavingFails) {
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    engine::TempFolder folder;
    sample::World world("sample/content", folder / "accounts.json");
    // Made after the world has been loaded, so that loading succeeds and only the later saving
    // fails.
    engine::files::CreateFolder(folder / "accounts.json");  // no file can take its place
    sample::GameServer server(world, util);
    WirePlayer anna(server, util);
    anna.LogIn("anna");
    anna.EnterGame(anna.CreateRole("Anna").ID);
    anna.Send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
    anna.pace = 1;
    EXPECT_EQ(anna.Await<MsgData_sChatSysNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE).ID, sample::NOTICE_NOT_SAVED);
}

// An account belongs to the first game that proves itself. Its name alone opens it to nobody.
TEST(SampleAccounts, AccountRejectsWrongLoginProof) {
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    engine::TempFolder folder;
    const std::string file = folder / "accounts.json";
    // The first round starts without a file and the second reads what the first has left, so the
    // proof has to hold over a restart.
    for (const bool restarted : {false, true}) {
        sample::World world("sample/content", file);
        sample::GameServer server(world, util);
        if (!restarted) world.accounts["anna"].name = "anna";  // of a time without proofs
        WirePlayer anna(server, util), eve(server, util);
        EXPECT_EQ(anna.LogIn("anna", "hers").ResultCode, sample::LOGIN_OK);
        for (const char* proof : {"", "another"})
            EXPECT_EQ(eve.LogIn("anna", proof).ResultCode, sample::LOGIN_NOT_HIS) << restarted;
        EXPECT_NE(world.accounts.at("anna").client, nullptr) << "nobody has thrown her out";
    }
    EXPECT_THAT(engine::files::ReadText(file), testing::Not(HasSubstr("hers")));
}

TEST_F(SampleMaps, IdleConnectionsDoNotBlockLogins) {
    std::deque<WirePlayer> silent;
    for (int i = 0; i < 200; ++i) {
        silent.emplace_back(server, util);
        if (i % 20 == 0) server.Step(0);
    }
    server.Step(0);
    // With Anna's and Bert's, 202 connections have been opened. Silent ones have to give way,
    // while a player who is logged in stays.
    EXPECT_LT(server.Clients().size(), 60u);
    EXPECT_NE(world.accounts.at("anna").client, nullptr);
    WirePlayer friendOfHers(server, util);
    EXPECT_EQ(friendOfHers.LogIn("carl").ResultCode, sample::LOGIN_OK);
    // When one host has many accounts without a role, these make room, and not the one of another host.
    world.accounts["far"].host = "elsewhere";
    // The guests get Carl's host, which is also the one Dora comes from. Her login therefore meets
    // a host with more than 250 accounts without a role, and has to make room among these.
    for (int i = 0; i < 250; ++i) world.accounts["guest" + std::to_string(i)].host = world.accounts.at("carl").host;
    WirePlayer next(server, util);
    EXPECT_EQ(next.LogIn("dora").ResultCode, sample::LOGIN_OK);
    EXPECT_TRUE(world.accounts.contains("far"));
    EXPECT_FALSE(world.accounts.contains("guest0")) << "he has never made a role";
}

TEST_F(SampleMaps, DisconnectedRoleWaitsFiveMinutes) {
    for (WirePlayer* player : {&anna, &bert}) {
        Load(*player);
        player->Answers();
    }
    std::map<std::string, std::string> cookies;
    for (const auto& [name, account] : world.accounts) cookies[name] = account.cookie;
    // Resumes over a new connection that ends on return, which leaves the role without a game
    // again. With status 1 a role in the game is resumed and its objects are shown anew; with
    // status 0 no role is named and none are shown.
    auto resume = [&](const char* account, int64_t role, int8_t status = 1) {
        WirePlayer player(server, util);
        MsgData_cReconnect request;
        request.Account = account;
        request.Cookie = cookies[account];
        request.RoleID = role;
        request.Status = status;
        player.Send(NetMsgDef::C_RECONNECT, request);
        auto result = player.Await<MsgData_sReconnect>(NetMsgDef::S_RECONNECT).Result;
        bool shown = Count(player.Answers(), NetMsgDef::S_OBJENTERSCENE) > 0;
        EXPECT_EQ(shown, result == RESUME_OK && status == 1);
        return result;
    };
    EXPECT_EQ(resume("anna", annasRole), RESUME_OK);
    EXPECT_EQ(resume("anna", bertsRole), RESUME_GONE);
    EXPECT_EQ(resume("carl", annasRole), RESUME_GONE);
    EXPECT_EQ(resume("anna", 0, 0), RESUME_OK);
    // The server has to notice the lost connection before the time jumps, or the wait would not
    // have begun yet.
    WaitForClients(2);
    // 299 seconds are just below the 300 of five minutes, and the 301 further down just above. The
    // resume in between starts the wait afresh, so the two steps don't add up.
    server.Step(299);
    EXPECT_EQ(resume("anna", annasRole), RESUME_OK);
    WaitForClients(2);
    server.Step(301);
    EXPECT_EQ(resume("anna", annasRole), RESUME_GONE);
    MsgData_cLogout logout;
    bert.Send(NetMsgDef::C_LOGOUT, logout);
    bert.Answers();
    EXPECT_EQ(resume("bert", 0, 0), RESUME_GONE);

    // A connection that has logged in can't take another account over.
    MsgData_cReconnect second;
    second.Account = "anna";
    second.Cookie = cookies["anna"];
    second.Status = 0;
    WirePlayer greedy(server, util);
    greedy.LogIn("carl");
    greedy.Send(NetMsgDef::C_RECONNECT, second);
    EXPECT_EQ(greedy.Await<MsgData_sReconnect>(NetMsgDef::S_RECONNECT).Result, RESUME_GONE);

    // When two devices log in, the later one plays on.
    WirePlayer later(server, util);
    // A new login makes a new cookie, so the copy in cookies fails until it is read from the world
    // again.
    later.LogIn("anna");
    EXPECT_EQ(resume("anna", 0, 0), RESUME_GONE);
    cookies["anna"] = world.accounts.at("anna").cookie;
    EXPECT_EQ(resume("anna", 0, 0), RESUME_OK);
}

// Worlds with hardly anything in them.
class MinimalWorlds : public testing::Test {
protected:
    MinimalWorlds() {
        for (const char* part : {"Data/skill", "Lua/Config"}) engine::files::CreateFolder(folder / part);
        engine::files::Write(folder / "Data/skill/SkillClassDisplayDesc.xml", "<root/>");
    }
    // Writes a small set of tables that loads, followed by the test's own text. Lua runs from top
    // to bottom, so that text can replace or clear what stands before it, as "t_map = nil" does.
    void Write(const std::string& tables) const {
        engine::files::Write(folder / "Lua/Config/Tables.lua", R"(
            t_map = {[7] = {start = {30, 30}}}
            t_playerinfo = {[1] = {attributes = {MaxHP = 100}}}
            ConfigData = {
                ItemConfig = {BagInitSize = 5},
                FightConfig = {hitChance = 1, hitShare = 0, critShare = 0, critTimes = 1, spread = 0, defence = 1,
                               recovers = 1, fightLasts = 1, bodyStays = 1, dropStays = 1, pickUpReach = 1},
            })" + tables);
    }
    const engine::TempFolder folder;
};

// A world needs a map and a job. If it leaves out pets, the arena or training, its players do without them.
TEST_F(MinimalWorlds, MinimalTablesWorkAndFaultyTablesAreRefused) {
    Write("t_arena, t_forge = {}, {}");
    sample::World world(folder.Path());
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    sample::GameServer server(world, util);
    WirePlayer anna(server, util);
    anna.LogIn("anna");
    EXPECT_EQ(anna.EnterGame(anna.CreateRole("Anna").ID), sample::ENTER_GAME_OK);
    anna.Send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
    anna.Send(NetMsgDef::C_ARENALIST, MsgData_cReqArenaList());
    anna.Send(NetMsgDef::C_RIDE_LEVEL_UP, MsgData_cRideLvlUp());
    sample::Role& role = world.accounts.at("anna").roles.front();
    sample::ReviveRole(world, role);
    anna.Answers(20);
    EXPECT_TRUE(role.hasLoadedMap);
    EXPECT_TRUE(role.buffs.empty());
    EXPECT_EQ(role.bagSizes.at(sample::BAG_COMMON), 5);
    // The tables give the job no speed, so the server has to supply one, or she couldn't move.
    EXPECT_GT(role.Get(eaSpeed), 0);

    // Each pair holds Lua text that spoils the good tables, and a part of the expected error. The
    // error names the spot for whoever writes the content: of the ids 11 and 12 the first row
    // passes, so t_routechest[2].id is named. A count of 3e9 is more than a 32 bit number can
    // hold. Some cases add a row such as t_monster = {{}} so that loading gets as far as the fault
    // they are about.
    for (auto [tables, lacks] :
         {std::pair("t_map = nil", "t_map"),
          {"t_playerinfo = nil", "t_playerinfo"},
          {"ConfigData.FightConfig = nil", "ConfigData.FightConfig"},
          {"t_playerinfo[1].attributes.MaxHP = -5", "t_playerinfo[1].attributes: "},
          {"t_monster = {{attributes = {Attack = 5}}}", "t_monster[1].attributes: MaxHP"},
          {"t_map[7].start = nil", "t_map[7].start: this is missing"},
          {"t_item = {[3] = {price = -9}}", "t_item[3].price: "},
          {"t_equip = {[3] = {pos = 10}}", "t_equip[3].pos: "},
          {"t_item = {[3] = {repeats = 0}}", "t_item[3].repeats: "},
          {"t_routechest = {{id = 11}, {id = 12}}", "t_routechest[2].id: this can be 1 to 11, not 12"},
          {"t_dungeon = {{kind = 'resources', id = 2, map = 7}}", "t_dungeon[1]: its id"},
          {"t_monster = {{}} t_dungeon = {{kind = 'boss', id = 3, map = 7, waves = {{{monster = 1, at = {9, 9}}}}}} "
           "t_dungeon[2] = t_dungeon[1]",
           "t_dungeon[2]: another dungeon of this kind has the id 3"},
          {"t_guest = {{name = 'Finn', map = 7, at = {9, 9}, routine = {{rest = 1}}}}", "t_guest[1].job: "},
          {"t_hero = {{}} ConfigData.FightConfig.pet = 1", "petFights"},
          {"t_skill = {{ofKey = true}}", "t_skill[1]: a magic key"},
          {"t_portal = {{}} t_map[7].things = {{portal = 1, at = {9, 9}, to = {9, 9}}}", "t_portal[1].targetMap: "},
          {"t_monster = {{}} t_map[7].things = {{monster = 1, at = {9, 9}, count = 3e9}}",
           "t_map[7].things[1].count: "},
          {"t_monster = {{drops = {{chance = 1}}}}", "t_monster[1].drops[1].item: "},
          {"t_monster = {{}} t_crownboss = {{bossId = 1}}", "t_crownboss[1].mapId: "},
          {"t_arena = {map = 7, at = {9, 9}, opponent = {9, 9}, fighters = {{name = 'Finn', steered = true}}}",
           "t_arena.fighters[1].monster: "},
          {"t_shop = {{price = 1}}", "t_shop[1].itemId: "},
          {"t_monster = {{level = '1'}}",
           "t_monster[1].level: this must be a number, but is a text; write it without quotes"},
          {"t_monster = {{skill_id = '1,fire'}} t_skill = {{}}", "t_monster[1].skill_id: \"fire\" is "},
          {"t_skill = {{power = 1, skillDisplayID = 9}}", "for its skillDisplayID 9; add one"},
          {"t_skill = {{area = 'lines'}}", "around, fan, aim, line, chain or friends, not \"lines\""},
          {"t_quest = {{kind = 99}}", "t_quest[1].kind: this can be 1, 2, 4, 5, 6 or 14 on this server, not 99"},
          {"t_quest = {{kind = 14, questGoals = '8'}}", "t_quest[1].questGoals: t_dungeon_quest has no row 8"},
          {"t_quest = {{kind = 1, questGoals = '', given = true}}", "t_quest[1].given: "},
          {"t_monster = {{}} t_quest = {{kind = 2, questGoals = '1,4#1,2'}}", "t_quest[1].questGoals: "},
          {"t_monster = {{}} t_dungeon = {{kind = 'boss', map = 7, waves = {{monster = 1}}}}",
           "t_dungeon[1].waves[1]: "},
          {"t_npc = {{}} t_dungeon = {{kind = 'boss', map = 7, waves = {{{npc = 1, at = {9, 9}}}}}}",
           "t_dungeon[1].waves[1][1]: "},
          {"t_npc = {{}} t_map[7].activity = 1 t_activity = {{boss = {npc = 1, at = {9, 9}}}}",
           "t_activity[1].boss: "}}) {
        // Writes the whole file anew, so no case inherits the fault of the one before.
        Write(tables);
        try {
            const sample::World refused(folder.Path());
            ADD_FAILURE() << tables;
        } catch (const std::runtime_error& failure) {
            EXPECT_THAT(failure.what(), HasSubstr(lacks));
        }
    }
}

// These columns can have several groups, with '#' between them. The server uses the first one.
TEST_F(MinimalWorlds, OnlyFirstShieldAndQuestMonsterAreRead) {
    Write(R"(t_monster = {{boss_shield = "3000,500,10#10000,200,5"}, {}} t_dungeon_quest = {{monster = "1,4#2,6"}}
             t_quest = {{kind = 14, questGoals = "1", place = {map = 7}}})");
    const sample::World world(folder.Path());
    const sample::ShieldData& shield = world.data.monsters.at(1).shield;
    // The first number counts in ten-thousandths: 3000 of 10000 is 0.3.
    EXPECT_DOUBLE_EQ(shield.healthShare, 0.3);
    EXPECT_DOUBLE_EQ(shield.capacity, 500);
    EXPECT_DOUBLE_EQ(shield.seconds, 10);
    // The 4 comes from "1,4"; the second group would give 6.
    EXPECT_EQ(world.data.story.at(0).count, 4);
}

// A monster that was called calls nobody: one that calls its own kind would fill the map.
TEST_F(MinimalWorlds, CalledMonstersCannotCallHelpers) {
    Write(R"(t_monster = {{attributes = {MaxHP = 9}}} t_skill = {{helper = 1, helpers = 2}}
             t_map[7].things = {{monster = 1, at = {9, 9}}})");
    sample::World world(folder.Path());
    sample::Map& map = world.maps.front();
    for (size_t caster : {0, 1}) {
        // Caster 0 is the map's own monster and calls two, which makes three things. Caster 1 is
        // one of those; if it could call as well, there would be five. It is looked up anew in
        // each round, as things has grown.
        sample::SummonHelpers(world, map.things.at(caster), world.data.skills.at(1));
        sample::AddNewThings(map);
        EXPECT_EQ(map.things.size(), 3);
    }
}

TEST_F(MinimalWorlds, BagHoldsUnlimitedStacks) {
    // 2147483647 is the largest signed 32 bit number. Adding the 5 to it would overflow, so the
    // room in the bag must not be worked out by such a sum.
    Write("t_item = {{repeats = 2147483647}}");
    sample::World world(folder.Path());
    sample::Role role = world.MakeRole("Anna", 1);
    EXPECT_TRUE(sample::Give(world, role, 1, 5));
}

TEST_F(MinimalWorlds, KillQuestsCountGrownMonsters) {
    Write(R"(t_monster = {[1] = {attributes = {MaxHP = 9}}, [2] = {young = 1, attributes = {MaxHP = 99}}}
             t_quest = {[5] = {kind = 2, questGoals = "1,3"}})");
    sample::World world(folder.Path());
    sample::Role role = world.MakeRole("Anna", 1);
    // The row in "now" is quest 5, with its kills as the third number. Monster 2 is the grown form
    // of monster 1, so one kill of each raises it from 0 to 2, still short of the 3 asked for.
    sample::quests.read(world, role,
                        engine::Json::Parse(R"({"now": [[5, 1, 0, 0]], "done": [], "day": 0, "rounds": 0})"));
    for (int32_t monster : {1, 2}) sample::CountKill(world, role, monster);
    EXPECT_THAT(sample::quests.write(role).Write(), HasSubstr("[5,1,2,0]"));
}

}  // namespace
