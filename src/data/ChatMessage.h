// A line of chat as panels show it, from somebody or from the game. Its text is a rich text (ui/RichMarkup.h), in which
// other players can only have the markup that the game lets players make.
#pragma once

#include "engine/type/Type.h"
#include "net/msg/Social.h"

namespace QEND {

enum ChatChannel : int32_t {
    CHAT_CHANNEL_ALL = 0,
    CHAT_CHANNEL_SYSTEM = 1,
    CHAT_CHANNEL_WORLD = 2,
    CHAT_CHANNEL_SCENE = 3,
    CHAT_CHANNEL_CAMP = 4,
    CHAT_CHANNEL_GUILD = 5,
    CHAT_CHANNEL_TEAM = 6,
    CHAT_CHANNEL_HORN = 7,
    CHAT_CHANNEL_WHISPER = 8,
    CHAT_CHANNEL_CROSS = 9,
    CHAT_CHANNEL_CROSS_SCENE = 101,
    CHAT_CHANNEL_CROSS_LOCAL = 102
};

// The subject of a link, or of a parameter of a notice: the number that it begins with.
enum ChatParamType : int32_t {
    CHAT_PARAM_SENDER_NAME = 0,
    CHAT_PARAM_ROLE_NAME = 1,
    CHAT_PARAM_ITEM = 2,
    CHAT_PARAM_EQUIP = 3,
    CHAT_PARAM_MAP_POS = 4,
    CHAT_PARAM_VALUE = 5,
    CHAT_PARAM_LINK = 6,
    CHAT_PARAM_DUNGEONS = 7,
    CHAT_PARAM_MONSTER = 8,
    CHAT_PARAM_TITLE = 9,
    CHAT_PARAM_GUILD = 10,
    CHAT_PARAM_WORLD_BOSS = 11,
    CHAT_PARAM_WUHUN = 12,
    CHAT_PARAM_SHENBING = 13,
    CHAT_PARAM_HORSE = 14,
    CHAT_PARAM_JINGJIE = 15,
    CHAT_PARAM_URL = 16,
    CHAT_PARAM_ACTIVITY = 17,
    CHAT_PARAM_BAOJIA = 18,
    CHAT_PARAM_GUILD_POS = 19,
    CHAT_PARAM_SUPER = 20,
    CHAT_PARAM_LINGZHEN = 22,
    CHAT_PARAM_TIMING = 23,
    CHAT_PARAM_LS_HORSE = 24,
    CHAT_PARAM_VIP_TYPE = 25,
    CHAT_PARAM_MAP_ID = 26,
    CHAT_PARAM_NEW_GROUP = 27,
    CHAT_PARAM_ZHANYIN = 28,
    CHAT_PARAM_JUEXUE = 29,
    CHAT_PARAM_RIDEWAR = 30,
    CHAT_PARAM_EQUIP_PICK = 31,
    CHAT_PARAM_COLOR_STONE = 32,
    CHAT_PARAM_NEIGON = 33,
    CHAT_PARAM_SECERET_FB_TEAM = 34,
    CHAT_PARAM_EQUIP_POS = 35,
    CHAT_PARAM_PIFENG = 36,
    CHAT_PARAM_MAGIC_KEY = 37,
    CHAT_PARAM_HONGYAN = 38,
    CHAT_PARAM_TIANGANG = 39,
    CHAT_PARAM_CROSS_CAMP = 40,
    CHAT_PARAM_ZHANNU = 41,
    CHAT_PARAM_BIAOCHE = 42,
    CHAT_PARAM_POS = 43,
    CHAT_PARAM_FEIXIE = 44,
    CHAT_PARAM_DATA = 45,
    CHAT_PARAM_MINGLUN = 46,
    CHAT_PARAM_HUNQI = 47,
    CHAT_PARAM_LINGMAI = 48,
    CHAT_PARAM_CROSS_FIGHT_3V3 = 49,
    CHAT_PARAM_SHENGQI = 50,
    CHAT_PARAM_ZHUANSHENG_PROF = 51,
    CHAT_PARAM_SHENWU = 52,
    CHAT_PARAM_CROSS_TEAM_DUPL = 53,
    CHAT_PARAM_QILINBI = 54,
    CHAT_PARAM_JIANYU = 55,
    CHAT_PARAM_TEAM = 56,
    CHATPARAM_HONGYANSKILL = 57,
    CHAT_PARAM_MAGICGARDEN = 63,
    CHAT_PARAM_ATTR = 64,
    CHAT_PARAM_NOTICE = 101
};

// Returns a player's text as a rich text. Links that players can make, colours and emojis stay; all other markup is
// shown as it was written. The text is cut to a length that panels can take.
std::string EscapeForbiddenMarkup(std::string_view text);
// Returns a name as a rich text: markup in it has no effect.
std::string EscapeMarkup(std::string_view name);

class ChatMessage : public engine::Record {
public:
    enum Kind : int32_t { System = 1, Others = 2, Own = 3 };

    static void Describe(engine::Type<ChatMessage>& type);

    // Makes a line that somebody has said.
    explicit ChatMessage(const engine::Ptr<MsgData_sChat>& content);
    // Makes a line of the game itself.
    ChatMessage(int32_t showType, int32_t channel, const std::string& text);

    const engine::Ptr<MsgData_sChat>& Content() const { return mContent; }  // null for a line of the game
    int32_t ShowType() const { return mShowType; }
    int64_t SenderID() const { return mSenderID; }
    int64_t ToID() const { return mToID; }
    const std::string& SenderName() const { return mSenderName; }
    const std::string& Text() const { return mText; }
    int32_t Channel() const { return mChannel; }
    int32_t SenderVIP() const { return mContent ? mContent->SenderVIP : 0; }

    float ShowHeight = 0;  // set by the panel

private:
    engine::Ptr<MsgData_sChat> mContent;
    int32_t mShowType;
    int64_t mSenderID = 0;
    int64_t mToID = 0;
    std::string mSenderName;
    std::string mText;
    int32_t mChannel;
};

// Somebody with whom the player has chatted in private.
struct RecentPrivateChatInfo : engine::Record {
    static void Describe(engine::Type<RecentPrivateChatInfo>& type);
    int64_t RoleID = 0;
    int32_t Prof = 0;
    std::string Name;
    float AddTime = 0;  // when he came to the top of the list, in seconds since the start
    int32_t Level = 0;
    int64_t LastLoginTime = 0;
};

}  // namespace QEND
