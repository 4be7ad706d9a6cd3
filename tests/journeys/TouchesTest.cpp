// The requests that the server gets when buttons are touched in a hurry.
#include <gmock/gmock.h>

#include "core/LuaMgr.h"
#include "data/GuildData.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "net/MsgInfo.h"
#include "net/NetMsgDef.h"
#include "net/msg/Guild.h"
#include "net/msg/Social.h"
#include "sample/SampleGame.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Letters.h"

namespace QEND {
namespace {

using testing::SizeIs;

class Touches : public testing::Test {
protected:
    Touches() {
        game.Enter("Anna", 1);
        sample::SetAttributes(*game.role, {{eaLevel, 18}});
        sample::AddPrivateAttributes(*game.role, {{eaUnbindGold, 90000}});
        Wait(1);
        game.world->onRequest = [this](int16_t cmd, const MsgData*) {
            for (const char* watched : watchedRequests) {
                if (MsgName(cmd).starts_with(watched)) asked.emplace_back(watched);
            }
        };
    }

    void Wait(double seconds) {
        for (int frames = static_cast<int>(seconds * 30); frames > 0; --frames) game.Step();
    }
    void Open(const std::string& script) {
        LuaMgr::Instance()->DoString("panels = Native.QEND.MainPanelMgr.Instance " + script);
        Wait(2);
        asked.clear();
    }
    // Founds a guild, and opens a page of what the player can do there.
    void OpenGuildPage(const std::string& number) {
        LuaMgr::Instance()->DoString("Native.QEND.GuildData.Instance:SendCreateGuildRequest('Owls', '')");
        Wait(1);
        Open(openGuild);
        game.Tap("UIPeople", "Frame/Pages/" + number);
    }
    engine::Vec2 PlaceOf(const std::string& panel, const std::string& path) {
        return engine::RectTransform::GetOrConvert(
                   MainPanelMgr::Instance()->GetPanel(panel)->GetTransform().FindChild(path)->Owner())
            .MiddleOnScreen();
    }
    // Touches a place of the screen, whatever lies there by then.
    void Touch(engine::Vec2 place) {
        auto& input = engine::Shared<engine::Input>();
        input.ReportTouch(0, engine::TouchPhase::Began, place);
        Wait(0.07);
        input.ReportTouch(0, engine::TouchPhase::Ended, place);
        Wait(0.07);
    }

    // Touches a button of an open panel, and its place again: `gap` seconds after its work, which takes `workSeconds`.
    void TouchTwice(const std::string& panel, const std::string& button, double workSeconds, double gap) {
        const engine::Vec2 place = PlaceOf(panel, button);
        Touch(place);
        Wait(workSeconds + gap);
        Touch(place);
        Wait(1.5);
    }

    static constexpr double gaps[] = {0.1, 0.3, 0.5};
    static constexpr const char* openGuild = "panels:ShowDialog('UIPeople'):GetEnvTable().OpenAt(3, 0)";
    const std::vector<const char*> watchedRequests{"C_GUILD_AID_BAP",       "C_GUILD_CONTRIBUTE", "C_RIDE_LEVEL_UP",
                                                   "C_FRIEND_APPROVE",      "C_GetMailItem",      "C_SPLIT_ITEM",
                                                   "C_MAGICKEYSTARLEVELUP", "C_GUILD_REWARD"};
    SampleGame game{"t_guest = {}"};
    std::vector<std::string> asked;
};

TEST_F(Touches, SecondTouchTriggersNoOtherAction) {
    OpenGuildPage("2");  // with the button for other aid; the window keeps the page
    game.server->SetDelivery({.delay = 0.5});
    const struct {
        const char *open, *panel, *button;
        std::vector<std::string> asks;
        double fills = 0;  // seconds that a bar takes before
    } cases[] = {
        {openGuild, "UIPeople", "Frame/Buttons/5", {"C_GUILD_AID_BAP"}},  // asks whether he takes the new aid
        {openGuild, "UIPeople", "Frame/Buttons/6", {}},                   // wants to know whether he means it
        {"panels:ShowDialog('UIRide')", "UIRide", "Frame/Train", {"C_RIDE_LEVEL_UP"}},
        {"panels:ShowDialog('UIMagicKey')", "UIMagicKey", "Frame/Train", {"C_MAGICKEYSTARLEVELUP"}, 0.7},
    };
    for (const double gap : gaps) {
        for (const auto& one : cases) {
            SCOPED_TRACE(one.panel + std::string(" ") + one.button + " after " + std::to_string(gap));
            Open(one.open);
            TouchTwice(one.panel, one.button, one.fills, gap);
            EXPECT_EQ(asked, one.asks);
            if (GuildData::Instance().TempAidAttr) GuildData::Instance().SendAidOPRequest(0);
            Open("for _, panel in ipairs {'UICommonTk', '" + std::string(one.panel) +
                 "'} do if panels:IsShow(panel) then panels:HideDialog(panel, true) end end");
        }
    }
}

TEST_F(Touches, SecondTouchDoesNotAnswerNextFriendRequest) {
    game.server->SetDelivery({.delay = 0.5});
    int64_t stranger = 1000;
    for (const double gap : gaps) {
        for (int i = 0; i < 2; ++i) {
            MsgData_sAddFriendApply request;
            request.RoleID = ++stranger;
            request.RoleName = "S" + std::to_string(stranger);
            game.role->client->Send(NetMsgDef::S_FRIEND_ADD_APPLY, request);
        }
        Wait(2);
        TouchTwice("UIAsk", "Frame/Yes", 0, gap);
        EXPECT_THAT(asked, testing::ElementsAre("C_FRIEND_APPROVE")) << gap;
        asked.clear();
        LuaMgr::Instance()->DoString("require('Lua/Model/People').Reset()");
        Open("if panels:IsShow('UIAsk') then panels:HideDialog('UIAsk', true) end");
    }
}

// A touch on its way to another button doesn't answer the offer that comes meanwhile.
TEST_F(Touches, AidOfferIsAnsweredOnlyInItsQuestion) {
    OpenGuildPage("2");
    game.server->SetDelivery({.delay = 0.5});
    for (const double gap : {1.2, 0.2}) {
        Open(openGuild);
        const engine::Vec2 otherAid = PlaceOf("UIPeople", "Frame/Buttons/5");
        const engine::Vec2 betterAid = PlaceOf("UIPeople", "Frame/Buttons/6");
        Touch(otherAid);
        Wait(gap);
        Touch(betterAid);
        Wait(1.5);
        EXPECT_TRUE(GuildData::Instance().TempAidAttr) << "a second touch after " << gap;
        if (gap < 0.5) {  // the question about better aid was there first, so the offer waits on its line
            game.Tap("UICommonTk", "Frame/Cancel");
            game.Tap("UIPeople", "Frame/Buttons/12");
        }
        game.Tap("UICommonTk", "Frame/Ok");
        Wait(1.5);
        EXPECT_FALSE(GuildData::Instance().TempAidAttr);
        EXPECT_THAT(asked, SizeIs(2)) << "for the offer, and to accept it";
    }
}

// The leader takes an officer's rights away while a finger is on its way to a button of the page "Manage". The page
// that comes in its place has the button for a gift there.
TEST_F(Touches, TouchForVanishedPageDoesNothing) {
    OpenGuildPage("3");
    sample::AddPrivateAttributes(*game.role, {{eaUnbindGold, 1000 - game.role->Get(eaUnbindGold)}});
    Wait(2);
    const engine::Vec2 letAllJoin = PlaceOf("UIPeople", "Frame/Buttons/9");
    MsgData_sChangeGuildPos demotion;
    demotion.MemGid = game.role->id;
    demotion.Pos = GUILD_POS_MEM;
    game.role->client->Send(NetMsgDef::S_GUILD_CHANGE_POS, demotion);
    Wait(0.15);
    Touch(letAllJoin);
    Wait(1);
    EXPECT_THAT(asked, SizeIs(0));
    Touch(letAllJoin);
    Wait(1);
    EXPECT_THAT(asked, testing::ElementsAre("C_GUILD_CONTRIBUTE"));
}

TEST_F(Touches, DeliberateTouchesAllCount) {
    game.server->SetDelivery({.delay = 0.04});
    for (int i = 0; i < 6; ++i)
        sample::SendLetter(*game.world, *game.role, {.title = "A", .text = "B", .items = {{1, 1}}});
    Open("panels:ShowDialog('UIPeople'):GetEnvTable().OpenAt(4, 0)");
    const engine::Vec2 take = PlaceOf("UIPeople", "Frame/Buttons/1");
    for (int i = 1; i <= 6; ++i) {
        Touch(PlaceOf("UIPeople", "Frame/List/container/" + std::to_string(i)));
        Touch(take);
    }
    Wait(1);
    EXPECT_THAT(asked, SizeIs(6));

    // Each touch counts, though the price changes each time.
    Open("panels:HideDialog('UIPeople', true) panels:ShowDialog('UIRide')");
    for (int i = 0; i < 5; ++i) Touch(PlaceOf("UIRide", "Frame/Train"));
    Wait(2);
    EXPECT_THAT(asked, SizeIs(5));

    game.role->items.clear();
    sample::Give(*game.world, *game.role, 110120001, 20);
    sample::SendBags(*game.world, *game.role);
    Open("panels:HideDialog('UIRide', true) panels:ShowDialog('UIBag')");
    Touch(PlaceOf("UIBag", "Frame/Grid/container/1"));
    const engine::Vec2 split = PlaceOf("UIBag", "Frame/Details/Split");
    for (int i = 0; i < 4; ++i) Touch(split);
    Wait(2);
    EXPECT_THAT(asked, SizeIs(4));
}

TEST_F(Touches, BrightenedButtonIsClickable) {
    LuaMgr::Instance()->DoString("Native.QEND.GuildData.Instance:SendCreateGuildRequest('Owls', '')");
    game.server->SetDelivery({.delay = 0.5});
    Wait(7);  // until it is known that the line is slow
    Open("panels:ShowDialog('UIPeople'):GetEnvTable().OpenAt(3, 0)");
    const char* path = "Frame/Buttons/1";  // the day's gold
    const auto* button =
        MainPanelMgr::Instance()->GetPanel("UIPeople")->GetTransform().FindChild(path)->GetComponent<engine::Button>();
    for (size_t touches = 1; touches <= 4; ++touches) {
        Touch(PlaceOf("UIPeople", path));
        EXPECT_THAT(asked, SizeIs(touches));
        EXPECT_TRUE(button->IsResting());
        game.Until("it hears again", [&] { return !button->IsResting(); });
    }
}

TEST_F(Touches, SecondEnterKeyStartsNoRole) {
    const auto shows = [](const char* panel) { return [=] { return MainPanelMgr::Instance()->IsShow(panel); }; };
    const auto press = [&] {
        for (const bool down : {true, false}) {
            engine::Shared<engine::Input>().ReportKey(engine::Key::Return, down);
            Wait(0.1);
        }
    };
    LuaMgr::Instance()->DoString("Native.QEND.MapMgr.Instance:EnterLoginScene()");
    game.Until("the login", shows("LoginPanel"));
    Wait(1);
    press();
    game.Until("his roles", shows("UIRoleSelect"));
    Wait(1);
    press();
    Wait(1);
    EXPECT_TRUE(shows("UIRoleSelect")());
    press();
    game.Until("the map", shows("UIMain"));
}

// A letter whose text has not come is asked for again.
TEST_F(Touches, UnansweredLetterIsRequestedAgain) {
    sample::SendLetter(*game.world, *game.role, {.title = "A", .text = "B"});
    Open("panels:ShowDialog('UIPeople'):GetEnvTable().OpenAt(4, 0)");
    int opened = 0;
    game.world->onRequest = [&](int16_t cmd, const MsgData*) { opened += cmd == NetMsgDef::C_OpenMail; };
    game.serves = false;
    for (int touch = 0; touch < 2; ++touch) {
        Touch(PlaceOf("UIPeople", "Frame/List/container/1"));
        Wait(11);
    }
    game.serves = true;
    Wait(1);
    EXPECT_EQ(opened, 2);
}

}  // namespace
}  // namespace QEND
