// Players who go into dungeons, alone and as a team, and fight a boss together; and how monsters walk.
#include "engine/io/TempFolder.h"
#include "motion/WalkGrid.h"
#include "net/msg/Arena.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Growth.h"
#include "net/msg/Quest.h"
#include "net/msg/Social.h"
#include "net/msg/Team.h"
#include "sample/SampleWorld.h"
#include "server/Accounts.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Dungeons.h"
#include "server/Fight.h"
#include "server/Hits.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/TeamBook.h"
#include "server/Things.h"
#include "server/View.h"

namespace {

// Two connected players, anna and bert, send requests to a sample server, while the tests also
// read and change its world directly through their roles. The world moves on while a player
// collects answers, so a request is followed by Answers, Await or StepBoth before its effect is
// checked. After a change of map comes Load, unless a test wants the player to be still loading.
// Dungeons are maps of their own with the same map id, so tests compare map pointers to tell
// whether two players are really together.
constexpr int32_t village = 1001, valley = 1007, mine = 1011;

class Parties : public SampleMaps {
protected:
    Parties() {
        for (WirePlayer* player : {&anna, &bert}) Load(*player);
        StepBoth();
    }
    // Anna's steps are finished before bert's begin; they don't alternate. What her steps cause
    // can therefore already be among his answers.
    void StepBoth(int steps = 2) {
        for (WirePlayer* player : {&anna, &bert}) player->Answers(steps);
    }
    // Doesn't load the new map. With a team the request may only raise a question, and some tests
    // need a player who is still loading, so Load is left to the caller.
    void EnterMine(WirePlayer& player) {
        player.Send(NetMsgDef::C_DominateRouteChallenge, MsgData_cDominateRouteChallenge(1));
        player.Answers(2);
    }
    // Leaves out the dead and those that belong to somebody. The pointers lead into map.things, so
    // fetch a new list after each step instead of keeping one.
    static std::vector<sample::Thing*> MonstersOf(sample::Map& map) {
        std::vector<sample::Thing*> monsters;
        for (sample::Thing& thing : map.things) {
            if (thing.monster && !thing.owner && !thing.dead) monsters.push_back(&thing);
        }
        return monsters;
    }
    // Returns the bear, the only monster of its valley, alive or dead. Ask anew each time: things move in memory when
    // others come.
    sample::Thing& Bear() {
        // The result of the search isn't checked: the valley must exist and still have its bear.
        return *std::ranges::find_if(world.FindMap(valley)->things,
                                     [](const sample::Thing& thing) { return thing.monster && !thing.owner; });
    }

    // Leaves both roles in a ride dungeon whose waves are beaten, with anna's connection closed
    // before the first one fell. Her game never reports the map as loaded.
    void WinRideDungeonWithoutAnna() {
        for (sample::Role* role : {&other, &one}) {
            sample::EnterDungeon(world, *role, sample::DungeonKind::Rides, 1);
            // Set after bert is in and before anna enters, so that she is led into his dungeon
            // instead of getting her own.
            one.team = other.team = other.id;  // who comes later follows
        }
        Load(bert);
        StepBoth();
        ASSERT_EQ(one.map, other.map);
        one.client->Close("a cable is out");
        // With staysUntil at 0 the monsters are gone at the next step, which counts as a beaten
        // wave. The next wave then appears, so this repeats until a step leaves nobody. Bert does
        // the waiting, as anna has no connection.
        while (!MonstersOf(*other.map).empty()) {
            for (sample::Thing* monster : MonstersOf(*other.map)) monster->staysUntil = 0;
            bert.Answers(2);
        }
    }

    // The attack value decides the damage, and the huge hit value keeps the blow from missing. The
    // cast is only started here; callers must step on, usually 8 times, until it lands.
    void HitBear(sample::Role& role, double attack) {
        role.attributes[eaAtk] = attack;
        role.attributes[eaHit] = 1e6;
        PutAt(role, Bear().place.at + engine::Vec2{1, 0});
        sample::StartCast(world, role, {.skill = &world.data.skills.at(3000001), .target = Bear().id});
    }

    // Asks to go on with a role, as a game does whose connection was lost.
    void Reconnect(WirePlayer& by, const sample::Role& role) {
        // The cookie is read from the server's accounts, which works because account and role have
        // the same name here.
        MsgData_cReconnect back;
        back.Account = role.name;
        back.Cookie = world.accounts.at(role.name).cookie;
        back.Status = 1;
        back.RoleID = role.id;
        by.Send(NetMsgDef::C_RECONNECT, back);
    }
    // A reply of 1 accepts and 0 refuses.
    void AcceptDungeonQuestion(WirePlayer& player) {
        MsgData_cReplyTeamDungeon answer;
        answer.Reply = 1;
        player.Send(NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, answer);
        StepBoth();
    }

    // These stay the same roles when a player comes back over another WirePlayer. So after a
    // reconnect the tests go on checking them, and one.client is then the new connection.
    sample::Role &one = RoleOf("anna"), &other = RoleOf("bert");
};

TEST_F(Parties, SoloPlayersGetSeparateDungeons) {
    // Compared at the end, to see that both dungeons are removed once their players have left.
    const size_t maps = world.maps.size();
    for (WirePlayer* player : {&anna, &bert}) {
        EnterMine(*player);
        Load(*player);
    }
    StepBoth();
    ASSERT_EQ(one.place.map, mine);
    ASSERT_EQ(other.place.map, mine);
    ASSERT_NE(one.map, other.map);
    EXPECT_EQ(MonstersOf(*one.map).size(), 4u);
    EXPECT_EQ(MonstersOf(*other.map).size(), 4u);
    EXPECT_FALSE(sample::FindEntity(*one.map, other.id));
    // Clears anna's wave alone. Her count must rise to 1 while bert's stays 0, which shows that
    // the two dungeons don't share their progress.
    for (sample::Thing* monster : MonstersOf(*one.map)) monster->staysUntil = 0;
    StepBoth();
    EXPECT_EQ(one.map->wavesBeaten, 1);
    EXPECT_EQ(other.map->wavesBeaten, 0);
    for (WirePlayer* player : {&anna, &bert})
        player->Send(NetMsgDef::C_DominateRouteQuit, MsgData_cDominateRouteQuit());
    StepBoth();
    EXPECT_EQ(one.place.map, village);
    // Back in the village they share a map again, unlike in the mine.
    EXPECT_EQ(one.map, other.map);
    EXPECT_EQ(world.maps.size(), maps);
}

// A player who loses his connection while his game loads the map of his dungeon comes back into the same dungeon.
TEST_F(Parties, ReconnectWhileLoadingKeepsDungeon) {
    // There is no Load after this, so the connection breaks while the map is still loading.
    EnterMine(anna);
    const sample::Map* own = one.map;
    one.client->Close("a cable is out");
    // Bert's step gives the server the chance to deal with the closed connection before the new
    // one asks to go on.
    bert.Answers();
    WirePlayer newConnection(server, util);
    Reconnect(newConnection, one);
    newConnection.Answers(2);
    Load(newConnection);
    newConnection.Answers(2);
    // The pointer is compared and not the map id, since a fresh dungeon would have the same id.
    EXPECT_EQ(one.map, own);
    EXPECT_TRUE(one.hasLoadedMap);
}

TEST_F(Parties, TeamEntersDungeonWhenAllAgree) {
    one.team = other.team = one.id;
    // The refusal comes first: it leaves both in the village, so the same question can be put
    // again and then accepted.
    for (int32_t reply : {0, 1}) {
        EnterMine(anna);
        EXPECT_EQ(one.place.map, village) << "he waits for the others";
        EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, mine);
        MsgData_cReplyTeamDungeon answer;
        answer.Reply = reply;
        bert.Send(NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, answer);
        StepBoth();
        EXPECT_EQ(one.place.map, reply ? mine : village);
        // Holds after both replies, as they either stay together or go together.
        EXPECT_EQ(one.map, other.map);
    }
    EXPECT_NEAR(sample::Distance(one.place.at, other.place.at), 1.4f, 0.01f) << "side by side";
    // A mate who can't come is not asked.
    anna.Send(NetMsgDef::C_DominateRouteQuit, MsgData_cDominateRouteQuit());
    // Only anna has left. Bert is still in the mine, so her next entry must succeed at once,
    // without an answer from him.
    StepBoth();
    ASSERT_EQ(one.place.map, village);
    Load(anna);
    StepBoth();
    EnterMine(anna);
    EXPECT_EQ(one.place.map, mine);
}

TEST_F(Parties, TeamIsToldWhenMateMustStay) {
    constexpr int32_t emberVale = 1008;
    one.team = other.team = one.id;
    // Only anna is raised, so the place is open to her while bert has to stay. Each of them gets a
    // notice of their own about it.
    one.attributes[eaLevel] = 20;
    anna.Send(NetMsgDef::C_SecretTeamStart, MsgData_cSecretTeamStart(emberVale));
    for (auto [player, notice] : {std::pair(&bert, sample::NOTICE_YOU_STAY), {&anna, sample::NOTICE_STAYS}})
        EXPECT_EQ(player->Await<MsgData_sChatSysNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE).ID, notice);
    EXPECT_EQ(one.place.map, emberVale);
    EXPECT_EQ(other.place.map, village);
}

// A leader who calls a mate to her own map is not asked herself, and hears when he refuses.
TEST_F(Parties, LeaderIsToldWhenCalledMateRefuses) {
    constexpr int32_t meadow = 1003;
    // Anna stands in the meadow before she calls, so the call has to move nobody but bert.
    sample::EnterMap(world, one, {meadow, {45, 20}, 0});
    Load(anna);
    StepBoth();
    one.team = other.team = one.id;
    for (int32_t reply : {0, 1}) {
        anna.Send(NetMsgDef::C_SecretTeamStart, MsgData_cSecretTeamStart(meadow));
        EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, meadow);
        MsgData_cReplyTeamDungeon answer;
        answer.Reply = reply;
        bert.Send(NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, answer);
        // A refusal gives her exactly one notice, an acceptance none. Counting also catches a
        // notice that is sent twice.
        EXPECT_EQ(Count(anna.Answers(2), NetMsgDef::S_CHAT_SYSTEM_NOTICE), reply ? 0u : 1u);
        StepBoth();
        EXPECT_EQ(other.place.map, reply ? meadow : village);
    }
    // Entering the map anew could have put her at another spot.
    EXPECT_EQ(one.place.at, engine::Vec2(45, 20)) << "she stays where she is";
}

// A dungeon costs the leader one of his tries, so he decides whether he goes without a mate who can't come.
TEST_F(Parties, LeaderDecidesWhetherToLeaveMateBehind) {
    using Asked = std::map<int64_t, int32_t>;
    one.team = other.team = one.id;
    // A reference, so each check sees the question as it stands now. It maps a role id to 1 for
    // yes or 0 for no answer yet, and is empty while nothing is asked.
    const Asked& asked = world.featureData.GetOrAdd<sample::Teams>()[one.id].answers;
    const Asked leader = {{one.id, 0}}, mate = {{one.id, 1}, {other.id, 0}};
    // A time of his last fight that lies 1000 ahead keeps bert unable to come however long the
    // test steps on. Setting it to 0 frees him at once.
    const auto holdUp = [&](bool is) {
        other.fightsPlayers = is;
        other.foughtAt = is ? world.now + 1000 : 0;
        StepBoth();
    };
    const auto decide = [&](int32_t reply) {
        MsgData_cReplyTeamDungeon answer;
        answer.Reply = reply;
        anna.Send(NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, answer);
        StepBoth();
    };
    holdUp(true);
    EnterMine(anna);
    // Bert can't come, so only anna is asked, and nobody has moved yet.
    EXPECT_EQ(asked, leader);
    decide(0);
    EXPECT_EQ(asked, Asked());
    EnterMine(anna);
    // 210 rounds without a reply are enough for the question to lapse. It must then be gone just
    // as after a refusal.
    anna.Answers(210);
    EXPECT_EQ(asked, Asked()) << "she has kept silent";
    EnterMine(anna);
    // Anna hasn't answered, yet she counts as agreed once bert can come: the entry goes from
    // {anna: 0} to {anna: 1, bert: 0}.
    holdUp(false);
    EXPECT_EQ(asked, mate) << "he is called as soon as he can come";
    holdUp(true);
    // His yes arrives while he is held up again. It must not start the dungeon but lead back to
    // the question to anna.
    AcceptDungeonQuestion(bert);
    EXPECT_EQ(asked, leader) << "he has said yes, and can't come again";
    EXPECT_EQ(one.place.map, village);
    decide(1);
    EXPECT_EQ(one.place.map, mine);
    EXPECT_EQ(other.place.map, village);
    // She is there already, so he only follows.
    holdUp(false);
    // Now bert leads. His entry must find anna's running dungeon instead of opening a second one.
    one.team = other.team = other.id;
    EnterMine(bert);
    EXPECT_EQ(other.map, one.map);
}

TEST_F(Parties, LateMateJoinsSameDungeon) {
    EnterMine(bert);
    // The team is formed after bert has entered alone, so anna comes into a dungeon that was not
    // begun for a team.
    one.team = other.team = other.id;
    // The second time shows that having left the dungeon doesn't keep her from coming back to it.
    for (int time = 0; time < 2; ++time) {
        EnterMine(anna);
        EXPECT_EQ(one.place.map, mine);
        EXPECT_EQ(one.map, other.map);
        Load(anna);
        // Exactly one countdown message within the four rounds after loading: she must get it
        // although she wasn't there at the start.
        EXPECT_EQ(Count(anna.Answers(4), NetMsgDef::S_DungeonCountDown), 1) << "she hears how it stands";
        anna.Send(NetMsgDef::C_DominateRouteQuit, MsgData_cDominateRouteQuit());
        StepBoth();
        Load(anna);
        StepBoth();
    }
}

TEST_F(Parties, MateFollowsFromFinishedDungeon) {
    EnterMine(bert);
    Load(bert);
    StepBoth();
    // Bert clears the waves alone and stays inside, so he is still in a finished dungeon when anna
    // calls him.
    while (!MonstersOf(*other.map).empty()) {
        for (sample::Thing* monster : MonstersOf(*other.map)) monster->staysUntil = 0;
        StepBoth();
    }
    one.team = other.team = one.id;
    EnterMine(anna);
    AcceptDungeonQuestion(bert);
    ASSERT_EQ(one.map, other.map);
    ASSERT_EQ(other.place.map, mine);
    // The way out must lead to the village. If the finished dungeon were kept as the place he came
    // from, he would land there.
    bert.Send(NetMsgDef::C_DominateRouteQuit, MsgData_cDominateRouteQuit());
    StepBoth();
    EXPECT_EQ(other.place.map, village);
}

TEST_F(Parties, LogoutKeepsTeamButEndsDungeonQuestion) {
    sample::Guest& guest = world.guests.front();
    sample::JoinTeam(world, other, one);
    sample::JoinTeam(world, guest, one);
    // Leaves through a proper logout and not a broken connection, so the server needn't wait for
    // the player to return.
    const auto logOut = [](WirePlayer& player) {
        player.Send(NetMsgDef::C_LOGOUT, MsgData_cLogout());
        player.Answers(2);
    };
    EnterMine(anna);
    EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, mine);
    logOut(anna);
    EXPECT_FALSE(one.map);
    // A dungeon id of 0 takes the open question off bert's screen, as the leader who asked is
    // gone.
    EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, 0);
    // A long wait, since the team must survive more than a short absence of its leader.
    bert.Answers(300);
    sample::EnterMap(world, other, {1003, {30, 20}, 0});
    Load(bert);
    bert.Answers(5);
    // With anna away, the guest has to follow bert into his new map.
    EXPECT_EQ(guest.map, other.map) << "he goes along with who is there";
    logOut(bert);
    bert.Answers(300);
    anna.LogIn("anna");
    EXPECT_EQ(anna.EnterGame(annasRole), sample::ENTER_GAME_OK);
    // Anna, bert and the guest: neither logout has removed anybody from the team.
    EXPECT_EQ(sample::MembersOf(world, one.team).size(), 3u);
}

TEST_F(Parties, LoginReturnsPlayerToOwnDungeon) {
    EnterMine(anna);
    Load(anna);
    StepBoth();
    // Kept to tell her dungeon from the one that bert opens in the meantime.
    const sample::Map* own = one.map;
    anna.Send(NetMsgDef::C_LOGOUT, MsgData_cLogout());
    anna.Answers(2);
    one.team = other.team = one.id;
    // They are a team now, but anna is logged out. Bert must get a dungeon of his own, while hers
    // is kept for her return.
    EnterMine(bert);
    EXPECT_EQ(other.place.map, mine);
    EXPECT_NE(other.map, own) << "nobody is there to fight with";
    anna.LogIn("anna");
    EXPECT_EQ(anna.EnterGame(annasRole), sample::ENTER_GAME_OK);
    EXPECT_EQ(one.map, own);
}

// A player who is away when a dungeon is over is sent home with his reward. If he were taken along, he would fight for
// nothing on the next layer; if he stayed, he would come back to see the last one close.
TEST_F(Parties, AbsentPlayerIsRewardedAndSentHome) {
    // Read before the dungeon begins, so a payment at any point on the way shows up in the
    // comparison below.
    const double gold = one.Get(eaUnbindGold);
    WinRideDungeonWithoutAnna();
    EXPECT_EQ(one.map, other.map);
    // Going on to the next layer closes the finished one. That is the moment at which anna, still
    // absent, must be paid and sent to the village.
    sample::EnterDungeon(world, other, sample::DungeonKind::Rides, 2);
    EXPECT_GT(one.Get(eaUnbindGold), gold);
    EXPECT_EQ(one.place.map, village);
    EXPECT_NE(other.place.map, village);
}

TEST_F(Parties, ExpiredReconnectStillPaysDungeonReward) {
    const double gold = one.Get(eaUnbindGold);
    WinRideDungeonWithoutAnna();
    // Moves the loss of the connection 1000 back in time, so the wait for her return is over at
    // the next step without being played through.
    one.disconnectedAt = world.now - 1000;
    bert.Answers(2);
    // She is taken out of the world here, and the reward must have been booked on her role all the
    // same.
    EXPECT_FALSE(one.map);
    EXPECT_GT(one.Get(eaUnbindGold), gold);
}

// A player whose connection was dead when he won is paid all the same. The server takes half a minute to notice a dead
// connection.
TEST_F(Parties, DisconnectAfterWinStillPaysReward) {
    // Anna goes in alone this time, so nobody's move to another layer can settle her reward.
    sample::EnterDungeon(world, one, sample::DungeonKind::Rides, 1);
    Load(anna);
    StepBoth();
    const double gold = one.Get(eaUnbindGold);
    while (!MonstersOf(*one.map).empty()) {
        for (sample::Thing* monster : MonstersOf(*one.map)) monster->staysUntil = 0;
        StepBoth();
    }
    EXPECT_EQ(one.Get(eaUnbindGold), gold) << "his game asks for it";
    // Closed before her game has asked for the reward, so the server has to pay it unasked.
    one.client->Close("a cable is out");
    bert.Answers(310);
    EXPECT_EQ(one.place.map, village);
    EXPECT_GT(one.Get(eaUnbindGold), gold);
}

TEST_F(Parties, ReconnectClosesExpiredDungeonQuestion) {
    one.team = other.team = one.id;
    EnterMine(anna);
    EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, mine);
    // Bert's game still shows the question when his connection goes.
    other.client->Close("a cable is out");
    // 250 rounds outlast the question, so it lapses while nobody can tell him. The message after
    // his return must make up for that with an id of 0.
    anna.Answers(250);
    WirePlayer newConnection(server, util);
    Reconnect(newConnection, other);
    EXPECT_EQ(newConnection.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, 0);
}

// Dungeons and the arena end with the server. After a restart their players are where they came from.
TEST_F(Parties, RestartReturnsPlayersFromDungeonAndArena) {
    const engine::TempFolder folder;
    constexpr int32_t meadow = 1003;
    sample::EnterMap(world, one, {meadow, {45, 20}, 0});
    // The two stand at different spots with the same x, so a single check of x fits both after the
    // restart.
    sample::EnterMap(world, other, {meadow, {45, 24}, 0});
    for (WirePlayer* player : {&anna, &bert}) Load(*player);
    StepBoth();
    EnterMine(anna);
    // The saved file must also keep a sweep in progress. Its second value, 2, is the number of
    // times that is compared at the end.
    sample::DungeonsOf(one).sweep = {1, 2, world.now + 100};
    bert.Send(NetMsgDef::C_ARENACHALLENGE,
              MsgData_cReqArenaChallenge(static_cast<int32_t>(world.data.arena.fighters.size())));
    StepBoth();
    ASSERT_EQ(one.place.map, mine);
    ASSERT_EQ(other.place.map, world.data.arena.start.map);
    const std::string file = folder / "accounts.json";
    sample::SaveAccounts(world, file);
    // A second world that reads the file stands for the restarted server. It shares nothing with
    // the first one but the file and the content folder.
    sample::World next("sample/content", file);
    for (const char* name : {"anna", "bert"}) {
        const sample::Place& place = next.accounts.at(name).roles.front().place;
        EXPECT_EQ(place.map, meadow) << name;
        EXPECT_EQ(place.at.x, 45) << name;
    }
    EXPECT_EQ(sample::DungeonsOf(next.accounts.at("anna").roles.front()).sweep.times, 2);
}

// Older files have roles in maps without a way out. These begin in the village.
TEST_F(Parties, RolesInMapsWithoutExitStartInVillage) {
    const engine::TempFolder folder;
    const std::string file = folder / "accounts.json";
    // Each pair holds the map that is saved and the one where the role begins. The mine, the
    // valley and 1043 lead to the village, while 1004 is kept.
    for (auto [map, begins] : {std::pair(mine, village), {valley, village}, {1043, village}, {1004, 1004}}) {
        sample::EnterMap(world, one, world.FindMap(map)->data->start);
        // Completes the arrival on the server itself, without a message from anna's game.
        sample::EnterLoadedMap(world, one);
        sample::SaveAccounts(world, file);
        EXPECT_EQ(sample::World("sample/content", file).accounts.at("anna").roles.front().place.map, begins) << map;
    }
}

TEST_F(Parties, CrossServerCanBeEnteredFromDungeon) {
    EnterMine(anna);
    one.team = other.team = one.id;
    WirePlayer away(server, util);
    // Takes over the login that anna already has, so this connection can enter the game without
    // logging in.
    away.login = anna.login;
    EXPECT_EQ(away.EnterGame(annasRole, 3), sample::ENTER_GAME_NO_SUCH_ACTIVITY) << "nobody walks into the arena";
    // The refused visit must leave her in the dungeon, otherwise the next entry wouldn't start
    // from there.
    ASSERT_EQ(one.place.map, mine);
    EXPECT_EQ(away.EnterGame(annasRole, 1), sample::ENTER_GAME_OK);
    EXPECT_EQ(one.place.map, 2001);
    // The village is remembered and not the mine: a dungeon is no place to come back to, so the
    // place before it counts.
    EXPECT_EQ(one.placeBeforeVisit->map, village);
    EXPECT_EQ(one.team, one.id) << "the same role";
    // She doesn't use the regular way back here. Arriving in an ordinary map by whatever means
    // must forget the remembered place, or a later return would lead to an outdated one.
    sample::EnterMap(world, one, {village, {30, 20}, 0});  // any way back
    EXPECT_FALSE(one.placeBeforeVisit);
}

// Nobody is taken out of a dungeon, an activity or the arena. From the other places a player can be taken into each
// other one, and the way out of the last one leads back to where he was by himself.
TEST_F(Parties, NestedVisitsReturnToOriginalPlace) {
    constexpr int32_t meadow = 1003, ringOfDuels = 2, bear = 4;
    // The returned function copies the command and the request. The requests in the table below
    // are mostly temporaries, so holding them by reference would leave nothing to send later.
    const auto send = [&](auto cmd, const auto& request) { return [=, this] { anna.Send(cmd, request); }; };
    const auto last = static_cast<int32_t>(world.data.arena.fighters.size());
    MsgData_cReqCrownFight herald;
    herald.id = 1;
    struct Way {
        int32_t map;
        std::function<void()> in, out;
    };
    const Way ways[] = {
        {mine, send(NetMsgDef::C_DominateRouteChallenge, MsgData_cDominateRouteChallenge(1)),
         send(NetMsgDef::C_DominateRouteQuit, MsgData_cDominateRouteQuit())},
        {1043, send(NetMsgDef::C_CROWNFIGHT, herald),
         send(NetMsgDef::C_CROWNFIGHTLEAVE, MsgData_cReqCrownFightLeave())},
        {1004, send(NetMsgDef::C_DungeonQuestEnter, MsgData_cDungeonQuestEnter()),
         send(NetMsgDef::C_DungeonQuestQuit, MsgData_cDungeonQuestQuit())},
        {1005, send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(ringOfDuels, 0)),
         send(NetMsgDef::C_ActivityQuit, MsgData_cActivityQuit(ringOfDuels))},
        {valley, send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(bear, 0)),
         send(NetMsgDef::C_ActivityQuit, MsgData_cActivityQuit(bear))},
        {world.data.arena.start.map, send(NetMsgDef::C_ARENACHALLENGE, MsgData_cReqArenaChallenge(last)),
         send(NetMsgDef::C_ARENAEXIT, MsgData_cReqExitArena())}};
    const auto go = [&](const Way& way) {
        way.in();
        Load(anna);
        StepBoth();
    };
    // Six ways make 36 pairs, among them each way followed by itself.
    for (const Way& first : ways) {
        for (const Way& second : ways) {
            SCOPED_TRACE(std::to_string(first.map) + ", " + std::to_string(second.map));
            // Clears what earlier pairs left in the role, such as used tries. This wipes the
            // quests too, so a running one is read in again right after.
            one.featureData = {};
            sample::quests.read(world, one,
                                engine::Json::Parse(R"({"now": [[8, 1, 0, 0]], "done": [], "day": 0, "rounds": 0})"));
            sample::EnterMap(world, one, {meadow, {45, 20}, 0});
            Load(anna);
            StepBoth();
            go(first);
            ASSERT_EQ(one.place.map, first.map);
            // May be refused: whoever is in the mine stays there when the ring of duels is asked
            // for.
            go(second);
            // Only from 1043 and 1004 may the second way lead on. From the other four she must
            // still be where the first one took her.
            EXPECT_TRUE(first.map == 1043 || first.map == 1004 || one.place.map == first.map);
            // Dead players must be able to leave too, and the way out has to bring them back to
            // life.
            one.dead = true;
            (one.place.map == second.map ? second : first).out();  // not each place leads into each other
            StepBoth();
            // The meadow and not the first map of the pair: from 1043 into the mine and out again
            // leads here, not to 1043.
            EXPECT_EQ(one.place.map, meadow);
            EXPECT_NEAR(one.place.at.x, 45, 2);
            EXPECT_FALSE(one.dead);
        }
    }
}

TEST_F(Parties, PortalInsideDungeonKeepsDungeon) {
    EnterMine(anna);
    Load(anna);
    StepBoth();
    const sample::Map* own = one.map;
    sample::ThingData portal{};
    portal.kind = EnEntType_StaticObj;
    // Put where anna stands, so she is near enough to use it.
    portal.spawnPlace = one.place;
    // The target has the map id of the mine, which other dungeons share. Looking up the map by id
    // alone could take her out of her own.
    portal.to = {mine, {20, 12}};
    MsgData_cStructDef request;
    request.cID = sample::Summon(world, *one.map, portal);
    StepBoth();
    anna.Send(NetMsgDef::C_STRUCT_DEF, request);
    StepBoth();
    EXPECT_EQ(one.map, own);
    EXPECT_EQ(one.place.at, portal.to->at);
}

TEST_F(Parties, MonstersIgnoreReturnedPlayerUntilFirstMove) {
    constexpr int32_t ringOfDuels = 2;
    sample::Thing& wolf = Monster(106);
    one.attributes[eaLevel] = 20;  // it spares nobody like him
    // Enough life to outlast the wolf, so the test can measure losses without her dying.
    one.attributes[eaHp] = one.attributes[eaMaxHp] = 1e6;
    sample::EnterMap(world, one, {1003, wolf.place.at, 0});
    Load(anna);
    anna.Answers(30);
    // Makes sure that the wolf does attack her here. Without this, the quiet after her return
    // would prove nothing.
    ASSERT_LT(one.Get(eaHp), 1e6);
    anna.Send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(ringOfDuels, 0));
    Load(anna);
    anna.Answers(2);
    anna.Send(NetMsgDef::C_ActivityQuit, MsgData_cActivityQuit(ringOfDuels));
    Load(anna);
    anna.Answers(2);
    // Fills up the life, expects no loss in 50 rounds, then sends a move and expects a loss in the
    // next 50. The connection is a parameter because it differs between the two returns.
    const auto isLeftAlone = [&](WirePlayer& player) {
        const double life = one.attributes[eaHp] = one.Get(eaMaxHp);
        player.Answers(50);
        EXPECT_EQ(one.Get(eaHp), life);
        MsgData_cMoveTo step;
        // Start and end are the same spot, as the move alone ends the protection. Positions travel
        // in thousandths: 45.5 becomes 45500.
        step.SrcX = step.DestX = static_cast<int32_t>(one.place.at.x * 1000);
        step.SrcY = step.DestY = static_cast<int32_t>(one.place.at.y * 1000);
        player.Send(NetMsgDef::C_MOVETO, step);
        player.Answers(50);
        EXPECT_LT(one.Get(eaHp), life);
    };
    isLeftAlone(anna);
    // Monsters also leave him alone when he comes back with a newly started game.
    one.client->Close("he ends his game");
    bert.Answers(2);
    // Logs in from the start instead of reconnecting, the second way in which a player can come
    // back next to the wolf.
    WirePlayer newConnection(server, util);
    newConnection.LogIn("anna");
    newConnection.EnterGame(annasRole);
    Load(newConnection);
    newConnection.Answers(2);
    isLeftAlone(newConnection);
}

TEST_F(Parties, DeadPlayerRevivesAtMapStartOnLogin) {
    constexpr int32_t meadow = 1003;
    // The place of the fall has to differ from the start of the map, or the checks couldn't tell
    // whether the player was moved.
    const sample::Place fell{meadow, {60, 60}, 0}, start = world.FindMap(meadow)->data->start;
    // Each login after a fall must bring the role back alive and with full life, whichever way the
    // game was left.
    const auto begin = [&](WirePlayer& player) {
        player.LogIn("anna");
        player.EnterGame(annasRole);
        EXPECT_FALSE(one.dead);
        EXPECT_EQ(one.Get(eaHp), one.Get(eaMaxHp));
    };
    // The role must have arrived in the map before it falls. Flag and life are set together, as
    // both describe the death.
    const auto fall = [&] {
        sample::EnterLoadedMap(world, one);
        one.dead = true;
        one.attributes[eaHp] = 0;
    };
    sample::EnterMap(world, one, fell);
    fall();
    const engine::TempFolder folder;
    // Saved while the role lies dead, so it is the file or its reading that must move it to the
    // start.
    ASSERT_TRUE(sample::SaveAccounts(world, folder / "accounts.json"));
    EXPECT_EQ(sample::World("sample/content", folder / "accounts.json").accounts.at("anna").roles.front().place.at,
              start.at)
        << "the server ends with the game of who plays alone";
    one.client->Close("he ends his game");
    bert.Answers(2);
    WirePlayer second(server, util), third(server, util);
    begin(second);
    EXPECT_EQ(one.place.at, start.at);

    sample::EnterMap(world, one, fell);
    fall();
    // This time the game is left with a request, where the first round had a closed connection.
    second.Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
    second.Answers(2);
    begin(third);
    EXPECT_EQ(one.place.at, start.at);

    // A dungeon goes on, and he gets up in it. After leaving it he is where he came from.
    PutAt(one, fell.at);
    Load(third);
    third.Answers(2);
    EnterMine(third);
    // Away from the start of the mine, so the check after the login shows that the player was
    // moved there.
    PutAt(one, {60, 30});
    fall();
    one.client->Close("he ends his game");
    bert.Answers(2);
    WirePlayer fourth(server, util), last(server, util);
    begin(fourth);
    EXPECT_EQ(one.place.map, mine);
    EXPECT_EQ(one.place.at, one.map->data->start.at);
    fall();
    // Leaving on request gives up the dungeon, unlike the closed connection above. The next login
    // must therefore lead to the meadow, and to the spot from which the mine was entered.
    fourth.Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
    fourth.Answers(2);
    begin(last);
    EXPECT_EQ(one.place.map, meadow);
    EXPECT_EQ(one.place.at, fell.at);
}

TEST_F(Parties, MatesCanGatherSamePlantTogether) {
    one.team = other.team = one.id;
    auto& things = world.FindMap(1003)->things;
    // Takes the first thing whose data names an item, which is what can be gathered.
    const auto herb = std::ranges::find_if(things, [](const auto& thing) { return thing.data && thing.data->item; });
    for (sample::Role* role : {&one, &other}) sample::EnterMap(world, *role, {1003, herb->place.at, 0});
    for (WirePlayer* player : {&anna, &bert}) Load(*player);
    StepBoth();
    MsgData_cStructDef request;
    request.cID = herb->id;
    // Both requests are out before an answer is awaited, so the two gather at the same time and
    // neither finds the plant already used up.
    for (WirePlayer* player : {&anna, &bert}) player->Send(NetMsgDef::C_STRUCT_DEF, request);
    for (WirePlayer* player : {&anna, &bert}) {
        player->pace = 0.1;
        EXPECT_EQ(player->Await<MsgData_sStructDefResult>(NetMsgDef::S_STRUCT_DEF).result, USE_THING_OK);
    }
    // One item for each of them, not one to share.
    for (const sample::Role* role : {&one, &other}) EXPECT_EQ(sample::CountItems(*role, herb->data->item), 1);
}

// A player who is alone with the boss finds the battle as it was after a lost connection.
TEST_F(Parties, ReconnectFindsBossBattleUnchanged) {
    constexpr int32_t bear = 4;
    anna.Send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(bear, 0));
    Load(anna);
    StepBoth();
    // At half its life, a bear that recovers during the absence would be noticed.
    Bear().attributes[eaHp] /= 2;
    const double left = Bear().Get(eaHp);
    one.client->Close("a cable is out");
    bert.Answers(20);
    // A player who may still reconnect counts as present, so the bear must not recover in these 20
    // rounds.
    EXPECT_EQ(Bear().Get(eaHp), left);
    WirePlayer newConnection(server, util);
    Reconnect(newConnection, one);
    // The new connection is told about the activity again, though it never asked to enter.
    EXPECT_EQ(newConnection.Await<MsgData_sActivityEnter>(NetMsgDef::S_ActivityEnter).id, bear);
    // The answer to his request to leave doesn't reach him.
    newConnection.Send(NetMsgDef::C_ActivityQuit, MsgData_cActivityQuit(bear));
    newConnection.Answers();
    one.client->Close("once more");
    WirePlayer third(server, util);
    Reconnect(third, one);
    // The reconnect has to repeat that he has left, otherwise his game would go on showing the
    // activity.
    EXPECT_EQ(third.Await<MsgData_sActivityQuit>(NetMsgDef::S_ActivityQuit).result, 0);
    bert.Answers();
    // The counterpart to the check above: after a real departure the bear is back at full life.
    EXPECT_EQ(Bear().Get(eaHp), Bear().Get(eaMaxHp)) << "nobody is left";
}

TEST_F(Parties, TopDamageDealerGetsMoreDigs) {
    constexpr int32_t bear = 4;
    for (WirePlayer* player : {&anna, &bert}) {
        player->Send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(bear, 0));
        EXPECT_EQ(player->Await<MsgData_sActivityEnter>(NetMsgDef::S_ActivityEnter).result, 0);
        Load(*player);
    }
    StepBoth();
    ASSERT_EQ(one.map, other.map);
    // Measured before bert is raised to level 18, so the growth can be compared afterwards.
    const double forThem = Bear().Get(eaMaxHp);
    other.attributes[eaLevel] = 18;
    StepBoth();
    EXPECT_GT(Bear().Get(eaMaxHp), 3 * forThem) << "he grows with the strongest of them";
    // With an attack of 100 against 300, bert deals more damage. He also strikes the remaining
    // blows, so he stays first.
    HitBear(one, 100);
    HitBear(other, 300);
    StepBoth(8);
    const auto told = anna.Await<MsgData_sWorldBossHurt>(NetMsgDef::S_WorldBossHurt);
    EXPECT_LT(told.hp, told.maxHp);
    while (!Bear().dead) {
        HitBear(other, 1e6);
        StepBoth(8);
    }
    // The list is also sent when the bear falls. Taking in older messages first makes the awaited
    // list the answer to this request.
    const auto digs = [&](WirePlayer& player) {
        player.Answers();
        player.Send(NetMsgDef::C_WaBaoList, MsgData_cWaBaoList());
        return player.Await<MsgData_sWaBaoList>(NetMsgDef::S_WaBaoList).list.front()->num;
    };
    EXPECT_EQ(digs(bert), 3);
    EXPECT_EQ(digs(anna), 2);
    // Anna has two digs: the first leaves 1, the second 0. The third request must still report 0
    // and not go below it.
    for (int32_t left : {1, 0, 0}) {
        anna.Send(NetMsgDef::C_GetWaBaoReward, MsgData_cGetWaBaoReward(bear, 0));
        EXPECT_EQ(anna.Await<MsgData_sGetWaBaoReward>(NetMsgDef::S_GetWaBaoReward).num, left);
    }
    anna.Send(NetMsgDef::C_ActivityQuit, MsgData_cActivityQuit(bear));
    EXPECT_EQ(anna.Await<MsgData_sActivityQuit>(NetMsgDef::S_ActivityQuit).id, bear);
    EXPECT_EQ(one.place.map, village);
}

TEST_F(Parties, DisconnectedPlayerIsPaidAndToldResult) {
    for (WirePlayer* player : {&anna, &bert}) {
        player->Send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(4, 0));
        Load(*player);
    }
    StepBoth();
    // One blow gives anna a share in the fight before her connection breaks.
    HitBear(one, 100);
    StepBoth(8);
    one.client->Close("a cable is out");
    while (!Bear().dead) {
        HitBear(other, 1e6);
        bert.Answers(8);
    }
    // A role without a connection can still be rewarded, and the reward takes effect at once.
    EXPECT_TRUE(sample::GiveReward(world, one, {.vip = 1}));
    EXPECT_EQ(one.Get(eaVipLevel), 1);
    WirePlayer newConnection(server, util);
    Reconnect(newConnection, one);
    const auto told = newConnection.Await<MsgData_sWorldBossHurt>(NetMsgDef::S_WorldBossHurt);
    // She missed the end, so the reconnect has to tell her that the bear is down. Bert leads the
    // list, as his blows had an attack of 1e6 against her 100.
    EXPECT_EQ(told.hp, 0);
    EXPECT_EQ(told.hurtList[0]->roleId, other.id);
}

// The server tells a player that the boss is beaten before it pays him: his game shows a reward for the level that he
// has then.
TEST_F(Parties, BossVictoryIsToldBeforeReward) {
    anna.Send(NetMsgDef::C_ActivityEnter, MsgData_cActivityEnter(4, 0));
    Load(anna);
    StepBoth();
    one.attributes[eaLevel] = 5;
    // Lets the server take in the new level before the experience is worked out from the bear.
    StepBoth();
    const double reward = world.data.activities.front().reward.experience;
    // Leaves just enough missing for level 6 that bear and reward together fill it. If the level
    // took 1000, the bear gave 50 and the reward 200, she would start at 750, and the bear alone
    // would bring her only to 800.
    one.attributes[eaExp] = world.data.growth.levelExperience[4] - Bear().monster->experience - reward;
    one.attributes[eaAtk] = one.attributes[eaHit] = 1e6;
    PutAt(one, Bear().place.at + engine::Vec2{1, 0});
    sample::StartCast(world, one, {.skill = &world.data.skills.at(3000001), .target = Bear().id});
    // Holds the kinds of the messages in the order of their arrival, which is what this test is
    // about.
    const std::vector<int16_t> told = anna.Answers(20);
    EXPECT_EQ(one.Get(eaLevel), 6);
    const auto newLevel = std::ranges::find(told, NetMsgDef::S_SKILL_LIST_RESULT);
    // Searches only the part before the new level. If the list isn't found there, find returns
    // newLevel itself and the check fails.
    EXPECT_NE(std::find(told.begin(), newLevel, NetMsgDef::S_WaBaoList), newLevel);
}

TEST_F(Parties, MonstersWalkAroundObstacles) {
    constexpr int16_t side = 80;
    // One character for each cell, row after row. The wall takes x 30 to 49 in the rows 39 to 41,
    // so its first cell is 39 * 80 + 30 = 3150.
    std::string cells(size_t{side} * side, '\0');
    for (size_t y : {39, 40, 41}) {
        for (size_t x = 30; x < 50; ++x) cells[y * side + x] = '\1';
    }
    const auto ground = std::make_shared<const Grid>(GridFile(side, side, 1, cells));
    sample::Map& meadow = *world.FindMap(1003);
    meadow.walkGrid = ground;
    // Thrown from y 37 towards 45, somebody lands at the near edge of the wall, at about 39. The
    // opposite direction is free, so there the full way to 29 is taken.
    EXPECT_NEAR(sample::FindLanding(meadow, {40, 37}, {40, 45}).y, 39, 0.5f) << "nor are they thrown through it";
    EXPECT_EQ(sample::FindLanding(meadow, {40, 37}, {40, 29}).y, 29);
    // Removes the other monsters, so nothing but the wolf summoned below can disturb the walk.
    meadow.things.clear();
    sample::EnterMap(world, one, {1003, {40, 37.5f}, 0});
    Load(anna);
    StepBoth();
    one.attributes[eaHp] = one.attributes[eaMaxHp] = 1e6;
    one.attributes[eaLevel] = 5;  // nobody spares him
    sample::ThingData wolf{};
    wolf.kind = EnEntType_Monster;
    wolf.config = 106;
    // Straight across the wall from anna, who stands at y 37.5. The direct way is blocked, so the
    // wolf has to go round one of its ends.
    wolf.spawnPlace = {1003, {40, 43}};
    wolf.count = 1;
    const int64_t id = sample::Summon(world, meadow, wolf);
    StepBoth();
    double nearest = 100;
    // The wolf starts 5.5 away. Directly behind the wall, at y 42, it would still be 4.5 away, so
    // it can't come within 3 without passing the wall.
    for (int step = 0; step < 150 && nearest > 3; ++step) {
        anna.Answers();
        // Looked up anew in each round, since things can move in memory.
        const engine::Vec2 at = sample::FindEntity(meadow, id)->place.at;
        // The wolf may brush the corners of the wall.
        EXPECT_LT(sample::Distance(at, ground->MiddleOf(ground->NearestFree(at))), 1.3) << at.x << " " << at.y;
        // Also ends the loop as soon as the wolf is near enough, so 150 rounds are the limit and
        // not the rule.
        nearest = sample::Distance(at, one.place.at);
    }
    EXPECT_LE(nearest, 3);
}

}  // namespace
