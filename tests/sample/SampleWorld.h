// A sample server with players who are nothing but connections.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "LogLines.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "sample/WirePlayer.h"
#include "server/Login.h"

using namespace QEND;

// Runs a world and its server inside the test, so that tests can talk to it over connections and
// also look into its state directly. Members are built from top to bottom and destroyed in
// reverse, so the server starts after its world and ends before it.
class SampleServer : public testing::Test {
protected:
    std::string Log() {
        std::string text;
        for (const std::string& line : log.Take()) text += line + '\n';
        return text;
    }

    // Steps the server without letting its time pass, for at most ten real seconds. A failed
    // ASSERT_EQ leaves only this method, so the caller still goes on.
    void WaitForClients(size_t count) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (server.Clients().size() != count && std::chrono::steady_clock::now() < end) server.Step(0);
        ASSERT_EQ(server.Clients().size(), count);
    }

    LogLines log;
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    sample::World world{"sample/content"};
    sample::GameServer server{world, util};
};

// Two players in the first map.
class SampleMaps : public SampleServer {
protected:
    // EXPECT_EQ is used because ASSERT_EQ returns and so can't stand in a constructor. Neither
    // player has loaded the map yet; tests call Load for that.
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
    static void SendStop(WirePlayer& player, int32_t x, int32_t y) {
        MsgData_cMoveStop stop;
        stop.StopX = x;
        stop.StopY = y;
        player.Send(NetMsgDef::C_MOVESTOP, stop);
    }
    sample::Role& RoleOf(const std::string& account) { return world.accounts.at(account).roles.front(); }
    // Puts a role somewhere, as if its game had told that place.
    static void PutAt(sample::Role& role, engine::Vec2 at) { role.place.at = role.reportedPlace = at; }
    // Returns a living monster of this kind.
    sample::Thing& Monster(int32_t config) {
        // The search goes through the other maps too, so the monster found may be in a map without
        // players.
        for (sample::Map& map : world.maps) {
            for (sample::Thing& thing : map.things) {
                if (thing.configId == config && thing.monster && !thing.owner && !thing.dead && thing.isPresent)
                    return thing;
            }
        }
        throw std::runtime_error("there is no such monster");
    }
    static size_t Count(const std::vector<int16_t>& ids, int16_t id) { return std::ranges::count(ids, id); }

    WirePlayer anna{server, util}, bert{server, util};
    int64_t annasRole = 0, bertsRole = 0;
};
