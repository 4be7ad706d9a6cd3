// Friends, teams, guilds, letters, quests and dungeons come and end while a player's connection is lost at any moment.
// In the end her game has the same data as a newly started one, and that one begins where she stands. SEED=number tries
// other stories.
#include <gmock/gmock.h>

#include <iostream>
#include <random>
#include <regex>

#include "Seed.h"
#include "data/BagData.h"
#include "data/FriendData.h"
#include "data/GuildData.h"
#include "data/MailDataMgr.h"
#include "data/TaskMgr.h"
#include "data/TeamData.h"
#include "engine/type/TypeList.h"
#include "net/NetMgr.h"
#include "net/msg/Guild.h"
#include "net/msg/Social.h"
#include "sample/SampleGame.h"
#include "sample/WirePlayer.h"
#include "scene/MapMgr.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Dungeons.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Letters.h"
#include "server/Maps.h"
#include "server/TeamBook.h"
#include "types.h"

namespace QEND {
namespace {

// A random story of 40 events runs against a sample server within the test process, and the client
// that lived through it is then compared with a fresh client on the same server. Events reach the
// world in two ways: on the server's side, through Bert's bare connection or the sample functions,
// or through the managers of Anna's client, which are asked to send only while she is connected.
// ReadFacts flattens those managers into a map from path to text, so that two games can be
// compared entry by entry. The managers found through Instance() belong to the game whose runtime
// is in scope, so a scope has to be open around such calls.
class Reconnects : public testing::Test {
public:
    // Anna plays through a whole client, while Bert has nothing but a connection that sends
    // messages. His role has to exist before Bert() can find it, and his gold is added before he
    // asks for the guild. The 60 frames give the server time to handle that.
    Reconnects() {
        game.Enter("anna", 1);
        sample::SetAttributes(Anna(), {{eaLevel, 12}, {eaMaxHp, 100000}, {eaHp, 100000}, {eaUnbindGold, 10000}});
        bert.LogIn("bert");
        bert.EnterGame(bert.CreateRole("bert").ID);
        MsgData_cCreateGuild guild;
        guild.Name = "Owls";
        sample::AddPrivateAttributes(Bert(), {{eaUnbindGold, 1000}});
        bert.Send(NetMsgDef::C_GUILD_CREATE, guild);
        StepFrames(60);
    }
    sample::Role& Anna() { return *game.role; }
    sample::Role& Bert() { return game.world->accounts.at("bert").roles.front(); }

    // --- What may happen

    void BertEndsFriendship() {
        MsgData_cRemoveRelation end;
        end.RoleID = Anna().id;
        end.RelationType = RELATION_TYPE_FRIEND;
        bert.Send(NetMsgDef::C_FRIEND_REMOVE_RELATION, end);
    }
    // The request has to reach Anna before she can answer, hence the 20 frames between them. If
    // her connection is away by then, the request stays unanswered, which is one of the states
    // that a new login has to show alike.
    void BertAsksForFriendship() {
        MsgData_cAddFriendRecommend ask;
        ask.AddFriendCount = 1;
        ask.AddFriendList = {engine::New<MsgData_cAddFriendVO>()};
        ask.AddFriendList[0]->RoleID = Anna().id;
        bert.Send(NetMsgDef::C_FRIEND_ADD_RECOMMEND, ask);
        StepFrames(20);
        if (IsConnected()) FriendData::Instance().SendApproveOnRequest(Bert().id, 1);
    }
    void BertInvitesAnnaToGuild() {
        MsgData_cInviteToGuild invite;
        invite.RoleId = Anna().id;
        bert.Send(NetMsgDef::C_GUILD_INVITE, invite);
        StepFrames(20);
        if (IsConnected()) GuildData::Instance().SendInviteResultRequest(Bert().id, 0);
    }
    void BertExpelsAnnaFromGuild() {
        MsgData_cKickGuildMem kick;
        kick.MemGid = Anna().id;
        bert.Send(NetMsgDef::C_GUILD_KICK_MEMEBER, kick);
    }
    // Anna's team decides what happens, but Bert is the one who leaves or is joined to her. Both
    // run on the server, so they also happen while she is away.
    void JoinOrLeaveTeam() {
        if (Anna().team)
            sample::LeaveTeam(*game.world, Bert());
        else
            sample::JoinTeam(*game.world, Anna(), Bert());
    }
    // With no letter or one, another is sent. With two or more, the first gets the sending time 1
    // and so runs out. From an empty box, two calls send letters and the third lets the first one
    // expire.
    void AddOrExpireLetter() {
        auto& letters = Anna().featureData.GetOrAdd<std::vector<sample::Letter>>();
        if (letters.size() > 1)
            letters.front().sentAt = 1;  // its time is over
        else
            sample::SendLetter(*game.world, Anna(), {.title = "Ben", .text = "apples", .items = {{2, 3}}});
    }
    // Giving follows only when taking one piece of item 2 fails. From none, the count goes 2, 1, 0
    // and then 2 again, so gains, losses and an empty place in the bag all occur.
    void AddOrTakeItem() {
        if (!sample::TakeItems(Anna(), 2, 1)) sample::Give(*game.world, Anna(), 2, 2);
    }
    void AnnaGainsExperience() { sample::GainExperience(*game.world, Anna(), 500); }
    // The quest and its state come from the client's own manager, so this acts on what the client
    // believes. State 0 leads to accepting, any other state to giving up, and without a record
    // nothing is sent.
    void AcceptOrGiveUpQuest() {
        auto& quests = TaskMgr::Instance();
        const int32_t quest = quests.GetCurTypeTaskId(OtherTaskType::Quest);
        auto record = quests.GetCurTaskMsg(quest);
        if (!record || !IsConnected()) return;
        if (record->state == 0)
            quests.Send_CS_AcceptQuest(quest);
        else
            quests.Send_CS_GiveUpQuest(quest);
    }
    void EnterOrLeaveDungeon() {
        if (Anna().map->data->isDungeon)
            sample::LeaveDungeon(*game.world, Anna());
        else
            sample::EnterDungeon(*game.world, Anna(), sample::DungeonKind::Route, 1);
    }
    void AnnaLooksForTeam() {
        if (IsConnected()) TeamData::Instance().SendSetAutoTeamRequest();
    }
    // On the server the role may have no client, as when an earlier cut isn't mended yet. Then
    // there is nothing to close.
    void CutAnnasConnection() {
        if (Anna().client) Anna().client->Close("a cable is out");
    }

    // --- The data of a game

    using Facts = std::map<std::string, std::string>;

    // Adds everything that scripts can read of `value` to the facts.
    static void AddFacts(Facts& facts, const std::string& name, const engine::Value& value) {
        // A record that is null counts as a plain value, so its text goes into the facts and
        // nothing is read through it.
        engine::Record* record = value.GetKind() == engine::Value::Kind::Record ? value.RecordPtr().Get() : nullptr;
        if (!record) {
            facts[name] = value.ToText();
        } else if (auto* place = dynamic_cast<engine::PartReference*>(record)) {
            // A container is read in place, by its keys if it has them, or else by index: a list X
            // of two numbers gives X.0 and X.1. An empty one adds no fact, so it looks the same as
            // one that isn't there.
            const engine::ValueType& type = place->Type();
            std::vector<engine::Value> keys;
            if (type.keys) keys = type.keys(place->Address());
            for (size_t i = 0; !type.keys && type.size && i < type.size(place->Address()); ++i)
                keys.emplace_back(static_cast<int64_t>(i));
            for (const engine::Value& key : keys)
                AddFacts(facts, name + "." + key.ToText(), type.element().read(type.at(place->Address(), key)));
        } else {
            const engine::TypeInfo* type = record->RuntimeType();
            // Managers refer to one another, and following them would repeat their facts under
            // other names or go round in circles. The dot tells a nested record from a manager
            // that ReadFacts has passed in itself, whose name has none.
            if (name.find('.') != name.npos && type->Find("Instance")) return;  // that has facts of its own
            // Going up through the base types brings in the inherited members as well. Methods and
            // static members are passed over, as they are no data of this record.
            for (; type; type = type->Base()) {
                for (const auto& member : type->Members()) {
                    if (member->kind == engine::Member::Kind::Field || member->kind == engine::Member::Kind::Property)
                        AddFacts(facts, name + "." + std::string(member->name), member->Read(record));
                }
            }
        }
    }
    static Facts ReadFacts() {
        Facts facts;
        engine::TypeList managers;
        AddDataTypes(managers);
        // A type counts as a manager if it has a static property Instance. It is read without an
        // object, and other registered types are left out here; their records appear where a
        // manager holds them.
        for (const engine::TypeInfo* type : managers.All()) {
            const engine::Member* instance = type->Find("Instance");
            if (instance && instance->kind == engine::Member::Kind::StaticProperty)
                AddFacts(facts, std::string(type->ShortName()), instance->Read(nullptr));
        }
        // The items are added one by one under their ids, so a difference in the bag names the
        // item concerned.
        for (const auto& [id, item] : BagData::Instance().GetItems())
            AddFacts(facts, "Items." + std::to_string(id), engine::ToValue(item));
        AddFacts(facts, "Map", MapMgr::Instance().GetCurSceneID());
        // Leaves out times, her health in a fight, what she has looked at, and how she has come into a dungeon.
        const std::regex ignored("[tT]ime|H[pP]|Attrs|Nearby|AidInfo|EnterId|bLoadFirstUI|monsterList");
        // The expression is searched for in the whole path, so a match in the middle also drops
        // what lies below it: with X.Attrs, X.Attrs.0 goes too.
        std::erase_if(facts, [&](const auto& fact) { return std::regex_search(fact.first, ignored); });
        return facts;
    }

    bool IsConnected() { return CoreEntry::netMgr()->IsConnected(); }
    void StepFrames(int count) {
        while (count-- > 0) game.Step();
    }
    // This is more than a question, as it may tap a button, so it is meant to be polled until it
    // holds.
    bool IsInMap() {
        auto panels = MainPanelMgr::Instance();
        // After a second loss she is asked whether she wants to come back.
        if (panels && !IsConnected() && panels->IsShow("UICommonTk"))
            Tour::Instance().Tap(&panels->GetPanel("UICommonTk")->GetTransform().FindChild("Frame/Ok")->Owner());
        // Both sides have to agree. The server must have her client and her loaded map, and the
        // client must show its main panel, be done with changing maps and stand in the map that
        // the server has for her.
        return Anna().client && Anna().hasLoadedMap && panels && panels->IsShow("UIMain") &&
               !MapMgr::Instance().IsChangingMap() && MapMgr::Instance().GetCurSceneID() == Anna().place.map;
    }

    // The order of these three matters: util needs the key of the game, and Bert needs its server
    // and util. They are destroyed the other way round, so Bert is gone before the server.
    SampleGame game{"t_guest = {} t_guests = {}"};
    const PacketUtil util = *PacketUtil::FromSetting(game.packetKey);
    WirePlayer bert{*game.server, util};
};

TEST_F(Reconnects, LeaveSameDataAsFreshLogin) {
    const unsigned seed = Seed();
    std::mt19937 random(seed);
    using Event = void (Reconnects::*)();
    constexpr std::pair<const char*, Event> events[] = {{"bert ends it", &Reconnects::BertEndsFriendship},
                                                        {"bert asks", &Reconnects::BertAsksForFriendship},
                                                        {"bert invites", &Reconnects::BertInvitesAnnaToGuild},
                                                        {"bert throws her out", &Reconnects::BertExpelsAnnaFromGuild},
                                                        {"a team", &Reconnects::JoinOrLeaveTeam},
                                                        {"a letter", &Reconnects::AddOrExpireLetter},
                                                        {"a quest", &Reconnects::AcceptOrGiveUpQuest},
                                                        {"a dungeon", &Reconnects::EnterOrLeaveDungeon},
                                                        {"mates", &Reconnects::AnnaLooksForTeam},
                                                        {"a thing", &Reconnects::AddOrTakeItem},
                                                        {"experience", &Reconnects::AnnaGainsExperience}};
    // The story is printed when the comparison fails, and its seed repeats the same choices.
    std::string story = "seed " + std::to_string(seed) + ":";
    for (int step = 0; step < 40; ++step) {
        engine::Runtime::Scope scope(game.runtime);
        // Cuts come at steps 7, 15, 23, 31 and 39. Waiting for the map first makes sure that there
        // is a connection to lose, and the event of the same step then falls right into the loss.
        if (step % 8 == 7) {
            game.Until("her line", [&] { return IsInMap(); });
            CutAnnasConnection();
            story += " CUT";
        }
        // The generator's numbers are fixed by the C++ standard, and taking the remainder keeps
        // the choice the same on other platforms too, which a distribution of the library wouldn't
        // promise.
        const auto& [name, event] = events[random() % std::size(events)];
        story += std::string(" ") + name + ",";
        (this->*event)();
        // Between 0 and 29 frames pass, so the next event may come before an answer has arrived or
        // while she is still coming back.
        StepFrames(static_cast<int>(random() % 30));
    }
    Facts factsAfterReconnect;
    {
        // The facts have to be read while this scope is open. It closes before the fresh game
        // opens its own, or ReadFacts would read the wrong client.
        engine::Runtime::Scope scope(game.runtime);
        CutAnnasConnection();
        game.Until("her line", [&] { return IsInMap(); });
        StepFrames(60);
        factsAfterReconnect = ReadFacts();
    }
    game.world->accounts.at("anna").secret.clear();  // the new game can't prove what the first one did
    SampleGame fresh(OnServerOf{game});
    // From here on IsInMap and ReadFacts look at the fresh client, while Anna() is still the same
    // role in the shared world.
    engine::Runtime::Scope scope(fresh.runtime);
    fresh.Type("LoginPanel", "Frame/SignIn/Name", "anna");
    fresh.Tap("LoginPanel", "Frame/SignIn/Enter");
    fresh.Tap("LoginPanel", "Frame/Account/Play");
    fresh.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
    fresh.Until("the map", [&] { return IsInMap(); });
    StepFrames(60);
    // The matcher lists the entries that differ, are missing or are too many, so a failure names
    // the managers and fields concerned.
    EXPECT_THAT(factsAfterReconnect, testing::ContainerEq(ReadFacts())) << story;
}

}  // namespace
}  // namespace QEND
