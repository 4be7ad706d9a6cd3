// Friends, teams, guilds and letters of two players, and what the server keeps of them.
#include <algorithm>
#include <filesystem>
#include <string>

#include "data/ChatMessage.h"
#include "data/FriendData.h"
#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "engine/text/Text.h"
#include "net/msg/Arena.h"
#include "net/msg/Equip.h"
#include "net/msg/Growth.h"
#include "net/msg/Guild.h"
#include "net/msg/Item.h"
#include "net/msg/Social.h"
#include "net/msg/Team.h"
#include "sample/SampleWorld.h"
#include "server/Accounts.h"
#include "server/Arena.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Crowns.h"
#include "server/Dungeons.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/GuildBook.h"
#include "server/Guilds.h"
#include "server/Letters.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/TeamBook.h"
#include "server/Teams.h"
#include "server/Training.h"

namespace {

// Plays short scenes between two connected players, Anna and Bert, and checks what each hears and
// what the world keeps. A test sends a client message, then awaits the server's answer or reads
// the role in the world. The helpers of the first fixture bring the two together as friends, team
// or guild, and the tests go on from there. Messages arrive in order, so a test has to read or
// clear what earlier steps left before it checks the next one. The later tests start further
// worlds from a saved accounts file, with the same, changed or damaged content, and compare what
// comes back.
class SamplePeople : public SampleMaps {
protected:
    SamplePeople() {
        for (WirePlayer* player : {&anna, &bert}) {
            Load(*player);
            player->pace = 0.05;
        }
        // Bert gets no gold here. The test in which he founds a guild of his own adds the same
        // 1000 to his role first.
        sample::AddPrivateAttributes(RoleOf("anna"), {{eaUnbindGold, 1000}});
    }

    void Say(WirePlayer& player, int32_t channel, const std::string& text, int64_t to = 0) {
        player.Answers(11);  // one line a second
        MsgData_cChat line;
        line.Channel = channel;
        line.ToID = to;
        line.Text = text;
        line.TextSize = static_cast<uint32_t>(text.size());
        player.Send(NetMsgDef::C_CHAT_SEND_MESSAGE, line);
    }
    // The full exchange: Anna asks, Bert's client sees her request, and Bert approves it by her
    // role id. His yes is sent after he has seen the request, so it can't overtake it. The
    // relation lists that follow are left unread for the caller.
    void BecomeFriends() {
        MsgData_cAddFriendRecommend ask;
        ask.AddFriendCount = 1;
        ask.AddFriendList = {engine::New<MsgData_cAddFriendVO>()};
        ask.AddFriendList[0]->RoleID = bertsRole;
        anna.Send(NetMsgDef::C_FRIEND_ADD_RECOMMEND, ask);
        EXPECT_EQ(bert.Await<MsgData_sAddFriendApply>(NetMsgDef::S_FRIEND_ADD_APPLY).RoleID, annasRole);
        MsgData_cFriendApproveList yes;
        yes.ApproveCount = 1;
        yes.ApproveList = {engine::New<MsgData_cFriendApproveVO>()};
        yes.ApproveList[0]->Agree = 1;
        yes.ApproveList[0]->RoleID = annasRole;
        bert.Send(NetMsgDef::C_FRIEND_APPROVE, yes);
    }
    // A team goes by the role id of its leader, and Bert's yes has to name the team that the
    // request named. The method returns once Bert is told of a team of two. Notices that Anna gets
    // on the way stay unread, so a test that checks her notices afterwards has to clear them.
    void JoinTeam() {
        MsgData_cTeamInvite invite;
        invite.TargetRoleID = bertsRole;
        anna.Send(NetMsgDef::C_TEAM_INVITE, invite);
        MsgData_cTeamInviteApprove yes;
        yes.TeamID = bert.Await<MsgData_sTeamInviteRequest>(NetMsgDef::S_TEAM_INVITE_REQUEST).TeamID;
        yes.Operate = 1;
        bert.Send(NetMsgDef::C_TEAM_INVITE_APPROVE, yes);
        EXPECT_EQ(bert.Await<MsgData_sTeamInfo>(NetMsgDef::S_TEAM_INFO).RoleListCount, 2u);
    }
    // Hands back the server's result instead of checking it, because some tests want a refusal. 0
    // means that the guild exists; a second guild for the same player gives GUILD_HAS_ONE.
    int32_t CreateGuild(const std::string& name) {
        MsgData_cCreateGuild request;
        request.Name = name;
        anna.Send(NetMsgDef::C_GUILD_CREATE, request);
        return anna.Await<MsgData_sCreateGuildRet>(NetMsgDef::S_GUILD_CREATE).Result;
    }
    // Anna must have founded a guild called "Owls" before, since the last check compares that
    // name. The answer leaves Result at its default, which accepts; a Result of 1 is a refusal, as
    // InviterIsToldOfRefusal shows.
    void JoinGuild() {
        MsgData_cInviteToGuild invite;
        invite.RoleId = bertsRole;
        anna.Send(NetMsgDef::C_GUILD_INVITE, invite);
        MsgData_cInviteToGuildResult yes;
        yes.InviterId = bert.Await<MsgData_sNotifyBeInvitedGuild>(NetMsgDef::S_GUILD_BE_INVITED).InviterId;
        bert.Send(NetMsgDef::C_GUILD_INVITE_RES, yes);
        EXPECT_EQ(bert.Await<MsgData_sQueryMyGuildInfo>(NetMsgDef::S_GUILD_INFO).GuildName, "Owls");
    }
    // The command is one line: the word "letter", the receiver's role id, a number that is 0 for
    // things in the bag, the place there, the count, and then the text. "letter 7 0 4 2 for you"
    // sends two pieces from place 4 to role 7 with the text "for you". A count of 0 sends words
    // alone.
    void SendLetterCommand(const std::string& command) {
        MsgData_GMCommand letter;
        letter.command = command;
        letter.length = static_cast<int32_t>(command.size());
        anna.Send(NetMsgDef::C_GMCOMMAND, letter);
    }
    // Waits for the next system notice, and returns its id.
    static int32_t NextNotice(WirePlayer& player) {
        // The id is not filtered. A notice that is still waiting from an earlier step is returned
        // first and fails the comparison, so tests read notices in the order in which they come,
        // or drop them with Answers.
        return player.Await<MsgData_sChatSysNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE).ID;
    }
    // One kind of item can lie in several stacks, so the counts are added up: stacks of 2 and 3
    // give 5. A role without the item gives 0.
    static int32_t CountItems(const sample::Role& role, int32_t item) {
        int32_t count = 0;
        for (const sample::Item& one : role.items) count += one.id == item ? one.count : 0;
        return count;
    }
};

TEST_F(SamplePeople, WhispersNeedConsentAndLinksStayWhole) {
    // Anna is in no team yet, so her line has nobody to go to and she gets a notice instead.
    Say(anna, CHAT_CHANNEL_TEAM, "anybody?");
    EXPECT_EQ(anna.Await<MsgData_sChatSysNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE).ID, 3);
    Say(anna, CHAT_CHANNEL_WHISPER, "psst", bertsRole);
    MsgData_cSetPrivateChatState open;
    // The first whisper does not reach Bert as text. He gets a notice with the sender's id, and
    // the server holds the line until he agrees with State 1. The same "psst" then arrives without
    // being sent again.
    open.RoleID = bert.Await<MsgData_sPrivateChatNotice>(NetMsgDef::S_CHAT_PRIVATE_MESSAGE).SenderID;
    open.State = 1;
    EXPECT_EQ(open.RoleID, annasRole);
    bert.Send(NetMsgDef::C_CHAT_SET_PRIVATE_CHAT_STATE, open);
    EXPECT_EQ(bert.Await<MsgData_sChat>(NetMsgDef::S_CHAT_MESSAGE).Text, "psst");

    // A link keeps its end, however long the line is.
    const std::string link = "<href param=2,2>[Apple]</href>";
    // The line has 300 exclamation marks before the link. 120 of them survive, and "[Apple]" is
    // cut because it lies behind the limit, but both tags stay. A cut in the middle of a tag, or
    // before the closing one, would leave the reader's client with broken markup.
    Say(anna, CHAT_CHANNEL_SCENE, std::string(300, '!') + link);
    auto said = bert.Await<MsgData_sChat>(NetMsgDef::S_CHAT_MESSAGE);
    EXPECT_EQ(said.Text, std::string(120, '!') + "<href param=2,2></href>");
}

TEST_F(SamplePeople, IgnoringFriendEndsFriendshipAndRequests) {
    BecomeFriends();
    // The first list can still be empty, from before the friendship, so lists are read until one
    // has a row.
    auto list = anna.Await<MsgData_sRelationList>(NetMsgDef::S_FRIEND_RELATION_LIST);
    while (list.RelationList.empty()) list = anna.Await<MsgData_sRelationList>(NetMsgDef::S_FRIEND_RELATION_LIST);
    EXPECT_EQ(list.RelationList[0]->RoleID, bertsRole);
    EXPECT_EQ(list.RelationList[0]->OnlineStatus, 0);
    bert.Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
    // A LastLoginTime of 0 means that the friend is here, and a time above 0 that he is gone.
    // Leaving and coming back must therefore give first a positive number and then 0.
    EXPECT_GT(anna.Await<MsgData_sRelationOnLineStatus>(NetMsgDef::S_FRIEND_ONLINE_STATUS).LastLoginTime, 0);
    bert.EnterGame(bertsRole);
    EXPECT_EQ(anna.Await<MsgData_sRelationOnLineStatus>(NetMsgDef::S_FRIEND_ONLINE_STATUS).LastLoginTime, 0);

    MsgData_cAddBlackList ignore;
    ignore.RoleID = annasRole;
    bert.Send(NetMsgDef::C_FRIEND_ADD_BLACK, ignore);
    // Bert does the ignoring, yet the row also disappears on Anna's side, where it carries his id.
    // She hears of the end of the friendship by a separate notice.
    EXPECT_EQ(anna.Await<MsgData_sRemoveRelation>(NetMsgDef::S_FRIEND_REMOVE_RELATION).RemoveList[0]->RoleID,
              bertsRole);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_FRIENDSHIP_ENDED);

    // Her requests don't reach him any more, and she is told so.
    MsgData_cTeamInvite team;
    MsgData_cInviteToGuild guild;
    team.TargetRoleID = guild.RoleId = bertsRole;
    // The guild has to exist before the invitation below, or there would be nothing to invite him
    // to. Team, guild, letter and whisper must then all end in the same notice.
    EXPECT_EQ(CreateGuild("Owls"), 0);
    anna.Send(NetMsgDef::C_TEAM_INVITE, team);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_REFUSES);
    anna.Send(NetMsgDef::C_GUILD_INVITE, guild);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_REFUSES);
    SendLetterCommand("letter " + std::to_string(bertsRole) + " 0 0 0 Hello");
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_REFUSES);
    Say(anna, CHAT_CHANNEL_WHISPER, "psst", bertsRole);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_REFUSES);
}

TEST_F(SamplePeople, TeamTravelsOnlyWhenAllAgree) {
    JoinTeam();
    const int32_t meadow = Monster(101).map->data->start.map;
    MsgData_cSecretTeamStart start;
    start.dungeonID = meadow;
    MsgData_cReplyTeamDungeon reply;
    // A mate is not asked to come to a map that lets no beginners in.
    start.dungeonID = 1004;
    // Nothing is awaited here. If Bert were asked all the same, the first update read in the loop
    // below would name 1004 instead of the meadow, and the test would fail there.
    anna.Send(NetMsgDef::C_SecretTeamStart, start);
    start.dungeonID = meadow;
    // The refusal comes first because after a yes both stand on the meadow and a further trip
    // there would prove nothing. An update with DungeonId 0 closes the question either way; the
    // places of the two roles show which answer counted.
    for (bool comes : {false, true}) {
        anna.Send(NetMsgDef::C_SecretTeamStart, start);
        EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, meadow);
        reply.Reply = comes;
        bert.Send(NetMsgDef::C_TEAM_REPLY_TEAM_DUNGEON, reply);
        EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, 0);
        EXPECT_EQ(RoleOf("anna").place.map == meadow, comes);
        EXPECT_EQ(RoleOf("bert").place.map == meadow, comes);
    }
    // Nobody is called out of an activity: she goes alone.
    constexpr int32_t village = 1001, ringOfDuels = 1005;
    // Bert is put into the ring directly, without a request of his own. Anna's trip to the village
    // then moves her at once, and he stays where he is.
    sample::EnterMap(world, RoleOf("bert"), {ringOfDuels, {25, 9.5f}, 0});
    start.dungeonID = village;
    anna.Send(NetMsgDef::C_SecretTeamStart, start);
    anna.Answers();
    EXPECT_EQ(RoleOf("anna").place.map, village);
    EXPECT_EQ(RoleOf("bert").place.map, ringOfDuels);
    // Both go back to the meadow, so that the village, still set in the request, is again a place
    // to travel to. The checks for 1001 below rely on that.
    for (const char* name : {"anna", "bert"}) sample::EnterMap(world, RoleOf(name), world.FindMap(meadow)->data->start);
    // The question ends when one of them leaves the team.
    anna.Send(NetMsgDef::C_SecretTeamStart, start);
    EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, 1001);
    anna.Send(NetMsgDef::C_TEAM_QUIT, MsgData_cTeamQuit());
    // The question is closed before Bert hears of the exit. Reading the two messages the other way
    // round could skip the update.
    EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, 0);
    bert.Await<MsgData_sTeamRoleExit>(NetMsgDef::S_TEAM_EXIT);
    JoinTeam();

    // Nobody answers: the question ends by itself.
    anna.Send(NetMsgDef::C_SecretTeamStart, start);
    EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, 1001);
    EXPECT_EQ(bert.Await<MsgData_sTeamDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE).DungeonId, 0);

    // The leader goes, and nobody is left to go with.
    anna.Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
    // Leaving the game takes Anna out of the team at once, unlike a lost connection. The exit that
    // Bert reads carries his own id, because a team of one left over in this way is dissolved and
    // he is out of it too.
    EXPECT_EQ(bert.Await<MsgData_sTeamRoleExit>(NetMsgDef::S_TEAM_EXIT).RoleID, bertsRole);
    EXPECT_EQ(RoleOf("bert").team, 0);
}

TEST_F(SamplePeople, InviterIsToldOfRefusal) {
    MsgData_cTeamInvite invite;
    invite.TargetRoleID = bertsRole;
    anna.Send(NetMsgDef::C_TEAM_INVITE, invite);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_ASKED);
    MsgData_cTeamInviteApprove no;
    no.TeamID = bert.Await<MsgData_sTeamInviteRequest>(NetMsgDef::S_TEAM_INVITE_REQUEST).TeamID;
    // Operate is left at its default, and that is a refusal. The invitation is used up by it, so
    // the yes that follows finds no question and is turned down with a notice to Bert, not to
    // Anna.
    bert.Send(NetMsgDef::C_TEAM_INVITE_APPROVE, no);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_REFUSES);
    no.Operate = 1;
    bert.Send(NetMsgDef::C_TEAM_INVITE_APPROVE, no);
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_NOT_POSSIBLE) << "he has answered already";
    // A guest has joined him meanwhile.
    anna.Send(NetMsgDef::C_TEAM_INVITE, invite);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_ASKED);
    // Bert gathers a guest while Anna's second invitation is still open. With the answer 2 she is
    // told that he has a team, where the plain refusal above gave NOTICE_REFUSES.
    invite.TargetRoleID = world.guests.front().id;
    bert.Send(NetMsgDef::C_TEAM_INVITE, invite);
    no.Operate = 2;
    bert.Send(NetMsgDef::C_TEAM_INVITE_APPROVE, no);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_HAS_TEAM_OR_GUILD);

    EXPECT_EQ(CreateGuild("Owls"), 0);
    MsgData_cInviteToGuild guild;
    guild.RoleId = bertsRole;
    anna.Send(NetMsgDef::C_GUILD_INVITE, guild);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_ASKED);
    MsgData_cInviteToGuildResult never;
    never.InviterId = bert.Await<MsgData_sNotifyBeInvitedGuild>(NetMsgDef::S_GUILD_BE_INVITED).InviterId;
    never.Result = 1;
    bert.Send(NetMsgDef::C_GUILD_INVITE_RES, never);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_REFUSES);
    // If he asks to join after an invitation, both have said yes.
    anna.Send(NetMsgDef::C_GUILD_INVITE, guild);
    // Bert's application is sent after the invitation has reached him, so the server already knows
    // Anna's wish. He becomes a member without any approval from her; the guild info that he
    // receives is the proof.
    bert.Await<MsgData_sNotifyBeInvitedGuild>(NetMsgDef::S_GUILD_BE_INVITED);
    MsgData_cApplyGuild apply;
    apply.GuildId = sample::GuildIdOf(world, RoleOf("anna"));
    apply.Apply = 1;
    bert.Send(NetMsgDef::C_GUILD_APPLY, apply);
    EXPECT_EQ(bert.Await<MsgData_sQueryMyGuildInfo>(NetMsgDef::S_GUILD_INFO).GuildName, "Owls");
}

TEST_F(SamplePeople, SimultaneousRequestsEndWithoutConflict) {
    MsgData_cTeamInvite invite;
    MsgData_cTeamInviteApprove yes;
    yes.Operate = 1;
    invite.TargetRoleID = bertsRole;
    anna.Send(NetMsgDef::C_TEAM_INVITE, invite);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_ASKED);
    // From here on the invitation aims at Anna, and it is used again in this form further down.
    // Bert invites her instead of answering, and the server takes the two crossing invitations as
    // two agreements.
    invite.TargetRoleID = annasRole;
    bert.Send(NetMsgDef::C_TEAM_INVITE, invite);
    for (WirePlayer* player : {&anna, &bert}) EXPECT_EQ(NextNotice(*player), sample::NOTICE_NEW_TEAMMATE);
    // The players' answers to questions that were on their way change nothing.
    for (auto [player, other] : {std::pair(&anna, bertsRole), std::pair(&bert, annasRole)}) {
        // Each names the other's role as the team, as a client would that still shows the other's
        // question. At least one of these names no existing team by now, and the server has to
        // pass over both in silence.
        yes.TeamID = other;
        player->Send(NetMsgDef::C_TEAM_INVITE_APPROVE, yes);
    }
    // Neither do another invitation and a request to join.
    bert.Send(NetMsgDef::C_TEAM_INVITE, invite);
    MsgData_cTeamApply join;
    join.TeamID = annasRole;
    bert.Send(NetMsgDef::C_TEAM_APPLY, join);
    EXPECT_EQ(Count(bert.Answers(), NetMsgDef::S_CHAT_SYSTEM_NOTICE), 0u);
    // Both invitations are over once the two are in one team: after Anna has left it, Bert has to ask her again.
    anna.Send(NetMsgDef::C_TEAM_QUIT, MsgData_cTeamQuit());
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_LEFT_TEAM);
    // Each of them is alone in a new team then. She can still join his, also after he has asked to join hers.
    const auto foundTeams = [&] {
        // Bert founds first, then Anna. Only her messages are cleared afterwards, since his
        // notices are what the next steps read in order.
        for (WirePlayer* player : {&bert, &anna}) player->Send(NetMsgDef::C_TEAM_CREATE, MsgData_cTeamCreate());
        anna.Answers();
    };
    foundTeams();
    // If Anna's very first invitation were still open, this request would complete it and Bert
    // would get a new teammate at once. NOTICE_ASKED shows that it ended when they became a team.
    bert.Send(NetMsgDef::C_TEAM_APPLY, join);
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_ASKED);
    bert.Send(NetMsgDef::C_TEAM_INVITE, invite);
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_ASKED);
    // Bert has by now both asked to join her and invited her. Her yes goes to the invitation and
    // brings her into his team, so his open request to join hers must not get in the way.
    yes.TeamID = bertsRole;
    anna.Send(NetMsgDef::C_TEAM_INVITE_APPROVE, yes);
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_NEW_TEAMMATE);
    // If each asks to join the other, both have said yes.
    anna.Send(NetMsgDef::C_TEAM_QUIT, MsgData_cTeamQuit());
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_LEFT_TEAM);
    foundTeams();
    bert.Send(NetMsgDef::C_TEAM_APPLY, join);
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_ASKED);
    join.TeamID = bertsRole;
    anna.Send(NetMsgDef::C_TEAM_APPLY, join);
    EXPECT_EQ(NextNotice(bert), sample::NOTICE_NEW_TEAMMATE);
    // A guild ends while he waits for its answer.
    EXPECT_EQ(CreateGuild("Owls"), 0);
    MsgData_cApplyGuild apply;
    apply.GuildId = sample::GuildIdOf(world, RoleOf("anna"));
    apply.Apply = 1;
    bert.Send(NetMsgDef::C_GUILD_APPLY, apply);
    // Notices from the teams above are still waiting for Anna, so they are skipped until the
    // application shows up. The dismissal must come after it; otherwise Bert would apply to a
    // guild that is gone and the case would not be tested.
    while (NextNotice(anna) != sample::NOTICE_GUILD_WANTED) {
    }
    anna.Send(NetMsgDef::C_GUILD_DISMISS, MsgData_cDismissGuild());
    for (int32_t notice : {sample::NOTICE_ASKED, sample::NOTICE_GUILD_OVER}) EXPECT_EQ(NextNotice(bert), notice);
    // Leaving a guild that is over is no error.
    anna.Send(NetMsgDef::C_GUILD_QUIT, MsgData_cQuitGuild());
    EXPECT_EQ(anna.Await<MsgData_sQuitGuild>(NetMsgDef::S_GUILD_QUIT).Result, 0);
}

TEST_F(SamplePeople, AbsentMemberGetsLettersAboutGuild) {
    EXPECT_EQ(CreateGuild("Owls"), 0);
    JoinGuild();
    // Asks for the mailbox, opens the last letter listed and returns its text. An empty box gives
    // "nothing", which fails a comparison with a readable message, while back() on an empty list
    // would be undefined.
    const auto reads = [](WirePlayer& player) {
        player.Send(NetMsgDef::C_GetMailList, MsgData_cTeamQuit());  // any record without fields
        const auto box = player.Await<MsgData_sGetMailResult>(NetMsgDef::S_GetMailResult);
        if (box.items.empty()) return std::string("nothing");
        MsgData_cOpenMail open;
        open.id = box.items.back()->id;
        player.Send(NetMsgDef::C_OpenMail, open);
        return std::string(player.Await<MsgData_sOpenMailResult>(NetMsgDef::S_OpenMailResult).contnet);
    };
    // Reading the answers after leaving gives the server time to handle the departure, so that the
    // next step really finds the player absent.
    const auto leave = [](WirePlayer& player) {
        player.Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
        player.Answers();
    };
    // Who is away decides who gets a letter. Bert is gone when he becomes leader, and Anna is gone
    // when he ends the guild. He is present at that end himself, so his last letter must still be
    // the older one.
    leave(bert);
    anna.Send(NetMsgDef::C_GUILD_CHANGE_LEADER, MsgData_cChangeLeader(bertsRole));
    anna.Answers();
    leave(anna);
    bert.EnterGame(bertsRole);
    EXPECT_EQ(reads(bert), "You are the leader of the guild Owls now.");
    bert.Send(NetMsgDef::C_GUILD_DISMISS, MsgData_cDismissGuild());
    EXPECT_EQ(reads(bert), "You are the leader of the guild Owls now.") << "he was there";
    anna.EnterGame(annasRole);
    EXPECT_EQ(reads(anna), "The guild Owls has been disbanded.");
}

TEST_F(SamplePeople, LeaderChangeIsToldToBothPlayers) {
    JoinTeam();
    EXPECT_EQ(CreateGuild("Owls"), 0);
    JoinGuild();
    // The joins above have left notices for both players. They are dropped, so that the first
    // notice read below belongs to the change of leader.
    for (WirePlayer* player : {&anna, &bert}) player->Answers();
    anna.Send(NetMsgDef::C_TEAM_TRANSFER, MsgData_cTeamTransfer(bertsRole));
    anna.Send(NetMsgDef::C_GUILD_CHANGE_LEADER, MsgData_cChangeLeader(bertsRole));
    // Two changes were sent, one for the team and one for the guild, and each gives one notice to
    // the old leader and one to the new. Hence two rounds with the same pair.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(NextNotice(anna), sample::NOTICE_LEADS);
        EXPECT_EQ(NextNotice(bert), sample::NOTICE_YOU_LEAD);
    }
}

// A player who has lost his connection is no guest: he can't be invited meanwhile, and when he is back he hears that he
// is in no team any more.
TEST_F(SamplePeople, DisconnectedPlayerAppearsOffline) {
    BecomeFriends();
    JoinTeam();
    sample::Role& lost = RoleOf("bert");
    // The cookie is copied before the connection is closed, because the new connection has to show
    // it to get the role back.
    const std::string cookie = world.accounts.at("bert").cookie;
    lost.client->Close("the cable is out");
    EXPECT_GT(anna.Await<MsgData_sRelationOnLineStatus>(NetMsgDef::S_FRIEND_ONLINE_STATUS).LastLoginTime, 0);
    auto away = anna.Await<MsgData_sTeamRoleUpdate>(NetMsgDef::S_TEAM_ROLE_UPDATE);
    // Updates from the time of the join may still be waiting, about Anna or about Bert while he
    // was online. They are skipped until one says that Bert is offline.
    while (away.RoleID != bertsRole || away.Online)
        away = anna.Await<MsgData_sTeamRoleUpdate>(NetMsgDef::S_TEAM_ROLE_UPDATE);
    Say(anna, CHAT_CHANNEL_WHISPER, "psst", bertsRole);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_NOT_HERE);
    MsgData_cTeamFire fire;
    fire.TargetRoleID = bertsRole;
    // He is removed while he is away, and the invitation afterwards must fail with NOTICE_NOT_HERE
    // even though his role is still in the world. An invitation that got through would put him in
    // a team without being asked.
    anna.Send(NetMsgDef::C_TEAM_FIRE, fire);
    anna.Await<MsgData_sTeamRoleExit>(NetMsgDef::S_TEAM_EXIT);
    MsgData_cTeamInvite invite;
    invite.TargetRoleID = bertsRole;
    anna.Send(NetMsgDef::C_TEAM_INVITE, invite);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_NOT_HERE);

    WirePlayer newConnection(server, util);
    newConnection.pace = 0.05;
    MsgData_cReconnect back;
    back.Account = "bert";
    back.Cookie = cookie;
    back.Status = 1;
    back.RoleID = bertsRole;
    newConnection.Send(NetMsgDef::C_RECONNECT, back);
    // Bert's client may still show the old team from before the break. A team info with TeamID 0
    // is sent on the return so that it can drop it.
    EXPECT_EQ(newConnection.Await<MsgData_sTeamInfo>(NetMsgDef::S_TEAM_INFO).TeamID, 0);
}

TEST_F(SamplePeople, AbsentLeaderIsReplaced) {
    JoinTeam();
    RoleOf("anna").client->Close("she has ended her game");
    // The waits add up: after 5 seconds Anna still leads, after 30 more, 35 in all, Bert does.
    // Twenty rounds at a pace of 0.05 make a second, so the first wait is 100 rounds. Anna stays a
    // member, and her team number changes to Bert's along with his.
    for (const auto& [seconds, leader] : {std::pair(5, annasRole), {30, bertsRole}}) {
        bert.Answers(seconds * 20);
        EXPECT_EQ(RoleOf("bert").team, leader);
        EXPECT_EQ(RoleOf("anna").team, leader);
    }
}

// After a restart of the server a player who comes soon is still in his team. One who stays away leaves it, and a team
// with nobody else but a guest is over.
TEST_F(SamplePeople, TeamSurvivesServerRestart) {
    const engine::TempFolder folder;
    const std::string file = folder / "accounts.json";
    // Saves the running world, starts a second one from that file and lets only Bert log in there.
    // The check gets the new world, Anna's role and Bert's role, in that order. The first world is
    // not touched, so it can be changed and saved again for the next call. Player, server and
    // world end in reverse order of their making, so none outlives what it refers to.
    const auto nextOf = [&](auto&& check) {
        sample::SaveAccounts(world, file);
        sample::World next("sample/content", file);
        sample::GameServer second(next, util);
        WirePlayer player(second, util);
        player.LogIn("bert");
        player.EnterGame(bertsRole);
        check(next, next.accounts.at("anna").roles.front(), next.accounts.at("bert").roles.front());
    };
    // Moves the new world's time by hand in steps of 0.1, so 25 seconds are 250 ticks and no real
    // waiting is needed.
    const auto pass = [](sample::World& next, int seconds) {
        for (int i = 0; i < seconds * 10; ++i) next.Tick(0.1);
    };
    JoinTeam();
    // The team comes back under Anna's id although she is absent. After 25 seconds the lead passes
    // to Bert, with her still a member. After 300 more she is out, and since that leaves him
    // alone, he has no team either.
    nextOf([&](sample::World& next, sample::Role& absent, sample::Role& role) {
        EXPECT_EQ(role.team, annasRole);
        pass(next, 25);
        EXPECT_EQ(role.team, bertsRole) << "somebody has to lead";
        EXPECT_EQ(absent.team, bertsRole);
        pass(next, 300);
        EXPECT_EQ(absent.team, 0);
        EXPECT_EQ(role.team, 0);
    });
    sample::LeaveTeam(world, RoleOf("anna"));
    bert.Send(NetMsgDef::C_TEAM_CREATE, MsgData_cTeamCreate());
    bert.Answers();
    // The first round finds Bert alone in a team that he founded himself, and that one survives
    // the restart. At the end of the round a guest joins him, so the second round saves a team of
    // one player and one guest, which must come back as no team.
    for (const int64_t team : {bertsRole, int64_t{0}}) {
        nextOf([&](sample::World&, sample::Role&, sample::Role& role) { EXPECT_EQ(role.team, team); });
        MsgData_cTeamInvite invite;
        invite.TargetRoleID = world.guests.front().id;
        bert.Send(NetMsgDef::C_TEAM_INVITE, invite);
        bert.Answers();
    }
}

TEST_F(SamplePeople, OnlyPlayersWithoutTeammatesHearThatTeamHasEnded) {
    bert.Send(NetMsgDef::C_TEAM_CREATE, MsgData_cTeamCreate());
    bert.Answers();
    MsgData_cTeamApply join;
    join.TeamID = bertsRole;
    anna.Send(NetMsgDef::C_TEAM_APPLY, join);
    anna.Answers();
    // The guest is put in directly, and the notices about it are cleared in the next line so that
    // the count below starts at nothing.
    sample::JoinTeam(world, world.guests.front(), RoleOf("anna"));
    anna.Answers();
    // The leader goes, but Anna still has the guest as a mate, so she gets no notice. In the
    // earlier test, where Anna's leaving left Bert without anybody, he did get NOTICE_LEFT_TEAM.
    bert.Send(NetMsgDef::C_TEAM_QUIT, MsgData_cTeamQuit());
    bert.Answers();
    EXPECT_EQ(Count(anna.Answers(), NetMsgDef::S_CHAT_SYSTEM_NOTICE), 0u);
}

TEST_F(SamplePeople, HiddenPlayerStaysVisibleToTeam) {
    constexpr int32_t hides = 3;
    // The first round starts with two strangers, so Bert is told once that Anna vanishes. The
    // second starts with them in one team, and he is told nothing.
    for (int32_t told : {1, 0}) {
        bert.Answers(2);
        sample::GiveBuff(world, RoleOf("anna"), hides);
        ASSERT_TRUE(sample::HasStealth(RoleOf("anna")));
        EXPECT_EQ(Count(bert.Answers(4), NetMsgDef::S_STATECHANGED), told);
        // A hidden player is shown to a new mate, and hidden from one who leaves the team.
        for (const bool together : {told == 1, told == 0}) {
            // The order follows from the start of the round. With told 1 they join first and then
            // part; with told 0 they part first and then join. IsSet is therefore false when they
            // come together, as he may see her, and true when they part.
            together ? JoinTeam() : sample::LeaveTeam(world, RoleOf("bert"));
            const auto state = bert.Await<MsgData_sStateChanged>(NetMsgDef::S_STATECHANGED);
            EXPECT_EQ(state.RoleID, annasRole);
            EXPECT_EQ(state.IsSet, !together);
        }
        sample::EndBuff(RoleOf("anna"), 0);
        // Round one ends with the two apart, so they are joined again here, after the buff is
        // gone. Round two then begins as a team with Anna visible.
        if (told) JoinTeam();
    }
}

TEST_F(SamplePeople, AutoTeamMatchesPlayersAndSharesHealth) {
    MsgData_cAutoTeam look;
    look.Type = 1;
    anna.Send(NetMsgDef::C_TEAM_AUTO, look);
    anna.Answers();
    EXPECT_EQ(RoleOf("anna").team, 0) << "nobody else looks";
    // This info would otherwise be taken for the one that the match sends further down.
    bert.Await<MsgData_sTeamInfo>(NetMsgDef::S_TEAM_INFO);  // of the login
    MsgData_cAddBlackList ignore;
    ignore.RoleID = bertsRole;
    anna.Send(NetMsgDef::C_FRIEND_ADD_BLACK, ignore);
    anna.Answers();
    bert.Send(NetMsgDef::C_TEAM_AUTO, look);
    bert.Answers(5);
    EXPECT_EQ(RoleOf("bert").team, 0) << "she ignores him";
    MsgData_cRemoveRelation hear;
    hear.RoleID = bertsRole;
    hear.RelationType = RELATION_TYPE_BLACK;
    // Both searches are still running, so no new one is sent. As soon as Anna no longer ignores
    // him, the server has to match the two by itself.
    anna.Send(NetMsgDef::C_FRIEND_REMOVE_RELATION, hear);
    EXPECT_EQ(bert.Await<MsgData_sTeamInfo>(NetMsgDef::S_TEAM_INFO).RoleListCount, 2u);
    bert.Await<MsgData_sAutoTeamResult>(NetMsgDef::S_TEAM_AUTO_TEAM);
    EXPECT_EQ(RoleOf("bert").team, annasRole);

    // Her mate hears once that she looks for more.
    bert.Answers(2);
    // Three requests, the last two alike, may bring Bert one notice in all, so that a repeated
    // click does not fill his chat.
    for (int32_t type : {2, 1, 1}) anna.Send(NetMsgDef::C_TEAM_AUTO, MsgData_cAutoTeam(type));
    anna.Answers(2);
    EXPECT_EQ(Count(bert.Answers(2), NetMsgDef::S_CHAT_SYSTEM_NOTICE), 1u);
    // The health is written straight into the role, with no message and no fight. The server has
    // to notice the difference itself and pass it on to the mate.
    RoleOf("bert").attributes[eaHp] = 7;
    auto health = anna.Await<MsgData_sTeamRoleUpdateInfo>(NetMsgDef::S_TEAM_ROLE_UPDATE_HPMP);
    EXPECT_EQ(health.RoleID, bertsRole);
    EXPECT_LT(health.HP, 100);

    sample::LeaveTeam(world, RoleOf("bert"));
    anna.Await<MsgData_sAutoTeamResult>(NetMsgDef::S_TEAM_AUTO_TEAM);
    anna.Answers(100);
    EXPECT_EQ(RoleOf("anna").team, 0) << "she has stopped looking";

    // The search also brings together two players who are each alone in a team.
    for (WirePlayer* player : {&anna, &bert}) {
        player->Send(NetMsgDef::C_TEAM_CREATE, MsgData_cTeamCreate());
        player->Send(NetMsgDef::C_TEAM_AUTO, look);
        player->Answers();
    }
    // Who joins whom is left open here, so the test asks whether they are mates instead of
    // comparing a team id.
    EXPECT_TRUE(RoleOf("anna").IsTeammateOf(RoleOf("bert")));
}

TEST_F(SamplePeople, GuildsAllyAndAidTheirMembers) {
    sample::AddPrivateAttributes(RoleOf("bert"), {{eaUnbindGold, 1000}});
    EXPECT_EQ(CreateGuild("Owls"), 0);
    MsgData_cApplyGuild apply;
    apply.GuildId = sample::GuildIdOf(world, RoleOf("anna"));
    apply.Apply = 1;
    bert.Send(NetMsgDef::C_GUILD_APPLY, apply);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_GUILD_WANTED);
    EXPECT_EQ(anna.Await<MsgData_sGuildReplyCountTip>(NetMsgDef::S_GUILD_APPLY_NUM).ReplyNum, 1);
    MsgData_cCreateGuild other;
    other.Name = "Foxes";
    // Founding his own guild withdraws Bert's open application. The count of waiting applications
    // at Anna's guild goes from 1 back to 0 without her doing anything.
    bert.Send(NetMsgDef::C_GUILD_CREATE, other);
    bert.Await<MsgData_sCreateGuildRet>(NetMsgDef::S_GUILD_CREATE);
    EXPECT_EQ(anna.Await<MsgData_sGuildReplyCountTip>(NetMsgDef::S_GUILD_APPLY_NUM).ReplyNum, 0) << "he has his own";
    MsgData_cCreateAlliance ask;
    ask.GuildId = sample::GuildIdOf(world, RoleOf("bert"));
    anna.Send(NetMsgDef::C_GUILD_CREATE_ALLIANCE, ask);
    EXPECT_EQ(NextNotice(anna), sample::NOTICE_ASKED);
    auto wishes = bert.Await<MsgData_sQueryGuildAllianceApplys>(NetMsgDef::S_GUILD_ALLIANCE_APPLY_LIST);
    ASSERT_EQ(wishes.GuildAllianceApplysList.size(), 1u);
    MsgData_cGuildAllianceVerify yes;
    yes.Size = 1;
    yes.GuildAllianceApplyList = {engine::New<MsgData_cReqGuildAllianceApplyVo>()};
    // The answer has to name the guild that asked, and its id is taken from the list of wishes
    // that Bert was sent.
    yes.GuildAllianceApplyList[0]->GuildId = wishes.GuildAllianceApplysList[0]->Id;
    bert.Send(NetMsgDef::C_GUILD_ALLIANCE_VERIFY, yes);
    EXPECT_EQ(anna.Await<MsgData_sQueryAllianceGuildInfo>(NetMsgDef::S_GUILD_ALLIANCE_INFO).GuildName, "Foxes");
    // A request that names the sender's own guild is the way to end an alliance. Anna sends it,
    // and Bert's side is told of the end.
    ask.GuildId = sample::GuildIdOf(world, RoleOf("anna"));
    anna.Send(NetMsgDef::C_GUILD_CREATE_ALLIANCE, ask);
    bert.Await<MsgData_sDismissGuildAlliance>(NetMsgDef::S_GUILD_DISMISS_ALLIANCE);

    const sample::Role& role = RoleOf("anna");
    // The two values are copied before the aid is taken, while role is a reference and shows the
    // current state later. Asking for the offer must not change anything yet; attack has to grow
    // by exactly the offered amount once it is accepted.
    const double attack = role.Get(eaAtk), power = role.Get(eaPower);
    anna.Send(NetMsgDef::C_GUILD_AID_BAP, MsgData_cReqUnionBapAid());
    const int32_t offered = anna.Await<MsgData_sBackAidBapInfo>(NetMsgDef::S_GUILD_AID_BAP).Att;
    MsgData_cReqClearBapAidInfo take;
    take.State = 1;
    anna.Send(NetMsgDef::C_GUILD_AID_BAP_OP, take);
    EXPECT_EQ(anna.Await<MsgData_sBackAidInfo>(NetMsgDef::S_GUILD_AID_INFO).Att, offered);
    EXPECT_EQ(role.Get(eaAtk), attack + offered);
    EXPECT_GT(role.Get(eaPower), power);
}

TEST_F(SamplePeople, ItemSentByLetterIsNeverDuplicated) {
    constexpr int32_t apple = 2;
    const sample::Role &sender = RoleOf("anna"), &reader = RoleOf("bert");
    auto stack = std::ranges::find_if(sender.items, [](const sample::Item& item) { return item.id == apple; });
    ASSERT_NE(stack, sender.items.end());
    const int32_t before = CountItems(sender, apple), others = CountItems(reader, apple);
    // The place in the bag is turned into text before the first letter goes out. Sending can
    // change the list of items, so the iterator is not used after this.
    const std::string from = " 0 " + std::to_string(stack->pos) + " ", to = "letter " + std::to_string(bertsRole);
    // In turn: a count larger than the stack, a thing that is not in the bag, an unknown receiver,
    // a negative count, a command without arguments and an unknown command. The negative one
    // matters because taking away -1 would add an apple.
    for (const std::string& wrong : {to + from + "99 much", to + " 1 0 1 worn", "letter 1" + from + "1 nobody",
                                     to + from + "-1 less", std::string("letter"), std::string("give 1 2 3 4 5")})
        SendLetterCommand(wrong);
    anna.Answers();
    EXPECT_EQ(CountItems(sender, apple), before);
    SendLetterCommand(to + from + "2 for you, Bert");
    bert.Await<MsgData_sNotifyMail>(NetMsgDef::S_NotifyMail);
    // The apples leave the sender when the letter is sent, not when it is opened. Until Bert takes
    // them, they exist in the letter alone.
    EXPECT_EQ(CountItems(sender, apple), before - 2);

    bert.Send(NetMsgDef::C_GetMailList, MsgData_cTeamQuit());  // any record without fields
    auto box = bert.Await<MsgData_sGetMailResult>(NetMsgDef::S_GetMailResult);
    ASSERT_EQ(box.items.size(), 1u);
    MsgData_cOpenMail open;
    open.id = box.items[0]->id;
    bert.Send(NetMsgDef::C_OpenMail, open);
    auto opened = bert.Await<MsgData_sOpenMailResult>(NetMsgDef::S_OpenMailResult);
    EXPECT_EQ(opened.contnet, "for you, Bert");
    EXPECT_EQ(opened.items[0]->itemcount, 2);

    MsgData_cDelMail away;
    away.count = 1;
    away.items = {engine::New<MsgData_cReqMailDelVo>()};
    away.items[0]->id = open.id;
    bert.Send(NetMsgDef::C_DelMail, away);
    EXPECT_TRUE(bert.Await<MsgData_sDelMail>(NetMsgDef::S_DelMail).items.empty()) << "there is something in it";
    MsgData_cGetMailItem take;
    // The same letter is named twice in one request. The first entry succeeds and the second gets
    // -1, so Bert ends with two more apples and not four.
    take.count = 2;
    take.items = {engine::New<MsgData_cMailReqItemVo>(), engine::New<MsgData_cMailReqItemVo>()};
    for (auto& item : take.items) item->id = open.id;
    bert.Send(NetMsgDef::C_GetMailItem, take);
    auto taken = bert.Await<MsgData_sGetMailItemResult>(NetMsgDef::S_GetMailItemResult);
    EXPECT_EQ(taken.items[0]->result, 2);
    EXPECT_EQ(taken.items[1]->result, -1);
    EXPECT_EQ(CountItems(reader, apple), others + 2);
}

// A refined piece stays refined in a letter, and from one run of the server to the next.
TEST_F(SamplePeople, RefinementSurvivesLetterAndRestart) {
    constexpr int32_t sword = 3, refined = 7;
    ASSERT_TRUE(sample::Give(world, RoleOf("anna"), sword, 1, refined));
    // The sword that was just given is the last item in the list, and its place is read from
    // there.
    SendLetterCommand("letter " + std::to_string(bertsRole) + " 0 " + std::to_string(RoleOf("anna").items.back().pos) +
                      " 1 yours");
    bert.Await<MsgData_sNotifyMail>(NetMsgDef::S_NotifyMail);
    engine::TempFolder folder;
    const std::string file = folder / "accounts.json";
    // At this moment the sword lies in an unopened letter, so this save tests the letters. The
    // save inside the block below comes after Bert has taken it and tests the bag.
    sample::SaveAccounts(world, file);
    {
        // The block ends this world before the file is opened once more, so two worlds never hold
        // the same accounts file at a time.
        sample::World again("sample/content", file);
        sample::GameServer second(again, util);
        WirePlayer back(second, util);
        back.LogIn("bert");
        back.EnterGame(bertsRole);
        back.Send(NetMsgDef::C_GetMailList, MsgData_cTeamQuit());  // any record without fields
        MsgData_cGetMailItem take;
        take.count = 1;
        take.items = {engine::New<MsgData_cMailReqItemVo>()};
        take.items[0]->id = back.Await<MsgData_sGetMailResult>(NetMsgDef::S_GetMailResult).items.at(0)->id;
        back.Send(NetMsgDef::C_GetMailItem, take);
        EXPECT_EQ(back.Await<MsgData_sEquipAdd>(NetMsgDef::S_EQUIPADD).NewSuperitems[0]->wash, refined);
        back.Answers();
        sample::SaveAccounts(again, file);
    }
    const sample::World last("sample/content", file);
    const auto& items = last.accounts.at("bert").roles.front().items;
    auto piece = std::ranges::find(items, sword, &sample::Item::id);
    ASSERT_NE(piece, items.end());
    EXPECT_EQ(piece->refinePoints, refined);
}

TEST_F(SamplePeople, GuildAndFriendshipSurviveRestart) {
    EXPECT_NE(CreateGuild("a<b"), 0);
    EXPECT_EQ(CreateGuild("Owls"), 0);
    // The refusal has to come from the guild that Anna already has, so this attempt stands after
    // the successful one.
    EXPECT_EQ(CreateGuild("Foxes"), sample::GUILD_HAS_ONE);
    JoinGuild();
    // A member can't remove the master of the guild.
    MsgData_cKickGuildMem kick;
    kick.MemGid = annasRole;
    bert.Send(NetMsgDef::C_GUILD_KICK_MEMEBER, kick);
    EXPECT_NE(bert.Await<MsgData_sKickGuildMemeber>(NetMsgDef::S_GUILD_KICK_MEMBER).Result, 0);
    MsgData_cGuildContribute gift;
    gift.Count = 500;
    anna.Send(NetMsgDef::C_GUILD_CONTRIBUTE, gift);
    EXPECT_EQ(bert.Await<MsgData_sGuildContribute>(NetMsgDef::S_GUILD_CONTRIBUTE).Captial, 500);
    MsgData_cSetAutoVerify everybody;
    everybody.Auto = 1;
    anna.Send(NetMsgDef::C_GUILD_SET_AUTO_VERIFY, everybody);
    EXPECT_EQ(bert.Await<MsgData_sQueryMyGuildInfo>(NetMsgDef::S_GUILD_INFO).Autoagree, 1);
    MsgData_cReqUnionPray pray;
    // The same prayer is sent twice. The first is accepted with 0 and the second is turned down
    // with 1.
    for (int32_t result : {0, 1}) {
        pray.PrayID = 1;
        anna.Send(NetMsgDef::C_GUILD_PRAY, pray);
        EXPECT_EQ(anna.Await<MsgData_sUnionPray>(NetMsgDef::S_GUILD_PRAY).Result, result);
    }
    BecomeFriends();
    bert.Answers();

    const engine::TempFolder folder;
    const std::string file = folder.Path() + "/accounts.json";
    sample::SaveAccounts(world, file);
    sample::World next("sample/content", file);
    const sample::Role& again = next.accounts.at("bert").roles.front();
    EXPECT_EQ(sample::GuildNameOf(next, again), "Owls");
    // This name hides the fixture's server inside the test, so the player made below connects to
    // the restarted world and not to the first one.
    sample::GameServer server(next, util);
    WirePlayer player(server, util);
    player.LogIn("bert");
    player.EnterGame(bertsRole);
    auto friends = player.Await<MsgData_sRelationList>(NetMsgDef::S_FRIEND_RELATION_LIST);
    ASSERT_EQ(friends.RelationList.size(), 1u);
    EXPECT_TRUE(FriendData::CheckRelation(friends.RelationList[0]->RelationFlag, RELATION_TYPE_FRIEND));
    // The 500 that Anna gave are there after the restart, and nothing has been added to them or
    // counted twice.
    EXPECT_EQ(player.Await<MsgData_sQueryMyGuildInfo>(NetMsgDef::S_GUILD_INFO).Captial, 500);
}

// A world whose maker changes its tables between two starts.
class ChangedTables : public testing::Test {
protected:
    // Gives each test its own copy of the content, so that tables can be changed without touching
    // the sample itself. The folders are made first because copy creates no missing parents, and
    // without the recursive option it takes the files of a folder but not its subfolders. The
    // original text of the tables is kept for StartWith.
    ChangedTables() {
        for (const std::string part : {"Lua/Config", "Data/skill"}) {
            std::filesystem::create_directories(folder / part);
            std::filesystem::copy("sample/content/" + part, folder / part);
        }
        before = engine::files::ReadText(tables);
    }
    // Writes the original tables with the change appended, so the added Lua lines run last and
    // win. Changes don't pile up between calls, because each starts from the same original text.
    // The accounts do carry over: the world writes them to the file by the time it ends, and the
    // next call reads them. Anna's role is made when there is none yet, and play gets it together
    // with the world.
    template <class F>
    auto StartWith(const std::string& change, F&& play) {
        engine::files::Write(tables, before + change);
        sample::World world(folder.Path(), accounts);
        sample::Account& account = world.accounts["anna"];
        account.name = "anna";
        if (account.roles.empty()) account.roles.push_back(world.MakeRole("Anna", 1));
        return play(world, account.roles.front());
    }

    // The folder stands before the paths because members are initialised in the order of their
    // declaration, and both paths are built from it.
    const engine::TempFolder folder;
    const std::string tables = folder / "Lua/Config/Tables.lua", accounts = folder / "accounts.json";
    std::string before;
};

// Roles are as strong as today's tables make their equipment, also when a change is taken back.
TEST_F(ChangedTables, RoleStrengthFollowsCurrentTables) {
    // Starts a world in which the weapon gives the stated attack and returns what the saved role
    // then has. Going from 5 to 50 must add 45, and going back must give the first value again, so
    // the old bonus can't be left in the saved attributes.
    const auto attackWith = [&](int weapon, const std::string& other = "") {
        return StartWith("t_equip[1].gains = {{'Attack', " + std::to_string(weapon) + "}}" + other,
                         [](sample::World&, sample::Role& role) { return role.Get(eaAtk); });
    };
    const double first = attackWith(5);
    EXPECT_EQ(attackWith(50), first + 45);
    EXPECT_EQ(attackWith(5), first);

    // A role that has trained, and strengthened its equipment, comes into a world where nobody can do that, and back.
    const std::string trained =
        R"("training":{"steps":{"weapon":3},"realm":{"2":1},"invested":0,"spent":0,"fashion":0)";
    // The file is edited as text. The first slot goes from 0 to 20, and the training is inserted
    // behind its opening brace. The inserted text has no closing brace, since the one already in
    // the file closes it.
    const std::string kept = engine::ReplaceAll(engine::files::ReadText(accounts), "\"slots\":[0", "\"slots\":[20");
    engine::files::Write(accounts, engine::ReplaceAll(kept, "\"training\":{", trained));
    EXPECT_EQ(attackWith(5), first + 20);
    // With both tables empty the progress is worth nothing, so the attack falls to the first
    // value. It must stay in the file all the same, which the next start, with 20 more again, and
    // the search for the text confirm.
    EXPECT_EQ(attackWith(5, " t_forge = {} t_growth = {}"), first);
    EXPECT_EQ(attackWith(5), first + 20);
    EXPECT_THAT(engine::files::ReadText(accounts), testing::HasSubstr(trained));
}

// Items come back with their rows, though something else may lie in their place by then.
TEST_F(ChangedTables, ItemsReturnWithTheirTableRows) {
    // This row exists only in starts that add it, so item 999 can be made to vanish from the
    // tables and come back.
    constexpr const char* charm = "t_item[999] = {id = 999, name = 'Charm'}";
    constexpr int32_t sword = 1;
    const auto give = [](int32_t item) {
        // The item is captured by value, because the returned function runs after give has ended.
        // It puts one piece into a letter and one into the bag, so that both kinds of storage are
        // tested.
        return [=](sample::World& world, sample::Role& role) {
            sample::SendLetter(world, role, {.title = "Anna", .text = "", .items = {{item, 1}}});
            return sample::Give(world, role, item, 1);
        };
    };
    EXPECT_TRUE(StartWith(charm, give(999)));
    // Without its row the charm can't be used, and its place in the bag may look free. The sword
    // given now may take that place, and the charm must still be there in the third start.
    EXPECT_TRUE(StartWith("", give(sword)));
    StartWith(charm, [](sample::World&, sample::Role& role) {
        EXPECT_EQ(sample::CountItems(role, 999), 1);
        const auto& letters = role.featureData.GetOrAdd<std::vector<sample::Letter>>();
        ASSERT_EQ(letters.at(0).items.size(), 1u);
        EXPECT_EQ(letters[0].items[0].id, 999);
    });
}

// Neither an old role nor one that is made meanwhile loses or wins anything for good while tables are empty.
TEST_F(ChangedTables, ProgressSurvivesEmptyTables) {
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    // One session of one player: start with the change, log in, make a role if the account has
    // none, run act, and return the role's attributes and four features as one text. Two sessions
    // can then be compared with a single equality. The login comes before the account is looked
    // up, because Bert's account does not exist until then and at() would throw.
    const auto play = [&](const char* change, const std::string& name, auto&& act) {
        return StartWith(change, [&](sample::World& world, sample::Role&) {
            sample::GameServer server(world, util);
            WirePlayer player(server, util);
            player.LogIn(name);
            auto& roles = world.accounts.at(name).roles;
            player.EnterGame(roles.empty() ? player.CreateRole(name).ID : roles.front().id);
            act(world, player, roles.front());
            // Gives the server time to handle what act has sent before the state is written down.
            player.Answers(3);
            std::string kept = sample::WriteAttributes(roles.front().attributes).Write();
            for (const sample::Feature* feature : {&sample::arena, &sample::crowns, &sample::dungeons, &sample::quests})
                kept += feature->write(roles.front()).Write();
            return kept;
        });
    };
    const auto nothing = [](auto&&...) {};
    const auto sendOut = [](WirePlayer& player, int32_t state) {
        MsgData_cHongyanFight request;
        request.ID = 101;
        request.State = state;
        player.Send(NetMsgDef::C_HONGYANFIGHT, request);
    };
    play("", "anna", [&](auto& world, WirePlayer& player, sample::Role& role) {
        // Each feature is paired with saved progress in its own JSON form and reads it as if it
        // came from a file. The role gets far without playing.
        const std::pair<const sample::Feature*, const char*> won[] = {
            {&sample::arena, R"({"rank":5,"day":0,"tries":0,"wins":3,"records":[]})"},
            {&sample::crowns, R"({"1":0,"2":0})"},
            {&sample::quests, R"({"now":[[1,1,0,0]],"done":[],"day":0,"rounds":0})"},
            {&sample::dungeons, R"({"day":0,"records":[[0,1,0,0,3,0]],"layers":[[6,2,1]]})"},
            {&sample::training, R"({"steps":{"companion":1},"realm":{"3":2},"invested":0,"spent":0,"fashion":0})"}};
        for (auto [feature, kept] : won) feature->read(world, role, engine::Json::Parse(kept));
        // Taken after the progress has been read, so the sums below measure just what the two
        // gifts and the companion add: 20 and 15 attack, and 400 life.
        const double attack = role.Get(eaAtk), life = role.Get(eaMaxHp);
        MsgData_cReqCrownSkillUp gift;
        gift.SkillID = 1;
        for (gift.ID = 1; gift.ID <= 2; ++gift.ID) player.Send(NetMsgDef::C_SKILLUP, gift);
        sendOut(player, 2);
        player.Answers(3);
        EXPECT_EQ(std::pair(role.Get(eaAtk), role.Get(eaMaxHp)), std::pair(attack + 20 + 15, life + 400));
        // The attributes are compared as text later, and health is one of them. Setting it to the
        // maximum keeps it from still changing between one session and the next.
        role.attributes[eaHp] = role.Get(eaMaxHp);
    });
    // The reference comes from a fresh session in which nothing is done, so it has already been
    // through a save and a load, like the text it is compared with.
    const std::string grown = play("", "anna", nothing);
    const char* empty = " t_growth, t_arena, t_dungeon, t_quest = {}, {}, {}, {}";
    // Anna tries both states of the companion while the table of growth is empty. Her saved
    // progress has to survive these requests as well as the start itself.
    play(empty, "anna", [&](auto&, WirePlayer& player, auto&) {
        for (int32_t state : {1, 2}) sendOut(player, state);
    });
    play(empty, "bert", nothing);
    EXPECT_EQ(play("", "anna", nothing), grown);
    play("", "bert", [](sample::World& world, WirePlayer& player, auto&) {
        // Bert's role was made while there was no arena table, so he had no place then. Once the
        // table is back he stands behind all fighters: with 10 of them his rank is 11.
        EXPECT_EQ(player.Await<MsgData_sResMeArenaInfo>(NetMsgDef::S_ARENAINFO).Rank,
                  static_cast<int32_t>(world.data.arena.fighters.size()) + 1);
    });
}

// The server doesn't start if anything in the file can't be read: a part that it left out would be gone with the next
// save.
TEST(SampleAccounts, DamagedFileStopsServerStart) {
    const engine::TempFolder folder;
    const std::string file = folder / "accounts.json";
    {
        // The block ends the world, and with it the file is complete and free for the starts
        // below.
        sample::World world("sample/content", file);
        world.accounts["anna"].name = "anna";
        world.accounts["anna"].roles.push_back(world.MakeRole("Anna", 1));
    }
    const std::string whole = engine::files::ReadText(file);
    // Three files that break off: an empty one, half of one, and one that lacks the last two
    // characters.
    std::vector<std::string> damaged{"", whole.substr(0, whole.size() / 2), whole.substr(0, whole.size() - 2)};
    // Each pair replaces a correct piece with a damaged one: misspelt names, wrong types, numbers
    // out of range, names that appear twice, and a second account for Anna. The job 4294967297 is
    // 2 to the power of 32 plus 1; cut to 32 bits it would be 1 again and pass unnoticed.
    for (auto [right, slip] : {std::pair(R"("roles":[)", R"("roles":)"),
                               {R"("items":)", R"("item":)"},
                               {R"("eaLevel":)", R"("eaLeve":)"},
                               {R"("friends":)", R"("friend":)"},
                               {R"("relations":[)", R"("relations":7,"was":[)"},
                               {R"("relations":[)", R"("relations":[[1,300,0,0,0])"},
                               {R"("look":[)", R"("look":[],"was":[)"},
                               {R"("world":)", R"("worl":)"},
                               {R"("guilds":[)", R"("guilds":[7)"},
                               {R"("job":1)", R"("job":4294967297)"},
                               {R"("roles":[)", R"("roles":[],"roles":[)"},
                               {"{\"accounts\": [", "{\"accounts\": [], \"accounts\": ["},
                               {"[\n{", "[{\"name\":\"anna\",\"guid\":1,\"selected\":0,\"roles\":[]},\n{"}}) {
        // Makes sure that the piece really occurs in the file. Without it a changed file format
        // would turn a case into an undamaged file, or make replace throw for a position that does
        // not exist.
        ASSERT_NE(whole.rfind(right), whole.npos) << right;
        damaged.push_back(whole);
        damaged.back().replace(whole.rfind(right), std::string_view(right).size(), slip);
    }
    for (const std::string& text : damaged) {
        engine::files::Write(file, text);
        std::string failure;
        try {
            sample::World world("sample/content", file);
        } catch (const std::exception& caught) {
            // If the start succeeds, this text stays empty and the check below fails. The message
            // has to name the file and a line, so that whoever runs the server can find the
            // damage.
            failure = caught.what();
        }
        EXPECT_THAT(failure, testing::HasSubstr(file + ": line ")) << text;
        // The failed start must not write anything back, or the damaged but perhaps repairable
        // text would be lost.
        EXPECT_EQ(engine::files::ReadText(file), text);
    }
    // After all these failed starts the folder holds the accounts and the lock file, with no
    // half-written copies beside them.
    EXPECT_EQ(engine::files::List(folder.Path()), (std::vector<std::string>{"accounts.json", "accounts.json.lock"}));
    engine::files::Write(file, engine::ReplaceAll(whole, R"("secret":"",)", ""));  // as older files are
    // Two leftovers with similar names. The one that ends in "unfinished" and a number is removed
    // at the start; the one with a further ending is somebody's own file and has to stay.
    engine::files::Write(file + ".unfinished42", whole.substr(0, 10));             // as a kill leaves it
    engine::files::Write(file + ".unfinished42.txt", "somebody's own");
    const sample::World mended("sample/content", file);
    EXPECT_FALSE(mended.accounts.at("anna").roles.at(0).items.empty());
    EXPECT_FALSE(engine::files::Exists(file + ".unfinished42"));
    EXPECT_TRUE(engine::files::Exists(file + ".unfinished42.txt"));
}

}  // namespace
