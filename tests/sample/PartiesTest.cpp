// Players who go into dungeons, alone and as a team, and fight a boss together; and how monsters walk.
#include "motion/WalkGrid.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Quest.h"
#include "net/msg/Team.h"
#include "sample/SampleWorld.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Dungeons.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/View.h"

namespace {

constexpr int32_t village = 1001, mine = 1011;

class Parties : public SampleMaps {
protected:
    Parties() {
        for (WirePlayer* player : {&anna, &bert}) Load(*player);
        Pass();
    }
    void Pass(int steps = 2) {
        for (WirePlayer* player : {&anna, &bert}) player->Answers(steps);
    }
    void EnterTheMine(WirePlayer& player) {
        player.Send(NetMsgDef::C_DominateRouteChallenge, MsgData_cDominateRouteChallenge(1));
        player.Answers(2);
    }
    static std::vector<sample::Thing*> MonstersOf(sample::Map& map) {
        std::vector<sample::Thing*> monsters;
        for (sample::Thing& thing : map.things) {
            if (thing.monster && !thing.owner && !thing.dead) monsters.push_back(&thing);
        }
        return monsters;
    }

    sample::Role &one = RoleOf("anna"), &other = RoleOf("bert");
};

TEST_F(Parties, EachHasADungeonOfItsOwn) {
    const size_t maps = world.maps.size();
    for (WirePlayer* player : {&anna, &bert}) {
        EnterTheMine(*player);
        Load(*player);
    }
    Pass();
    ASSERT_EQ(one.place.map, mine);
    ASSERT_EQ(other.place.map, mine);
    ASSERT_NE(one.map, other.map);
    EXPECT_EQ(MonstersOf(*one.map).size(), 4u);
    EXPECT_EQ(MonstersOf(*other.map).size(), 4u);
    EXPECT_FALSE(sample::FindBeing(*one.map, other.id));
    for (sample::Thing* monster : MonstersOf(*one.map)) monster->staysUntil = 0;
    Pass();
    EXPECT_EQ(one.map->beaten, 1);
    EXPECT_EQ(other.map->beaten, 0);
    for (WirePlayer* player : {&anna, &bert})
        player->Send(NetMsgDef::C_DominateRouteQuit, MsgData_cDominateRouteQuit());
    Pass();
    EXPECT_EQ(one.place.map, village);
    EXPECT_EQ(one.map, other.map);
    EXPECT_EQ(world.maps.size(), maps);
}

// While his game loads the map.
TEST_F(Parties, WhoComesBackIsStillInHisDungeon) {
    EnterTheMine(anna);
    const sample::Map* own = one.map;
    one.client->Close("a cable is out");
    bert.Answers();
    MsgData_cReconnect back;
    back.Account = "anna";
    back.Cookie = world.accounts.at("anna").cookie;
    back.Status = 1;
    back.RoleID = one.id;
    WirePlayer again(server, util);
    again.Send(NetMsgDef::C_RECONNECT, back);
    again.Answers(2);
    Load(again);
    again.Answers(2);
    EXPECT_EQ(one.map, own);
    EXPECT_TRUE(one.shown);
}

TEST_F(Parties, ATeamEntersWhenAllAgree) {
    one.team = other.team = one.id;
    for (int32_t reply : {0, 1}) {
        EnterTheMine(anna);
        EXPECT_EQ(one.place.map, village) << "he waits for the others";
        EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, mine);
        MsgData_cReplyTeamDungeon answer;
        answer.Reply = reply;
        bert.Send(NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, answer);
        Pass();
        EXPECT_EQ(one.place.map, reply ? mine : village);
        EXPECT_EQ(one.map, other.map);
    }
    // Who can't come is not asked.
    anna.Send(NetMsgDef::C_DominateRouteQuit, MsgData_cDominateRouteQuit());
    Pass();
    ASSERT_EQ(one.place.map, village);
    Load(anna);
    Pass();
    EnterTheMine(anna);
    EXPECT_EQ(one.place.map, mine);
}

TEST_F(Parties, WhoHurtsTheBossMostDigsForMore) {
    constexpr int32_t bear = 4;
    for (WirePlayer* player : {&anna, &bert}) {
        player->Send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(bear, 0));
        EXPECT_EQ(player->Await<MsgData_sActivityEnter>(NetMsgDef::S_ActivityEnter).result, 0);
        Load(*player);
    }
    Pass();
    ASSERT_EQ(one.map, other.map);
    sample::Thing& boss = *MonstersOf(*one.map).front();
    const auto strike = [&](sample::Role& role, double attack) {
        role.attributes[eaAtk] = attack;
        role.attributes[eaHit] = 1e6;
        PutAt(role, boss.place.at + engine::Vec2{1, 0});
        sample::StartCast(world, role, {.skill = &world.data.skills.at(3000001), .target = boss.id});
    };
    strike(one, 100);
    strike(other, 300);
    Pass(8);
    const auto told = anna.Await<MsgData_sWorldBossHurt>(NetMsgDef::S_WorldBossHurt);
    EXPECT_LT(told.hp, told.maxHp);
    while (!boss.dead) {
        strike(other, 1e6);
        Pass(8);
    }
    const auto digs = [&](WirePlayer& player) {
        player.Answers();
        player.Send(NetMsgDef::C_WaBaoList, MsgData_cWaBaoList());
        return player.Await<MsgData_sWaBaoList>(NetMsgDef::S_WaBaoList).list.front()->num;
    };
    EXPECT_EQ(digs(bert), 3);
    EXPECT_EQ(digs(anna), 2);
    for (int32_t left : {1, 0, 0}) {
        anna.Send(NetMsgDef::C_GetWaBaoReward, MsgData_cGetWaBaoReward(bear, 0));
        EXPECT_EQ(anna.Await<MsgData_sGetWaBaoReward>(NetMsgDef::S_GetWaBaoReward).num, left);
    }
    anna.Send(NetMsgDef::C_ActivityQuit, MsgData_cActivityQuit(bear));
    EXPECT_EQ(anna.Await<MsgData_sActivityQuit>(NetMsgDef::S_ActivityQuit).id, bear);
    EXPECT_EQ(one.place.map, village);
}

TEST_F(Parties, MonstersGoAroundWhatStandsInTheirWay) {
    constexpr int16_t side = 80;
    std::string cells(size_t{side} * side, '\0');
    for (size_t y : {39, 40, 41}) {
        for (size_t x = 30; x < 50; ++x) cells[y * side + x] = '\1';
    }
    const auto ground = std::make_shared<const Grid>(GridFile(side, side, 1, cells));
    sample::Map& meadow = *world.FindMap(1003);
    meadow.ground = ground;
    meadow.things.clear();
    sample::EnterMap(world, one, {1003, {40, 37.5f}, 0});
    Load(anna);
    Pass();
    one.attributes[eaHp] = one.attributes[eaMaxHp] = 1e6;
    sample::ThingData wolf{};
    wolf.kind = EnEntType_Monster;
    wolf.config = 106;
    wolf.at = {1003, {40, 43}};
    wolf.count = 1;
    const int64_t id = sample::Summon(world, meadow, wolf);
    Pass();
    double nearest = 100;
    for (int step = 0; step < 150 && nearest > 3; ++step) {
        anna.Answers();
        const engine::Vec2 at = sample::FindBeing(meadow, id)->place.at;
        // He may brush its corners.
        EXPECT_LT(sample::Distance(at, ground->MiddleOf(ground->NearestFree(at))), 1.3) << at.x << " " << at.y;
        nearest = sample::Distance(at, one.place.at);
    }
    EXPECT_LE(nearest, 3);
}

}  // namespace
