// The chat: which lines each list keeps, what other players can put into them, and how typed texts and notices become
// rich texts.
#include "core/EventNames.h"
#include "core/ModuleServer.h"
#include "data/BagData.h"
#include "data/ChatData.h"
#include "data/FriendData.h"
#include "data/Hub.h"
#include "net/msg/Item.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr int64_t speaker = 77;

class Chat : public Hub {
protected:
    Chat() {
        // The tests rely on these entries. Emoji 3 exists and 7 does not, item 20 is the Apple
        // behind the item links, and the pos and channel of a notice decide where it appears.
        Run(R"(t_item = {[20] = {name = 'Apple', quality = 1}, [21] = {name = 'Sword', quality = 2, main = 5}}
               t_map = {[1001] = {name = 'Village'}}
               ConfigData = {ItemConfig = {BagInitSize = 40, StorageInitSize = 20},
                   ChatConfig = {Emoji = {[3] = 'Faces:smile'}, Notice = {
                       [1] = {text = '{1} has found {2}', prefix = '! ', pos = '1,4', channel = 2},
                       [2] = {text = 'look', pos = '5', channel = 2, link = 'here', linkScript = 'OpenShop', linkParam = '7'},
                       [10000] = {text = '', pos = '4', channel = 1}}},
                   CommonConfig = {SysNotice = {[5] = {text = 'no room', type = 4, channel = 0}}}}
               function Common.ShowNotice(text) banner = text end)");
        Begin();
    }

    // Delivers a chat line as if the server had sent it and returns the events that it raised.
    // TextSize is the length in bytes, not in characters, and has to match the text.
    std::vector<Heard> Say(int64_t sender, int32_t channel, const std::string& text, const std::string& name = "Anna") {
        MsgData_sChat line;
        line.SenderID = sender;
        line.SenderName = name;
        line.Channel = channel;
        line.Text = text;
        line.TextSize = static_cast<uint32_t>(text.size());
        return Tell(NetMsgDef::S_CHAT_MESSAGE, line);
    }
    void Notice(int32_t id, const std::string& parameters) {
        MsgData_sNotice notice;
        notice.ID = id;
        notice.Param = parameters;
        notice.ParamSize = static_cast<uint32_t>(parameters.size());
        Tell(NetMsgDef::S_NOTICE, notice);
    }
    // Lists begin with their newest line. A channel without a list has no value, and value() then
    // throws instead of reading from nothing.
    std::string Latest(int32_t channel) { return chat.GetMessages(channel).value().front()->Text(); }

    // This initialiser runs after the constructor of Hub but before the body of the constructor
    // above, so the chat object is fetched before the tables exist.
    ChatData& chat = ChatData::Instance();
};

TEST_F(Chat, UnsafeMarkupIsShownAsText) {
    const std::string item = "<href param=2,20><color=#20EB6D>[Apple]</color></href>";
    // Refused tags stay readable: only their "<" is replaced by "‹", and the end tag of a refused
    // start tag is treated alike. A "<" that begins no tag, as in "<3", is left as it is. For
    // images both the atlas and the size count: Faces with 2.9 passes, while 900 or another atlas
    // does not.
    const std::pair<std::string, std::string> cases[] = {
        {"hello <3 a < b", "hello <3 a < b"},
        {item, item},
        {"<image name=Faces:smile,2.9/>", "<image name=Faces:smile,2.9/>"},
        {"<image name=Faces:smile,900/>", "‹image name=Faces:smile,900/>"},
        {"<image name=Big:Atlas,2.9/>", "‹image name=Big:Atlas,2.9/>"},
        // Links of other players can't run a script, open an address or lead anywhere else.
        {"<href param=101,OpenShop,7>free</href>", "‹href param=101,OpenShop,7>free‹/href>"},
        {"<href param=16,http://x>free</href>", "‹href param=16,http://x>free‹/href>"},
        {"<href param=shop>free</href>", "‹href param=shop>free‹/href>"},
        // Open markup is closed at the end of the line. Markup within markup of the same kind, and other wrong markup,
        // is shown as text.
        {"<color=#FF0000>red", "<color=#FF0000>red</color>"},
        {"a</color></href>b", "a‹/color>‹/href>b"},
        {"<href param=2,1>a<href param=2,2>b</href>", "<href param=2,1>a‹href param=2,2>b</href>"},
        {"<size=300>big</size>", "‹size=300>big‹/size>"},
        {"one\ntwo\t3", "one two 3"}};
    for (const auto& [written, shown] : cases) EXPECT_EQ(EscapeForbiddenMarkup(written), shown);
    EXPECT_EQ(EscapeMarkup("<b>Ben"), "‹b>Ben");

    // Long texts are cut, even if they consist of valid markup.
    std::string hostile;
    while (hostile.size() < 60'000) hostile += "<href param=2,1><color=#FF00FF>";
    // Without a cut this text would grow, since each open tag needs an end tag and each "‹" takes
    // three bytes in place of one.
    EXPECT_LT(EscapeForbiddenMarkup(hostile).size(), 2000u);
    Say(speaker, CHAT_CHANNEL_WORLD, std::string(60'000, 'x'), "<size=9>A");
    auto line = chat.GetMessages(CHAT_CHANNEL_WORLD)->front();
    EXPECT_LT(line->Text().size(), 1000u);
    // The line has no markup, so the rich text made from it must hold exactly the same characters.
    EXPECT_EQ(line->Content()->Text, line->Text());
    EXPECT_EQ(line->SenderName(), "‹size=9>A");
}

TEST_F(Chat, HistoryIsLimitedAndEndsWithTheRole) {
    data.RoleID = me;
    // The 120 lines alternate between two channels. Each channel keeps its 60, while the joint
    // list drops the oldest 20 and stays at 100.
    for (int32_t i = 0; i < 60; ++i) {
        Say(speaker, CHAT_CHANNEL_WORLD, std::to_string(i));
        Say(speaker, CHAT_CHANNEL_GUILD, std::to_string(i));
    }
    EXPECT_EQ(chat.GetMessages(CHAT_CHANNEL_WORLD)->size(), 60u);
    EXPECT_EQ(chat.GetMessages(CHAT_CHANNEL_ALL)->size(), 100u);
    EXPECT_EQ(Latest(CHAT_CHANNEL_ALL), "59");
    EXPECT_FALSE(chat.GetMessages(CHAT_CHANNEL_TEAM));
    chat.SetChannelSwitch(CHAT_CHANNEL_WORLD, false);
    // The ten newest lines are taken first and filtered afterwards: five are from the guild and
    // five from the world channel, which is now off. Filtering first would have given ten guild
    // lines.
    EXPECT_EQ(chat.GetAllMessages(10).size(), 5u);

    // Lines in ever new channels don't fill the memory: the lists of old channels are removed.
    for (int32_t channel = 1000; channel < 1300; ++channel) Say(speaker, channel, "hi");
    EXPECT_FALSE(chat.GetMessages(1000));
    EXPECT_TRUE(chat.GetMessages(1299));

    // The next role has its own settings, and no lines of this one.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    // The switch belongs to the role that was active when it was set. It outlives the cleanup, so
    // it is off again once that role returns, while the other roles find the channel on.
    for (int64_t role : {0, 6, 5}) {
        data.RoleID = role;
        EXPECT_EQ(chat.GetChannelSwitch(CHAT_CHANNEL_WORLD), role != me) << role;
    }
    EXPECT_TRUE(chat.GetMessages(CHAT_CHANNEL_ALL)->empty());
}

TEST_F(Chat, WhispersAreKeptPerPartner) {
    data.RoleID = me;
    // The first whisper of a partner puts him on the recent list, and that event comes before the
    // one for the message. The second whisper raises only the message event.
    EXPECT_THAT(Say(speaker, CHAT_CHANNEL_WHISPER, "hi"),
                ElementsAre(Heard{GE_CHAT_ADD_RECENT}, Heard{GE_CHAT_MESSAGE, 8}));
    EXPECT_THAT(Say(speaker, CHAT_CHANNEL_WHISPER, "you?"), ElementsAre(Heard{GE_CHAT_MESSAGE, 8}));
    chat.SendChatMessageRequest(CHAT_CHANNEL_WHISPER, speaker, "yes {3}");
    auto lines = chat.GetPrivateMessage(speaker).value();
    ASSERT_EQ(lines.size(), 3u);
    // The player's own line is added when it is sent, without waiting for the server, and its
    // emoji code is already replaced.
    EXPECT_EQ(lines[0]->Text(), "yes <image name=Faces:smile,2.9/>");
    EXPECT_EQ(lines[0]->ShowType(), ChatMessage::Own);
    // The two received whispers are in the joint list. The player's own line is only in the talk
    // with this partner.
    EXPECT_EQ(chat.GetMessages(CHAT_CHANNEL_ALL)->size(), 2u);

    // With the first speaker this makes eleven partners for a list of ten, so the one who has been
    // silent longest drops out.
    for (int64_t i = 1; i <= 10; ++i) {
        Say(speaker + i, CHAT_CHANNEL_WHISPER, "me too");
        Frame(1);
    }
    EXPECT_EQ(chat.RecentPrivateChatList.size(), 10u);
    EXPECT_EQ(chat.RecentPrivateChatList.front()->RoleID, speaker + 10);
    EXPECT_FALSE(chat.GetRecentPrivateChat(speaker)) << "the first one has made room";
    // Scripts can write to this list, so code that walks through it has to expect empty entries.
    Run("Q.ChatData.Instance.RecentPrivateChatList[1] = nil");
    Say(speaker + 10, CHAT_CHANNEL_WHISPER, "still here");
    EXPECT_EQ(chat.GetPrivateMessage(speaker + 10)->size(), 2u) << "a script's gap in the list ends no talk";

    // A text that is too long for a message is neither sent nor shown as said. The player gets a tip.
    std::string endless;
    for (int i = 0; endless.size() < 9000; ++i) endless += std::to_string(i * 7919);
    EXPECT_FALSE(chat.SendChatMessageRequest(CHAT_CHANNEL_WHISPER, speaker, endless));
    EXPECT_EQ(chat.GetPrivateMessage(speaker)->size(), 3u);
    EXPECT_THAT(Global<std::vector<std::string>>("tips"), testing::SizeIs(1));

    // Messages of a blocked player are ignored.
    MsgData_sRelationList list;
    list.RelationCount = 1;
    list.RelationList = {engine::New<MsgData_sRelationVO>()};
    list.RelationList[0]->RoleID = speaker;
    // Relation types count from 1 and flag bits from 0, so type n is bit n - 1.
    list.RelationList[0]->RelationFlag = 1 << (RELATION_TYPE_BLACK - 1);
    Tell(NetMsgDef::S_FRIEND_RELATION_LIST, list);
    // A blocked whisper raises no event at all, and the talk keeps its three lines.
    EXPECT_TRUE(Say(speaker, CHAT_CHANNEL_WHISPER, "hello?").empty());
    EXPECT_EQ(chat.GetPrivateMessage(speaker)->size(), 3u);
}

TEST_F(Chat, TypedCodesBecomeEmojisAndLinks) {
    MsgData_sItemAdd add;
    add.UID = 1;
    add.ID = 20;
    add.Count = 1;
    add.Bag = ITEM_BAG_TYPE_COMMON;
    // Position 4 is what the code <0-4> refers to. Position 5 stays empty, so <0-5> leaves nothing
    // behind in the sent text.
    add.Pos = 4;
    Tell(NetMsgDef::S_ITEM_ADD, add);
    MapMgr::Instance().Line = 2;
    const std::string place = "4,1001,2,5,6";
    const std::string link = "<href param=" + place +
                             ",0><color=#00FF00>Village(5,6)</color></href><href param=" + place +
                             ",1><color=#00FF00>[CS.ChatData.1166.0]</color></href>";
    // Codes that can't be resolved differ in what remains: an unknown emoji or place stays as
    // typed, but an unknown item code is removed. Numbers beyond the range of an int count as
    // unknown. Blanks around the name of a map don't matter.
    const std::pair<std::string, std::string> cases[] = {
        {"{3}{7}{99999999999}", "<image name=Faces:smile,2.9/>{7}{99999999999}"},
        {"my <0-4> and <0-5>", "my <href param=2,20><color=#20EB6D>[Apple]</color></href> and "},
        {"<99999999999-1>", ""},
        {"( Village ,5,6)", link},
        {"(he) is at (Village,5,6)", "(he) is at " + link},
        {"( ,5,6)", "( ,5,6)"},
        {"(Village,5,99999999999)", "(Village,5,99999999999)"}};
    for (const auto& [typed, sent] : cases) EXPECT_EQ(ChatData::GetSendMessage(typed), sent);
    // The game that receives these texts accepts all of their markup.
    EXPECT_EQ(EscapeForbiddenMarkup(cases[1].second), cases[1].second);
    EXPECT_EQ(EscapeForbiddenMarkup(link), link);
    std::string many;
    for (int i = 0; i < 60; ++i) many += ChatData::GetSendMessage("{3}<0-4>");
    // These 60 pairs come to 4980 bytes, of which most are markup, and still pass whole. The limit
    // that cuts the hostile text to under 2000 bytes therefore can't simply count bytes.
    EXPECT_EQ(EscapeForbiddenMarkup(many), many);
}

TEST_F(Chat, NoticesAppearInConfiguredPlaces) {
    MapMgr::Instance();
    // "#" separates the parameters, and the first number of each tells its kind: 1 is a player,
    // whose server prefix is removed, and 2 is an item. The name "{2}" must not be filled in
    // again, and the surplus third parameter is ignored.
    Notice(1, " 1,0,[12]{2}#2,20#5,x ");
    EXPECT_EQ(Latest(CHAT_CHANNEL_WORLD), "! {2} has found Apple") << "a name is no place for anything";
    Notice(2, "");
    // A notice may carry a link of kind 101, which runs a script. The same link is refused in the
    // lines of other players.
    EXPECT_EQ(Global<std::vector<std::string>>("tips"),
              (std::vector<std::string>{"look<href param=101,OpenShop,7>here</href>"}));
    // This notice brings its whole text along. Parameters stand in braces within it, empty braces
    // vanish, and a brace that is never closed remains as text.
    Notice(ChatData::SpecialNoticeID, "{1,0,Anna} took {2,20}{}, {");
    EXPECT_EQ(Latest(CHAT_CHANNEL_SYSTEM), "Anna took Apple, {");
    // Emptying the log first makes sure that the 99 found below comes from the unknown notice.
    log.Take();
    Notice(99, "");
    EXPECT_THAT(testing::PrintToString(log.Take()), HasSubstr("99"));

    MsgData_sChatSysNotice notice;
    notice.ID = 5;
    EXPECT_TRUE(Tell(NetMsgDef::S_CHAT_SYSTEM_NOTICE, notice).empty());
    EXPECT_EQ(Global<std::vector<std::string>>("tips").back(), "no room");

    // From here on the script functions raise errors, which must neither stop the notice nor lose
    // its chat line.
    Run("for _, name in ipairs({'ShowTips', 'ShowNotice', 'GetQualityColor', 'GetChatParamValue'}) do"
        " Common[name] = function() error('in the script') end end");
    Notice(1, "1,0,Bo#2,20");
    EXPECT_EQ(Latest(CHAT_CHANNEL_WORLD), "! Bo has found Apple") << "the line does not need them";
    // Kind 44 is left to the script. If the script fails, the parameter itself is the result.
    EXPECT_EQ(ChatData::GetParamValue("44,1"), "44,1");
    log.Take();
    Run("Common.GetChatParamValue = nil");

    // Without a script function, parameters with no kind, an unreadable kind or too few fields
    // come back unchanged.
    for (const char* plain : {"Anna", "x,1", "2", "4,1,1001"}) EXPECT_EQ(ChatData::GetParamValue(plain), plain);
    Run("function Common.GetChatParamValue(text) return '<' .. text .. '>' end");
    EXPECT_EQ(ChatData::GetParamValue("44,1"), "<44,1>");
}

}  // namespace
}  // namespace QEND
