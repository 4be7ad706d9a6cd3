#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "LogLines.h"
#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "net/MsgError.h"
#include "net/MsgInfo.h"
#include "net/msg/Player.h"
#include "sample/WirePlayer.h"
#include "server/Handlers.h"
#include "server/Login.h"
#include "server/Maps.h"

namespace {

using namespace QEND;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class SampleServer : public testing::Test {
protected:
    std::string Log() {
        std::string text;
        for (const std::string& line : log.Take()) text += line + '\n';
        return text;
    }

    void WaitForClients(size_t count) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (server.Clients().size() != count && std::chrono::steady_clock::now() < end) server.Step(0);
        ASSERT_EQ(server.Clients().size(), count);
    }

    LogLines log;
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    sample::World world{"sample/server/data"};
    sample::GameServer server{world, util};
};

TEST_F(SampleServer, ClosesAConnectionForABadPacket) {
    using Bytes = std::vector<uint8_t>;
    auto packet = [](WirePlayer& player) {
        MsgData_cLogin request;
        request.Account = "anna";
        return player.Packet(NetMsgDef::C_LOGIN, request);
    };
    auto heartbeat = [](WirePlayer& player, int16_t cmd) { return player.Packet(cmd, MsgData_cHeartBeat()); };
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
             return bytes[5] = 0xFF, bytes;
         }},
        {"body of 16777",
         [&](auto& player) {
             Bytes bytes = packet(player);
             return bytes[5] = 1, bytes;
         }},
        {"packet 2 came in the place of 1", [&](auto& player) { return player.index = 2, packet(player); }},
        {"no request 12345", [&](auto& player) { return heartbeat(player, 12345); }},
        {"no request S_HEART_BEAT 7136", [&](auto& player) { return heartbeat(player, NetMsgDef::S_HEART_BEAT); }},
        {"C_LOGIN 1001: ", [&](auto& player) { return heartbeat(player, NetMsgDef::C_LOGIN); }},
        {"C_LOGOUT 1903 has 389 bytes too many",
         [&](auto& player) { return player.Packet(NetMsgDef::C_LOGOUT, MsgData_cLogin()); }},
    };
    WirePlayer witness(server, util);
    for (const auto& test : cases) {
        WirePlayer player(server, util);
        player.Write(test.bytes(player));
        EXPECT_FALSE(player.Read()) << test.log;
        EXPECT_THAT(Log(), HasSubstr(test.log));
    }
    EXPECT_EQ(witness.LogIn("anna").ResultCode, 0);
}

TEST_F(SampleServer, ReadsPacketsHoweverTheyArrive) {
    WirePlayer player(server, util);
    MsgData_cHeartBeat request;
    std::vector<uint8_t> bytes;
    for (request.Time = 1; request.Time <= 3; ++request.Time) {
        auto packet = player.Packet(NetMsgDef::C_HEART_BEAT, request);
        bytes.insert(bytes.end(), packet.begin(), packet.end());
    }
    std::span<const uint8_t> rest(bytes);
    for (size_t size : {5, 11, 1, 20, 35}) {
        player.Write(rest.first(size));
        server.Step(0);
        rest = rest.subspan(size);
    }
    for (int64_t time = 1; time <= 3; ++time)
        EXPECT_EQ(player.Await<MsgData_sHeartBeat>(NetMsgDef::S_HEART_BEAT).Time, time);
}

TEST_F(SampleServer, AccountsAndRoles) {
    WirePlayer player(server, util);
    EXPECT_EQ(player.LogIn("").ResultCode, sample::LOGIN_NO_NAME);
    EXPECT_EQ(player.EnterGame(1), sample::ENTER_GAME_NOT_LOGGED_IN);
    player.LogIn("anna");
    EXPECT_EQ(player.CreateRole("").Result, sample::CREATE_ROLE_BAD_NAME);
    EXPECT_EQ(player.CreateRole("x]y").Result, sample::CREATE_ROLE_BAD_NAME);
    EXPECT_EQ(player.CreateRole("Anna", 9).Result, sample::CREATE_ROLE_NO_SUCH_JOB);
    auto role = player.CreateRole("Anna", 2);
    EXPECT_EQ(role.Result, sample::CREATE_ROLE_OK);
    EXPECT_EQ(player.CreateRole("Anna").Result, sample::CREATE_ROLE_NAME_TAKEN);
    EXPECT_EQ(player.EnterGame(role.ID + 1), sample::ENTER_GAME_NO_SUCH_ROLE);

    WirePlayer again(server, util);
    EXPECT_EQ(again.LogIn("anna").RoleCount, 1);
    EXPECT_THAT(Log(), HasSubstr("its player came by another connection"));
    auto roles = again.Await<MsgData_sRoleInfo>(NetMsgDef::S_ROLEINFO);
    ASSERT_EQ(roles.Roles.size(), 1u);
    EXPECT_EQ(roles.Roles[0]->Name, "Anna");
    EXPECT_EQ(roles.Roles[0]->Level, 1);

    // The key of the older login no longer opens anything.
    WirePlayer late(server, util);
    late.login = player.login;
    EXPECT_EQ(late.EnterGame(role.ID), sample::ENTER_GAME_NOT_LOGGED_IN);
}

// Two players in the first map.
class SampleMaps : public SampleServer {
protected:
    SampleMaps() {
        for (WirePlayer* player : {&anna, &bert}) {
            std::string name = player == &anna ? "anna" : "bert";
            player->LogIn(name);
            int64_t role = player->CreateRole(name).ID;
            EXPECT_EQ(player->EnterGame(role), sample::ENTER_GAME_OK);
            (player == &anna ? annasRole : bertsRole) = role;
        }
    }
    void Load(WirePlayer& player) { player.Send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene()); }
    void Move(WirePlayer& player, int32_t x, int32_t y) {
        MsgData_cMoveStop stop;
        stop.StopX = x;
        stop.StopY = y;
        player.Send(NetMsgDef::C_MOVESTOP, stop);
    }
    static size_t Count(const std::vector<int16_t>& ids, int16_t id) { return std::ranges::count(ids, id); }

    WirePlayer anna{server, util}, bert{server, util};
    int64_t annasRole = 0, bertsRole = 0;
};

TEST_F(SampleMaps, ShowWhatIsInThem) {
    const size_t things = world.maps[0].things.size();
    EXPECT_EQ(anna.Answers(),
              (std::vector<int16_t>{NetMsgDef::S_MEINFO, NetMsgDef::S_ROLEATTRINFO, NetMsgDef::S_WORLDLEVEL,
                                    NetMsgDef::S_SET_PK_RULE, NetMsgDef::S_ENTERSCENE}));
    Load(anna);
    auto seen = anna.Answers();
    EXPECT_EQ(seen[0], NetMsgDef::S_MAINPLAYERENTERSCENE);
    EXPECT_EQ(Count(seen, NetMsgDef::S_OBJENTERSCENE), things);  // the other player still loads the map

    Load(bert);
    EXPECT_EQ(Count(bert.Answers(), NetMsgDef::S_OBJENTERSCENE), things + 1);
    EXPECT_EQ(Count(anna.Answers(), NetMsgDef::S_OBJENTERSCENE), 1u);
    Move(bert, 5000, -3000);
    auto stop = anna.Await<MsgData_sOtherMoveStop>(NetMsgDef::S_OTHERMOVESTOP);
    while (stop.RoleID != bertsRole) stop = anna.Await<MsgData_sOtherMoveStop>(NetMsgDef::S_OTHERMOVESTOP);
    EXPECT_EQ(stop.StopX, 5000);

    bert.Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
    EXPECT_THAT(bert.Answers(), testing::IsSupersetOf({NetMsgDef::S_ROLEINFO, NetMsgDef::S_LEAVE_GAME}));
    EXPECT_EQ(anna.Await<MsgData_sSceneObjectLeaveNotify>(NetMsgDef::S_OBJLEAVESCENE).ObjectID,
              static_cast<uint64_t>(bertsRole));
    Move(bert, 0, 0);
    bert.Answers();
    EXPECT_THAT(Log(), HasSubstr("C_MOVESTOP 3006 came too early or too late"));
}

TEST_F(SampleMaps, MonstersWalkAndPacketsStayFew) {
    Load(anna);
    anna.Answers();
    anna.packets = 0;
    size_t walks = 0;
    for (int second = 0; second < 20; ++second) walks += Count(anna.Answers(10), NetMsgDef::S_OTHERMOVETO);
    EXPECT_GT(walks, 4u);
    EXPECT_LE(anna.packets, 200);
    for (const sample::Thing& thing : world.maps[0].things)
        EXPECT_LE(std::hypot(thing.at.x - thing.data->at.at.x, thing.at.y - thing.data->at.at.y),
                  thing.data->spread + 0.01f);
}

TEST_F(SampleMaps, RolesGrowByPlaying) {
    const sample::Attributes& attributes = world.accounts.at("anna").roles.front().attributes;
    const auto start = attributes;
    anna.Answers(50);
    EXPECT_EQ(attributes, start) << "it still loads the map";
    Load(anna);
    anna.Answers(10);
    const int ticks = static_cast<int>(world.data.growth.next[0] / world.data.growth.experience * 10) + 20;
    EXPECT_GT(Count(anna.Answers(ticks), NetMsgDef::S_ROLEATTRINFO), 5u);
    EXPECT_EQ(attributes.at(eaLevel), 2);
    EXPECT_EQ(attributes.at(eaHp), start.at(eaHp) + world.data.growth.gains.at(eaMaxHp));
    EXPECT_GT(attributes.at(eaUnbindGold), start.at(eaUnbindGold));
    EXPECT_LT(attributes.at(eaExp), 20);
    sample::Attributes& last = world.accounts.at("anna").roles.front().attributes;
    last[eaLevel] = static_cast<double>(world.data.growth.next.size()) + 1;
    EXPECT_EQ(Count(anna.Answers(50), NetMsgDef::S_ROLEATTRINFO), 0u) << "nobody grows beyond the last level";
}

TEST_F(SampleMaps, TeleportAndPortalsChangeThem) {
    Load(anna);
    auto teleport = [&](int32_t map) {
        MsgData_cTeleport request;
        request.MapID = map;
        request.X = 7;
        anna.Send(NetMsgDef::C_TELEPORT, request);
        return anna.Await<MsgData_sTeleportResult>(NetMsgDef::S_TELEPORT_RESULT).Result;
    };
    EXPECT_EQ(teleport(999), sample::TELEPORT_NO_SUCH_MAP);
    EXPECT_EQ(teleport(2001), sample::TELEPORT_NO_SUCH_MAP);  // only by way of the cross server
    EXPECT_EQ(teleport(1001), sample::TELEPORT_OK);
    EXPECT_EQ(anna.Await<MsgData_sChangePos>(NetMsgDef::S_CHANGE_POS).PosX, 7);

    auto portal =
        std::ranges::find_if(world.maps[0].things, [](const auto& thing) { return thing.data->to.has_value(); });
    auto use = [&](int64_t id) {
        MsgData_cStructDef request;
        request.cID = id;
        anna.Send(NetMsgDef::C_STRUCT_DEF, request);
        return anna.Await<MsgData_sStructDefResult>(NetMsgDef::S_STRUCT_DEF).result;
    };
    EXPECT_EQ(use(annasRole), sample::USE_THING_NONE);
    EXPECT_EQ(use(portal->id), sample::USE_THING_TOO_FAR);
    Move(anna, 30000, 57000);
    EXPECT_EQ(use(portal->id), sample::USE_THING_OK);
    EXPECT_EQ(anna.Await<MsgData_sEnterScene>(NetMsgDef::S_ENTERSCENE).MapID, 1002);
}

TEST_F(SampleMaps, TheCrossServerAndBack) {
    Load(anna);
    Move(anna, 3000, 4000);
    anna.Answers();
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

TEST_F(SampleMaps, AnyRequestIsSafe) {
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
            NewMsg(info.type())->pack(body);
            RecvBuffer message;
            message.cmd = info.cmd;
            message.data.assign(body.Written().begin(), body.Written().end());
            for (uint8_t& byte : message.data) byte = random() % 3 ? 0 : static_cast<uint8_t>(random());
            message.body = message.data;
            if (client.role) {
                ++played;
            } else {
                sample::LogIn(world, client, login);
                enter.AccountGUID = client.account->loginKey;
                sample::EnterGame(world, client, enter);
            }
            try {
                sample::Handle(world, client, message);
            } catch (const MsgError&) {
            }
        }
        bert.Answers();
    }
    EXPECT_GT(played, 5000);
    Load(anna);
    EXPECT_GT(Count(anna.Answers(), NetMsgDef::S_OBJENTERSCENE), 0u);
}

TEST(SampleAccounts, OutliveTheServer) {
    engine::TempFolder folder;
    const std::string file = folder / "accounts.json";
    int64_t id = 0;
    {
        sample::World world("sample/server/data", file);
        sample::Account& account = world.accounts["anna"];
        account.guid = world.nextRole++;
        id = world.nextRole++;
        account.roles.push_back({.id = id,
                                 .name = "Anna \"A\"",
                                 .job = 2,
                                 .icon = 1,
                                 .created = 5,
                                 .attributes = {{eaLevel, 3}, {eaSpeed, 5000}},
                                 .place = {1002, {1.5f, -2}, 90}});
    }
    sample::World world("sample/server/data", file);
    const sample::Role& role = world.accounts.at("anna").roles.at(0);
    EXPECT_EQ(role.name, "Anna \"A\"");
    EXPECT_EQ(role.attributes.at(eaLevel), 3);
    EXPECT_EQ(role.attributes.at(eaSpeed), 5) << "as the job's data says";
    EXPECT_EQ(role.place.map, 1002);
    EXPECT_EQ(role.place.at.x, 1.5f);
    EXPECT_GT(world.nextRole, id);

    engine::files::Write(file, "[{");
    EXPECT_THROW(sample::World("sample/server/data", file), std::runtime_error);
}

TEST_F(SampleMaps, ALostRoleWaitsForFiveMinutes) {
    Load(bert);
    std::map<std::string, std::string> cookies;
    for (const auto& [name, account] : world.accounts) cookies[name] = account.cookie;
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
        EXPECT_EQ(shown, result == sample::RESUME_OK && status == 1);
        return result;
    };
    EXPECT_EQ(resume("anna", annasRole), sample::RESUME_OK);
    EXPECT_EQ(resume("anna", bertsRole), sample::RESUME_GONE);
    EXPECT_EQ(resume("carl", annasRole), sample::RESUME_GONE);
    EXPECT_EQ(resume("anna", 0, 0), sample::RESUME_OK);
    WaitForClients(2);
    server.Step(299);
    EXPECT_EQ(resume("anna", annasRole), sample::RESUME_OK);
    WaitForClients(2);
    server.Step(301);
    EXPECT_EQ(resume("anna", annasRole), sample::RESUME_GONE);
    MsgData_cLogout logout;
    bert.Send(NetMsgDef::C_LOGOUT, logout);
    bert.Answers();
    EXPECT_EQ(resume("bert", 0, 0), sample::RESUME_GONE);

    // Of two devices the one that logged in last plays on.
    WirePlayer later(server, util);
    later.LogIn("anna");
    EXPECT_EQ(resume("anna", 0, 0), sample::RESUME_GONE);
    cookies["anna"] = world.accounts.at("anna").cookie;
    EXPECT_EQ(resume("anna", 0, 0), sample::RESUME_OK);
}

}  // namespace
