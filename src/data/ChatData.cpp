/*
 * Stores the lines of chat and the notices of the game, and remembers the partners of private
 * chats. Handlers turn a message into a `ChatMessage`, store it through `AddMessage` and then
 * raise an event for listeners. A line goes into the list of its channel or of its partner, and
 * also into the list of all lines; the sender's own whispers are the exception, as they are put
 * only into the partner's list. Lists, partners and lines per list are all limited, so old ones
 * drop out. The player's choices are not held here but read from `RoleUtility` each time.
 */
#include "data/ChatData.h"

#include <algorithm>

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/ScriptSetting.h"
#include "data/FriendData.h"
#include "data/ItemInfo.h"
#include "data/PlayerData.h"
#include "data/RoleUtility.h"
#include "data/TypedText.h"
#include "engine/base/Find.h"
#include "engine/text/Encoding.h"
#include "engine/text/Text.h"
#include "net/MsgError.h"
#include "net/NetMsgDef.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

// These are the beginnings of the keys under which choices are saved. With a changed prefix,
// choices saved earlier are no longer found.
constexpr const char *fastTalk = "CHAT_FAST_TALK_", *channelSwitch = "CHAT_CHANNEL_SWITCH_",
                     *autoSoundWifi = "CHAT_AUTO_SOUND_WIFI_", *autoSound4G = "CHAT_AUTO_SOUND_4G_";

// Puts the number right after the prefix: phrase 2 is kept under "CHAT_FAST_TALK_2".
std::string GetSettingKey(const char* setting, int32_t number) { return setting + std::to_string(number); }

constexpr size_t maxPartners = 10;  // in the list of the recent ones
constexpr size_t maxLists = 100;    // of partners and of channels: the messages of others may name any number

struct ChatChoices {
    int32_t maxMessages = 100;  // in every list
};

// The limit is read at every call because scripts can change it as `MessageCacheSize`. A lower
// limit shortens a list only when its next line comes.
void AddNewestMessage(ChatData::Messages& list, const ChatData::Message& message) {
    list.insert(list.begin(), message);
    // A negative limit counts as 0, which leaves the list empty. Without `max`, the cast would
    // turn -1 into a huge number and the list would grow without end.
    const auto maxCount = static_cast<size_t>(std::max(ScriptSetting<&ChatChoices::maxMessages>(), 0));
    if (list.size() > maxCount) list.resize(maxCount);
}

// Returns the list of a partner or a channel. When there are too many, a new one replaces the one that was known first.
template <class Key>
ChatData::Messages& GetListOrAdd(engine::OrderedMap<Key, ChatData::Messages>& all, Key key) {
    // A key that is already there removes nothing. With 100 lists, a line for a new key costs the
    // list at the front with all its lines.
    if (all.size() >= maxLists && !all.contains(key)) all.erase(all.begin());
    return all[key];
}

// Returns a copy of the list, so a caller can go through it while new lines come in. The copy
// holds pointers to the same messages.
template <class Map, class Key>
std::optional<ChatData::Messages> FindLines(const Map& map, const Key& key) {
    auto found = map.find(key);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

// `Param` is a field of bytes whose text ends at the first zero; what follows the zero does not
// count. Both kinds of notice have such a field, hence the template.
template <class M>
std::string ReadParameters(const M& msg) {
    return engine::Trim(engine::DecodeUntilZero(engine::BytesOf(msg.Param)));
}

}  // namespace

void ChatData::Describe(engine::Type<ChatData>& type) {
    using Self = ChatData;
    type.StaticProperties<&Self::Instance>()
        .StaticField<&ScriptSetting<&ChatChoices::maxMessages>>("MessageCacheSize")
        .Constant("SpecialNoticeID", SpecialNoticeID)
        .Constant("ItemRegex", std::string(ItemRegex))
        .Constant("EmojiRegex", std::string(EmojiRegex))
        .Constant("PositionRegex", std::string(PositionRegex))
        .StaticProperty<&Self::LastPrivateChatID, &Self::SetLastPrivateChatID>()
        .Methods<&Self::GetMessages, &Self::GetPrivateMessage, &Self::GetAllMessages, &Self::GetShowHeight,
                 &Self::AddMessage>()
        .ScriptOnlyFields<&Self::RecentPrivateChatList>()
        .Methods<&Self::GetRecentPrivateChat, &Self::AddRecentPrivateChat, &Self::TopRecentPrivateChat>()
        .Statics<&Self::CompareRecentPrivateChat>()
        .Methods<&Self::SendChatMessageRequest, &Self::SendSetPrivateChatStateRequest, &Self::ShowSystemNotice,
                 &Self::ShowNotice, &Self::OnChatMessage, &Self::OnPrivateChatMessage, &Self::OnSystemNotice,
                 &Self::OnNotice, &Self::OnCleanupUserData, &Self::RegisterNetMsg, &Self::GetFastTalk,
                 &Self::SetFastTalk, &Self::GetChannelSwitch, &Self::SetChannelSwitch, &Self::GetAutoSoundWifi,
                 &Self::SetAutoSoundWifi, &Self::GetAutoSound4G, &Self::SetAutoSound4G>()
        .Statics<&Self::GetSendMessage, &Self::ParseEmoji, &Self::ParseItem, &Self::ParsePosition, &Self::GetClickParam,
                 &Self::ParseNotice, &Self::ParseSpecialNotice, &Self::GetParamValue>();
}

void ChatData::RegisterNetMsg() {
    RegisterHandler<&ChatData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&ChatData::OnChatMessage>(NetMsgDef::S_CHAT_MESSAGE);
    RegisterHandler<&ChatData::OnPrivateChatMessage>(NetMsgDef::S_CHAT_PRIVATE_MESSAGE);
    RegisterHandler<&ChatData::OnSystemNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE);
    RegisterHandler<&ChatData::OnNotice>(NetMsgDef::S_NOTICE);
}

// --- Lines

std::optional<ChatData::Messages> ChatData::GetMessages(int32_t channel) const {
    // `AddMessage` does not file whispers by channel, so CHAT_CHANNEL_WHISPER gives none here;
    // `GetPrivateMessage` has them.
    return channel == CHAT_CHANNEL_ALL ? m_allMessage : FindLines(m_channelMessage, channel);
}

std::optional<ChatData::Messages> ChatData::GetPrivateMessage(int64_t role) const {
    return FindLines(m_privateMessage, role);
}

ChatData::Messages ChatData::GetAllMessages(int32_t maxCount) const {
    Messages shown;
    // The limit applies before the filter: with `maxCount` 50 and 8 of these lines from channels
    // switched off, 42 come back, and no older lines fill up the rest. A negative `maxCount` means
    // all lines, like 0.
    size_t count = maxCount > 0 ? std::min<size_t>(maxCount, m_allMessage.size()) : m_allMessage.size();
    for (size_t i = 0; i < count; ++i) {
        if (GetChannelSwitch(m_allMessage[i]->Channel())) shown.push_back(m_allMessage[i]);
    }
    return shown;
}

float ChatData::GetShowHeight(int32_t channel) const {
    float height = 0;
    // A channel without lines gives the height 0.
    for (const Message& message : GetMessages(channel).value_or(Messages())) height += message->ShowHeight;
    return height;
}

// Files a line by where it belongs. A whisper with content goes to its sender's list, and a system
// line in the whisper channel, which has no sender's content, goes to the partner to whom the
// player wrote last. All of them also go into `m_allMessage`.
void ChatData::AddMessage(const Message& message) {
    if (!message) return;
    if (message->Channel() != CHAT_CHANNEL_WHISPER) {
        AddNewestMessage(GetListOrAdd(m_channelMessage, message->Channel()), message);
    } else if (const auto& content = message->Content()) {
        // A known partner gets the current name and level but keeps his place in the list; only a
        // new one is moved up and announced with GE_CHAT_ADD_RECENT.
        if (Partner partner = GetRecentPrivateChat(message->SenderID())) {
            partner->Name = message->SenderName();
            partner->Level = content->SenderLevel;
        } else {
            AddRecentPrivateChat(message->SenderID(), content->SenderIcon, message->SenderName(), content->SenderLevel);
        }
        AddNewestMessage(GetListOrAdd(m_privateMessage, message->SenderID()), message);
    } else if (message->ShowType() == ChatMessage::System) {
        AddNewestMessage(GetListOrAdd(m_privateMessage, m_lastPrivateChatID), message);
    }
    AddNewestMessage(m_allMessage, message);
}

// Stores the line before the event goes out, so listeners that read the lists already find it. The
// event carries the channel in its int and the line itself as object. Unlike in `AddMessage`, the
// line must not be null.
void ChatData::AddMessageAndRaiseEvent(GameEvent event, const Message& message) {
    AddMessage(message);
    auto parameter = IntParameter(message->Channel());
    parameter->objParameter = engine::ToValue(message);
    RaiseEvent(event, parameter);
}

void ChatData::OnChatMessage(MsgData_sChat& msg) {
    // Lines from people on the black list are dropped before they are stored, so they appear in no
    // list and raise no event.
    if (FriendData::Instance().IsInBlackList(msg.SenderID)) return;
    AddMessageAndRaiseEvent(GE_CHAT_MESSAGE, engine::New<ChatMessage>(engine::Ptr<MsgData_sChat>(&msg)));
}

// Stores no line: it sends state 1 for the sender back to the server and passes his ID on to
// listeners.
void ChatData::OnPrivateChatMessage(MsgData_sPrivateChatNotice& msg) {
    SendSetPrivateChatStateRequest(msg.SenderID, 1);
    RaiseEvent(GE_CHAT_PRIVATE_MESSAGE, LongParameter(msg.SenderID));
}

bool ChatData::SendChatMessageRequest(int32_t channel, int64_t receiver, const std::string& text) {
    std::string line;
    try {
        // The markup makes the line longer than what was typed, so even a short text with an item
        // link can be too long. When that raises `MsgError`, the function leaves before it changes
        // `m_lastPrivateChatID` or any list.
        line = GetSendMessage(text);
        Send<MsgData_cChat>(channel, receiver, line);
    } catch (const MsgError&) {
        log::WriteCurrentException("a line of the chat");
        ShowTooLongTip();
        return false;
    }
    m_lastPrivateChatID = receiver;
    if (channel != CHAT_CHANNEL_WHISPER) return true;
    // The server sends a whisper only to its receiver, so the sender's own list gets it here.
    auto whisper = engine::New<MsgData_sChat>();
    whisper->SenderID = PlayerData::Instance().RoleID;
    whisper->SenderName = PlayerData::Instance().BaseAttr->Name;
    whisper->SenderLevel = PlayerData::Instance().BaseAttr->Level();
    whisper->Channel = channel;
    whisper->Text = line;
    whisper->TextSize = CountOf<uint32_t>(line);
    // `AddMessage` would file this line under its sender, the player himself, so it goes straight
    // into the receiver's list. It is not added to `m_allMessage` and raises no event.
    AddNewestMessage(GetListOrAdd(m_privateMessage, receiver), engine::New<ChatMessage>(whisper));
    return true;
}

// --- Partners of private chats

ChatData::Partner ChatData::GetRecentPrivateChat(int64_t role) const {
    return engine::Find(RecentPrivateChatList, role, &RecentPrivateChatInfo::RoleID);
}

// Returns -1 if `a` comes first, 1 if `b` does, and 0 if they are equal. Partners whose
// `LastLoginTime` is 0 come before all others; within each group the later `AddTime` wins, so 50
// comes before 40.
int32_t ChatData::CompareRecentPrivateChat(const RecentPrivateChatInfo& a, const RecentPrivateChatInfo& b) {
    if ((a.LastLoginTime == 0) != (b.LastLoginTime == 0)) return a.LastLoginTime == 0 ? -1 : 1;
    return a.AddTime > b.AddTime ? -1 : a.AddTime < b.AddTime;
}

void ChatData::SortAndLimitPartners() {
    // The comparison below follows the pointers, so empty entries must be gone before the sort.
    std::erase(RecentPrivateChatList, nullptr);  // scripts may leave gaps
    std::ranges::stable_sort(RecentPrivateChatList,
                             [](const Partner& a, const Partner& b) { return CompareRecentPrivateChat(*a, *b) < 0; });
    // The cut must follow the sort, so that the partners who rank last are the ones to go.
    if (RecentPrivateChatList.size() > maxPartners) RecentPrivateChatList.resize(maxPartners);
}

void ChatData::AddRecentPrivateChat(int64_t id, int32_t prof, const std::string& name, int32_t level) {
    Partner partner = GetRecentPrivateChat(id);
    const bool isNew = !partner;
    if (isNew) {
        partner = RecentPrivateChatList.emplace_back(engine::New<RecentPrivateChatInfo>());
        partner->RoleID = id;
        partner->Prof = prof;
    }
    partner->Name = name;
    partner->Level = level;
    // Sets the time and sorts, which may also push the last partner out of a full list. The event
    // comes after this, so listeners see the list in its final order.
    TopRecentPrivateChat(id);
    if (isNew) RaiseEvent(GE_CHAT_ADD_RECENT);
}

// Moves a partner to the front of his group only: one with a `LastLoginTime` other than 0 still
// stays behind those with 0. An unknown ID changes nothing.
void ChatData::TopRecentPrivateChat(int64_t id) {
    Partner partner = GetRecentPrivateChat(id);
    if (!partner) return;
    partner->AddTime = static_cast<float>(RealTime());
    SortAndLimitPartners();
}

// --- Notices of the game

void ChatData::OnSystemNotice(MsgData_sChatSysNotice& msg) { ShowSystemNotice(msg.ID, ReadParameters(msg)); }
void ChatData::OnNotice(MsgData_sNotice& msg) { ShowNotice(msg.ID, ReadParameters(msg)); }

// The tip and the line in the chat do not depend on each other: a notice of type 4 with channel 0
// is shown only as a tip, and one of another type with a channel only as a line.
void ChatData::ShowSystemNotice(int32_t id, const std::string& parameters) {
    const ConfigRow& notice = ConfigManager::Instance().Common().GetSystemNoticeConfig(id);
    if (!notice) return log::Warning("Unknow system notice id:{0}", id);
    const std::string text = ParseNotice(notice, parameters);
    constexpr int32_t tip = 4;
    if (notice->Get<int32_t>("type") == tip) UITips::ShowTips(text);
    const auto channel = notice->Get<int32_t>("channel");
    if (channel != 0)
        AddMessageAndRaiseEvent(GE_CHAT_SYSTEM_NOTICE, engine::New<ChatMessage>(ChatMessage::System, channel, text));
}

void ChatData::ShowNotice(int32_t id, const std::string& parameters) {
    const ConfigRow& notice = ConfigManager::Instance().Common().GetNoticeConfig(id);
    if (!notice) return log::Warning("Unknow notice id:{0}", id);
    // The special notice brings its whole text in `parameters`, but its row must exist all the
    // same, since the places and the channel come from there.
    const std::string text = id == SpecialNoticeID ? ParseSpecialNotice(parameters) : ParseNotice(notice, parameters);
    // Each digit in `pos` names a place of its own, and several may stand together: "145" shows
    // the notice, adds a line to the chat and shows a tip.
    const auto positions = notice->Get<std::string>("pos");
    const auto phase = CurrentMap::Instance().CurrentPhase();
    const bool isInWorld = phase != CurrentMap::AtLogin && phase != CurrentMap::AtRoleChoice;
    // Looks for either digit, not for the text "12"; with both, the notice is still shown once. It
    // is left out while the player is at login or chooses a role, but the chat and the tip are
    // not.
    if (isInWorld && positions.find_first_of("12") != positions.npos) UITips::ShowNotice(text);
    if (positions.find('4') != positions.npos)
        AddMessageAndRaiseEvent(GE_NOTICE,
                                engine::New<ChatMessage>(ChatMessage::System, notice->Get<int32_t>("channel"), text));
    if (positions.find('5') != positions.npos) UITips::ShowTips(text);
}

// --- The player's choices

std::string ChatData::GetFastTalk(int32_t index) const {
    return RoleUtility::GetString(GetSettingKey(fastTalk, index), "");
}
void ChatData::SetFastTalk(int32_t index, const std::string& text) {
    RoleUtility::SetString(GetSettingKey(fastTalk, index), text);
}

bool ChatData::GetChannelSwitch(int32_t channel) const {
    // A channel that the player has never set is shown.
    return RoleUtility::GetBool(GetSettingKey(channelSwitch, channel), true);
}
void ChatData::SetChannelSwitch(int32_t channel, bool on) {
    RoleUtility::SetBool(GetSettingKey(channelSwitch, channel), on);
}
bool ChatData::GetAutoSoundWifi(int32_t channel) const {
    return RoleUtility::GetBool(GetSettingKey(autoSoundWifi, channel), true);
}
void ChatData::SetAutoSoundWifi(int32_t channel, bool on) {
    RoleUtility::SetBool(GetSettingKey(autoSoundWifi, channel), on);
}
bool ChatData::GetAutoSound4G(int32_t channel) const {
    // Unlike on Wi-Fi, sound does not play by itself on 4G until the player turns it on.
    return RoleUtility::GetBool(GetSettingKey(autoSound4G, channel), false);
}
void ChatData::SetAutoSound4G(int32_t channel, bool on) {
    RoleUtility::SetBool(GetSettingKey(autoSound4G, channel), on);
}

}  // namespace QEND
