// The player's copies of his team, guild, friends and letters: they follow the server, whatever comes first, twice or
// for somebody who has gone.
#include "core/EventNames.h"
#include "core/ModuleServer.h"
#include "data/FriendData.h"
#include "data/GuildData.h"
#include "data/Hub.h"
#include "data/MailDataMgr.h"
#include "data/TeamData.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Roles other than the player himself. The tests put them into lists beside `me`, so the ids must
// differ from his.
constexpr int64_t anna = 77, ben = 78;

// Makes one record per id, in the given order, and leaves its other fields at their defaults. The
// member pointer names the id field, since the messages call it RoleID, Gid or id.
template <class T>
std::vector<engine::Ptr<T>> MakeRecords(const std::vector<int64_t>& ids, int64_t T::*id) {
    std::vector<engine::Ptr<T>> list;
    for (int64_t value : ids) (*list.emplace_back(engine::New<T>())).*id = value;
    return list;
}

// Base of the fixtures for team and guild, and used directly for friends and letters. It gives the
// player his id and lets tests check which requests the game has sent.
class SocialData : public Hub {
protected:
    SocialData() {
        // Target 7 is the one that makes a team secret in the tests below.
        Run("ConfigData = {CommonConfig = {TeamTarget = {[7] = {TagType = 2}}}}");
        Begin();
        data.RoleID = me;
        // Drops what has been sent so far, so that a test sees just its own requests.
        requests.clear();
    }
    // Returns the requests that the game has sent since the last call, in order.
    std::vector<std::string> TakeRequests() {
        // Requests arrive with a delay, so this one is sent last as a marker. Once it is there,
        // the earlier ones are, too, and a test can also show that nothing was sent. A test must
        // not send this request itself.
        Send<MsgData_cGuildReward>();
        EXPECT_TRUE(
            Until([&] { return !requests.empty() && requests.back().find("cGuildReward") != std::string::npos; }));
        requests.pop_back();
        // Hands the list over and leaves an empty one for the next call.
        return std::exchange(requests, {});
    }
};

// Sends whole teams and reads the member ids back in the order in which TeamData keeps them.
class Team : public SocialData {
protected:
    // The first role becomes captain through TeamPos 1. An empty list gives a team message without
    // members, which ends the team for the player.
    void SendTeam(std::vector<int64_t> roles) {
        MsgData_sTeamInfo info;
        info.TeamID = 9;
        info.RoleList = MakeRecords(roles, &MsgData_sTeamRole::RoleID);
        info.RoleListCount = static_cast<uint32_t>(roles.size());
        if (!roles.empty()) info.RoleList[0]->TeamPos = 1;
        // Keeps the events of this message for tests that check them after the call.
        teamEvents = Tell(NetMsgDef::S_TEAM_INFO, info);
    }
    std::vector<int64_t> Members() const {
        std::vector<int64_t> ids;
        for (const auto& member : team.Members) ids.push_back(member->RoleID);
        return ids;
    }
    std::vector<Heard> teamEvents;
    TeamData& team = TeamData::Instance();
};

TEST_F(Team, MembersFollowServerMessages) {
    SendTeam({anna, me});
    EXPECT_EQ(team.CaptainRoleID(), anna);
    MsgData_sTeamRoleJoin join;
    join.RoleID = ben;
    join.Power = 500;
    for (int i = 0; i < 2; ++i) Tell(NetMsgDef::S_TEAM_ROLE_JOIN, join);
    EXPECT_THAT(Members(), ElementsAre(anna, me, ben)) << "told twice, he is there once";

    // The update brings a new map and sets no Power. The 500 from the joining message must survive
    // it.
    MsgData_sTeamRoleUpdate moved;
    moved.RoleID = ben;
    moved.MapID = 1002;
    EXPECT_THAT(Tell(NetMsgDef::S_TEAM_ROLE_UPDATE, moved), ElementsAre(Heard{GE_TEAM_ROLE_UPDATE, 0, 0, ben}));
    EXPECT_EQ(team.GetTeamRole(ben)->MapID, 1002);
    EXPECT_EQ(team.GetTeamRole(ben)->Power, 500);

    MsgData_sTeamRoleExit exit;
    exit.RoleID = ben;
    Tell(NetMsgDef::S_TEAM_EXIT, exit);
    EXPECT_THAT(Tell(NetMsgDef::S_TEAM_ROLE_UPDATE, moved), IsEmpty()) << "he has just left";
    // A second exit removes nobody, but its event is raised all the same.
    EXPECT_THAT(Tell(NetMsgDef::S_TEAM_EXIT, exit), ElementsAre(Heard{GE_TEAM_EXIT, 0, 0, ben}));
    EXPECT_THAT(Members(), ElementsAre(anna, me));

    exit.RoleID = me;
    // Two ways in which a team ends for the player. Both must raise GE_TEAM_INFO alone and leave
    // the same state behind.
    const std::function<std::vector<Heard>()> ends[] = {
        [&] { return Tell(NetMsgDef::S_TEAM_EXIT, exit); },
        // the team has ended while he was offline
        [&] { return Tell(NetMsgDef::S_TEAM_INFO, MsgData_sTeamInfo()); },
    };
    for (const auto& end : ends) {
        SendTeam({anna, me});
        team.SetTargetID(7);
        EXPECT_TRUE(team.IsSecretTeam());
        MsgData_sTeamJoinRequest request;
        request.RoleID = ben;
        // In the second round this also proves that the first end has dropped Ben's request,
        // because a request that still waits raises no second event.
        EXPECT_THAT(Tell(NetMsgDef::S_TEAM_JOIN_REQUEST, request), ElementsAre(Heard{GE_TEAM_JOIN_REQUEST}));
        EXPECT_THAT(end(), ElementsAre(Heard{GE_TEAM_INFO}));
        EXPECT_FALSE(team.IsInTeam(anna));
        // The target falls back from 7 to 1000 when the team ends.
        EXPECT_EQ(team.TargetID(), 1000);
    }
    EXPECT_THAT(team.JoinRequestInfos, IsEmpty());
}

TEST_F(Team, JoinRequestIsAnsweredOnce) {
    MsgData_sTeamJoinRequest request;
    request.RoleID = ben;
    // The number in brackets is cut off before the name is stored, so "[3]Ben" becomes "Ben".
    request.RoleName = "[3]Ben";
    EXPECT_THAT(Tell(NetMsgDef::S_TEAM_JOIN_REQUEST, request), ElementsAre(Heard{GE_TEAM_JOIN_REQUEST}));
    EXPECT_THAT(Tell(NetMsgDef::S_TEAM_JOIN_REQUEST, request), IsEmpty());
    EXPECT_EQ(team.GetJoinRequestInfo(ben)->Name, "Ben");
    // An answer removes the request at once, without waiting for the server.
    team.SendJoinApproveRequest(ben, 0);
    EXPECT_FALSE(team.GetJoinRequestInfo(ben));
    // Takes the answer just sent out of the list, so that only the automatic one is seen below.
    TakeRequests();
    team.AutoAgree = true;
    EXPECT_THAT(Tell(NetMsgDef::S_TEAM_JOIN_REQUEST, request), ElementsAre(Heard{GE_TEAM_JOIN_REQUEST}));
    // With AutoAgree the request is approved on arrival and isn't stored, though its event is
    // still raised.
    EXPECT_THAT(TakeRequests(), ElementsAre(testing::HasSubstr("Operate=1")));
    EXPECT_TRUE(team.JoinRequestInfos.empty());
}

// A waiting request loses its sense when the applicant is in the team or the player can no longer
// decide. Each end is tried on a new team that the player leads.
TEST_F(Team, JoinRequestEndsWithEntryOrDemotion) {
    MsgData_sTeamJoinRequest request;
    MsgData_sTeamRoleJoin join;
    MsgData_sTeamRoleUpdate demoted;
    request.RoleID = join.RoleID = ben;
    // TeamPos isn't set here, so the update tells the player that he isn't captain any more.
    demoted.RoleID = me;
    // SendTeam makes the first role captain: in the first list the player still leads and Ben has
    // come in, in the second Anna leads.
    const std::vector<int64_t> cameMeanwhile{me, ben}, annaLeads{anna, me};
    const std::function<void()> ends[] = {
        [&] { Tell(NetMsgDef::S_TEAM_ROLE_JOIN, join); },
        [&] { SendTeam(cameMeanwhile); },
        [&] { SendTeam(annaLeads); },
        [&] { Tell(NetMsgDef::S_TEAM_ROLE_UPDATE, demoted); },
    };
    for (const auto& end : ends) {
        // The index of the end, from 0 to 3, appears in a failure message.
        SCOPED_TRACE(&end - ends);
        SendTeam({me, anna});
        EXPECT_THAT(Tell(NetMsgDef::S_TEAM_JOIN_REQUEST, request), ElementsAre(Heard{GE_TEAM_JOIN_REQUEST}));
        end();
        // The same event announces that the list has become shorter, so a display of the requests
        // can follow.
        EXPECT_THAT(heard, testing::Contains(Heard{GE_TEAM_JOIN_REQUEST}));
        EXPECT_THAT(team.JoinRequestInfos, IsEmpty());
    }
}

TEST_F(Team, AutoMatchingStopsWithoutCaptaincy) {
    // Matching is switched on before there is a team. It must outlast the first team message, in
    // which the player is captain, and end with the second, which has no members.
    team.SendSetAutoTeamRequest();
    SendTeam({me, anna});
    EXPECT_TRUE(team.AutoTeam);
    SendTeam({});
    EXPECT_THAT(teamEvents, ElementsAre(Heard{GE_TEAM_INFO}, Heard{GE_TEAM_AUTO_SETTING}));
    EXPECT_FALSE(team.AutoTeam);
}

// Puts the player into guild 3 before each test. Entering it makes the game send requests of its
// own, which a test has to take out before it looks at others.
class Guild : public SocialData {
protected:
    Guild() {
        MsgData_sQueryMyGuildInfo info;
        info.GuidId = 3;
        info.GuildName = "[12]Owls";
        Tell(NetMsgDef::S_GUILD_INFO, info);
    }
    GuildData& guild = GuildData::Instance();
};

TEST_F(Guild, MemberListIsSortedAndFollowsChanges) {
    EXPECT_EQ(TakeRequests().size(), 3u) << "for its people, its aid and its prayers";
    MsgData_sQueryMyGuildMems list;
    struct {
        int64_t id;
        int8_t online, pos;
        int32_t level;
    } people[] = {{1, 1, 1, 50}, {2, 0, 5, 10}, {3, 1, 1, 30}, {me, 1, 3, 60}};
    // Member 2 is offline and comes last in spite of the highest position, 5. Members 1 and 3 are
    // both online with position 1, and there 3 with level 30 stands before 1 with level 50.
    for (const auto& person : people) {
        auto member = list.GuildMemList.emplace_back(engine::New<MsgData_sRespGuildMemsVo>());
        member->Gid = person.id;
        member->Online = person.online;
        member->Pos = person.pos;
        member->Level = person.level;
    }
    // Has to match the four entries above.
    list.Size = 4;
    Tell(NetMsgDef::S_GUILD_MEMBER_LIST, list);
    auto ids = [&] {
        std::vector<int64_t> ids;
        for (const auto& member : guild.MemberList) ids.push_back(member->Gid);
        return ids;
    };
    EXPECT_THAT(ids(), ElementsAre(me, 3, 1, 2));
    // Member 2 is the one with position 5.
    EXPECT_EQ(guild.MasterID(), 2);

    MsgData_sChangeLeader leader;
    leader.OldId = 2;
    leader.NewId = me;
    // The message carries the elder's position, yet the player, as the new leader, must end up as
    // master.
    leader.Pos = GUILD_POS_ELDER;
    Tell(NetMsgDef::S_GUILD_CHANGE_LEADER, leader);
    EXPECT_EQ(guild.MasterID(), me);
    EXPECT_EQ(guild.GuildInfo->Pos, GUILD_POS_MASTER);
    EXPECT_THAT(ids(), ElementsAre(me, 3, 1, 2)) << "they stay where they are";

    MsgData_sKickGuildMemeber kick;
    // A member, an id that isn't in the guild, and the player himself. He has to be the last,
    // because his own removal clears the guild and its list.
    for (int64_t id : {int64_t{3}, int64_t{99}, me}) {
        kick.MemGid = id;
        Tell(NetMsgDef::S_GUILD_KICK_MEMBER, kick);
        EXPECT_FALSE(guild.IsInGuild(id));
    }
    EXPECT_EQ(guild.GuildID(), 0);
    EXPECT_TRUE(guild.MemberList.empty());
}

TEST_F(Guild, EmptyGuildInfoClearsMembers) {
    MsgData_sQueryMyGuildMems list;
    list.GuildMemList = MakeRecords<MsgData_sRespGuildMemsVo>({anna}, &MsgData_sRespGuildMemsVo::Gid);
    list.Size = 1;
    Tell(NetMsgDef::S_GUILD_MEMBER_LIST, list);
    EXPECT_TRUE(guild.IsInGuild(anna));
    // A message without a guild id means that the player has no guild, so the old members must go,
    // too.
    Tell(NetMsgDef::S_GUILD_INFO, MsgData_sQueryMyGuildInfo());
    EXPECT_EQ(guild.GetGuildAllMembersCount(), 0);
}

TEST_F(Guild, InvalidPrayerAndSkillIdsAreNotStored) {
    // Only 2 is a valid id. The others lie at or beyond the borders, and 1 << 30 would be a huge
    // index if it were used unchecked.
    for (int32_t id : {0, 2, 4, -5, 1 << 30}) {
        MsgData_sUnionPray prayer;
        prayer.PrayID = id;
        // The event is raised with the id for invalid ones as well; just the storing is skipped.
        EXPECT_THAT(Tell(NetMsgDef::S_GUILD_PRAY, prayer), ElementsAre(Heard{GE_GUILD_PRAY, 0, id}));
        MsgData_sLevelUpMyGuildSkill skill;
        skill.Id = id;
        EXPECT_THAT(Tell(NetMsgDef::S_GUILD_LEVEL_UP_MY_SKILL, skill),
                    ElementsAre(Heard{GE_GUILD_LEVEL_UP_MY_SKIL, 0, id}));
    }
    // Ids count from 1 and the list from 0, so prayer 2 sets the middle of the three places.
    EXPECT_THAT(guild.PrayState, ElementsAre(0, 1, 0));
    EXPECT_EQ(guild.PrayInfos.size(), 1u);
    EXPECT_EQ(guild.GetGuildSkill(2), 1);
    // A skill that isn't known has level 0.
    EXPECT_EQ(guild.GetGuildSkill(9), 0);
}

TEST_F(Guild, ScriptRequestsFillMessageFields) {
    // Takes out the requests that entering the guild has caused.
    TakeRequests();
    Run(R"(local guild = Q.PlayerData.Instance.GuildData
           guild:SendQueryGuildInfoRequest(1)
           guild:SendQueryGuildInfoRequest(2)
           guild:SendGuildAllianceRequest(0)
           guild:SendVerifyApplyRequestForLua(0, {55, 55})
           guild:SendChangeNoticeRequest(('x'):rep(129)))");
    // Five calls give four requests. The second query names guild 2, while the alliance request
    // carries the player's own guild, 3. The notice with 129 letters isn't sent.
    EXPECT_THAT(TakeRequests(), ElementsAre(testing::HasSubstr("m_i4type=1"), testing::HasSubstr("GuildId=2"),
                                            testing::HasSubstr("GuildId=3"), testing::HasSubstr("Size=2")))
        << "a notice that is too long would have wiped the old one out";
    EXPECT_THAT(Global<std::vector<std::string>>("tips"), testing::SizeIs(1)) << "he is told";
    log.Take();
}

TEST_F(SocialData, RelationsFollowServerMessages) {
    FriendData& friends = FriendData::Instance();
    MsgData_sRelationList list;
    // The flag is a set of bits: 1 is a friend, 2 an enemy and 4 someone on the black list, so 5
    // makes role 1 both friend and blocked.
    struct {
        int64_t id;
        int8_t flag;
        int32_t level;
        int64_t lastLogin, killTime;
    } people[] = {
        {1, 5, 10, 900, 0}, {2, 1, 20, 0, 0}, {3, 1, 30, 0, 0}, {4, 2, 1, 0, 100}, {5, 2, 1, 0, int64_t{1} << 40}};
    for (const auto& person : people) {
        auto relation = list.RelationList.emplace_back(engine::New<MsgData_sRelationVO>());
        relation->RoleID = person.id;
        relation->RelationFlag = person.flag;
        relation->Level = person.level;
        relation->OnlineStatus = person.lastLogin;
        relation->KillTime = person.killTime;
    }
    list.RelationCount = 5;
    Tell(NetMsgDef::S_FRIEND_RELATION_LIST, list);
    auto ids = [](const FriendData::Relations& relations) {
        std::vector<int64_t> ids;
        for (const auto& relation : relations) ids.push_back(relation->RoleID);
        return ids;
    };
    // Role 3 with level 30 stands before role 2 with level 20. Role 1 has the lowest level and is
    // last.
    EXPECT_THAT(ids(friends.FriendList()), ElementsAre(3, 2, 1));
    EXPECT_THAT(ids(friends.EnemyList()), ElementsAre(5, 4));
    EXPECT_TRUE(friends.IsFriend(1) && friends.IsInBlackList(1));

    MsgData_sRemoveRelation removed;
    removed.RemoveCount = 1;
    removed.RemoveList = {engine::New<MsgData_sRemoveRelationVO>()};
    removed.RemoveList[0]->RoleID = 1;
    // Takes away one kind of relation and not the person: the flag 5 loses its 1, and the
    // remaining 4 keeps role 1 on the black list.
    removed.RemoveList[0]->RelationType = RELATION_TYPE_FRIEND;
    Tell(NetMsgDef::S_FRIEND_REMOVE_RELATION, removed);
    EXPECT_THAT(ids(friends.FriendList()), ElementsAre(3, 2));
    EXPECT_THAT(ids(friends.BlackList()), ElementsAre(1));

    MsgData_sAddFriendApply apply;
    // Role 1 is blocked and role 2 is a friend already, so their applications are dropped in
    // silence. Role 8 raises the event both times but is stored once, as the single removal below
    // shows.
    for (int64_t id : {1, 2, 8, 8}) {
        apply.RoleID = id;
        EXPECT_EQ(Tell(NetMsgDef::S_FRIEND_ADD_APPLY, apply).size(), id == 8 ? 1u : 0u) << id;
    }
    EXPECT_EQ(friends.GetFirstAddApplyInfo()->ID, 8);
    friends.RemoveFirstAddApplyInfo();
    EXPECT_FALSE(friends.GetFirstAddApplyInfo());

    TakeRequests();
    // An empty table sends nothing. The list of answers may mix message records and plain script
    // tables.
    Run(R"(local friends = Q.FriendData.Instance
           friends:SendAddRecommendRequestForLua({})
           friends:SendAddRecommendRequestForLua({8, 9})
           local yes = Q.MsgData_cFriendApproveVO()
           yes.Agree, yes.RoleID = 1, 8
           friends:SendApproveRequestForLua({yes, {Agree = 0, RoleID = 9}}))");
    EXPECT_THAT(TakeRequests(), ElementsAre(testing::HasSubstr("AddFriendCount=2"),
                                            testing::HasSubstr("{Agree=1 RoleID=8}, {Agree=0 RoleID=9}")));

    MsgData_sFriendReward reward;
    reward.RoleID = 3;
    Tell(NetMsgDef::S_FRIEND_HAVE_REWARD, reward);
    MsgData_sFriendRewardGet taken;
    // A result other than 0 is a refusal and must leave the reward where it is.
    taken.Result = 1;
    Tell(NetMsgDef::S_FRIEND_GET_REWARD, taken);
    EXPECT_EQ(friends.HaveReward.size(), 1u) << "refused, it still waits for him";
    taken.Result = 0;
    Tell(NetMsgDef::S_FRIEND_GET_REWARD, taken);
    EXPECT_TRUE(friends.HaveReward.empty());
}

TEST_F(SocialData, MailsFollowServerMessages) {
    MailDataMgr& mails = MailDataMgr::Instance();
    MsgData_sGetMailResult list;
    struct {
        int64_t id;
        int8_t read, item;
        // The order expected below is unread letters first, the newest leading: 3 with time 200, 1
        // with 100. Letter 2 has been read and comes last in spite of its 300.
        int64_t time;
    } letters[] = {{1, 0, 0, 100}, {2, 1, 1, 300}, {3, 0, 0, 200}};
    for (const auto& entry : letters) {
        auto letter = list.items.emplace_back(engine::New<MsgData_sMailVo>());
        letter->id = entry.id;
        letter->read = entry.read;
        letter->item = entry.item;
        letter->sendTime = entry.time;
    }
    list.count = 3;
    Tell(NetMsgDef::S_GetMailResult, list);
    EXPECT_THAT(mails.GetMail(), ElementsAre(3, 1, 2));
    EXPECT_TRUE(mails.MainRed() && mails.IsHaveUnRead());

    MsgData_sOpenMailResult opened;
    // Each place of the array needs a record. Only place 5 describes an item, so the count below
    // is 1.
    for (auto& item : opened.items) item = engine::New<MsgData_sMailItemVo>();
    opened.items[5]->itemid = 20;
    opened.items[5]->itemcount = 1;
    opened.contnet = "for you";
    // Letter 99 isn't known. Its contents must not add a letter, so the number stays 3.
    for (int64_t id : {3, 99}) {
        opened.id = id;
        opened.item = 1;
        Tell(NetMsgDef::S_OpenMailResult, opened);
    }
    EXPECT_EQ(mails.Mail.size(), 3u);
    EXPECT_EQ(mails.GetMailVo(3)->openMail->GetItemCount(), 1);
    EXPECT_EQ(mails.GetMailVo(3)->openMail->GetContnet(), "for you");

    MsgData_sGetMailItemResult taken;
    taken.count = 2;
    taken.items = MakeRecords<MsgData_sMailRespItemVo>({2, 3}, &MsgData_sMailRespItemVo::id);
    // A negative result leaves the enclosure with letter 2. The 2 of the other letter isn't a
    // refusal, so its enclosure is gone.
    taken.items[0]->result = -1;
    taken.items[1]->result = 2;
    Tell(NetMsgDef::S_GetMailItemResult, taken);
    EXPECT_TRUE(mails.IsOneEnclosure(2)) << "refused";
    EXPECT_FALSE(mails.IsOneEnclosure(3));

    MsgData_sDelMail deleted;
    deleted.count = 1;
    deleted.items = MakeRecords<MsgData_sRespMailDelVo>({2}, &MsgData_sRespMailDelVo::id);
    Tell(NetMsgDef::S_DelMail, deleted);
    // Letter 1 is still unread, but the last enclosure has gone with letter 2, and the mark with
    // it.
    EXPECT_FALSE(mails.MainRed());

    // A letter has come since. A list adds its letters to the known ones; only the first list after a reconnect
    // replaces them.
    list.items = {list.items[0]};
    list.items[0]->id = 4;
    list.items[0]->sendTime = 400;
    list.count = 1;
    Tell(NetMsgDef::S_GetMailResult, list);
    // Letter 4 is new and unread, so it leads. Letter 3 has been opened in the meantime and now
    // follows letter 1.
    EXPECT_THAT(mails.GetMail(), ElementsAre(4, 1, 3));
    // Registering again stands for the reconnect, so the same list now replaces the three letters
    // by one.
    data.RegisterNetMsg();
    Tell(NetMsgDef::S_GetMailResult, list);
    EXPECT_THAT(mails.GetMail(), ElementsAre(4));
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(mails.Mail.empty());
}

}  // namespace
}  // namespace QEND
