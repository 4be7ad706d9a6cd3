// Two whole games on one server, whose players get to know each other by touching what they see.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "core/CommonTools.h"
#include "core/LuaMgr.h"
#include "data/BagData.h"
#include "data/ChatData.h"
#include "data/FriendData.h"
#include "data/GuildData.h"
#include "data/MailDataMgr.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "engine/base/Find.h"
#include "engine/math/Random.h"
#include "net/msg/Player.h"
#include "sample/SampleGame.h"
#include "sample/WirePlayer.h"
#include "scene/MapMgr.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Growth.h"
#include "server/Hits.h"
#include "server/Maps.h"
#include "server/TeamBook.h"
#include "ui/MyLoc.h"
#include "ui/RichText.h"

namespace QEND {
namespace {

// Plays two games on one server and checks that what one player does arrives in the other's
// panels; the last test replaces the second game by bare connections. `Player` wraps a game and
// opens its runtime's scope around each access, because the `Instance()` objects belong to the
// game whose scope is open. Both games move on together when one of them steps. The server's roles
// lie in the host's world and can be changed or read directly, while the games hear of it by
// messages, so most steps end in a wait.
enum Tab { Friends = 1, Team, Guild, Letters };

// Holds a reference to its game, which must therefore outlive it: the tests declare the game
// first. Code that uses an `Instance()` without going through these methods has to open the scope
// of the right runtime itself.
class Player {
public:
    Player(SampleGame& game, const std::string& name, int job) : game(game), name(name) {
        engine::Runtime::Scope scope(game.runtime);
        game.Enter(name, job);
        sample::AddPrivateAttributes(*game.role, {{eaUnbindGold, 1000}});
    }
    int64_t Id() const { return game.role->id; }

    template <class F>
    void Until(const std::string& what, F&& done) {
        // The scope is opened for each check and closed again before the game steps on. So `done`
        // may use any `Instance()` and means this player's, and the name in the message tells
        // which of the two got stuck.
        game.Until(name + ": " + what, [&] {
            engine::Runtime::Scope scope(game.runtime);
            return done();
        });
    }
    void Run(const std::string& script) {
        engine::Runtime::Scope scope(game.runtime);
        CoreEntry::gLuaMgr()->DoString(script);
    }
    // Returns whether a script's expression is true.
    bool IsTrue(const std::string& expression) {
        engine::Runtime::Scope scope(game.runtime);
        // `and true or false` turns whatever the script yields into a real boolean: nil becomes
        // false and a function becomes true, so `Call(1001)` can be asked like this. The brackets
        // keep an expression with an `or` of its own together.
        return engine::FromValue<bool>(
            CoreEntry::gLuaMgr()->DoString("return (" + expression + ") and true or false").at(0));
    }
    void Tap(const std::string& panel, const std::string& path) {
        engine::Runtime::Scope scope(game.runtime);
        game.Tap(panel, path);
    }
    void Type(const std::string& panel, const std::string& path, const std::string& text) {
        engine::Runtime::Scope scope(game.runtime);
        game.Type(panel, path, text);
    }

    // Touches the button of this action in the window of people, with somebody chosen, or nobody if `id` is 0.
    void ChooseAction(Tab tab, int64_t id, const std::string& action) {
        Run(engine::Format("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIPeople'):GetEnvTable().OpenAt({0}, {1})",
                           int{tab}, id));
        std::string button;
        // A button's place depends on which actions are offered, so it is found by its label, and
        // looked for again until it appears. That covers actions which are offered only when a
        // message has come, such as accepting an alliance.
        Until(action, [&] {
            const engine::Transform& panel = MainPanelMgr::Instance()->GetPanel("UIPeople")->GetTransform();
            for (int place = 1; place <= 12; ++place) {
                button = "Frame/Buttons/" + std::to_string(place);
                const auto* label = CommonTools::FindComponent<engine::Text>(panel, button + "/Label");
                // A hidden button doesn't count, whatever its label says. Some callers pass a key
                // like `UI.People.Befriend` and others finished text like "Go together to Meadow",
                // so this relies on `MyLoc::Get` giving back text that is no key.
                if (label && label->Owner().ActiveInHierarchy() && label->GetText() == MyLoc::Get(action)) return true;
            }
            return false;
        });
        Tap("UIPeople", button);
        Run("Native.QEND.MainPanelMgr.Instance:HideDialog('UIPeople', true)");  // another one may lie before it by now
    }
    void WaitForText(const std::string& panel, const std::string& words) {
        Until(words, [&] {
            auto panels = MainPanelMgr::Instance();
            // Has to come before the text is read, as the panel may not be there yet. A panel
            // waited for here needs a `Frame/Text`, which is taken for granted.
            if (!panels->IsShow(panel)) return false;
            const auto* text =
                CommonTools::FindComponent<engine::Text>(panels->GetPanel(panel)->GetTransform(), "Frame/Text");
            return text->GetText().find(words) != std::string::npos;
        });
    }
    // Answers the question at the edge of the screen. Until then the player may go on with what he does.
    void AnswerQuestion(const std::string& question, bool yes = true) {
        WaitForText("UIAsk", question);
        engine::Runtime::Scope scope(game.runtime);
        // The question must leave the main panel on top, so other windows have to be closed before
        // this is called. Where one is meant to stay open, the tests touch `UIAsk` themselves.
        EXPECT_EQ(MainPanelMgr::Instance()->GetTopUI(false), MainPanelMgr::Instance()->GetPanel("UIMain"));
        game.Tap("UIAsk", yes ? "Frame/Yes" : "Frame/No");
    }
    // Asks the server's role and not the game's bag, so it is true as soon as the server has moved
    // the item, and needs no scope.
    bool HasItem(int32_t item) const { return engine::Contains(game.role->items, item, &sample::Item::id); }

    SampleGame& game;
    const std::string name;
};

// One long story, whose parts build on each other: the letter goes to the friend made at the
// start, the journeys need the team, and the alliance needs both guilds. A part that is moved or
// left out changes what the later ones find.
TEST(MultiplayerGames, SocialFeaturesWorkThroughPanels) {
    // Without guests: they would ask, too.
    SampleGame host("t_guest = {}");
    Player anna(host, "Anna", 2);
    // This game joins the host's server, so `host.world` holds both roles. It is declared after
    // the host and thus destroyed before it.
    SampleGame other(OnServerOf{host});
    Player bert(other, "Bert", 1);
    // The questions and labels are compared with English words further down.
    for (Player* player : {&anna, &bert}) player->Run("require('Lua/Settings').language.Set('English')");
    anna.Until("sees Bert", [&] { return CoreEntry::gActorMgr()->GetActorByServerID(bert.Id()) != nullptr; });

    anna.ChooseAction(Friends, bert.Id(), "UI.People.Befriend");
    bert.AnswerQuestion("Anna wants to be your friend");
    anna.Until("has a friend", [&] { return FriendData::Instance().IsFriend(bert.Id()); });

    // Her weapon stands in her line with all that belongs to it, and opens at a touch.
    anna.Run("require('Lua/Model/Chat').Say('Look: <1-0>')");
    std::string link;
    bert.Until("hears her", [&] {
        const auto lines = ChatData::Instance().GetMessages(CHAT_CHANNEL_WORLD).value_or(ChatData::Messages());
        if (lines.empty()) return false;
        const std::string& text = lines.front()->Text();
        const size_t begin = text.find("param=3,");
        if (begin == text.npos) return false;
        // Skips the six letters of `param=` and stops before the next `>`. From `param=3,42>` it
        // takes 10 - 0 - 6 = 4 letters, `3,42`, which is what `FollowLink` is given.
        link = text.substr(begin + 6, text.find('>', begin) - begin - 6);
        return true;
    });
    bert.Run("assert(require('Lua/Model/Chat').Latest(5):find('ItemIco:WoodenStaff'), 'hers, not one of his kind')");
    bert.Run("Common.FollowLink('" + link + "')");
    bert.Until("sees her weapon", [] { return MainPanelMgr::Instance()->IsShow("UIItemTip"); });
    bert.Tap("UIItemTip", "Frame/Close");

    // He hears at once that she asks, and answers when he has seen to his bag.
    bert.Run("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIBag')");
    anna.ChooseAction(Friends, bert.Id(), "UI.People.InviteTeam");
    // While the bag is open he gets just this hint. The question itself is answered after the bag
    // is closed, since `AnswerQuestion` wants the main panel on top.
    bert.WaitForText("TipShowUI", "Anna invites you to join");
    bert.Tap("UIBag", "Frame/Close");
    bert.AnswerQuestion("Anna invites you to join");

    // A question that can't wait comes while he talks to somebody, too.
    bert.Until("is in her team", [&] { return TeamData::Instance().IsInTeam(anna.Id()); });
    constexpr int32_t village = 1001, meadow = 1003;
    bert.Run("Native.QEND.NpcMgr.Instance:OpenNpcTk(1)");
    bert.Until("talks", [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); });
    anna.Run(engine::Format("Native.QEND.NetLogicGame.Instance:SendSecretTeamStart({0})", meadow));
    // Touched directly, because the talk is still open and `AnswerQuestion` would complain about
    // it.
    bert.Tap("UIAsk", "Frame/No");
    bert.Run("Native.QEND.MainPanelMgr.Instance:ShowPanel('UIMain')");
    anna.Until("the question ends", [] { return TeamData::Instance().DungeonId == 0; });

    // One refusal is enough to stay, and all have to agree to go.
    const struct {
        const char* question;
        int32_t map;
        bool goes;
    } journeys[] = {{"Go to Meadow with your team", meadow, false},
                    {"Go to Meadow with your team", meadow, true},
                    {"Go to Village with your team", village, true}};
    // Each journey starts where the one before has ended: the refusal leaves both in the village,
    // the second takes them to the meadow and the third back again. The parts below count on both
    // being in one place.
    for (const auto& journey : journeys) {
        const int32_t before = host.role->place.map;
        if (journey.map == meadow) {
            anna.ChooseAction(Team, 0, "Go together to Meadow");
            anna.Tap("UICommonTk", "Frame/Ok");  // she is asked, too: she goes there herself
        } else {                                 // the window offers no way back
            anna.Run(engine::Format("Native.QEND.NetLogicGame.Instance:SendSecretTeamStart({0})", journey.map));
        }
        bert.AnswerQuestion(journey.question, journey.goes);
        // After a refusal both already are where they should be, so the next wait would pass with
        // the question still open. This one makes sure that it has been settled first.
        anna.Until("the question ends", [] { return TeamData::Instance().DungeonId == 0; });
        for (Player* player : {&anna, &bert}) {
            // Looks at both sides: the game shows the new map and its main panel, and the server
            // knows that the map is loaded. Otherwise the next journey could begin in the middle
            // of the change.
            player->Until("is where he wants to be", [&] {
                return MapMgr::Instance().GetCurSceneID() == (journey.goes ? journey.map : before) &&
                       MainPanelMgr::Instance()->IsShow("UIMain") && player->game.role->hasLoadedMap;
            });
        }
    }
    // The leader decides whether she goes without a mate who can't come.
    other.role->fightsPlayers = true;
    // A fight with players ends some seconds after the last blow. One dated 1000 seconds ahead
    // keeps him in it for as long as the question takes, and the flag is cleared by hand
    // afterwards.
    other.role->foughtAt = host.world->now + 1000;
    anna.Run("Native.QEND.NetLogicGame.Instance:SendReqDominateRouteChallenge(1)");
    anna.AnswerQuestion("without Bert?", false);
    other.role->fightsPlayers = false;
    // A third is well below the half that is checked, so a little recovery on the way does no
    // harm. It is written into the server's role, and her game has to hear of it through the team.
    other.role->attributes[eaHp] = other.role->Get(eaMaxHp) / 3;
    anna.Until("sees how he is", [&] {
        const auto mate = TeamData::Instance().GetTeamRole(bert.Id());
        return mate->HP < mate->MaxHP / 2;
    });

    // He has opened the page for talks with one person, and chosen nobody yet: the first who writes to him is chosen.
    bert.Run("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIChat')");
    for (int frame = 0; frame < 30; ++frame) host.Step();  // it comes up
    bert.Tap("UIChat", "Frame/Tabs/Alone");
    anna.Run("require('Lua/Model/Chat').Say('psst', Native.QEND.ChatChannel.CHAT_CHANNEL_WHISPER, " +
             std::to_string(bert.Id()) + ", 'Bert')");
    bert.Until("hears her alone", [&] {
        const auto& chat = MainPanelMgr::Instance()->GetPanel("UIChat")->GetTransform();
        return chat.FindChild("Frame/Log/View/Lines")->GetComponent<RichText>()->GetText().find("psst") !=
               std::string::npos;
    });
    bert.Tap("UIChat", "Frame/Tabs/Alone");  // once more, and what he types still goes to her
    {
        engine::Runtime::Scope scope(other.runtime);
        // No field is named here, unlike in `Player::Type`. The words must go where the chat takes
        // them after the second touch on the tab, which is the point of this step.
        Tour::Instance().Type("yes?");
    }
    host.Step();
    bert.Tap("UIChat", "Frame/Say");
    anna.Until("hears him alone", [&] {
        // Before the first word there is no talk with him at all, and that counts as an empty one.
        const auto lines = ChatData::Instance().GetPrivateMessage(bert.Id()).value_or(ChatData::Messages());
        return !lines.empty() && lines.front()->Text() == "yes?";
    });
    bert.Run("Native.QEND.MainPanelMgr.Instance:HideDialog('UIChat', true)");

    // Each of them founds a guild, and the guilds become allies.
    for (auto [player, guild] : {std::pair(&anna, "Owls"), std::pair(&bert, "Foxes")}) {
        player->Run("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIPeople'):GetEnvTable().OpenAt(3, 0)");
        player->Type("UIPeople", "Frame/Field", guild);
        player->Tap("UIPeople", "Frame/Go");
        player->Until("founds a guild", [] { return GuildData::Instance().GuildID() != 0; });
        player->Tap("UIPeople", "Frame/Close");
    }
    int64_t owls = 0, foxes = 0;
    // The id is stored by the condition itself, since it can be read only within this player's
    // scope. Each of them needs the other's number for the alliance.
    anna.Until("has one", [&] { return (owls = GuildData::Instance().GuildID()) != 0; });
    bert.Until("has one", [&] { return (foxes = GuildData::Instance().GuildID()) != 0; });
    anna.ChooseAction(Guild, foxes, "UI.People.AskAlliance");
    // His button appears when her request has reached his game, and `ChooseAction` waits for that.
    bert.ChooseAction(Guild, owls, "UI.People.Accept");
    anna.Until("has an ally", [&] {
        const auto& ally = GuildData::Instance().AllianceInfo;
        return ally && ally->GuildName == "Foxes";
    });

    // A name that nobody has comes back into the field. A player who is found is selected.
    auto reads = [](const char* path, const char* text) {
        const engine::Transform& panel = MainPanelMgr::Instance()->GetPanel("UIPeople")->GetTransform();
        return CommonTools::FindComponent<engine::Text>(panel, path)->GetText() == text;
    };
    bert.Run("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIPeople'):GetEnvTable().OpenAt(1, 0)");
    bert.Type("UIPeople", "Frame/Field", "nobody");
    bert.Tap("UIPeople", "Frame/Go");
    bert.Until("has the name back", [&] { return reads("Frame/Field/Text", "nobody"); });
    // Written small on purpose: the search has to find "Anna" whatever the case of the letters.
    bert.Type("UIPeople", "Frame/Field", "anna");
    bert.Tap("UIPeople", "Frame/Go");
    bert.Until("finds Anna", [&] { return reads("Frame/About/Title", "Anna"); });
    bert.Tap("UIPeople", "Frame/Close");

    // A letter with a sword in it.
    constexpr int32_t steelSword = 3;
    ASSERT_TRUE(sample::Give(*host.world, *host.role, steelSword, 1));
    const int32_t slot = std::ranges::find(host.role->items, steelSword, &sample::Item::id)->pos;
    anna.Until("has a sword", [] { return BagData::Instance().GetItemNumber(ITEM_BAG_TYPE_COMMON, steelSword) > 0; });
    anna.ChooseAction(Friends, bert.Id(), "UI.People.Write");
    // The grid counts from 1 and the slots from 0. The wait above is needed, as the letter's
    // window can offer only what her game knows of.
    anna.Tap("UILetter", engine::Format("Frame/Grid/container/{0}", slot + 1));
    anna.Type("UILetter", "Frame/Words", "For you");
    anna.Tap("UILetter", "Frame/Send");
    int64_t letter = 0;
    bert.Until("gets a letter", [&] {
        const auto& mails = MailDataMgr::Instance();  // others may write to him, too
        for (int64_t id : mails.GetMail()) {
            // Takes a letter that has an item with it and passes over plain ones. If there were
            // several, the last in the list would win.
            if (mails.GetMailVo(id)->item == 1) letter = id;
        }
        return letter != 0;
    });
    // On this tab the id is that of a letter, as it was that of a guild above.
    bert.ChooseAction(Letters, letter, "UI.People.Take");
    bert.Until("has the sword", [&] { return bert.HasItem(steelSword); });
    EXPECT_FALSE(anna.HasItem(steelSword));

    // A player who is alone in a team of his own can still say yes.
    bert.ChooseAction(Team, 0, "UI.People.LeaveTeam");
    bert.Tap("UICommonTk", "Frame/Ok");
    // A team of two ends when one of them leaves, so she has none either and her next invitation
    // starts afresh.
    anna.Until("is alone", [] { return TeamData::Instance().TeamID == 0; });
    anna.ChooseAction(Friends, bert.Id(), "UI.People.InviteTeam");
    bert.Until("is asked again", [] { return MainPanelMgr::Instance()->IsShow("UIAsk"); });
    // The question stays open while he founds his own team, and his yes must then take him out of
    // that one and into hers.
    bert.ChooseAction(Team, 0, "UI.People.NewTeam");
    bert.Until("has his own team", [] { return TeamData::Instance().TeamID != 0; });
    bert.AnswerQuestion("Anna invites you to join");
    bert.Until("is in her team", [&] { return TeamData::Instance().IsInTeam(anna.Id()); });
    bert.Until("is not asked any more", [] { return !MainPanelMgr::Instance()->IsShow("UIAsk"); });

    bert.Run("Common.AskToLeave()");
    bert.Tap("UICommonTk", "Frame/Ok");
    bert.Until("is at the login", [] { return MainPanelMgr::Instance()->IsShow("LoginPanel"); });
    host.Step();
    // The server's role outlasts the logout, so it can still be asked. It is on no map any more
    // once the step above has passed.
    EXPECT_FALSE(other.role->map) << "nobody has to wait for who logs out";
}

// Both get the same order at the same time and would end on the same spot. After 12 seconds, or
// 360 steps, they have to stand more than 0.6 apart, and yet less than 3 from the miller.
TEST(MultiplayerGames, PlayersAtSameNpcDoNotOverlap) {
    SampleGame host("t_guest = {}");
    Player anna(host, "Anna", 2);
    SampleGame game(OnServerOf{host});
    Player bert(game, "Bert", 1);
    for (Player* player : {&anna, &bert}) {
        player->Run(
            "R = require('Lua/Model/QuestRun') "
            "for _, sign in ipairs(t_mapsign[1001]) do if sign.npc == 1 then R.Walk(sign, 1001) end end");
    }
    for (int frame = 0; frame < 12 * 30; ++frame) host.Step();
    const engine::Vec2 miller{34, 36}, one = host.role->place.at, other = game.role->place.at;
    EXPECT_GT(engine::Distance(one, other), 0.6f);
    for (const engine::Vec2& place : {one, other}) EXPECT_LT(engine::Distance(place, miller), 3);
}

// A player comes and goes, is ignored and heard again, and joins the team while the window of people is open.
TEST(MultiplayerGames, PeoplePanelUpdatesWhileOpen) {
    constexpr int32_t village = 1001, meadow = 1003, winterField = 1002;
    SampleGame host("t_guest = {} t_map[1003].things = {} t_map[1002].things = {}");
    Player anna(host, "Anna", 2);
    SampleGame other(OnServerOf{host});
    Player bert(other, "Bert", 1);
    // Moves the server's role and waits until the player's game has followed. What is checked
    // without waiting right after it depends on that.
    const auto enter = [&](Player& player, int32_t map) {
        sample::EnterMap(*host.world, *player.game.role, {map, {30, 22}, 0});
        player.Until("is there", [&] {
            return MapMgr::Instance().GetCurSceneID() == map && MainPanelMgr::Instance()->IsShow("UIMain") &&
                   player.game.role->hasLoadedMap;
        });
    };
    const auto open = [&](Tab tab) {
        anna.Run(engine::Format("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIPeople'):GetEnvTable().OpenAt({0}, 0)",
                                int{tab}));
    };
    const auto sees = [&](const std::string& expression) {
        anna.Until(expression, [&] { return anna.IsTrue(expression); });
    };
    // Puts helpers into her scripts for the expressions below. `Is` gives nil if Bert is not in
    // the tab's list, and otherwise whether his note is this one, so `== nil` means that he is
    // gone and not just that he is noted differently. `Deeds` joins the keys of the actions
    // offered for him in their order. `Call` gives the function behind the action that names the
    // map, or nil if there is none; its search takes the name literally.
    anna.Run("bert = " + std::to_string(bert.Id()) + R"(
        friends, MyLoc = Native.QEND.FriendData.Instance, Native.QEND.MyLoc
        local tabs = require "Lua/UI/People/Tabs"
        function Is(tab, note)
            for _, one in ipairs(tabs[tab].List()) do
                if one.id == bert then return one.note == MyLoc.Get("UI.People." .. note) end
            end
        end
        function Deeds()
            local keys = {}
            for place, deed in ipairs(require("Lua/UI/People/Persons").Actions(bert, "Bert")) do keys[place] = deed[1] end
            return table.concat(keys, " ")
        end
        function Call(map)
            for _, deed in ipairs(tabs[2].Actions()) do
                if deed[1]:find(t_map[map].name, 1, true) then return deed[2] end
            end
        end)");

    // Opened once for the steps up to the friends' page: the list has to follow his coming and
    // going by itself.
    open(Team);
    sees("Is(2, 'Near')");
    enter(bert, meadow);
    sees("Is(2, 'Near') == nil");
    enter(bert, village);
    sees("Is(2, 'Near')");
    bert.Run("Native.QEND.TeamData.Instance:SendCreateTeamRequest(0)");
    sees("Is(2, 'Near') == nil and #Native.QEND.TeamData.Instance.NearbyTeam == 1");
    // She sees his team also from her own, in which she is alone.
    sample::Role& cleo = host.world->accounts["Cleo"].roles.emplace_back(host.world->MakeRole("Cleo", 1));
    sample::JoinTeam(*host.world, cleo, *other.role);
    anna.Run("Native.QEND.TeamData.Instance:SendCreateTeamRequest(0)");
    sees("#require('Lua/UI/People/Tabs')[2].List() == 2");
    anna.Run("Native.QEND.TeamData.Instance:SendQuitRequest()");
    bert.Run("Native.QEND.TeamData.Instance:SendQuitRequest()");
    sees("Is(2, 'Near')");

    open(Friends);
    anna.Run("friends:SendAddBlackRequest(bert)");
    sees("Is(1, 'Ignored')");
    open(Team);
    open(Friends);  // asks for others than him
    sees("#friends.RecommendList == 0");
    for (int frame = 0; frame < 30; ++frame) host.Step();
    // The page has just been filled without him and is not opened again, so the end of the
    // ignoring alone has to bring him back.
    anna.Run("friends:SendRemoveRelationRequest(bert, Native.QEND.RelationType.RELATION_TYPE_BLACK)");
    sees("Is(1, 'Around')");

    // After an invitation no other button moves to the place of the one that was touched.
    anna.Run("before = Deeds()");
    anna.ChooseAction(Friends, bert.Id(), "UI.People.InviteTeam");
    bert.Tap("UIAsk", "Frame/Yes");
    sees("Native.QEND.TeamData.Instance:IsInTeam(bert)");
    // The invitation was the last button and is the only one missing now. If "A B Invite" was
    // offered before, it must be "A B" after, so a second touch in the same place can't hit
    // something else.
    EXPECT_TRUE(anna.IsTrue("before == Deeds() .. ' UI.People.InviteTeam'"));

    // A leader can call mates to her map if they may enter it.
    EXPECT_FALSE(anna.IsTrue("Call(1001)")) << "he is there";
    enter(bert, meadow);
    sees("Call(1001)");
    // `Call` only looks the action up; the second pair of brackets carries it out.
    anna.Run("Call(1001)()");
    bert.Tap("UIAsk", "Frame/Yes");
    bert.Until("comes", [&] { return other.role->place.map == village && other.role->hasLoadedMap; });
    sees("not Call(1001)");
    enter(anna, winterField);
    EXPECT_FALSE(anna.IsTrue("Call(1002)")) << "he is too young";
    // Nothing else has changed since the check above, so his level alone must make the action
    // appear, in a window that is already open.
    sample::SetAttributes(*other.role, {{eaLevel, 12}});
    sees("Call(1002)");
}

// Two players with an open window don't strike back after one stray blow, and neither do their pets.
TEST(MultiplayerGames, PlayersWithOpenPanelsDoNotStrikeBack) {
    SampleGame host("t_guest = {} t_map[1003].things = {}");
    Player anna(host, "Anna", 1);
    SampleGame game(OnServerOf{host});
    Player bert(game, "Bert", 1);
    sample::Role &one = *host.role, &other = *game.role;
    const auto wait = [&](double seconds) {
        for (int frame = 0; frame < seconds * 30; ++frame) host.Step();
    };
    for (Player* player : {&anna, &bert}) {
        player->game.role->pkMode = PKMode::PK_MODE_TEAM;
        sample::EnterMap(*host.world, *player->game.role, {1003, {player == &anna ? 30.0f : 31.5f, 20}, 0});
        player->Until("is there", [&] { return player->game.role->hasLoadedMap; });
        player->Run("Native.QEND.PlayerData.Instance:SendSetPKRuleRequest(1)");
        player->Run("Native.QEND.CoreEntry.gAutoAIMgr.AutoFight = false");
        player->Run("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIBag')");
    }
    wait(8);
    const double before = other.Get(eaHp);
    // The blow is dealt on the server, without her game having asked for it. What follows is then
    // up to the two games and the pets.
    sample::Hit(*host.world, one, other, host.world->data.skills.at(3000001));
    wait(2);
    EXPECT_LT(other.Get(eaHp), before);
    EXPECT_TRUE(one.fightsPlayers && other.fightsPlayers);
    // This is 8 seconds after the blow, and its fight has ended at 6. A blow struck back later
    // than 2 seconds after it would still keep the flags up.
    wait(6);  // a fight lasts 6 s after the last blow, and pets don't prolong it
    EXPECT_FALSE(one.fightsPlayers || other.fightsPlayers);
}

// Mates come and go, fall, change the map and lose their connection, all at once. In the end the game shows the team as
// the server has it.
TEST(MultiplayerGames, ShownTeamMatchesServer) {
    SampleGame host("t_guest = {} t_map[1003].things = {}");  // nobody there who strikes them
    Player anna(host, "Anna", 2);
    sample::World& world = *host.world;
    // The mates have no game of their own and write to the server directly, so their packets need
    // the same key as the host's.
    const PacketUtil util = *PacketUtil::FromSetting(host.packetKey);
    const std::vector<std::string> names = {"bert", "cleo", "dana", "ezra"};
    std::map<std::string, std::unique_ptr<WirePlayer>> mates;
    // Finds the role by name each time. It stays on the server when the connection is lost, so it
    // can be used for mates who are offline, too.
    auto role = [&](const std::string& name) -> sample::Role& { return world.accounts.at(name).roles.front(); };
    // A game reports by itself that it has loaded a map. For these mates it has to be sent by
    // hand, after entering the game and after each change of map.
    auto load = [&](const std::string& name) {
        mates.at(name)->Send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
    };
    for (const std::string& name : names) {
        auto& mate = mates[name] = std::make_unique<WirePlayer>(*host.server, util);
        mate->LogIn(name);
        mate->EnterGame(mate->CreateRole(name).ID);
        load(name);
    }

    // The fixed seed draws the same numbers in each run, so a failure can be looked for again.
    engine::Random random(7);
    int32_t largestTeam = 0;
    auto actRandomly = [&](const std::string& name) {
        sample::Role& mate = role(name);
        // The upper end is excluded, as the index into the four names below shows. Of the ten
        // numbers, 0 to 4 have an act each. The other five invite a mate who has no team and do
        // nothing for one who has.
        const int32_t action = random.Range(0, 10);
        if (!mate.client) {  // he comes back, most of the time
            MsgData_cReconnect back;
            back.Account = name;
            back.Cookie = world.accounts.at(name).cookie;
            back.Status = 1;
            back.RoleID = mate.id;
            // A lost connection is not taken up again: a new one replaces it and proves with the
            // account's cookie whose role it continues.
            mates[name] = std::make_unique<WirePlayer>(*host.server, util);
            mates[name]->Send(NetMsgDef::C_RECONNECT, back);
        } else if (action == 0) {
            // The role keeps its place in the team and is shown as offline. When it is this mate's
            // turn again, the missing client makes him reconnect.
            mate.client->Close("a cable is out");
        } else if (action == 1) {
            mates[name]->Send(NetMsgDef::C_TEAM_QUIT, MsgData_cTeamQuit());
        } else if (action == 2) {
            sample::EnterMap(world, mate, {mate.place.map == 1001 ? 1003 : 1001, {30, 22}, 0});
            load(name);
        } else if (action == 3) {
            mate.attributes[eaHp] = random.Range(1, 500);
        } else if (action == 4) {
            engine::Runtime::Scope scope(host.runtime);
            // Sent without asking whether she leads or he is in her team. The server has to cope
            // with that, and both sides must still agree afterwards.
            TeamData::Instance().SendTransferRequest(mate.id);
        } else if (mate.team == 0) {
            engine::Runtime::Scope scope(host.runtime);
            TeamData::Instance().SendInviteRequest(mate.id, 0);
            // The invitation has to reach the server before the yes to it, and the step gives it
            // the time.
            host.Step();
            MsgData_cTeamInviteApprove yes;
            yes.TeamID = anna.Id();
            yes.Operate = 1;
            mates[name]->Send(NetMsgDef::C_TEAM_INVITE_APPROVE, yes);
        }
    };
    auto compare = [&] {
        engine::Runtime::Scope scope(host.runtime);
        const TeamData& team = TeamData::Instance();
        EXPECT_EQ(team.TeamID, host.role->team);
        const char* words = "{0} map {1} online {2} captain {3}";
        // Sorted by id, so the order of the members doesn't matter. Both sides are put into the
        // same words, and a difference can be read from the failed comparison.
        std::map<int64_t, std::string> shown, onServer;
        for (const auto& member : team.Members) {
            shown[member->RoleID] =
                engine::Format(words, member->RoleName.Str(), member->MapID, int{member->Online}, int{member->TeamPos});
        }
        world.ForEachRole([&](const sample::Role& member) {
            // The first condition is needed when she has no team: her number is 0 then, and
            // everybody else without one would pass as her mate.
            if (!member.team || member.team != host.role->team) return;
            onServer[member.id] = engine::Format(words, member.name, member.place.map, int{member.client != nullptr},
                                                 int{member.id == member.team});
            const auto mate = team.GetTeamRole(member.id);
            const double recovers = member.Get(eaMaxHp) * 0.05;  // in the server's last step
            // A member missing from her game is not reported here, but by the comparison of the
            // two maps below.
            if (mate) {
                EXPECT_NEAR(mate->HP, member.Get(eaHp), recovers) << member.name;
            }
        });
        EXPECT_EQ(shown, onServer);
        largestTeam = std::max(largestTeam, static_cast<int32_t>(onServer.size()));
    };
    for (int32_t round = 0; round < 25; ++round) {
        for (int32_t acts = 0; acts < 6; ++acts) {
            actRandomly(names[static_cast<size_t>(random.Range(0, 4))]);
            // Steps after about half of the acts, so several of them can fall into one step of the
            // server.
            if (random.Range(0, 2)) host.Step();
        }
        for (int frame = 0; frame < 20; ++frame) host.Step();
        // Messages of the last step are still on their way.
        host.serves = false;
        for (int frame = 0; frame < 10; ++frame) host.Step();
        host.serves = true;
        compare();
        if (HasFailure()) break;
    }
    // If nobody had ever joined, the comparisons would have passed with next to nothing in them.
    // At least once there must have been three in the team.
    EXPECT_GE(largestTeam, 3);
}

}  // namespace
}  // namespace QEND
