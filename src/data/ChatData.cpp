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

constexpr const char *fastTalk = "CHAT_FAST_TALK_", *channelSwitch = "CHAT_CHANNEL_SWITCH_",
                     *autoSoundWifi = "CHAT_AUTO_SOUND_WIFI_", *autoSound4G = "CHAT_AUTO_SOUND_4G_";

std::string KeyOf(const char* choice, int32_t number) { return choice + std::to_string(number); }

constexpr size_t mostPartners = 10;  // in the list of the recent ones
constexpr size_t mostLists = 100;    // of partners and of channels: the messages of others may name any number

struct ChatChoices {
    int32_t mostMessages = 100;  // in every list
};

void AddTo(ChatData::Messages& list, const ChatData::Message& message) {
    list.insert(list.begin(), message);
    const auto most = static_cast<size_t>(std::max(ScriptSetting<&ChatChoices::mostMessages>(), 0));
    if (list.size() > most) list.resize(most);
}

// Returns the list of a partner or a channel. When there are too many, a new one replaces the one that was known first.
template <class Key>
ChatData::Messages& ListOf(engine::OrderedMap<Key, ChatData::Messages>& all, Key key) {
    if (all.size() >= mostLists && !all.contains(key)) all.erase(all.begin());
    return all[key];
}

template <class Map, class Key>
std::optional<ChatData::Messages> FindLines(const Map& map, const Key& key) {
    auto found = map.find(key);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

template <class M>
std::string ParametersOf(const M& msg) {
    return engine::Trim(engine::DecodeUntilZero(engine::BytesOf(msg.Param)));
}

}  // namespace

void ChatData::Describe(engine::Type<ChatData>& type) {
    using Self = ChatData;
    type.StaticProperties<&Self::Instance>()
        .StaticField<&ScriptSetting<&ChatChoices::mostMessages>>("MessageCacheSize")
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
    return channel == CHAT_CHANNEL_ALL ? m_allMessage : FindLines(m_channelMessage, channel);
}

std::optional<ChatData::Messages> ChatData::GetPrivateMessage(int64_t role) const {
    return FindLines(m_privateMessage, role);
}

ChatData::Messages ChatData::GetAllMessages(int32_t n) const {
    Messages heard;
    size_t count = n > 0 ? std::min<size_t>(n, m_allMessage.size()) : m_allMessage.size();
    for (size_t i = 0; i < count; ++i) {
        if (GetChannelSwitch(m_allMessage[i]->Channel())) heard.push_back(m_allMessage[i]);
    }
    return heard;
}

float ChatData::GetShowHeight(int32_t channel) const {
    float height = 0;
    for (const Message& message : GetMessages(channel).value_or(Messages())) height += message->ShowHeight;
    return height;
}

void ChatData::AddMessage(const Message& message) {
    if (!message) return;
    if (message->Channel() != CHAT_CHANNEL_WHISPER) {
        AddTo(ListOf(m_channelMessage, message->Channel()), message);
    } else if (const auto& said = message->Content()) {
        if (Partner partner = GetRecentPrivateChat(message->SenderID())) {
            partner->Name = message->SenderName();
            partner->Level = said->SenderLevel;
        } else {
            AddRecentPrivateChat(message->SenderID(), said->SenderIcon, message->SenderName(), said->SenderLevel);
        }
        AddTo(ListOf(m_privateMessage, message->SenderID()), message);
    } else if (message->ShowType() == ChatMessage::System) {
        AddTo(ListOf(m_privateMessage, m_lastPrivateChatID), message);
    }
    AddTo(m_allMessage, message);
}

void ChatData::AddMessageAndRaise(GameEvent event, const Message& message) {
    AddMessage(message);
    auto parameter = IntParameter(message->Channel());
    parameter->objParameter = engine::ToValue(message);
    RaiseEvent(event, parameter);
}

void ChatData::OnChatMessage(MsgData_sChat& msg) {
    if (FriendData::Instance().IsInBlackList(msg.SenderID)) return;
    AddMessageAndRaise(GE_CHAT_MESSAGE, engine::New<ChatMessage>(engine::Ptr<MsgData_sChat>(&msg)));
}

void ChatData::OnPrivateChatMessage(MsgData_sPrivateChatNotice& msg) {
    SendSetPrivateChatStateRequest(msg.SenderID, 1);
    RaiseEvent(GE_CHAT_PRIVATE_MESSAGE, LongParameter(msg.SenderID));
}

bool ChatData::SendChatMessageRequest(int32_t channel, int64_t to, const std::string& text) {
    std::string line;
    try {
        line = GetSendMessage(text);
        Send<MsgData_cChat>(channel, to, line);
    } catch (const MsgError&) {
        log::WriteCurrentException("a line of the chat");
        ShowTooLongTip();
        return false;
    }
    m_lastPrivateChatID = to;
    if (channel != CHAT_CHANNEL_WHISPER) return true;
    // The server sends a whisper only to its receiver, so the sender's own list gets it here.
    auto said = engine::New<MsgData_sChat>();
    said->SenderID = PlayerData::Instance().RoleID;
    said->SenderName = PlayerData::Instance().BaseAttr->Name;
    said->SenderLevel = PlayerData::Instance().BaseAttr->Level();
    said->Channel = channel;
    said->Text = line;
    said->TextSize = CountOf<uint32_t>(line);
    AddTo(ListOf(m_privateMessage, to), engine::New<ChatMessage>(said));
    return true;
}

// --- Partners of private chats

ChatData::Partner ChatData::GetRecentPrivateChat(int64_t role) const {
    return engine::Find(RecentPrivateChatList, role, &RecentPrivateChatInfo::RoleID);
}

int32_t ChatData::CompareRecentPrivateChat(const RecentPrivateChatInfo& a, const RecentPrivateChatInfo& b) {
    if ((a.LastLoginTime == 0) != (b.LastLoginTime == 0)) return a.LastLoginTime == 0 ? -1 : 1;
    return a.AddTime > b.AddTime ? -1 : a.AddTime < b.AddTime;
}

void ChatData::SortPartners() {
    std::erase(RecentPrivateChatList, nullptr);  // scripts may leave gaps
    std::ranges::stable_sort(RecentPrivateChatList,
                             [](const Partner& a, const Partner& b) { return CompareRecentPrivateChat(*a, *b) < 0; });
    if (RecentPrivateChatList.size() > mostPartners) RecentPrivateChatList.resize(mostPartners);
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
    TopRecentPrivateChat(id);
    if (isNew) RaiseEvent(GE_CHAT_ADD_RECENT);
}

void ChatData::TopRecentPrivateChat(int64_t id) {
    Partner partner = GetRecentPrivateChat(id);
    if (!partner) return;
    partner->AddTime = static_cast<float>(RealTime());
    SortPartners();
}

// --- Notices of the game

void ChatData::OnSystemNotice(MsgData_sChatSysNotice& msg) { ShowSystemNotice(msg.ID, ParametersOf(msg)); }
void ChatData::OnNotice(MsgData_sNotice& msg) { ShowNotice(msg.ID, ParametersOf(msg)); }

void ChatData::ShowSystemNotice(int32_t id, const std::string& parameters) {
    const ConfigRow& notice = ConfigManager::Instance().Common().GetSystemNoticeConfig(id);
    if (!notice) return log::Warning("Unknow system notice id:{0}", id);
    const std::string text = ParseNotice(notice, parameters);
    constexpr int32_t tip = 4;
    if (notice->Get<int32_t>("type") == tip) UITips::ShowTips(text);
    const auto channel = notice->Get<int32_t>("channel");
    if (channel != 0)
        AddMessageAndRaise(GE_CHAT_SYSTEM_NOTICE, engine::New<ChatMessage>(ChatMessage::System, channel, text));
}

void ChatData::ShowNotice(int32_t id, const std::string& parameters) {
    const ConfigRow& notice = ConfigManager::Instance().Common().GetNoticeConfig(id);
    if (!notice) return log::Warning("Unknow notice id:{0}", id);
    const std::string text = id == SpecialNoticeID ? ParseSpecialNotice(parameters) : ParseNotice(notice, parameters);
    const auto places = notice->Get<std::string>("pos");
    const auto place = CurrentMap::Instance().CurrentPhase();
    const bool playing = place != CurrentMap::AtLogin && place != CurrentMap::AtRoleChoice;
    if (playing && places.find_first_of("12") != places.npos) UITips::ShowNotice(text);
    if (places.find('4') != places.npos)
        AddMessageAndRaise(GE_NOTICE,
                           engine::New<ChatMessage>(ChatMessage::System, notice->Get<int32_t>("channel"), text));
    if (places.find('5') != places.npos) UITips::ShowTips(text);
}

// --- The player's choices

std::string ChatData::GetFastTalk(int32_t index) const { return RoleUtility::GetString(KeyOf(fastTalk, index), ""); }
void ChatData::SetFastTalk(int32_t index, const std::string& text) {
    RoleUtility::SetString(KeyOf(fastTalk, index), text);
}

bool ChatData::GetChannelSwitch(int32_t channel) const {
    return RoleUtility::GetBool(KeyOf(channelSwitch, channel), true);
}
void ChatData::SetChannelSwitch(int32_t channel, bool on) { RoleUtility::SetBool(KeyOf(channelSwitch, channel), on); }
bool ChatData::GetAutoSoundWifi(int32_t channel) const {
    return RoleUtility::GetBool(KeyOf(autoSoundWifi, channel), true);
}
void ChatData::SetAutoSoundWifi(int32_t channel, bool on) { RoleUtility::SetBool(KeyOf(autoSoundWifi, channel), on); }
bool ChatData::GetAutoSound4G(int32_t channel) const {
    return RoleUtility::GetBool(KeyOf(autoSound4G, channel), false);
}
void ChatData::SetAutoSound4G(int32_t channel, bool on) { RoleUtility::SetBool(KeyOf(autoSound4G, channel), on); }

}  // namespace QEND
