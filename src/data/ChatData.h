// All lines of chat since the player came: by channel, all together, and with each partner in private. Also his quick
// phrases, and which channels he wants to hear. The text that he types is expanded into links and pictures
// (ChatData.markup.cpp).
#pragma once

#include <vector>

#include "config/ConfigTables.h"
#include "data/ChatMessage.h"
#include "data/DataMgr.h"

namespace QEND {

struct ItemInfo;

class ChatData : public DataMgr<ChatData> {
public:
    using Message = engine::Ptr<ChatMessage>;
    using Messages = std::vector<Message>;  // the newest first
    using Partner = engine::Ptr<RecentPrivateChatInfo>;

    static constexpr int32_t SpecialNoticeID = 10000;

    static void Describe(engine::Type<ChatData>& type);

    void RegisterNetMsg();

    // --- Lines

    // Returns none for a channel without any line yet, but an empty list for CHAT_CHANNEL_ALL.
    std::optional<Messages> GetMessages(int32_t channel) const;
    // Returns none for a partner without any line yet.
    std::optional<Messages> GetPrivateMessage(int64_t role) const;
    // Returns those of the newest `maxCount` lines (0: of all lines) whose channels the player wants to see.
    Messages GetAllMessages(int32_t maxCount) const;
    float GetShowHeight(int32_t channel) const;
    void AddMessage(const Message& message);

    // --- Partners of private chats, the latest first

    std::vector<Partner> RecentPrivateChatList;
    Partner GetRecentPrivateChat(int64_t role) const;
    void AddRecentPrivateChat(int64_t id, int32_t prof, const std::string& name, int32_t level);
    void TopRecentPrivateChat(int64_t id);
    static int32_t CompareRecentPrivateChat(const RecentPrivateChatInfo& a, const RecentPrivateChatInfo& b);
    // The player to whom the last line was sent.
    static int64_t LastPrivateChatID() { return Instance().m_lastPrivateChatID; }
    static void SetLastPrivateChatID(int64_t id) { Instance().m_lastPrivateChatID = id; }

    // --- Lines that are sent, and notices of the game

    // Sends a line. Returns false if it is too long with its links; the player is told so.
    bool SendChatMessageRequest(int32_t channel, int64_t receiver, const std::string& text);
    void SendSetPrivateChatStateRequest(int64_t role, int32_t state) {
        Send<MsgData_cSetPrivateChatState>(role, state);
    }
    void ShowSystemNotice(int32_t id, const std::string& parameters);
    void ShowNotice(int32_t id, const std::string& parameters);

    void OnChatMessage(MsgData_sChat& msg);
    void OnPrivateChatMessage(MsgData_sPrivateChatNotice& msg);
    void OnSystemNotice(MsgData_sChatSysNotice& msg);
    void OnNotice(MsgData_sNotice& msg);

    // --- The player's choices, kept on the device for each role

    std::string GetFastTalk(int32_t index) const;
    void SetFastTalk(int32_t index, const std::string& text);
    bool GetChannelSwitch(int32_t channel) const;
    void SetChannelSwitch(int32_t channel, bool on);
    bool GetAutoSoundWifi(int32_t channel) const;
    void SetAutoSoundWifi(int32_t channel, bool on);
    bool GetAutoSound4G(int32_t channel) const;
    void SetAutoSound4G(int32_t channel, bool on);

    // --- Markup

    static constexpr const char* ItemRegex = "<([0-9]+)-([0-9]+)>";  // bag and slot
    static constexpr const char* EmojiRegex = "{([0-9]+)}";
    static constexpr const char* PositionRegex = "\\((.*?),([0-9]+),([0-9]+)\\)";

    // Returns the text that the player has typed, such as "{3} look: <0-12> at (Village,10,20)", as the rich text that
    // the others get.
    static std::string GetSendMessage(const std::string& text);
    static std::string ParseEmoji(const std::string& text);
    static std::string ParseItem(const std::string& text);
    static std::string ParsePosition(const std::string& text);
    // Returns the parameter for a link to one of the player's items.
    static std::string GetClickParam(ItemInfo& item);

    // Returns a notice with its parameters put in. They are "type,value" each, with "#" between them.
    static std::string ParseNotice(const ConfigRow& notice, const std::string& parameters);
    // Returns the text of a notice that has its parameters in itself: "{1,5,Anna} is here".
    static std::string ParseSpecialNotice(const std::string& text);
    static std::string GetParamValue(const std::string& parameter);

private:
    // Sorts as CompareRecentPrivateChat does, and removes the last ones if there are too many.
    void SortAndLimitPartners();
    void AddMessageAndRaiseEvent(GameEvent event, const Message& message);

    engine::OrderedMap<int32_t, Messages> m_channelMessage;
    engine::OrderedMap<int64_t, Messages> m_privateMessage;
    Messages m_allMessage;
    int64_t m_lastPrivateChatID = 0;
};

}  // namespace QEND
