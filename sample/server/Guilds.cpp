/*
 * Answers what players ask about guilds: founding, joining, leaving, ranks, leadership, notice and
 * admission. A handler looks the guild up by the player or by the rank he needs, changes its
 * record among the world's `Guilds`, and then sends the news to the members. Applicants are kept
 * in the guild, but invitations in the invited role. Whichever way a player enters an existing
 * guild, he passes through `JoinGuild`, which checks again whether he may. Messages go to those
 * who are members at that moment, so it matters whether one is sent before or after the member
 * list changes.
 */
#include "server/Guilds.h"

#include <utility>

#include "engine/base/Find.h"
#include "engine/text/Format.h"
#include "net/NetMsgDef.h"
#include "server/Chat.h"
#include "server/Feature.h"
#include "server/Friends.h"
#include "server/Growth.h"
#include "server/GuildWords.h"
#include "server/Letters.h"
#include "server/Names.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr double guestGuildAnswerDelay = 3;  // seconds that a guest takes

// The guilds into which a player is invited, by the ids of those who have invited him.
struct GuildInvitations {
    // The key is the inviter and the value the guild. A second invitation from the same player
    // replaces his first, while several members of one guild can each have an entry here.
    std::map<int64_t, int64_t> open;
};

// Writes a letter to a member who is away, and would miss the notice.
void SendLetterIfAway(World& world, int64_t member, const std::string& text) {
    // An id without a role is passed over, and so is a member who is online, as the notice reaches
    // him.
    Role* role = world.FindRole(member);
    if (role && !role->IsOnline()) SendLetter(world, *role, {.title = "From your guild", .text = text, .textId = 1});
}

// Sends the whole number and not the difference, so an extra call does no harm. Call it after each
// change of `applicants`.
void SendApplicantCount(World& world, const Guild& guild) {
    QEND::MsgData_sGuildReplyCountTip tip;
    tip.ReplyNum = static_cast<int32_t>(guild.applicants.size());
    SendToMembers(world, guild, NetMsgDef::S_GUILD_APPLY_NUM, tip);
}

// Takes back a role's requests to join guilds, as it belongs to one now.
void WithdrawApplications(World& world, int64_t role) {
    // A role may have asked several guilds, so all are searched. Only those that lose an entry
    // tell their members a new count.
    for (Guild& guild : world.featureData.GetOrAdd<Guilds>().all) {
        if (std::erase(guild.applicants, role) > 0) SendApplicantCount(world, guild);
    }
}

// Ends the invitations of a role into this guild, and returns whether there were any.
bool EndInvitations(Role& role, const Guild& guild) {
    // Erases the entries of all inviters who asked him into this guild. Invitations to other
    // guilds stay open.
    return std::erase_if(role.featureData.GetOrAdd<GuildInvitations>().open,
                         [&](const auto& invitation) { return invitation.second == guild.id; }) > 0;
}

// Takes in applicants, invited players and guests alike. Returns false, with nothing changed or
// sent, when the role has a guild by now or this one is full. Callers may therefore rely on it
// instead of checking these themselves.
bool JoinGuild(World& world, Guild& guild, Role& role) {
    if (FindGuildOfRole(world, role.id) || guild.members.size() >= MemberLimit(guild)) return false;
    // The role becomes a member before anything is sent, so that he too gets the messages below.
    guild.members.push_back({.id = role.id, .joinedAt = World::UnixTime()});
    WithdrawApplications(world, role.id);
    AddNews(guild, QEND::GUILD_EVENT_ADDMEM, role.name);
    SendGuild(world, role);
    SendGuildStats(world, guild);
    InformMembers(world, guild, NOTICE_JOINED_GUILD, NameForNotice(role) + "#" + NameForNotice(guild));
    return true;
}

// Founds a guild with the player as its master. The tests form one chain and the gold comes last,
// so a founder who is refused because of his guild or the name isn't charged. The reply is sent in
// each case, with the result of the first test that failed.
void CreateGuild(World& world, Client& client, const QEND::MsgData_cCreateGuild& request) {
    Role& role = *client.role;
    Guild guild{.name = request.Name, .notice = request.Notice};
    auto& guilds = world.featureData.GetOrAdd<Guilds>();
    GuildResult result = GUILD_OK;
    if (FindGuildOfRole(world, role.id)) {  // somebody may just have let him in
        result = GUILD_HAS_ONE;
        Inform(role, NOTICE_IN_GUILD);
    } else if (!HasValidNameCharacters(request.Name.View())) {
        result = GUILD_REFUSED;
    } else if (engine::Contains(guilds.all, guild.name, &Guild::name)) {
        result = GUILD_NAME_TAKEN;
    } else if (!SpendGold(role, world.data.guildCost.foundGuild)) {
        result = GUILD_TOO_POOR;
    } else {
        // The id is drawn only now, so a refused request uses none up. The list gets a copy of
        // `guild`, so id and members have to be set before it is added.
        guild.id = guilds.nextId++;
        guild.members = {{.id = role.id, .pos = QEND::GUILD_POS_MASTER, .joinedAt = World::UnixTime()}};
        guilds.all.push_back(guild);
        WithdrawApplications(world, role.id);
        Announce(world, NOTICE_GUILD, NameForNotice(role) + "#" + NameForNotice(guild));
    }
    Reply(client, NetMsgDef::S_GUILD_CREATE, result);
}

// Takes a member off the list first, so the messages go to those who remain. The one who leaves
// must be told by the caller. The caller also adds the news, as leaving and being removed are
// different events.
void RemoveMember(World& world, Guild& guild, int64_t role) {
    std::erase_if(guild.members, [&](const GuildMember& member) { return member.id == role; });
    SendGuildStats(world, guild);
    if (const Role* formerMember = world.FindRole(role))
        InformMembers(world, guild, NOTICE_LEFT_GUILD, NameForNotice(*formerMember) + "#" + NameForNotice(guild));
}

// Lets a player leave his guild. Its master can't: he has to hand it over, or to dissolve it.
void QuitGuild(World& world, Client& client, const QEND::MsgData_cQuitGuild&) {
    Guild* guild = FindGuildOfRole(world, client.role->id);
    // `MemberOf` finds an entry here, because the guild was looked up by this same role.
    const bool leads = guild && MemberOf(*guild, client.role->id)->pos == QEND::GUILD_POS_MASTER;
    if (guild && !leads) {
        AddNews(*guild, QEND::GUILD_EVENT_DELMEM, client.role->name);
        RemoveMember(world, *guild, client.role->id);
    }
    Reply(client, NetMsgDef::S_GUILD_QUIT, leads ? GUILD_REFUSED : GUILD_OK);  // also if he has been sent away by now
}

// Only the master can do this. The record is erased last, because ending the alliance, the
// messages, the letters and the notices to applicants all read it. The master gets his answer as a
// member, so there is no separate reply after a success.
void DisbandGuild(World& world, Client& client, const QEND::MsgData_cDismissGuild&) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_MASTER);
    if (!guild) return Reply(client, NetMsgDef::S_GUILD_DISMISS, GUILD_REFUSED);
    EndAlliance(world, *guild);
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_DISMISS, QEND::MsgData_sDismissGuild());
    InformMembers(world, *guild, NOTICE_GUILD_OVER, NameForNotice(*guild));
    for (const GuildMember& member : guild->members)
        SendLetterIfAway(world, member.id, engine::Format("The guild {0} has been disbanded.", guild->name));
    for (int64_t applicant : guild->applicants) {
        if (const Role* role = world.FindRole(applicant)) Inform(*role, NOTICE_GUILD_OVER, NameForNotice(*guild));
    }
    // The id is copied because the erasure may move or destroy the record behind `guild` while the
    // condition is still being tested on others.
    const int64_t id = guild->id;
    std::erase_if(world.featureData.GetOrAdd<Guilds>().all, [&](const Guild& other) { return other.id == id; });
}

// Serves both to apply and to take an application back, which is what an `Apply` of 0 means.
void ApplyToGuild(World& world, Client& client, const QEND::MsgData_cApplyGuild& request) {
    Role& role = *client.role;
    Guild* guild = FindGuild(world, request.GuildId);
    if (!guild || FindGuildOfRole(world, role.id)) return Inform(role, NOTICE_NOT_POSSIBLE);
    QEND::MsgData_sApplyGuild reply;
    reply.GuildId = guild->id;
    reply.Apply = static_cast<int8_t>(request.Apply != 0);
    // Erased in either case: this is all that a withdrawal needs, and it keeps a player who
    // applies twice from being listed twice.
    std::erase(guild->applicants, role.id);
    const bool isOpen = guild->open && role.Get(QEND::eaLevel) >= guild->openFromLevel;
    // `EndInvitations` stands before `isOpen` so that the invitations are used up even if the
    // guild is open to him anyway. When he withdraws, the first test fails and his invitations
    // stay.
    const bool joins = request.Apply != 0 && (EndInvitations(role, *guild) || isOpen);
    // He goes on the list when he may not join at once, and also when he may but `JoinGuild` finds
    // the guild full. With 99 waiting he becomes the hundredth; with 100 he isn't added.
    if (!(joins && JoinGuild(world, *guild, role)) && request.Apply != 0 && guild->applicants.size() < 100) {
        guild->applicants.push_back(role.id);
        reply.ApplyFlag = 1;
        Inform(role, NOTICE_ASKED, NameForNotice(*guild));
        for (const GuildMember& member : guild->members) {
            // Only elders and higher ranks are told, as `AnswerGuildApplicants` asks for that
            // rank.
            const Role* other = member.pos >= QEND::GUILD_POS_ELDER ? world.FindRole(member.id) : nullptr;
            if (other) Inform(*other, NOTICE_GUILD_WANTED, NameForNotice(role));
        }
    }
    client.Send(NetMsgDef::S_GUILD_APPLY, reply);
    // Needed even if he has joined: he was taken off this list above, so `WithdrawApplications`
    // found nothing to report for this guild.
    SendApplicantCount(world, *guild);
}

// Takes applicants in when `Verify` is 0, and refuses them otherwise.
void AnswerGuildApplicants(World& world, Client& client, const QEND::MsgData_cVerifyGuildApply& request) {
    // Null when the player is no elder or higher. The loop still runs then and answers each
    // applicant with a failure.
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_ELDER);
    QEND::MsgData_sVerifyGuildApply reply;
    reply.Verify = request.Verify;
    for (const auto& asked : request.GuildApplyList) {
        auto record = reply.GuildApplyList.emplace_back(engine::New<QEND::MsgData_sRespGuildApplyVo>());
        record->MemGid = asked->MemGid;
        Role* role = world.FindRole(asked->MemGid);
        // The erasure comes last, so an entry goes only when guild and role exist. If an id is in
        // the request twice, its second turn finds nothing and counts as unknown.
        const bool known = guild && role && std::erase(guild->applicants, asked->MemGid) > 0;
        // 0 is success and 1 failure. A refusal of a known applicant succeeds; an admission does
        // so only if `JoinGuild` takes him. He is off the list either way.
        record->Result = !known || (request.Verify == 0 && !JoinGuild(world, *guild, *role));
        if (known && request.Verify != 0) Inform(*role, NOTICE_REFUSES, NameForNotice(*guild));
        if (record->Result != 0) Inform(*client.role, NOTICE_NOT_POSSIBLE);
    }
    reply.Size = static_cast<int32_t>(reply.GuildApplyList.size());
    client.Send(NetMsgDef::S_GUILD_VERIFY_APPLY, reply);
    if (guild) SendApplicantCount(world, *guild);
}

// Runs some seconds after the invitation, so the guild is looked up anew by its id. If he can't
// join any more, nothing is said.
void JoinAsGuest(World& world, Role& guest, int64_t id) {
    Guild* guild = FindGuild(world, id);  // it may be over by now
    if (guild && JoinGuild(world, *guild, guest)) SayToWorld(world, guest, "I have joined " + guild->name + "!");
}

// Sends through `role.client` without a test, so the player has to be connected. `InviterId` comes
// back with his answer and is the key to the open invitation.
void SendGuildInvitation(const Role& role, const Role& inviter, const Guild& guild) {
    QEND::MsgData_sNotifyBeInvitedGuild question;
    question.Name = inviter.name;
    question.InviterId = inviter.id;
    question.GuildName = guild.name;
    role.client->Send(NetMsgDef::S_GUILD_BE_INVITED, question);
}

// Any member may invite, whatever his rank. The inviter is told the first reason that stands in
// the way.
void InviteToGuild(World& world, Client& client, const QEND::MsgData_cInviteToGuild& request) {
    const Guild* guild = FindGuildOfRole(world, client.role->id);
    Role* role = world.FindRole(request.RoleId);
    if (!guild || !role) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    if (!role->IsOnline()) return Inform(*client.role, NOTICE_NOT_HERE, NameForNotice(*role));
    if (FindGuildOfRole(world, role->id)) return Inform(*client.role, NOTICE_HAS_TEAM_OR_GUILD, NameForNotice(*role));
    if (Ignores(*role, *client.role)) return Inform(*client.role, NOTICE_REFUSES, NameForNotice(*role));
    Inform(*client.role, NOTICE_ASKED, NameForNotice(*role));
    // A guest isn't sent the question but joins by himself after the delay. The timer keeps the
    // guild's id and not a pointer, as the guild may be disbanded meanwhile.
    if (role->isGuest)
        return world.RunAfter(guestGuildAnswerDelay, [&world, role, id = guild->id] { JoinAsGuest(world, *role, id); });
    // Noted before the question goes out: an answer counts only if it finds its entry here.
    role->featureData.GetOrAdd<GuildInvitations>().open[client.role->id] = guild->id;
    SendGuildInvitation(*role, *client.role, *guild);
}

// Takes the player's answer to an invitation. `Result` is 0 for a yes.
void AnswerGuildInvitation(World& world, Client& client, const QEND::MsgData_cInviteToGuildResult& request) {
    Role& role = *client.role;
    // `extract` takes the entry out as it reads it, so an invitation can be answered once. An
    // answer to none gives an empty node, and `guild` stays null.
    auto invitation = role.featureData.GetOrAdd<GuildInvitations>().open.extract(request.InviterId);
    Guild* guild = invitation ? FindGuild(world, invitation.mapped()) : nullptr;
    if (request.Result != 0) {
        const Role* inviter = guild ? world.FindRole(request.InviterId) : nullptr;
        // A game declines for its player what he can't accept any more.
        const auto reason = FindGuildOfRole(world, role.id) ? NOTICE_HAS_TEAM_OR_GUILD : NOTICE_REFUSES;
        if (inviter) Inform(*inviter, reason, NameForNotice(role));
    } else if (!guild || !JoinGuild(world, *guild, role)) {
        Inform(role, NOTICE_NOT_POSSIBLE);
    }
}

// Deputy masters and the master can remove members, but only those of a lower rank than their own.
void RemoveFromGuild(World& world, Client& client, const QEND::MsgData_cKickGuildMem& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    const GuildMember* member = guild ? MemberOf(*guild, request.MemGid) : nullptr;
    QEND::MsgData_sKickGuildMemeber reply;
    reply.MemGid = request.MemGid;
    // An equal rank is refused too, which also keeps a player from removing himself. Without a
    // guild `member` is null, so the second half isn't evaluated.
    if (!member || member->pos >= MemberOf(*guild, client.role->id)->pos) {
        reply.Result = GUILD_REFUSED;
        return client.Send(NetMsgDef::S_GUILD_KICK_MEMBER, reply);
    }
    // Sent while he is still on the list, so that the removed player's game hears of it too.
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_KICK_MEMBER, reply);
    const Role* role = world.FindRole(request.MemGid);
    AddNews(*guild, QEND::GUILD_EVENT_KICK, role ? role->name : "");
    // `member` points to an erased entry after this, so what follows goes by `request.MemGid`.
    RemoveMember(world, *guild, request.MemGid);
    if (role) Inform(*role, NOTICE_REMOVED_FROM_GUILD, NameForNotice(*client.role) + "#" + NameForNotice(*guild));
    SendLetterIfAway(world, request.MemGid,
                     engine::Format("{0} has removed you from the guild {1}.", client.role->name, guild->name));
}

// Changes a member's position. Only positions below the player's own can be changed and given.
void ChangeGuildPosition(World& world, Client& client, const QEND::MsgData_cChangeGuildPos& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    GuildMember* member = guild ? MemberOf(*guild, request.MemGid) : nullptr;
    QEND::MsgData_sChangeGuildPos reply;
    reply.MemGid = request.MemGid;
    reply.Pos = static_cast<int8_t>(request.Pos);
    const int32_t own = guild ? MemberOf(*guild, client.role->id)->pos : 0;
    // Both the old and the new position have to be below the player's own. Even the master can't
    // give his own rank away here; that takes `ChangeGuildLeader`.
    if (!member || member->pos >= own || request.Pos < QEND::GUILD_POS_MEM || request.Pos >= own) {
        reply.Result = GUILD_REFUSED;
        return client.Send(NetMsgDef::S_GUILD_CHANGE_POS, reply);
    }
    member->pos = request.Pos;
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_CHANGE_POS, reply);
    if (const Role* role = world.FindRole(request.MemGid)) Inform(*role, NOTICE_NEW_GUILD_RANK);
}

// Hands the guild over to another member. The former master becomes a plain member, not a deputy.
void ChangeGuildLeader(World& world, Client& client, const QEND::MsgData_cChangeLeader& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_MASTER);
    GuildMember* heir = guild ? MemberOf(*guild, request.MemGid) : nullptr;
    QEND::MsgData_sChangeLeader reply;
    reply.OldId = client.role->id;
    reply.NewId = request.MemGid;
    reply.Pos = QEND::GUILD_POS_MEM;
    if (!heir || heir->id == client.role->id) {
        reply.Result = GUILD_REFUSED;
        return client.Send(NetMsgDef::S_GUILD_CHANGE_LEADER, reply);
    }
    // Both ranks change before anything is sent, so the guild is never announced with two masters
    // or none, and `FindGuildMaster` below finds the heir.
    MemberOf(*guild, client.role->id)->pos = QEND::GUILD_POS_MEM;
    heir->pos = QEND::GUILD_POS_MASTER;
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_CHANGE_LEADER, reply);
    QEND::MsgData_sUpdateGuildMasterName name;
    if (const Role* master = FindGuildMaster(world, *guild)) {
        name.GuildMasterName = master->name;
        ForEachConnectedMember(world, *guild, [&](const Role& role) { InformOfNewLeader(role, *master); });
    }
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_UPDATE_MASTER, name);
    SendLetterIfAway(world, heir->id, engine::Format("You are the leader of the guild {0} now.", guild->name));
}

void ChangeGuildNotice(World& world, Client& client, const QEND::MsgData_cChangeGuildNotice& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    if (!guild) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    guild->notice = request.Notice;
    QEND::MsgData_sUpdateGuildNotice notice;
    // Taken from the guild and not from the request, so that games show what is stored.
    notice.GuildNotice = guild->notice;
    SendToMembers(world, *guild, NetMsgDef::S_GUILD_UPDATE_NOTICE, notice);
}

void SetGuildOpen(World& world, Client& client, const QEND::MsgData_cSetAutoVerify& request) {
    Guild* guild = FindGuildOfOfficer(world, *client.role, QEND::GUILD_POS_DEPUTE_MASTER);
    if (!guild) {
        Inform(*client.role, NOTICE_NOT_POSSIBLE);
        return SendGuild(world, *client.role);  // his game shows the change already
    }
    guild->open = request.Auto != 0;
    // `ApplyToGuild` compares this with the level of those who apply from now on. Applicants
    // already waiting stay on the list until an officer answers them.
    guild->openFromLevel = request.Level;
    SendGuildToMembers(world, *guild);
}

// The state of a member that the others have been told last.
struct LastSentMemberState {
    // Kept with each role. The comparison covers all fields, so a value added here is watched as
    // well.
    bool isOnline = false;
    double level = 0, power = 0;
    bool operator==(const LastSentMemberState&) const = default;
};

// Compares each role with what it was in the step before, instead of having every place that
// changes a level or power report it.
void UpdateGuilds(World& world) {
    world.ForEachRole([&](Role& role) {
        const LastSentMemberState now{role.IsOnline(), role.Get(QEND::eaLevel), role.Get(QEND::eaPower)};
        // `exchange` stores the new state and returns the old one. If power rises from 500 to 520,
        // this step sends and the next finds 520 twice and returns.
        if (std::exchange(role.featureData.GetOrAdd<LastSentMemberState>(), now) == now) return;
        if (const Guild* guild = FindGuildOfRole(world, role.id)) SendGuildStats(world, *guild);
    });
}

// Sends a player's game his guild. Invitations may have got lost with the connection, so he is asked again.
void SendGuildOnConnect(World& world, Role& role) {
    SendGuild(world, role);
    for (auto [inviterId, id] : role.featureData.GetOrAdd<GuildInvitations>().open) {
        // He isn't asked again if he has a guild by now, or if the one that invited him is gone.
        const Guild* guild = FindGuildOfRole(world, role.id) ? nullptr : FindGuild(world, id);
        if (const Role* inviter = guild ? world.FindRole(inviterId) : nullptr)
            SendGuildInvitation(role, *inviter, *guild);
    }
}

// All need a role, which is why the functions above use `client.role` without testing it.
constexpr Handler guildHandlers[] = {
    {NetMsgDef::C_GUILD_CREATE, Needs::Role, Call<CreateGuild>},
    {NetMsgDef::C_GUILD_QUIT, Needs::Role, Call<QuitGuild>},
    {NetMsgDef::C_GUILD_DISMISS, Needs::Role, Call<DisbandGuild>},
    {NetMsgDef::C_GUILD_CHANGE_POS, Needs::Role, Call<ChangeGuildPosition>},
    {NetMsgDef::C_GUILD_CHANGE_NOTICE, Needs::Role, Call<ChangeGuildNotice>},
    {NetMsgDef::C_GUILD_VERIFY_APPLY, Needs::Role, Call<AnswerGuildApplicants>},
    {NetMsgDef::C_GUILD_KICK_MEMEBER, Needs::Role, Call<RemoveFromGuild>},
    {NetMsgDef::C_GUILD_APPLY, Needs::Role, Call<ApplyToGuild>},
    {NetMsgDef::C_GUILD_INVITE, Needs::Role, Call<InviteToGuild>},
    {NetMsgDef::C_GUILD_INVITE_RES, Needs::Role, Call<AnswerGuildInvitation>},
    {NetMsgDef::C_GUILD_SET_AUTO_VERIFY, Needs::Role, Call<SetGuildOpen>},
    {NetMsgDef::C_GUILD_CHANGE_LEADER, Needs::Role, Call<ChangeGuildLeader>},
};

}  // namespace

// The header declares it `extern`. Without that, a `const` object would be visible in this file
// only.
const Feature guilds{.name = "guilds",
                     .handlers = guildHandlers,
                     .onConnected = SendGuildOnConnect,
                     .onStep = UpdateGuilds,
                     .writeWorld = WriteGuilds,
                     .readWorld = ReadGuilds};

}  // namespace sample
