/*
 * Plays a warrior, and at times other players, against a server that runs within the test.
 * Requests go out as messages, as from a real game, while the tests read and change the server's
 * world directly to bring about a situation quickly. After a change of map on the server a player
 * has to report with Load that the map is there, and the world goes on while the test calls
 * Answers or Await. Things come and go meanwhile, so many tests keep an id and look the thing up
 * again.
 */
#include <ctime>

#include "combat/Buff.h"
#include "data/ChatMessage.h"
#include "data/PlayerData.h"
#include "engine/base/Find.h"
#include "engine/text/Format.h"
#include "net/MsgInfo.h"
#include "net/msg/Equip.h"
#include "net/msg/Growth.h"
#include "net/msg/Item.h"
#include "net/msg/Skill.h"
#include "net/msg/Social.h"
#include "net/msg/Team.h"
#include "sample/SampleWorld.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Fight.h"
#include "server/Hits.h"
#include "server/Learning.h"
#include "server/Maps.h"
#include "server/Teams.h"
#include "server/Things.h"
#include "server/Training.h"
#include "server/View.h"

namespace {

using sample::Thing;

// The first two are keys of world.data.skills, the third is the id of an item.
constexpr int32_t strike = 3000001, whirl = 1011, apple = 2;

// Anna, a warrior, in the first map. The tests take her to the thing that she fights.
class SampleFight : public SampleMaps {
protected:
    // The first two rounds still run at the usual pace; the new one holds for what the tests do
    // afterwards.
    SampleFight() {
        Load(anna);
        anna.Answers(2);
        anna.pace = 0.05;
    }

    // Takes Anna to the meadow, with its monsters, its plants and most of the guests.
    void EnterMeadow() {
        // The map is found through a monster that lives there, so its number isn't repeated here.
        // EnterMap alone leaves the role waiting for her game; Load ends that.
        sample::EnterMap(world, RoleOf("anna"), Monster(101).map->data->start);
        Load(anna);
        anna.Answers(2);
    }
    // Changes the map just when the thing is in another one, because entering again would need
    // another Load. She ends up 1.5 to the side along x, near enough to strike it, and one round
    // of answers lets the server take note of her new place.
    void StandBeside(const Thing& thing) {
        sample::Role& role = RoleOf("anna");
        if (thing.map != role.map) {
            sample::EnterMap(world, role, {thing.place.map, thing.place.at, 0});
            Load(anna);
        }
        PutAt(role, thing.place.at + engine::Vec2{1.5f, 0});
        anna.Answers();
    }
    // Takes the place from the server's own role, so that the request agrees with it even right
    // after PutAt. The direction is sent in radians, while YawTo reckons in degrees. Nothing is
    // awaited here: the caller has to let time pass before the blow can land.
    void Cast(int32_t skill, const sample::Entity& target) {
        const engine::Vec2 at = RoleOf("anna").place.at;
        MsgData_cCastMagic cast;
        cast.SkillID = skill;
        cast.PosX = cast.SelfPosX = at.x;
        cast.PosY = cast.SelfPosY = at.y;
        cast.Dir = engine::ToRadians(sample::YawTo(at, target.place.at));
        cast.TargetCount = 1;
        cast.TargetList = {target.id};
        anna.Send(NetMsgDef::C_CASTSKILL, cast);
    }
    // Sends an order for the server, as testers give it.
    void SendTesterCommand(const std::string& text) {
        MsgData_GMCommand command;
        command.command = text;
        command.length = static_cast<int32_t>(text.size());
        anna.Send(NetMsgDef::C_GMCOMMAND, command);
    }
    // Casts a skill that the server refuses, and returns its reason. Throws when no refusal comes.
    int32_t CastAndGetRefusal(int32_t skill, const sample::Entity& target) {
        Cast(skill, target);
        return anna.Await<MsgData_sCastMagic>(NetMsgDef::S_CASTSKILL_FAILD).ResultCode;
    }
    // Strikes until the thing is dead, however often it walks off or is missed: each turn finds it
    // by its id, puts her 1 beside it and gives the blow 8 rounds to land. The thing has to be in
    // Anna's map already, since the result of FindEntity is used unchecked. Her attack stays at
    // 1000 afterwards.
    void Kill(const Thing& thing) {
        const int64_t id = thing.id;
        RoleOf("anna").attributes[eaAtk] = 1000;  // nobody else is faster
        while (true) {
            auto& victim = static_cast<Thing&>(*sample::FindEntity(*RoleOf("anna").map, id));
            PutAt(RoleOf("anna"), victim.place.at + engine::Vec2{1, 0});
            Cast(strike, victim);
            anna.Answers(8);
            if (victim.dead) return;
        }
    }
    // Waits for a message in which `field` has this value: others in the map cause such messages, too.
    template <class T, class V>
    T AwaitWhere(MsgId<T> cmd, V T::*field, V value) {
        // Messages that don't match are taken away as well, so a later Await can't find them.
        // Await messages of one type in the order in which they come. The loop itself has no
        // limit; it ends without a match when Await gives up and throws.
        while (true) {
            T record = anna.Await<T>(cmd);
            if (record.*field == value) return record;
        }
    }
    template <class T, class Request>
    T Ask(MsgId<Request> cmd, const Request& request, MsgId<T> answer) {
        // The answer is known by its type alone, not by what was asked. Ask one question of a kind
        // at a time, or the answers can't be told apart.
        anna.Send(cmd, request);
        return anna.Await<T>(answer);
    }
};

TEST_F(SampleFight, CalledMonstersHuntAndReturnHome) {
    const sample::Map& field = *Monster(102).map;
    // Called monsters have the data of a monster, but no place in the map's own data and no owner,
    // which tells them from the map's monsters and from her fox. The list holds pointers into
    // field.things, so it is made anew for each check instead of being kept while the world goes
    // on.
    const auto called = [&] {
        std::vector<const Thing*> things;
        for (const Thing& thing : field.things)
            if (thing.monster && !thing.data && !thing.owner) things.push_back(&thing);
        return things;
    };
    sample::EnterMap(world, RoleOf("anna"), field.data->start);
    Load(anna);
    anna.Answers(2);
    SendTesterCommand("/monster/101/3");
    anna.Answers();
    EXPECT_THAT(called(), testing::IsEmpty());  // she is no tester
    world.testers = {"anna"};
    SendTesterCommand("/monster/101/3");
    anna.Answers(20);
    ASSERT_EQ(called().size(), 3u);
    const auto isHunted = [&] {
        return std::ranges::any_of(called(), [&](const Thing* thing) { return thing->prey == annasRole; });
    };
    EXPECT_FALSE(isHunted()) << "slimes leave beginners alone";
    // Level 4 lies above what the slimes spare. Nothing else has changed since the check before,
    // so the hunt must come from the level.
    RoleOf("anna").attributes[eaLevel] = 4;
    anna.Answers(20);
    EXPECT_TRUE(isHunted());
    // So much health lets her outlast the next 100 rounds with three slimes upon her; if she fell,
    // they would have no reason to stay.
    sample::SetAttributes(RoleOf("anna"), {{eaMaxHp, 1e6}, {eaHp, 1e6}});
    // All hunters start on the very spot where she stands, the worst case of a crowd. They have to
    // move apart by themselves until each is more than 0.9 from her and from the others.
    for (Thing& thing : RoleOf("anna").map->things) {
        if (thing.prey == annasRole) thing.place.at = RoleOf("anna").place.at;
    }
    anna.Answers(100);
    for (const Thing* thing : called()) {
        EXPECT_GT(sample::Distance(thing->place.at, RoleOf("anna").place.at), 0.9f) << "nobody stands in another one";
        for (const Thing* other : called())
            EXPECT_TRUE(other == thing || sample::Distance(thing->place.at, other->place.at) > 0.9f);
    }
    // 40 away is beyond their leash. 300 rounds give them time to drop the hunt and walk back, and
    // a margin of 2 is left because they may stop a little outside the leash's length.
    PutAt(RoleOf("anna"), RoleOf("anna").place.at + engine::Vec2{0, 40});
    anna.Answers(300);
    for (const Thing* thing : called()) {
        EXPECT_NE(thing->prey, annasRole);
        EXPECT_LT(sample::Distance(thing->place.at, thing->home), thing->monster->leash + 2);
    }
}

// A wolf that can't walk never gets home after its first hunt.
TEST_F(SampleFight, ImmobileMonsterHuntsAgainAfterKill) {
    sample::Role& role = RoleOf("anna");
    EnterMeadow();
    role.attributes[eaLevel] = 20;  // nobody spares her
    const int64_t id = Monster(106).id;
    // Looked up by its id at each use, so that no reference is held while the world goes on.
    const auto wolf = [&]() -> Thing& { return static_cast<Thing&>(*sample::FindEntity(*role.map, id)); };
    wolf().attributes[eaSpeed] = 0;
    PutAt(role, wolf().place.at + engine::Vec2{1, 0});
    role.justReturned = false;
    sample::SetAttributes(role, {{eaMaxHp, 1e6}, {eaHp, 1e6}});
    // Hunted, spared when dead, hunted again. The last turn is the one that matters: a wolf that
    // first had to reach its home would still have no prey there. She is marked dead and alive by
    // hand, so she stays beside it all the time.
    for (const bool dead : {false, true, false}) {
        role.dead = dead;
        anna.Answers(20);
        EXPECT_EQ(wolf().prey, dead ? 0 : annasRole);
    }
}

// A beginner who only looks on is spared by a slime that bites the player who has struck it, though he stands beside
// that one.
TEST_F(SampleFight, MonsterAttackSparesBeginnerBystanders) {
    sample::Role &fighter = RoleOf("anna"), &reader = RoleOf("bert");
    EnterMeadow();
    sample::EnterMap(world, reader, fighter.place);
    Load(bert);
    bert.Answers(2);
    Thing& slime = Monster(101);
    // Asks TargetsOf directly whom a bite would reach, without a cast, so neither time nor chance
    // plays a part. Both players stand on the same spot, 1 ahead of the slime, which faces them;
    // whoever is missing from the answer is spared by rule and not by distance. Other beings are
    // left out, since her fox may be near.
    const auto reached = [&] {
        for (sample::Role* role : {&fighter, &reader}) PutAt(*role, slime.place.at + engine::Vec2{0, 1});
        slime.place.facing = 0;
        const sample::Cast bite{.skill = &world.data.skills.at(1101), .target = fighter.id, .aim = slime.place.at};
        std::vector<int64_t> players;
        for (const sample::Entity* being : sample::TargetsOf(slime, bite))
            if (being->kind == EnEntType_Player) players.push_back(being->id);
        return players;
    };
    // Although the bite names the fighter as its target, she is spared as well until she has
    // struck the slime.
    EXPECT_THAT(reached(), testing::IsEmpty());
    slime.attackers = {fighter.id};
    EXPECT_THAT(reached(), testing::ElementsAre(fighter.id));
    // One level above `spares` is the first that is not spared: if that were 3, a player of level
    // 4 would be bitten just for standing there.
    reader.attributes[eaLevel] = slime.monster->spares + 1;
    EXPECT_THAT(reached(), testing::UnorderedElementsAre(fighter.id, reader.id));
}

TEST_F(SampleFight, BossTurnsToNextPlayerWithoutHealing) {
    const sample::Place place = Monster(201).place;
    for (auto* player : {&anna, &bert}) {
        sample::Role& role = RoleOf(player == &anna ? "anna" : "bert");
        sample::EnterMap(world, role, place);
        Load(*player);
        player->Answers();
        // Neither of them can fall by the boss's blows, so the one death is the one that is set
        // below.
        role.attributes[eaHp] = role.attributes[eaMaxHp] = 1e6;
    }
    sample::Role &fallen = RoleOf("anna"), &other = RoleOf("bert");
    Thing& boss = Monster(201);
    // At half of its health the boss has room to heal, and a boss that went home between two
    // players would show it. The check below is an upper limit, because the other player's side
    // may hurt it meanwhile.
    const double health = boss.attributes[eaHp] = boss.Get(eaMaxHp) / 2;
    boss.prey = fallen.id;
    fallen.dead = true;
    // Steps the server itself, 100 times 0.05 at most, which makes 5 in all, and stops as soon as
    // the boss has turned. The boss is looked up anew in each step.
    for (int step = 0; step < 100 && Monster(201).prey != other.id; ++step) server.Step(0.05);
    EXPECT_EQ(Monster(201).prey, other.id);
    EXPECT_LE(Monster(201).Get(eaHp), health);
}

TEST_F(SampleFight, KilledMonsterDropsLootAndRespawns) {
    sample::Role& role = RoleOf("anna");
    Thing& prey = Monster(101);
    // Kept as a number, because the thing itself is gone by the end of the test.
    const int64_t id = prey.id;
    StandBeside(prey);
    Cast(strike, prey);
    EXPECT_EQ(anna.Await<MsgData_sCooldown>(NetMsgDef::S_MAGICCOOLDOW).CD, 50);
    EXPECT_EQ(anna.Await<MsgData_sCastBegan>(NetMsgDef::S_CASTBEGIN).CasterID, annasRole);
    // Others in the map strike, too, so the hit and the end of the cast are picked by their
    // caster.
    auto hit = AwaitWhere<MsgData_sCastEffect>(NetMsgDef::S_CASTEFFECT, &MsgData_sCastEffect::CasterID, annasRole);
    EXPECT_EQ(hit.TargetID, id);
    EXPECT_EQ(hit.SkillID, strike);
    EXPECT_EQ(AwaitWhere<MsgData_sCastEnd>(NetMsgDef::S_CASTEND, &MsgData_sCastEnd::CasterID, annasRole).SkillID,
              strike);

    // The monster's drops belong to her, and are shown to her.
    std::vector<int64_t> drops;
    const double experience = role.Get(eaExp);
    Kill(prey);
    // Experience may start over with a new level, so each level is counted as 1000. From level 1
    // with 0, a gain of 20 makes 1020 > 1000, and a rise to level 2 with 0 left makes 2000 > 1000.
    EXPECT_GT(role.Get(eaExp) + role.Get(eaLevel) * 1000, experience + 1000);
    anna.Answers();
    for (const Thing& thing : role.map->things) {
        if (thing.kind == EnEntType_Item && thing.owner == annasRole) drops.push_back(thing.id);
    }
    ASSERT_FALSE(drops.empty());
    EXPECT_THAT(role.knownIds, testing::IsSupersetOf(drops));
    // A thing can be picked up from nearby, so she is put right onto the first of them.
    PutAt(role, sample::FindEntity(*role.map, drops[0])->place.at);
    const size_t before = role.items.size();
    const double gold = role.Get(eaUnbindGold);
    MsgData_cPickUpItem request;
    request.DataSize = 2;
    // The second id belongs to a player and to nothing that lies on the ground. The answer has a
    // result for each id in the order of the request, and the bad one doesn't spoil the good one.
    request.IDs = {drops[0], bertsRole};
    auto picked = Ask<MsgData_sPickUpItem>(NetMsgDef::C_PICKUPITEM, request, NetMsgDef::S_PICKUPITEM);
    ASSERT_EQ(picked.Data.size(), 2u);
    EXPECT_EQ(picked.Data[0]->Result, PICK_UP_OK);
    EXPECT_EQ(picked.Data[1]->Result, PICK_UP_GONE);
    // The drop may be gold or a thing for the bag, and which of them is left to chance.
    EXPECT_TRUE(role.items.size() > before || role.Get(eaUnbindGold) > gold);
    EXPECT_EQ(anna.Await<MsgData_sSceneObjectLeaveNotify>(NetMsgDef::S_OBJLEAVESCENE).ObjectID,
              static_cast<uint64_t>(drops[0]));

    // Another monster comes in its place.
    anna.Answers(600);
    // The newcomer has an id of its own, so the old one leads nowhere. The count asks for
    // `monster` as well, because drops carry a configId, too.
    EXPECT_FALSE(sample::FindEntity(*role.map, id));
    EXPECT_EQ(
        std::ranges::count_if(role.map->things, [](const Thing& one) { return one.configId == 101 && one.monster; }),
        8);
}

TEST_F(SampleFight, LordDropsOneTrophyPerFighter) {
    Thing& lord = Monster(204);
    sample::Map& map = *lord.map;
    sample::Role &fighter = RoleOf("anna"), &spectator = RoleOf("bert");
    for (sample::Role* role : {&fighter, &spectator}) sample::EnterMap(world, *role, lord.place);
    // Hits directly, without casts or waiting, and repeats because one blow may miss or not be
    // enough. What the lord drops waits outside of map.things until AddNewThings, so the counts
    // below depend on that call.
    const auto defeat = [&](Thing& monster) {
        while (!monster.dead) {
            fighter.attributes[eaAtk] = 1e5;
            sample::Hit(world, fighter, monster, world.data.skills.at(strike));
        }
        sample::AddNewThings(map);
    };
    defeat(lord);
    const auto& trophies = world.data.monsters.at(204).trophies;
    const auto countTrophies = [&](const sample::Role& role) {
        return std::ranges::count_if(map.things, [&](const Thing& thing) {
            return thing.kind == EnEntType_Item && thing.owner == role.id && engine::Contains(trophies, thing.configId);
        });
    };
    EXPECT_EQ(countTrophies(fighter), 1);
    // Being in the same place is not enough: the spectator hasn't struck a blow, so he gets
    // neither a trophy nor experience.
    EXPECT_EQ(countTrophies(spectator), 0);
    EXPECT_EQ(spectator.Get(eaLevel), 1);

    // One blow is enough to get a piece, and a share of the experience.
    const auto beatTogether = [&] {
        // The new lord is the last in map.things, but not before AddNewThings has put him there.
        // The spectator's hit value is so high that his single blow doesn't miss; the fighter does
        // the rest.
        ASSERT_TRUE(sample::SpawnMonsters(world, fighter, 204, 1));
        sample::AddNewThings(map);
        Thing& another = map.things.back();
        spectator.attributes[eaHit] = 1e5;
        sample::Hit(world, spectator, another, world.data.skills.at(strike));
        defeat(another);
    };
    beatTogether();
    EXPECT_EQ(countTrophies(spectator), 1);
    EXPECT_GT(spectator.Get(eaLevel), 1);

    // Gold that falls for all goes only to players who can pick it up, not to one without a connection.
    const auto countGoldDrops = [&] {
        return std::ranges::count_if(
            map.things, [&](const Thing& thing) { return thing.configId == 10 && thing.owner == spectator.id; });
    };
    // Without a connection he still strikes in all eight fights and yet gets no gold. Eight of
    // them keep a lucky fight from deciding it. His connection is put back before the count, since
    // his player still uses it.
    const auto before = countGoldDrops();
    sample::Client* line = std::exchange(spectator.client, nullptr);
    for (int i = 0; i < 8; ++i) beatTogether();
    spectator.client = line;
    EXPECT_EQ(countGoldDrops(), before);
}

// Two players without a team, and a guest of the server who strikes last, beat a boss. Both players have a part in it.
TEST_F(SampleFight, EveryAttackerSharesExperienceAndLoot) {
    constexpr int32_t oldWinter = 201;
    sample::Role &one = RoleOf("anna"), &other = RoleOf("bert");
    sample::Guest& guest = world.guests.front();
    const sample::Place place = Monster(oldWinter).place;
    sample::Map& map = *Monster(oldWinter).map;
    // The type of the list is spelled out because a Guest* among Role* gives the compiler no
    // common type to deduce.
    for (sample::Role* role : std::initializer_list<sample::Role*>{&one, &other, &guest}) {
        sample::EnterMap(world, *role, place);
        role->attributes[eaHit] = 1e5;
    }
    // Lets the fighters strike in their order, and the last of them kill. With three of them the
    // boss has full health, full health and then 1. If there is just one, he is the last at once
    // and the boss begins with 1. A blow may miss, so each tries up to 100 times until he is among
    // the attackers.
    const auto beat = [&](const std::vector<sample::Role*>& fighters) {
        ASSERT_TRUE(sample::SpawnMonsters(world, other, oldWinter, 1));
        sample::AddNewThings(map);
        Thing& boss = map.things.back();
        for (sample::Role* fighter : fighters) {
            boss.attributes[eaHp] = fighter == fighters.back() ? 1 : boss.Get(eaMaxHp);
            for (int i = 0; i < 100 && !boss.attackers.contains(fighter->id); ++i)
                sample::Hit(world, *fighter, boss, world.data.skills.at(strike));
        }
        ASSERT_TRUE(boss.dead);
        sample::AddNewThings(map);
    };
    const auto countDrops = [&](const sample::Role& role) {
        return std::ranges::count_if(
            map.things, [&](const Thing& thing) { return thing.kind == EnEntType_Item && thing.owner == role.id; });
    };
    // A pair is compared by its level first, so a new level counts as growth even if the
    // experience has started over.
    const auto levelAndExperience = [](const sample::Role& role) {
        return std::pair(role.Get(eaLevel), role.Get(eaExp));
    };
    const auto first = levelAndExperience(one), guests = levelAndExperience(guest);
    // Drops are partly chance, so ten bosses make sure that both players get some.
    for (int i = 0; i < 10; ++i) beat({&one, &other, &guest});
    EXPECT_GT(levelAndExperience(one), first);
    // Both began alike and took part in the same fights, so equal shares leave them exactly equal,
    // whoever struck first.
    EXPECT_EQ(levelAndExperience(one), levelAndExperience(other));
    EXPECT_EQ(levelAndExperience(guest), guests);
    EXPECT_GT(countDrops(one), 0);
    EXPECT_GT(countDrops(other), 0);
    EXPECT_EQ(countDrops(guest), 0);

    // A player who is far away, or has lost his connection, leaves the drops to the others, if there are any.
    const auto before = countDrops(one);
    const auto near = levelAndExperience(one);
    // 100 away, yet in the same map: the share of the experience is kept, while the drops go to
    // the one who is near.
    one.place.at.y += 100;
    for (int i = 0; i < 5; ++i) beat({&one, &other});
    EXPECT_EQ(countDrops(one), before);
    EXPECT_GT(levelAndExperience(one), near);
    // Now she is alone in the fight and has no connection either. As nobody else could take the
    // drops, they fall for her after all.
    sample::Client* line = std::exchange(one.client, nullptr);
    for (int i = 0; i < 5; ++i) beat({&one});
    one.client = line;
    EXPECT_GT(countDrops(one), before);
    // A player who has left the map has no part in it.
    const auto growthBefore = levelAndExperience(one);
    // She is written into the attackers by hand after she has left, and the boss is given a health
    // of 1, so that one blow of the other player ends it. Her level and experience must stay as
    // they were.
    sample::EnterMap(world, one, Monster(101).place);
    sample::SpawnMonsters(world, other, oldWinter, 1);
    sample::AddNewThings(map);
    map.things.back().attackers = {one.id};
    map.things.back().attributes[eaHp] = 1;
    sample::Hit(world, other, map.things.back(), world.data.skills.at(strike));
    EXPECT_EQ(levelAndExperience(one), growthBefore);
}

TEST_F(SampleFight, ChatLimitsLineLengthAndRate) {
    MsgData_cChat words;
    words.Channel = CHAT_CHANNEL_WORLD;
    // The server takes out the line break and cuts the rest to 120 characters: "onetwo" has 6 of
    // them, which leaves 114 of the 500 exclamation marks.
    words.Text = "one\ntwo" + std::string(500, '!');
    words.TextSize = static_cast<uint32_t>(words.Text.size());
    anna.Send(NetMsgDef::C_CHAT_SEND_MESSAGE, words);
    // Guests talk in the same channel, so her own line is picked by its sender.
    auto heard = AwaitWhere<MsgData_sChat>(NetMsgDef::S_CHAT_MESSAGE, &MsgData_sChat::SenderID, annasRole);
    EXPECT_EQ(heard.Text, "onetwo" + std::string(114, '!'));
    // Lines that were held up on their way come together, so several of them may pass.
    for (int line = 0; line < 5; ++line) anna.Send(NetMsgDef::C_CHAT_SEND_MESSAGE, words);
    const std::vector<int16_t> answers = anna.Answers();
    EXPECT_EQ(Count(answers, NetMsgDef::S_CHAT_MESSAGE), 3u);
    EXPECT_EQ(Count(answers, NetMsgDef::S_CHAT_SYSTEM_NOTICE), 2u) << "for those that nobody hears";
}

TEST_F(SampleFight, DeadPlayerCanOnlyRevive) {
    sample::Role& role = RoleOf("anna");
    Thing& enemy = Monster(101);
    StandBeside(enemy);
    // With a health of 1 the first bite that lands is the end. She is on her mount by then, so
    // that her death has to take it away.
    sample::SetAttributes(role, {{eaLevel, 4}, {eaHp, 1}});  // slimes leave beginners alone
    sample::SetRiding(role, true);
    // Setting foughtAt again and again makes her appear to be in a fight, which keeps her from
    // recovering between two bites.
    while (!role.dead) {
        role.foughtAt = world.now;
        anna.Answers(5);
    }
    EXPECT_EQ(role.look.mount, 0) << "he gets up on his feet";
    EXPECT_EQ(CastAndGetRefusal(strike, enemy), sample::CAST_NOT_NOW);
    const engine::Vec2 body = role.place.at;
    // Places are sent in thousandths, so this asks for a stop 1 further along x: from 12.5 it
    // would be 12500 + 1000 = 13500.
    SendStop(anna, engine::ToInt(body.x * 1000) + 1000, engine::ToInt(body.y * 1000));
    anna.Answers();
    EXPECT_EQ(role.place.at, body) << "the dead do not walk";

    MsgData_cRevive request;
    // Type 2 costs money, of which she has none. The refusal leaves her dead, so type 1 can be
    // tried next, and that one brings her to the start of the map with full health.
    request.ReviveType = 2;
    role.attributes[eaUnbindMoney] = 0;
    EXPECT_EQ(Ask<MsgData_sRevive>(NetMsgDef::C_REVIVE, request, NetMsgDef::S_REVIVE).Result, REVIVE_TOO_POOR);
    request.ReviveType = 1;
    auto revival = Ask<MsgData_sRevive>(NetMsgDef::C_REVIVE, request, NetMsgDef::S_REVIVE);
    EXPECT_EQ(revival.Result, REVIVE_OK);
    EXPECT_EQ(revival.PosX, role.map->data->start.at.x);
    EXPECT_EQ(role.Get(eaHp), role.Get(eaMaxHp));
    // The same request once more: she is alive now, so there is nothing to revive.
    EXPECT_EQ(Ask<MsgData_sRevive>(NetMsgDef::C_REVIVE, request, NetMsgDef::S_REVIVE).Result, REVIVE_NOT_NOW);
}

TEST_F(SampleFight, RevivedPlayersDoNotOverlap) {
    Load(bert);
    bert.Answers();
    for (const char* name : {"anna", "bert"}) {
        // Both lie on the very spot where the dead get up.
        RoleOf(name).place = RoleOf(name).map->data->start;
        RoleOf(name).dead = true;
    }
    // Anna goes first and finds Bert's body on the start, so she has to get up beside it. When
    // Bert follows, she is out of the way, and his own body must not count as an obstacle, so he
    // gets up exactly on the start.
    for (WirePlayer* player : {&anna, &bert}) {
        player->Send(NetMsgDef::C_REVIVE, MsgData_cRevive());
        player->Answers();
        EXPECT_GT(sample::Distance(RoleOf("anna").place.at, RoleOf("bert").place.at), 1) << "also while one lies there";
    }
    EXPECT_FALSE(RoleOf("anna").dead || RoleOf("bert").dead);
    EXPECT_EQ(RoleOf("bert").place.at, RoleOf("bert").map->data->start.at) << "he is not in his own way";
}

TEST_F(SampleFight, ServerSendsLevelOfGrownMonster) {
    Thing& prey = Monster(101);
    // Set before she comes into the map, so that the level is told to her when the slime is first
    // shown. Its data alone would give her another one.
    prey.attributes[eaLevel] = 12;
    sample::EnterMap(world, RoleOf("anna"), {prey.place.map, prey.place.at, 0});
    Load(anna);
    const auto attributes = AwaitWhere(NetMsgDef::S_ROLEATTRINFO, &MsgData_sRoleAttrInfoNotify::RoleID, prey.id);
    EXPECT_EQ(attributes.AttrList.at(0)->AttrType, eaLevel);
    EXPECT_EQ(attributes.AttrList.at(0)->AttrValue, 12);
}

// When a player has fallen and gets up, neither the boss who has beaten her nor her fox goes on with the fight, even if
// she gets up right before him and walks away.
TEST_F(SampleFight, BossAndPetStopFightingAfterRevival) {
    sample::Role& role = RoleOf("anna");
    StandBeside(Monster(201));
    const auto boss = [&]() -> Thing& { return Monster(201); };
    const engine::Vec2 start = role.map->data->start.at;
    // The first place is the boss's home. The second is 6 from where she gets up, so near that he
    // and the fox could go on at once if they still held on to the fight.
    for (const engine::Vec2 deathPlace : {boss().home, start + engine::Vec2{0, 6}}) {
        SCOPED_TRACE(deathPlace.y);
        // Found anew for each place, because the fox may be another thing after a revival.
        Thing& fox = *engine::Find(role.map->things, role.id, &Thing::owner);
        boss().place.at = fox.place.at = deathPlace;
        PutAt(role, deathPlace);
        role.dead = true;
        // Boss and fox hunt each other, and the boss still counts her as an attacker: each of
        // these ties alone could carry the fight on after she gets up.
        boss().prey = fox.id;
        boss().attackers = {role.id};
        fox.prey = boss().id;
        anna.Answers();
        Ask<MsgData_sRevive>(NetMsgDef::C_REVIVE, MsgData_cRevive(), NetMsgDef::S_REVIVE);
        MsgData_cMoveTo walk;
        // She walks 1 along -y, away from the second place, which lies on the other side of the
        // start. From a y of 10 that would be 10000 to 9000.
        walk.SrcX = walk.DestX = engine::ToInt(start.x * 1000);
        walk.SrcY = engine::ToInt(start.y * 1000);
        walk.DestY = walk.SrcY - 1000;
        anna.Send(NetMsgDef::C_MOVETO, walk);
        anna.Answers(150);
        // After 150 rounds full health shows that nobody struck her, and the boss must stand
        // exactly at his home, not just near it.
        EXPECT_EQ(role.Get(eaHp), role.Get(eaMaxHp));
        EXPECT_EQ(boss().place.at, boss().home);
    }
}

TEST_F(SampleFight, DuelResultIsAnnouncedToWholeRing) {
    constexpr int32_t ring = 1005, won = sample::NOTICE_WON, beaten = sample::NOTICE_BEATEN,
                      watches = sample::NOTICE_HAS_WON;
    // A third player, since with two there would be nobody who just watches a duel between them.
    // She logs in and makes her role as a real game does.
    WirePlayer clara{server, util};
    clara.LogIn("clara");
    clara.EnterGame(clara.CreateRole("clara").ID);
    WirePlayer* const players[] = {&anna, &bert, &clara};
    for (const char* name : {"anna", "bert", "clara"})
        sample::EnterMap(world, RoleOf(name), world.FindMap(ring)->data->start);
    for (WirePlayer* player : players) Load(*player);
    for (WirePlayer* player : players) player->Answers(2);

    // Looks up a fighter by the name in the table. The fox is known by its owner and Aldric by his
    // configId, as neither of them is a role.
    const auto find = [&](const std::string& name) -> sample::Entity& {
        constexpr int32_t aldric = 121;
        auto& things = RoleOf("anna").map->things;
        if (name == "aldric") return *engine::Find(things, aldric, &Thing::configId);
        if (name == "fox") return *engine::Find(things, annasRole, &Thing::owner);
        return RoleOf(name);
    };
    const struct {
        const char *winner, *loser;
        // What anna, bert and clara hear, in the order of `players`. A win of the fox is told as a
        // win of Anna.
        int32_t heard[3];
        // Winner and loser are parted by "#". A player comes with 1, an id and a name, Aldric with
        // 5 and his name. {0} stands for Anna's id and {1} for Bert's.
        const char* parameters;  // for those who watch
    } duels[] = {{"anna", "bert", {won, beaten, watches}, "1,{0},anna#1,{1},bert"},
                 {"fox", "bert", {won, beaten, watches}, "1,{0},anna#1,{1},bert"},
                 {"anna", "aldric", {won, watches, watches}, "1,{0},anna#5,Aldric"},
                 {"aldric", "anna", {beaten, watches, watches}, "5,Aldric#1,{0},anna"}};
    for (const auto& duel : duels) {
        SCOPED_TRACE(std::string(duel.winner) + ", " + duel.loser);
        sample::Entity& loser = find(duel.loser);
        // Bert loses twice, so he has to be alive again. A health of 1 and a dodge far below zero
        // make the single blow land and kill.
        loser.dead = false;
        sample::SetAttributes(loser, {{eaHp, 1}, {eaDodge, -1e6}});
        sample::Hit(world, find(duel.winner), loser, world.data.skills.at(strike));
        ASSERT_TRUE(loser.dead);
        for (size_t i = 0; i < std::size(players); ++i) {
            // Each player has to take his notice in every duel, or the next one would read an old
            // notice.
            const auto notice = players[i]->Await<MsgData_sChatSysNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE);
            EXPECT_EQ(notice.ID, duel.heard[i]) << i;
            if (notice.ID != watches) continue;
            EXPECT_EQ(notice.Param, engine::Format(duel.parameters, annasRole, bertsRole));
        }
    }
}

TEST_F(SampleFight, SecondLifeBuffPreventsDeathByPoison) {
    constexpr int32_t poison = 4, secondLife = 11;
    sample::Role& role = RoleOf("anna");
    sample::GiveBuff(world, role, secondLife);
    // The poison is given last, so that buffs.back() below is the poison and not the second life.
    sample::GiveBuff(world, role, poison);
    role.attributes[QEND::eaHp] = 1;
    // The last damage and the end of the poison fall on the same moment, so one update has to deal
    // with both. The damage would kill at a health of 1; the second life is used up instead and
    // gives her more than that, and no buff remains.
    role.buffs.back().nextDamageAt = role.buffs.back().endsAt = world.now;
    sample::UpdateBuffs(world, role);
    EXPECT_FALSE(role.dead);
    EXPECT_GT(role.Get(QEND::eaHp), 1);
    EXPECT_TRUE(role.buffs.empty());
}

TEST_F(SampleFight, PoisonPausesWhileMapLoads) {
    constexpr int32_t poison = 4;
    sample::Role& role = RoleOf("anna");
    sample::GiveBuff(world, role, poison);
    role.attributes[QEND::eaHp] = 1;
    role.foughtAt = world.now;  // he doesn't recover yet
    // Load is left out on purpose: for these 30 rounds she is in the map while her game is still
    // loading it. Her health must stay exactly at 1, which also shows that she didn't recover.
    // After Load the same number of rounds is enough for the poison to kill her.
    sample::EnterMap(world, role, Monster(101).place);
    anna.Answers(30);
    EXPECT_FALSE(role.dead);
    EXPECT_EQ(role.Get(QEND::eaHp), 1);
    Load(anna);
    anna.Answers(30);
    EXPECT_TRUE(role.dead);
}

TEST_F(SampleFight, ServerRejectsCheatingRequests) {
    sample::Role& role = RoleOf("anna");
    Thing& prey = Monster(101);
    StandBeside(prey);
    EXPECT_EQ(CastAndGetRefusal(1022, prey), sample::CAST_NOT_LEARNED) << "it is a mage's";
    EXPECT_EQ(CastAndGetRefusal(77, prey), sample::CAST_NOT_LEARNED);
    Cast(whirl, prey);
    anna.Answers();
    const engine::Vec2 beside = role.place.at;
    // From the start both skills are too far away. The whirl is refused because it is still
    // cooling down, the strike, which is ready, because of the distance.
    PutAt(role, role.map->data->start.at);
    EXPECT_EQ(CastAndGetRefusal(whirl, prey), sample::CAST_NOT_READY);
    EXPECT_EQ(CastAndGetRefusal(strike, prey), sample::CAST_NO_TARGET);
    PutAt(role, beside);
    anna.Answers(15);

    // A cast only hurts those in reach, whoever is on its list.
    Thing& far = Monster(106);
    // In another map the strike would fail for a different reason, so this makes sure that
    // distance alone protects the target.
    ASSERT_EQ(far.map, role.map);
    const double hp = far.Get(eaHp);
    Cast(strike, far);
    anna.Answers(8);
    EXPECT_EQ(far.Get(eaHp), hp);

    const engine::Vec2 at = role.place.at;
    // This claims a stop at 1, 79, far from where she is. The server sends her back to its own
    // place, and that place is given in whole units and not in thousandths.
    SendStop(anna, 1000, 79000);
    EXPECT_NEAR(anna.Await<MsgData_sChangePos>(NetMsgDef::S_CHANGE_POS).PosX, at.x, 0.1);
    // The game answers a correction with a stop where it was: that is no second attempt.
    SendStop(anna, 1000, 79000);
    EXPECT_EQ(Count(anna.Answers(3), NetMsgDef::S_CHANGE_POS), 0u);
    // From the place of the correction the game goes on at once, and however far.
    MsgData_cMoveTo walk;
    walk.SrcX = engine::ToInt(at.x * 1000);
    walk.SrcY = engine::ToInt(at.y * 1000);
    // 30 units at once are fine as a walk, because it starts where the server has put her and she
    // covers the way step by step.
    walk.DestX = walk.SrcX + 30000;
    walk.DestY = walk.SrcY;
    anna.Send(NetMsgDef::C_MOVETO, walk);
    anna.Answers(2);
    EXPECT_GT(role.place.at.x, at.x);
    PutAt(role, at);
    anna.Answers(10);
    // A stop 1 further on is within what she may have walked since, so it is taken over without a
    // correction.
    SendStop(anna, engine::ToInt(at.x * 1000) + 1000, engine::ToInt(at.y * 1000));
    anna.Answers();
    EXPECT_NEAR(role.place.at.x, at.x + 1, 0.01);
}

TEST_F(SampleFight, HeavyDamageInterruptsBossCast) {
    Thing& boss = Monster(201);
    const int64_t id = boss.id;
    StandBeside(boss);
    // She has to live through the boss's blows until he begins to prepare one.
    RoleOf("anna").attributes[eaMaxHp] = RoleOf("anna").attributes[eaHp] = 1e6;
    RoleOf("anna").attributes[eaAtk] = 2000;
    // The strike must wait for this message, because before it there is nothing to break off.
    auto prepare = anna.Await<MsgData_sCastPrepBegan>(NetMsgDef::S_CASTPREPBEGAN);
    EXPECT_EQ(prepare.CasterID, id);
    EXPECT_EQ(prepare.PrepTime, 3000);
    Cast(strike, *sample::FindEntity(*RoleOf("anna").map, id));
    EXPECT_EQ(anna.Await<MsgData_sInterruptCast>(NetMsgDef::S_INTERRUPTCAST).CasterID, id);
}

TEST_F(SampleFight, TransformationGrantsSkillsUntilItEnds) {
    constexpr int32_t giant = 1061, fist = 1062;
    sample::Role& role = RoleOf("anna");
    Thing& prey = Monster(101);
    StandBeside(prey);
    role.attributes[eaMaxHp] = role.attributes[eaHp] = 1e6;
    EXPECT_EQ(CastAndGetRefusal(giant, prey), sample::CAST_NOT_LEARNED) << "it takes a level";
    role.attributes[eaLevel] = 3;
    EXPECT_EQ(CastAndGetRefusal(fist, prey), sample::CAST_NOT_LEARNED) << "it is the giant's";
    // A copy of the giant's buff that shows another form. The buff keeps a pointer to it, so the
    // copy has to outlive the buff in her list; the cast of the giant takes that one away. It
    // would last 900, so it can't have ended by itself.
    sample::BuffData fox = world.data.buffs.at(world.data.skills.at(giant).ownBuff);
    fox.transformationId = 9;
    role.buffs.push_back({1, 999, &fox, role.id, world.now + 900, world.now + 900});
    Cast(giant, prey);
    auto begins = [&] {
        return AwaitWhere<MsgData_sChangeBegin>(NetMsgDef::S_CHANGEBEGIN, &MsgData_sChangeBegin::ID, role.id);
    };
    const MsgData_sChangeBegin first = begins();
    EXPECT_EQ(first.ChangeID, 1u) << "in place of the fox";
    // The giant lasts 20 seconds by the clock of the machine. The margin of 1 allows for the time
    // between the server's message and this line.
    EXPECT_NEAR(first.EndTime, sample::World::UnixTime() + 20, 1);
    anna.Answers(20);
    const double hp = prey.Get(eaHp);
    // The slime may have moved during the 20 rounds, so she is put beside it again before the
    // giant's fist strikes.
    PutAt(role, prey.place.at + engine::Vec2{1, 0});
    Cast(fist, prey);
    anna.Answers(12);
    EXPECT_LT(prey.Get(eaHp), hp);

    sample::EnterMap(world, role, world.maps.front().data->start);
    Load(anna);
    EXPECT_EQ(begins().ChangeID, 1u) << "another map knows of it";
    // Ends all buffs at once instead of waiting for them. The message comes with one of the next
    // steps.
    for (sample::Buff& buff : role.buffs) buff.endsAt = world.now;
    AwaitWhere<MsgData_sChangeEnd>(NetMsgDef::S_CHANGEEND, &MsgData_sChangeEnd::ID, role.id);
}

TEST_F(SampleFight, SkillsOfAllJobsWork) {
    sample::Role& role = RoleOf("anna");
    role.attributes[eaHit] = 1000;
    for (const auto& [id, skill] : world.data.skills) {
        // Left out are skills that a plain cast from beside the target can't show: those of no
        // job, follow-ups, those that need a form, and those without hits or with a projectile.
        if (skill.job <= 0 || skill.isFollowUp || skill.requiredForm != 0 || skill.hits.empty() ||
            skill.projectileSpeed != 0)
            continue;
        SCOPED_TRACE(id);
        role.job = skill.job;
        role.readyAt.clear();
        // At half of her health, healing has something to give back.
        role.attributes[eaHp] = role.Get(eaMaxHp) / 2;
        sample::LeaveMap(role);
        const sample::Place place = Monster(201).place;
        sample::EnterMap(world, role, {place.map, place.at + engine::Vec2{1, 0}, 0});
        Load(anna);
        anna.Answers(0);
        Thing& prey = Monster(201);
        // The boss is shared by all the skills, so whatever the last one left on him is cleared:
        // his prey, his buffs, his cast and his wounds.
        prey.prey = 0;
        prey.buffs.clear();
        prey.cast.reset();
        prey.attributes[eaHp] = prey.Get(eaMaxHp);
        const double hp = prey.Get(eaHp), own = role.Get(eaHp);
        // A target is named just for skills that aim at one. The others have to find the boss by
        // their own area, for which she faces him: she stands 1 beside him along x, and 270 looks
        // back along it.
        const bool aims = skill.area == sample::Area::Target || skill.area == sample::Area::Aim;
        role.place.facing = 270;
        const auto result = sample::StartCast(
            world, role, {.skill = &skill, .target = aims ? prey.id : 0, .targets = {}, .aim = prey.place.at});
        ASSERT_EQ(result, sample::CAST_OK);
        EXPECT_EQ(engine::Contains(role.buffs, skill.ownBuff, &sample::Buff::configId), skill.ownBuff != 0);
        // 16 steps of 0.1 make 1.6. Just her own cast and buffs are updated, so the boss stands
        // still and doesn't strike back, and a change of health comes from the skill.
        for (int step = 0; step < 16; ++step) sample::UpdateCastAndBuffs(world, role), world.now += 0.1;
        // Both sides are compared as yes or no, so a skill without power must also leave the boss
        // unhurt, and one that doesn't heal must not raise her health.
        EXPECT_EQ(prey.Get(eaHp) < hp, skill.power > 0);
        EXPECT_EQ(role.Get(eaHp) > own, skill.power < 0);
        EXPECT_EQ(engine::Contains(prey.buffs, skill.buff, &sample::Buff::configId),
                  skill.buff != 0 && skill.power > 0);
        role.buffs.clear();
    }
}

// A monster that a skill moves gets to its new place whatever the player casts next: his own game has shown it already.
TEST_F(SampleFight, ThrownMonsterLandsDespiteNextCast) {
    constexpr int32_t overTheShoulder = 2035;
    sample::Role& role = RoleOf("anna");
    StandBeside(Monster(201));
    Thing& prey = Monster(201);
    prey.attributes[eaMaxHp] = prey.attributes[eaHp] = 1e6;
    // `ahead` leads from her to the boss. Thrown over her shoulder, he lands as far behind her, at
    // from - ahead: if he is 1.5 to her left, he ends up 1.5 to her right.
    const engine::Vec2 from = role.place.at, ahead = prey.place.at - from;
    // The strike is cast 0.5 after the throw, before any hit has been dealt. ApplyDueHits comes
    // after both, so the throw has to be still waiting there although another cast has taken its
    // place.
    for (int32_t id : {overTheShoulder, strike}) {
        role.place.facing = sample::YawTo(from, prey.place.at);
        ASSERT_EQ(sample::StartCast(world, role, {.skill = &world.data.skills.at(id)}), sample::CAST_OK);
        world.now += 0.5;
    }
    sample::ApplyDueHits(world, *role.map);
    EXPECT_LT(sample::Distance(prey.place.at, from - ahead), 0.1f);

    const engine::Vec2 landing = prey.place.at;
    role.readyAt.clear();
    ASSERT_EQ(sample::StartCast(world, role, {.skill = &world.data.skills.at(overTheShoulder)}), sample::CAST_OK);
    // The opposite case: a cast that is broken off takes its throw with it, even when its time has
    // long passed.
    sample::BreakCast(role);
    world.now += 2;
    sample::ApplyDueHits(world, *role.map);
    EXPECT_EQ(prey.place.at, landing) << "it was broken off";
}

TEST_F(SampleFight, PlayerKilledByChargeIsStillThrownBack) {
    Load(bert);
    EnterMeadow();
    sample::Role &one = RoleOf("anna"), &other = RoleOf("bert");
    sample::EnterMap(world, other, one.place);
    PutAt(other, one.place.at + engine::Vec2{2, 0});
    other.attributes[eaHp] = 1;
    one.attributes[eaHit] = 1000;
    const engine::Vec2 at = other.place.at;
    // The blow kills, as he has a health of 1, and still pushes him 4 further away from her along
    // x. So the throw must not depend on his being alive.
    sample::Hit(world, one, other, world.data.skills.at(1012));
    ASSERT_TRUE(other.dead);
    EXPECT_NEAR(other.place.at.x, at.x + 4, 0.01f);
}

TEST_F(SampleFight, LearningSkillCostsGoldOnce) {
    sample::Role& role = RoleOf("anna");
    auto raise = [&](int32_t id) {
        MsgData_cSkillLevelUp request;
        request.ID = id;
        auto reply =
            Ask<MsgData_sSkillLevelUp>(NetMsgDef::C_SKILL_LEVEL_UP, request, NetMsgDef::S_SKILL_LEVEL_UP_RESULT);
        return std::pair(reply.Result, reply.NewID);
    };
    auto learn = [&](int32_t id) {
        MsgData_cSkillLearn request;
        request.ID = id;
        return Ask<MsgData_sSkillLearnResult>(NetMsgDef::C_SKILL_LEARN, request, NetMsgDef::S_SKILL_LEARN_RESULT)
            .Result;
    };
    // The 110 pay for one raise and one lesson and leave 10. Each refusal in between must cost
    // nothing, or the sum at the end would be wrong.
    role.attributes[eaUnbindGold] = 110;
    const double health = role.Get(eaMaxHp);
    EXPECT_EQ(raise(1011), std::pair(0, 2011));
    EXPECT_EQ(raise(1011), std::pair(-1, 1011)) << "he has a better one";
    EXPECT_EQ(raise(1013), std::pair(-1, 1013)) << "its button is locked";
    role.attributes[eaLevel] = 2;
    EXPECT_EQ(raise(1013), std::pair(-2, 1013));
    EXPECT_EQ(raise(1022), std::pair(-1, 1022)) << "of another job";
    EXPECT_EQ(learn(2013), -1) << "it is no gift";
    EXPECT_EQ(learn(1501), 0);
    EXPECT_EQ(learn(1501), -1);
    // The health grows by 150 once, though the lesson was asked for twice.
    EXPECT_EQ(role.Get(eaMaxHp), health + 150);
    EXPECT_EQ(role.Get(eaUnbindGold), 10);
    // The better skill takes the place of the former one, so the old id is no longer known.
    EXPECT_TRUE(sample::KnowsSkill(world, role, world.data.skills.at(2011)));
    EXPECT_FALSE(sample::KnowsSkill(world, role, world.data.skills.at(1011)));
}

TEST_F(SampleFight, BagHandlesItemRequests) {
    sample::Role& role = RoleOf("anna");
    auto count = [&](int32_t id) {
        int32_t sum = 0;
        for (const sample::Item& item : role.items) sum += item.id == id ? item.count : 0;
        return sum;
    };
    // The item has to be in the bag, because the result of the search is used unchecked. Places
    // change with swaps, splits and sorting, so it is asked anew.
    auto posOf = [&](int32_t id) { return std::ranges::find(role.items, id, &sample::Item::id)->pos; };
    // Bag 0 is what she carries and bag 1 what she wears, with the weapon at 0 and the clothes at
    // 1.
    auto swap = [&](int32_t from, int32_t pos, int32_t to, int32_t toPos) {
        MsgData_cSwapItem request;
        request.SrcBag = from;
        request.SrcPos = pos;
        request.DstBag = to;
        request.DstPos = toPos;
        return Ask<MsgData_sSwapItemResult>(NetMsgDef::C_SWAP_ITEM, request, NetMsgDef::S_SWAP_ITEM_RESULT).Result;
    };
    // A better sword in the place of the first one.
    ASSERT_TRUE(sample::Give(world, role, 3, 1));
    // Taken with the first sword still in her hand, so the 13 below are what the new one gives
    // beyond the old one.
    const double attack = role.Get(eaAtk);
    EXPECT_EQ(swap(0, posOf(3), 1, 1), sample::ITEM_WRONG_PLACE) << "a sword is no dress";
    EXPECT_EQ(swap(0, posOf(3), 1, 0), sample::ITEM_ROLE_LEVEL_TOO_LOW);
    role.attributes[eaLevel] = 2;
    EXPECT_EQ(swap(0, posOf(3), 1, 0), sample::ITEM_OK);
    EXPECT_EQ(role.Get(eaAtk), attack + 13);
    EXPECT_EQ(anna.Await<MsgData_sPlayerShowChanged>(NetMsgDef::S_PLAYER_SHOW_CHANGED).Type, MODEL_CHANGE_WEAPON);
    EXPECT_EQ(role.look.weapon, 3);
    // The bag has 30 places, 0 to 29: place 29 exists but is empty, while 30 is none at all.
    EXPECT_EQ(swap(0, 29, 0, 28), sample::ITEM_NONE);
    EXPECT_EQ(swap(0, posOf(apple), 0, 30), sample::ITEM_WRONG_PLACE) << "there is no such slot";

    MsgData_cUseItem use;
    use.Pos = posOf(apple);
    use.Count = 1;
    role.attributes[eaHp] = 100;
    EXPECT_EQ(Ask<MsgData_sUseItemResult>(NetMsgDef::C_USE_ITEM, use, NetMsgDef::S_USE_ITEM_RESULT).Result,
              sample::ITEM_OK);
    EXPECT_GT(role.Get(eaHp), 100);
    EXPECT_EQ(count(apple), 4);
    // The same request at once is refused, and the count of 4 further down shows that it has eaten
    // no second apple.
    EXPECT_EQ(Ask<MsgData_sUseItemResult>(NetMsgDef::C_USE_ITEM, use, NetMsgDef::S_USE_ITEM_RESULT).Result,
              sample::ITEM_NOT_READY);

    MsgData_cSplitItem split;
    split.Pos = posOf(apple);
    split.Count = 4;
    EXPECT_EQ(Ask<MsgData_sSplitItemResult>(NetMsgDef::C_SPLIT_ITEM, split, NetMsgDef::S_SPLIT_ITEM_RESULT).Result,
              sample::ITEM_NONE)
        << "all of it is no part";
    // 3 of the 4 go to a new pile and 1 stays, so there are two piles. Sorting then joins them
    // again.
    split.Count = 3;
    EXPECT_EQ(Ask<MsgData_sSplitItemResult>(NetMsgDef::C_SPLIT_ITEM, split, NetMsgDef::S_SPLIT_ITEM_RESULT).Result,
              sample::ITEM_OK);
    EXPECT_EQ(std::ranges::count(role.items, apple, &sample::Item::id), 2);
    auto sorted =
        Ask<MsgData_sQueryItemResult>(NetMsgDef::C_PACK_ITEM, MsgData_cPackItem(), NetMsgDef::S_QUERY_ITEM_RESULT);
    EXPECT_EQ(sorted.ItemCount, 3u) << "the old sword, the apples and the potions";
    EXPECT_EQ(count(apple), 4);

    MsgData_cExpandBag expand;
    // NewSize is how many places to add, not the size that is wanted: 30 + 2 = 32. The 25 are
    // enough for this once, so the same request fails afterwards.
    expand.NewSize = 2;
    expand.MoneyType = 1;
    role.attributes[eaUnbindMoney] = 25;
    auto bigger = Ask<MsgData_sExpandBagResult>(NetMsgDef::C_EXPAND_BAG, expand, NetMsgDef::S_EXPAND_BAG_RESULT);
    EXPECT_EQ(bigger.NewSize, 32);
    EXPECT_EQ(Ask<MsgData_sExpandBagResult>(NetMsgDef::C_EXPAND_BAG, expand, NetMsgDef::S_EXPAND_BAG_RESULT).Result,
              sample::ITEM_TOO_POOR);

    MsgData_cDiscardItem discard;
    discard.Pos = posOf(apple);
    EXPECT_EQ(
        Ask<MsgData_sDiscardItemResult>(NetMsgDef::C_DISCARD_ITEM, discard, NetMsgDef::S_DISCARD_ITEM_RESULT).Result,
        sample::ITEM_OK);
    EXPECT_EQ(count(apple), 0);
    // There are 32 places by now, but the old sword and the potions take up some of them.
    EXPECT_FALSE(sample::Give(world, role, 1, 32)) << "there is no room for so many";
}

TEST_F(SampleFight, PlayersFightOnlyInPkModeOutsideVillage) {
    Load(bert);
    bert.Answers();
    sample::Role &one = RoleOf("anna"), &other = RoleOf("bert");
    PutAt(other, one.place.at + engine::Vec2{1, 0});
    // With so high a hit value a miss can't be the reason why he stays unhurt.
    one.attributes[eaHit] = 1000;
    const double hp = other.Get(eaHp);
    Cast(strike, other);
    anna.Answers(8);
    EXPECT_EQ(other.Get(eaHp), hp);

    MsgData_cSetPKRule rule;
    // She chooses to fight other players. In the village this changes nothing, and outside of it
    // the strike below hurts him.
    rule.ID = 1;
    anna.Send(NetMsgDef::C_SET_PK_RULE, rule);
    Cast(strike, other);
    anna.Answers(8);
    EXPECT_EQ(other.Get(eaHp), hp) << "nobody is hurt in the village";
    EnterMeadow();
    sample::EnterMap(world, other, one.place);
    Load(bert);
    bert.Answers();
    // 30 rounds in which the fox stands near him while she does nothing, after she has already
    // allowed herself to fight.
    anna.Answers(30);
    EXPECT_EQ(other.Get(eaHp), hp) << "her fox doesn't begin it";
    Cast(strike, other);
    EXPECT_EQ(bert.Await<MsgData_sCastBegan>(NetMsgDef::S_CASTBEGIN).CasterID, annasRole) << "he sees it coming";
    anna.Answers(8);
    EXPECT_LT(other.Get(eaHp), hp);

    one.readyAt.clear();
    // Both casts are started directly on the server, one right after the other, so that blows are
    // pending at the moment when she is marked dead. His health is set back afterwards, and it
    // must stay there.
    for (int32_t skill : {whirl, strike})  // the blows of the whirl that are still to come wait in the map
        ASSERT_EQ(sample::StartCast(world, one, {.skill = &world.data.skills.at(skill)}), sample::CAST_OK);
    one.dead = true;
    engine::Find(one.map->things, one.id, &Thing::owner)->place.at = other.place.at;
    other.attributes[eaHp] = hp;
    anna.Answers(30);
    EXPECT_EQ(other.Get(eaHp), hp) << "neither she nor her fox beats him when she has fallen";
    one.dead = false;
    MsgData_cTeleport escape;
    escape.MapID = 1001;
    bert.Send(NetMsgDef::C_TELEPORT, escape);
    // He has just been in a fight, and that keeps him from leaving the map.
    EXPECT_EQ(bert.Await<MsgData_sTeleportResult>(NetMsgDef::S_TELEPORT_RESULT).Result, sample::TELEPORT_REFUSED);
    rule.ID = 0;  // her fox would go on by itself
    anna.Send(NetMsgDef::C_SET_PK_RULE, rule);
    // 80 rounds without a blow let the fight run out. The strike in peace that follows must not
    // start it anew, or he would be refused again.
    anna.Answers(80);
    Cast(strike, other);  // in peace this begins no fight
    anna.Answers(8);
    bert.Send(NetMsgDef::C_TELEPORT, escape);
    EXPECT_EQ(bert.Await<MsgData_sTeleportResult>(NetMsgDef::S_TELEPORT_RESULT).Result, sample::TELEPORT_OK);
}

// In the ring all players but mates may hurt each other, whatever they have chosen elsewhere, and the game is told the
// same rule. The magic key's skill goes by it, too.
TEST_F(SampleFight, MapPkRuleAppliesToAllSkills) {
    constexpr int32_t ring = 1005, flame = 1601;
    Load(bert);
    sample::Role &one = RoleOf("anna"), &other = RoleOf("bert");
    for (sample::Role* role : {&one, &other}) sample::EnterMap(world, *role, {ring, {25, 12}, 0});
    // She is told the rule on entering, before her game reports the map as loaded.
    EXPECT_EQ(anna.Await<MsgData_sSetPKRule>(NetMsgDef::S_SET_PK_RULE).ID, PKMode::PK_MODE_TEAM);
    Load(anna);
    Load(bert);
    anna.Answers(2);
    // The flame belongs to the magic key, so she has to carry one to cast it.
    one.look.magicKey = 1;
    one.attributes[eaHit] = 1000;
    PutAt(other, one.place.at + engine::Vec2{1, 0});
    // Each try starts with full health and no cooldown, so one skill can't spoil the result of the
    // next. The hits have landed after 8 rounds, and any loss of health counts.
    const auto hurts = [&](int32_t skill) {
        other.attributes[eaHp] = other.Get(eaMaxHp);
        one.readyAt.clear();
        MsgData_cCastMagic cast;
        cast.SkillID = skill;
        cast.TargetID = other.id;
        cast.PosX = cast.SelfPosX = one.place.at.x;
        cast.PosY = cast.SelfPosY = one.place.at.y;
        cast.TargetCount = 1;
        cast.TargetList = {other.id};
        anna.Send(NetMsgDef::C_CASTSKILL, cast);
        anna.Answers(8);
        return other.Get(eaHp) < other.Get(eaMaxHp);
    };
    for (int32_t skill : {strike, flame}) EXPECT_TRUE(hurts(skill)) << skill;
    // Players with the same team number, here the id of the leader, are mates. Back at 0 they are
    // strangers again, so in the village it is the map that protects him.
    one.team = other.team = one.id;
    for (int32_t skill : {strike, flame}) EXPECT_FALSE(hurts(skill)) << skill << " hurts a mate";
    one.team = other.team = 0;
    for (sample::Role* role : {&one, &other}) sample::EnterMap(world, *role, {1001, {30, 22}, 0});
    EXPECT_EQ(anna.Await<MsgData_sSetPKRule>(NetMsgDef::S_SET_PK_RULE).ID, PKMode::PK_MODE_PEACE);
    Load(anna);
    Load(bert);
    anna.Answers(2);
    PutAt(other, one.place.at + engine::Vec2{1, 0});
    for (int32_t skill : {strike, flame}) EXPECT_FALSE(hurts(skill)) << skill << " hurts in the village";
}

TEST_F(SampleFight, GatheringTakesTimeAndFailsFromAfar) {
    EnterMeadow();
    sample::Role &role = RoleOf("anna"), &mate = RoleOf("bert");
    sample::EnterMap(world, mate, role.place);
    Load(bert);
    bert.Answers();
    role.team = mate.team = role.id;
    // Puts both of them onto a plant that is there and asks for it. Nothing may come back within
    // the first 5 rounds, since gathering takes time. A plant has to be present, as the search is
    // not checked.
    auto gather = [&] {
        auto plant = std::ranges::find_if(
            role.map->things, [](const Thing& thing) { return thing.kind == EnEntType_GatherObj && thing.isPresent; });
        PutAt(role, plant->place.at);
        PutAt(mate, plant->place.at);
        MsgData_cStructDef request;
        request.cID = plant->id;
        anna.Send(NetMsgDef::C_STRUCT_DEF, request);
        EXPECT_EQ(Count(anna.Answers(5), NetMsgDef::S_STRUCT_DEF), 0u);
    };
    gather();
    EXPECT_EQ(anna.Await<MsgData_sStructDefResult>(NetMsgDef::S_STRUCT_DEF).result, USE_THING_OK);
    EXPECT_EQ(role.items.back().id, 4);
    EXPECT_EQ(mate.items.back().id, 4) << "he sees it";
    gather();
    // She leaves while the gathering is still going on, so it fails at its end and not at once.
    PutAt(role, {30, 30});
    EXPECT_EQ(anna.Await<MsgData_sStructDefResult>(NetMsgDef::S_STRUCT_DEF).result, USE_THING_TOO_FAR);
}

// With hundreds of monsters, a step of the world still leaves most of its tenth of a second to others.
TEST_F(SampleFight, ServerStaysFastWithHundredsOfMonsters) {
    EnterMeadow();
    sample::Map& map = *RoleOf("anna").map;
    sample::SetAttributes(RoleOf("anna"), {{eaMaxHp, 1e9}, {eaHp, 1e9}});
    while (map.things.size() < 500) {
        // All are copies of one slime on one spot, the hardest case for keeping them apart. Each
        // needs an id of its own, because things are looked up by it.
        map.things.push_back(Monster(101));
        map.things.back().id = world.nextObjectId++;
    }
    anna.Answers();
    // std::clock counts the time that this process has used, so other work on the machine matters
    // little. 100 steps of 0.1 are 10 seconds in the world; 3 seconds for them allow 30
    // milliseconds a step.
    const std::clock_t begun = std::clock();
    for (int step = 0; step < 100; ++step) world.Tick(0.1);
    EXPECT_LT(std::clock() - begun, 3 * CLOCKS_PER_SEC);
}

TEST_F(SampleFight, GuestsJoinTeamAndFollowLeader) {
    EnterMeadow();
    auto question = anna.Await<MsgData_sTeamInviteRequest>(NetMsgDef::S_TEAM_INVITE_REQUEST);
    MsgData_cTeamInviteApprove yes;
    yes.TeamID = question.TeamID;
    yes.Operate = 1;
    // The question must still be open after 350 rounds.
    anna.Answers(350);  // late
    auto team = Ask<MsgData_sTeamInfo>(NetMsgDef::C_TEAM_INVITE_APPROVE, yes, NetMsgDef::S_TEAM_INFO);
    EXPECT_EQ(team.RoleListCount, 2u);
    EXPECT_EQ(team.TeamID, annasRole) << "she leads";
    anna.Answers(5);
    // The guest goes with her, and says so where he doesn't.
    const sample::Role& role = RoleOf("anna");
    // The question carried the id of the guest who asked, so it leads to him. The team itself goes
    // by Anna's id.
    sample::Guest& guest = *engine::Find(world.guests, question.TeamID, &sample::Guest::id);
    EXPECT_LT(guest.damageShare, 0.5) << "the fights are hers";
    for (int32_t skill : guest.skills) {
        const int32_t buff = world.data.skills.at(skill).ownBuff;
        EXPECT_TRUE(buff == 0 || world.data.buffs.at(buff).transformationId == 0) << "a giant would hide them";
    }
    size_t words = 0;
    // Enters a map with her and gives the guest 100 rounds to come, and counts what was said
    // meanwhile. The maps are compared as objects, so another copy of the same map would not count
    // as being with her.
    const auto isBeside = [&](sample::Map& map) {
        sample::EnterMap(world, RoleOf("anna"), map.data->start, map);
        Load(anna);
        words = Count(anna.Answers(100), NetMsgDef::S_CHAT_MESSAGE);
        return guest.map == role.map && sample::Distance(guest.place.at, role.place.at) < 6;
    };
    constexpr int32_t village = 1001, meadow = 1003, mine = 1011;
    EXPECT_TRUE(isBeside(*world.FindMap(village)));
    EXPECT_EQ(words, 0u);
    // He doesn't follow her into a copy of the mine, and says so once.
    EXPECT_FALSE(isBeside(world.AddMapCopy(mine)));
    EXPECT_EQ(words, 1u);
    EXPECT_TRUE(isBeside(*world.FindMap(meadow)));
    // Others fill the places beside her, except the outermost ones.
    std::vector<sample::Role> crowd(4, world.MakeRole("Crowd", 1));
    for (size_t i = 0; i < crowd.size(); ++i) {
        // The places beside her lie 1.4 apart. The first two on each side are taken, so the next
        // free one is at 3 * 1.4 = 4.2, where the guest has to stop.
        constexpr float aside[] = {1.4f, -1.4f, 2.8f, -2.8f};
        crowd[i].place.at = role.place.at + engine::Vec2{aside[i], 0};
        role.map->roles.push_back(&crowd[i]);
    }
    sample::PlaceRole(world, guest, role.place.at + engine::Vec2{0, 9});
    anna.Answers(100);
    EXPECT_NEAR(sample::Distance(guest.place.at, role.place.at), 4.2f, 0.1f);
    EXPECT_FALSE(guest.goal) << "he sets out anew";
    std::erase_if(role.map->roles, [](const sample::Role* each) { return each->name == "Crowd"; });
    anna.Send(NetMsgDef::C_TEAM_QUIT, MsgData_cTeamQuit());
    anna.Answers(100);
    EXPECT_EQ(guest.place.map, guest.data->start.map);
    EXPECT_EQ(guest.damageShare, 1);
    // Somebody else changes her dress every few minutes.
    AwaitWhere(NetMsgDef::S_PLAYER_SHOW_CHANGED, &MsgData_sPlayerShowChanged::Type, int32_t{MODEL_CHANGE_DRESS});
}

// A trap hurts a player on it, whether its skill hits around itself, around a point or one target. It springs once
// while the skill cools down.
TEST_F(SampleFight, TrapHurtsPlayerOncePerCooldown) {
    constexpr int32_t snare = 1104, icicles = 1103, fall = 1105, bite = 1101;
    sample::Role& role = RoleOf("anna");
    EnterMeadow();
    Thing& trap = *std::ranges::find(role.map->things, EnEntType_Trap, &Thing::kind);
    const engine::Vec2 at = trap.place.at;
    // A copy, so that the test can change the skill without touching the data that the world's
    // things share.
    sample::ThingData data = *trap.data;
    trap.data = &data;
    trap.attributes[eaHit] = 1e6;
    // The trap's own pause is short, so that it is the skill's cooldown that has to hold it back.
    data.reuseSeconds = 1;
    for (const int32_t skill : {snare, icicles, fall, bite}) {
        data.skill = skill;
        // She steps away for 50 rounds, so that the last skill can run out, then gets well and
        // loses its buffs. The trap is made ready again before she steps back onto it.
        PutAt(role, at + engine::Vec2{5, 0});
        anna.Answers(50);
        role.buffs.clear();
        sample::SetAttributes(role, {{eaMaxHp, 1e6}, {eaHp, 1e6}});
        trap.readyAt.clear();
        PutAt(role, at + engine::Vec2{1, 0});
        size_t springs = 0;
        double minHealth = 1e6;  // she gets well soon
        // Stops 0.5 before the cooldown ends, so a second spring within that time would be a
        // mistake and not the next regular one.
        for (const double readyAt = world.now + world.data.skills.at(skill).cooldown; world.now < readyAt - 0.5;) {
            springs += Count(anna.Answers(), NetMsgDef::S_TRAPTRIGGER);
            minHealth = std::min(minHealth, role.Get(eaHp));
        }
        EXPECT_EQ(springs, 1) << skill;
        EXPECT_LT(minHealth, 1e6) << skill;
        EXPECT_EQ(trap.place.at, at) << skill;
    }
}

// After a login each of these messages has come once, in whatever order and however late the server's answers come.
TEST_F(SampleMaps, LoginMessagesArriveOnceInAnyOrder) {
    for (const char* order : {"burst", "late", "shuffle", "burst,late,shuffle"}) {
        SCOPED_TRACE(order);
        server.SetDelivery(sample::Delivery::Parse(order));
        // Each order is tried six times over. The first login of all makes the role, and the later
        // ones find it in the list and enter with it.
        for (int round = 0; round < 6; ++round) {
            WirePlayer player(server, util);
            player.pace = 0.05;
            player.LogIn("carl");
            const auto roles = player.Await<MsgData_sRoleInfo>(NetMsgDef::S_ROLEINFO).Roles;
            const int64_t role = roles.empty() ? player.CreateRole("Carl").ID : roles[0]->ID;
            ASSERT_EQ(player.EnterGame(role), sample::ENTER_GAME_OK);
            player.Send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
            auto answers = player.Answers(40);
            // Ordinary delivery for 25 more rounds brings in what was held back. A message that
            // came twice could otherwise hide behind the end of the test. The order is set again
            // for the next round.
            server.SetDelivery({});
            player.pace = 0;
            auto last = player.Answers(25);
            answers.insert(answers.end(), last.begin(), last.end());
            for (int16_t once : std::vector<int16_t>{NetMsgDef::S_MEINFO, NetMsgDef::S_ENTERSCENE,
                                                     NetMsgDef::S_MAINPLAYERENTERSCENE, NetMsgDef::S_SKILL_LIST_RESULT})
                EXPECT_EQ(Count(answers, once), 1u) << MsgName(once);
            // There is one answer for each bag that a role starts with.
            EXPECT_EQ(Count(answers, NetMsgDef::S_QUERY_ITEM_RESULT), world.data.startBagSizes.size());
            // Whatever the server believes to be known to the player must have been announced to
            // him; more is possible, as some may have left again.
            EXPECT_GE(Count(answers, NetMsgDef::S_OBJENTERSCENE), RoleOf("carl").knownIds.size());
            server.SetDelivery(sample::Delivery::Parse(order));
        }
    }
    EXPECT_THROW(sample::Delivery::Parse("backwards"), std::runtime_error);
}

}  // namespace
