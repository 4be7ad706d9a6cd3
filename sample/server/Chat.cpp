/*
 * Checks the lines that players type, hands them to those who should hear them, and builds the
 * notices that go out through Inform and Announce. A typed line passes the tests of length,
 * channel, content and pace in HandleChat before it goes to one player or to a whole channel.
 * Private lines go through the receiver's PrivateChats, which keeps them until he opens the chat
 * with their writer. A role without a client has no game to send to, so a function here either
 * skips it or relies on its caller to have checked. The Say functions do not pass through the
 * tests of HandleChat.
 */
#include "server/Chat.h"

#include <algorithm>
#include <set>

#include "data/ChatMessage.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Pattern.h"
#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/TeamBook.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr size_t maxShownCharacters = 120;
constexpr size_t maxLineBytes = 16000;  // of a line with its links
constexpr double secondsBetweenLines = 1;
constexpr double linesAtOnce = 4;             // lines that may come together, after a stall
constexpr size_t maxWaitingLines = 20;        // lines for a player who has not opened the chat with their writer
constexpr double guestChatAnswerDelay = 2.5;  // seconds that a guest takes to answer

// A template because the two kinds of notices are separate message types that share the fields ID,
// Param and ParamSize. ParamSize counts bytes, not characters.
template <class M>
M MakeNotice(int32_t id, const std::string& parameters) {
    M notice;
    notice.ID = id;
    notice.Param = parameters;
    notice.ParamSize = static_cast<uint32_t>(parameters.size());
    return notice;
}

// Two messages without a body that only the game's scripts know, since the protocol has none for it. They give words
// back to whoever has typed them: the first a chat line that nobody heard (Lua/Model/Chat.lua), the second any other
// text that was refused (Lua/UI/SentWords.lua).
struct EmptyMessage : QEND::MsgData {
    const engine::TypeInfo& GetType() const override { return engine::TypeOf<QEND::MsgData>(); }
};
constexpr QEND::MsgId<EmptyMessage> returnLineId = {15002}, returnTextId = {15003};

// Needs a speaker with a client, unlike Inform. That holds in HandleChat, where the speaker is the
// one whose request is being handled.
void InformAndReturnLine(const Role& speaker, int32_t notice, const std::string& parameters = {}) {
    Inform(speaker, notice, parameters);
    speaker.client->Send(returnLineId, EmptyMessage());
}

// A player's private chats: which are open, and the lines that wait until he opens one.
struct PrivateChats {
    // The ids of the writers whose lines reach him directly.
    std::set<int64_t> openChats;
    // By the writer's id, with at most maxWaitingLines for each.
    std::map<int64_t, std::vector<QEND::MsgData_sChat>> waitingLines;
    bool isWelcomed = false;
};

QEND::MsgData_sChat MakeChatLine(const Role& speaker, int32_t channel, std::string_view text) {
    QEND::MsgData_sChat line;
    line.SenderID = speaker.id;
    line.SenderName = speaker.name;
    line.SenderTeamID = speaker.team;
    line.SenderVIP = speaker.GetInt(QEND::eaVipLevel);
    line.SenderLevel = speaker.GetInt(QEND::eaLevel);
    line.SenderIcon = static_cast<int8_t>(speaker.job);
    // Taken when the line is made, so a line that waits in PrivateChats still carries the time at
    // which it was said.
    line.SenderTime = World::UnixTime();
    line.Channel = channel;
    line.Text = text;
    line.TextSize = static_cast<uint32_t>(line.Text.size());
    return line;
}

// Returns a line without line breaks, cut where it gets too long. Links keep their ends.
std::string CleanLine(std::string_view text) {
    std::string cleaned;
    bool inTag = false;
    for (size_t at = 0, shownCharacters = 0; at < text.size();) {
        const size_t from = at;
        const char32_t character = engine::NextCharacter(text, at);
        // A '<' starts a tag only if a '>' follows somewhere. Otherwise it counts as a shown
        // character, and can't exempt the rest of the line from the limit.
        const bool opens = character == '<' && text.find('>', from) != text.npos;
        inTag = inTag || opens;
        // Control characters are dropped and tags are kept, both without being counted. A link
        // around the word "hello" uses 5 of the 120 characters, and its closing tag survives even
        // where the text before it is cut.
        if (character >= ' ' && (inTag || ++shownCharacters <= maxShownCharacters))
            engine::AppendCharacter(cleaned, character);
        // Comes after the character is appended, so that the bracket itself still belongs to the
        // tag.
        if (character == '>') inTag = false;
    }
    return cleaned;
}

// Makes links of the items in a guest's line, which it names as "{item:2}".
std::string AddItemLinks(std::string_view text) {
    static const engine::Pattern item("{item:([0-9]+)}");
    return item.Replace(text, [](const engine::PatternMatch& match) {
        // The item's id is both the value of the link and its text, so "{item:2}" gets the text
        // [2].
        return engine::Format("<href param={0},{1}><color=#FFFFFF>[{1}]</color></href>", int32_t{QEND::CHAT_PARAM_ITEM},
                              match[1]);
    });
}

void SendLine(const Role& to, const QEND::MsgData_sChat& line) {
    if (to.client) to.client->Send(NetMsgDef::S_CHAT_MESSAGE, line);
}

// The receiver must have a client, because the notice at the end is sent without a check.
void SendPrivately(const Role& speaker, Role& to, std::string_view text) {
    const QEND::MsgData_sChat line = MakeChatLine(speaker, QEND::CHAT_CHANNEL_WHISPER, text);
    PrivateChats& chats = to.featureData.GetOrAdd<PrivateChats>();
    if (chats.openChats.contains(speaker.id)) return SendLine(to, line);
    auto& waitingLines = chats.waitingLines[speaker.id];
    // Once 20 lines of one writer wait, further ones are not kept. The notice still goes out, with
    // Num staying at 20.
    if (waitingLines.size() < maxWaitingLines) waitingLines.push_back(line);
    QEND::MsgData_sPrivateChatNotice notice;
    notice.CopyFieldsByName(line);
    notice.Num = static_cast<int32_t>(waitingLines.size());
    to.client->Send(NetMsgDef::S_CHAT_PRIVATE_MESSAGE, notice);
}

void SendGuestAnswer(World& world, const Role& guest, Role& to) {
    static constexpr const char* words[] = {"Hello!",
                                            "A moment, I am in a fight.",
                                            "Come over, there is enough {item:2}.",
                                            "Ask me again when it is warmer.",
                                            "I was just thinking of you.",
                                            "Is it true what they tell of the mine?",
                                            "Later, I have to count my gold first."};
    // The player may have left during the delay, and SendPrivately needs his client.
    if (to.client) SendPrivately(guest, to, AddItemLinks(world.PickRandom(words)));
}

void HandleChat(World& world, Client& client, const QEND::MsgData_cChat& request) {
    Role& speaker = *client.role;
    if (request.Text.size() > maxLineBytes) return InformAndReturnLine(speaker, NOTICE_NOT_POSSIBLE);
    // Relies on the values of all channels lying between these two. A request outside of them gets
    // no answer.
    if (request.Channel < QEND::CHAT_CHANNEL_WORLD || request.Channel > QEND::CHAT_CHANNEL_CROSS) return;
    const std::string text = CleanLine(engine::DecodeUntilZero(engine::BytesOf(request.Text)));
    if (text.empty()) return;
    // Each accepted line moves lastChatAt on by a second, and it counts as at most 4 seconds old.
    // At time 100, after a long silence, four lines get 97, 98, 99 and 100. A fifth would get 101,
    // which is still to come, so it is refused until then.
    const double earliest =
        std::max(speaker.lastChatAt, world.now - linesAtOnce * secondsBetweenLines) + secondsBetweenLines;
    if (earliest > world.now) return InformAndReturnLine(speaker, NOTICE_TOO_SOON);
    // Stored only for a line that passes, so a refused attempt doesn't lengthen the wait. A line
    // that is refused further down has used up its turn.
    speaker.lastChatAt = earliest;

    if (request.Channel == QEND::CHAT_CHANNEL_WHISPER) {
        Role* to = world.FindRole(request.ToID);
        if (!to || !to->IsOnline()) return InformAndReturnLine(speaker, NOTICE_NOT_HERE, to ? NameForNotice(*to) : "");
        if (Ignores(*to, speaker)) return InformAndReturnLine(speaker, NOTICE_REFUSES, NameForNotice(*to));
        AddToRecentLists(world, speaker, *to);
        if (to->client) return SendPrivately(speaker, *to, text);
        // Somebody online without a client is a guest, who answers after a while. The callback
        // refers to both roles and the world without owning them, so they must live until it runs.
        return world.RunAfter(guestChatAnswerDelay, [&world, &speaker, to] { SendGuestAnswer(world, *to, speaker); });
    }
    // Without this check, a speaker whose team is 0 would reach all others who have no team. The
    // guild check below prevents the same for guild 0.
    if (request.Channel == QEND::CHAT_CHANNEL_TEAM && !speaker.team)
        return InformAndReturnLine(speaker, NOTICE_NO_TEAM);
    const int64_t guild = GuildIdOf(world, speaker);
    if (request.Channel == QEND::CHAT_CHANNEL_GUILD && !guild) return InformAndReturnLine(speaker, NOTICE_NO_GUILD);
    const QEND::MsgData_sChat line = MakeChatLine(speaker, request.Channel, text);
    world.ForEachRole([&](const Role& role) {
        if (!role.client) return;
        // Channels that are not named here fall to the last case and reach everybody who has a
        // client.
        const bool isRecipient = request.Channel == QEND::CHAT_CHANNEL_SCENE   ? role.map == speaker.map
                                 : request.Channel == QEND::CHAT_CHANNEL_TEAM  ? role.team == speaker.team
                                 : request.Channel == QEND::CHAT_CHANNEL_GUILD ? GuildIdOf(world, role) == guild
                                                                               : true;
        if (isRecipient) SendLine(role, line);
    });
}

// Opens or closes a private chat. When it opens, the player gets the lines that have waited.
void SetPrivateChatOpen(World&, Client& client, const QEND::MsgData_cSetPrivateChatState& request) {
    PrivateChats& chats = client.role->featureData.GetOrAdd<PrivateChats>();
    if (request.State == 0) {
        chats.openChats.erase(request.RoleID);
        return;
    }
    chats.openChats.insert(request.RoleID);
    // Taking the lines out of the map makes sure that they are delivered only once. If none wait,
    // the result is empty and counts as false.
    if (auto waitingLines = chats.waitingLines.extract(request.RoleID)) {
        for (const auto& line : waitingLines.mapped()) SendLine(*client.role, line);
    }
}

// A player's new game has no private chat open.
void ResetPrivateChats(World&, Role& role) { role.featureData.GetOrAdd<PrivateChats>() = {}; }

// Greets him each time he begins to play, as soon as he sees his map.
void SendWelcomeOnce(Role& role) {
    PrivateChats& chats = role.featureData.GetOrAdd<PrivateChats>();
    // This runs at every step, so the flag is read and set together. ResetPrivateChats clears it
    // for the next game.
    if (std::exchange(chats.isWelcomed, true)) return;
    role.client->Send(NetMsgDef::S_NOTICE, MakeNotice<QEND::MsgData_sNotice>(NOTICE_WELCOME, ""));
}

void UpdateWelcomes(World& world) { world.ForEachPlayerWithLoadedMap(SendWelcomeOnce); }

// Both handlers use client.role without a check, hence Needs::Role.
constexpr Handler chatHandlers[] = {{NetMsgDef::C_CHAT_SEND_MESSAGE, Needs::Role, Call<HandleChat>},
                                    {NetMsgDef::C_CHAT_SET_PRIVATE_CHAT_STATE, Needs::Role, Call<SetPrivateChatOpen>}};

}  // namespace

const Feature chat{
    .name = "chat", .handlers = chatHandlers, .onRoleChosen = ResetPrivateChats, .onStep = UpdateWelcomes};

// Turns "{item:2}" into a link, whereas in a line that a player types it stays plain text.
void SayToWorld(World& world, const Role& speaker, std::string_view text) {
    const QEND::MsgData_sChat line = MakeChatLine(speaker, QEND::CHAT_CHANNEL_WORLD, AddItemLinks(text));
    world.ForEachRole([&](const Role& role) { SendLine(role, line); });
}

void SayToTeam(World& world, const Role& speaker, std::string_view text) {
    SendToTeam(world, speaker.team, NetMsgDef::S_CHAT_MESSAGE,
               MakeChatLine(speaker, QEND::CHAT_CHANNEL_TEAM, AddItemLinks(text)));
}

// Does nothing for a role without a client, so callers needn't check for one.
void Inform(const Role& role, int32_t notice, const std::string& parameters) {
    if (role.client)
        role.client->Send(NetMsgDef::S_CHAT_SYSTEM_NOTICE,
                          MakeNotice<QEND::MsgData_sChatSysNotice>(notice, parameters));
}

void InformAndRestoreTypedText(const Role& role, int32_t notice, const std::string& parameters) {
    Inform(role, notice, parameters);
    if (role.client) role.client->Send(returnTextId, EmptyMessage());
}

void InformOfNewLeader(const Role& role, const Role& leader) {
    if (role.id == leader.id) return Inform(role, NOTICE_YOU_LEAD);
    Inform(role, NOTICE_LEADS, NameForNotice(leader));
}

// Takes rows of Notice, not of SystemNotice, and the compiler can't tell them apart: 2 is
// NOTICE_GUILD here, but NOTICE_NOT_HERE for Inform.
void Announce(World& world, int32_t notice, const std::string& parameters) {
    const auto message = MakeNotice<QEND::MsgData_sNotice>(notice, parameters);
    world.ForEachRole([&](const Role& role) {
        if (role.client) role.client->Send(NetMsgDef::S_NOTICE, message);
    });
}

// The value has two parts of its own: role 7 with the name Anna gives the type followed by
// ",7,Anna".
std::string NameForNotice(const Role& role) {
    return engine::Format("{0},{1},{2}", int32_t{QEND::CHAT_PARAM_ROLE_NAME}, role.id, role.name);
}

}  // namespace sample
