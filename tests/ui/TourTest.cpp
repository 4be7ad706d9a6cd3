// The way of a player through the sample world, against its server and web site: update, login, roles, maps and out
// again, as the world's own tour takes it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "Reach.h"
#include "engine/io/Preferences.h"
#include "net/NetMsgDef.h"
#include "net/msg/Login.h"
#include "net/msg/SceneObject.h"
#include "platform/StandInHost.h"
#include "sample/SampleGame.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

// Plays the sample game against its own server and checks what the server was asked for on the
// way. The fixture hooks into world->onRequest, where StepOf turns requests that lead to another
// screen into short texts in steps. Two of the tests switch on Tour, which then plays by itself
// while game.Until runs the game until its condition holds. The device, the language and the
// tour's options are set before that run begins. The last test plays without the tour: it types
// and taps itself after server and web site are gone.
class TourTest : public testing::Test {
protected:
    TourTest() {
        game.world->testers = {"*"};
        game.world->onRequest = [this](int16_t cmd, const MsgData* request) {
            // Requests without a name are dropped here, so steps holds only the route and can be
            // compared as a whole.
            if (std::string step = StepOf(cmd, request); !step.empty()) steps.push_back(step);
        };
    }

    // Returns a short name for a request that leads to another screen; empty for other requests.
    static std::string StepOf(int16_t cmd, const MsgData* request) {
        // The casts below are unchecked: the command number alone tells which struct the request
        // is. A new case must name exactly the struct that is sent with its command.
        switch (cmd) {
            case NetMsgDef::C_LOGIN:
                return "log in " + std::string(static_cast<const MsgData_cLogin*>(request)->Account);
            case NetMsgDef::C_CREATEROLE:
                return "make " + std::string(static_cast<const MsgData_cCreateRole*>(request)->RoleName);
            case NetMsgDef::C_ENTERGAME:
                return "play";
            case NetMsgDef::C_TELEPORT:
                return "to map " + std::to_string(static_cast<const MsgData_cTeleport*>(request)->MapID);
            case NetMsgDef::C_MAINPLAYERENTERSCEN:
                return "in the map";
            case NetMsgDef::C_STRUCT_DEF:
                return "through a portal";
            case NetMsgDef::C_DominateRouteChallenge:
                return "into the mine";
            case NetMsgDef::C_ActivityEnter:
                return "to the bear";
            case NetMsgDef::C_REVIVE:
                return "get up";
            case NetMsgDef::C_LEAVE_GAME:
                return "leave";
            default:
                return "";
        }
    }

    SampleGame game;
    // Members are built in the order of their declaration, so this has to stay below game, whose
    // runtime it uses. It is also destroyed before game.
    engine::Runtime::Scope scope{game.runtime};
    std::vector<std::string> steps;  // the steps that the server was asked for
};

// The order in which the server answers, and the player's phone and language.
struct Journey {
    const char* order;
    // A cutout of 0 means that none is reported to the host.
    int32_t width, height, cutout;
    engine::Orientation held;
    const char* language;
};
class WholeTour : public TourTest, public testing::WithParamInterface<Journey> {};

TEST_P(WholeTour, CompletesWithoutErrorsOrUnreachableButtons) {
    const Journey& journey = GetParam();
    game.server->SetDelivery(sample::Delivery::Parse(journey.order));
    auto& device = engine::Shared<engine::Device>();
    device.screenWidth = journey.width;
    device.screenHeight = journey.height;
    device.Turn(journey.held);
    if (journey.cutout > 0) StandInHost::SetDisplayCutout("300|" + std::to_string(journey.cutout));
    engine::Shared<engine::Preferences>().SetText("Localisation.Language", journey.language);
    Tour& tour = Tour::Instance();
    tour.wanted = true;
    Reach reach(static_cast<float>(journey.cutout));
    std::string screen;
    game.Until(
        "the end of the tour",
        [&] {
            // Until asks this condition again and again, but a screen is examined only when its
            // name differs from the last one. The assignment inside the call remembers the new
            // name.
            if (screen != tour.ScreenName()) reach.Look(screen = tour.ScreenName());
            return game.runtime.Ended();
        },
        100000);
    // On failure, the name of the screen where the tour stopped is printed.
    EXPECT_TRUE(tour.HasSucceeded()) << tour.ScreenName();
    EXPECT_EQ(reach.Faults(), "");
    EXPECT_THAT(game.log.TakeErrors(), testing::IsEmpty());  // wherever they come from
    // The player may fall in his first fights, too.
    auto boss = std::ranges::find(steps, "to map 1004");
    // Takes out 'get up' only before the first 'to map 1004', as the number of earlier falls may
    // vary. The one after it stays and is expected below. If that map was never reached, boss is
    // the end of the list and the comparison fails anyway.
    steps.erase(std::remove(steps.begin(), boss, "get up"), boss);
    // The order is exact, repeated entries included. One step more, less or elsewhere fails the
    // test, so a change to the tour's route has to be repeated here.
    EXPECT_THAT(steps, testing::ElementsAre("log in tour", "make Anna", "play", "in the map", "through a portal",
                                            "in the map", "to map 1001", "in the map", "into the mine", "in the map",
                                            "in the map", "to the bear", "in the map", "in the map", "to map 1004",
                                            "in the map", "get up", "through a portal", "in the map", "leave",
                                            "make Ben", "play", "in the map", "log in somebody else"));
    // The settings that were changed on the way are kept.
    const auto& preferences = engine::Shared<engine::Preferences>();
    // The fallback of 1 differs from the expected 0, so a setting that was never stored can't
    // pass.
    EXPECT_EQ(preferences.GetInt("B_AUDIO", 1), 0);
    EXPECT_EQ(preferences.GetInt("PicSetting"), 3);
    // The journey that starts in Chinese proves the switch, as the other two start in English.
    EXPECT_EQ(MyLoc::CurrentLanguage(), "English");
}

// The first two journeys hold the same wide phone in opposite directions, so the cutout lies on
// different sides. The third has a 4:3 screen without cutout, and a server that answers in a less
// orderly way.
INSTANTIATE_TEST_SUITE_P(Journeys, WholeTour,
                         testing::Values(Journey{"", 2400, 1080, 90, engine::Orientation::LandscapeLeft, "Chinese"},
                                         Journey{"", 2400, 1080, 90, engine::Orientation::LandscapeRight, "English"},
                                         Journey{"burst,late,shuffle", 1024, 768, 0, engine::Orientation::LandscapeLeft,
                                                 "English"}));

// `./play --skills all`: players learn their better skills on the way, and some monsters beat the warrior.
TEST_F(TourTest, EveryPlayerAndMonsterSkillIsShown) {
    Tour& tour = Tour::Instance();
    tour.wanted = true;
    tour.skills = "all";
    // Names are gathered all along the way, because at the end only the last screen could still be
    // asked for. The set keeps each name once, however often the condition runs.
    std::set<std::string> screens;
    game.Until(
        "the end of the tour",
        [&] {
            screens.insert(tour.ScreenName());
            return game.runtime.Ended();
        },
        100000);
    EXPECT_TRUE(tour.HasSucceeded()) << tour.ScreenName();
    for (const char* last : {"Dance of blades 2033 at 2.00", "Harpoon 2042 at 2.00", "Bite 1101 at 2.00",
                             "Burning ground 1110 at 5.00", "Cold kiss 1113 at 2.00"})
        EXPECT_THAT(screens, testing::Contains(last));
}

TEST_F(TourTest, UnreachableServerAllowsAnotherLoginAttempt) {
    // The panel manager may not exist in the first frames, so it is checked before it is used. The
    // later conditions can rely on it.
    game.Until("the login", [] { return MainPanelMgr::Instance() && MainPanelMgr::Instance()->IsShow("LoginPanel"); });
    // Server and web site go away only now, since the way to the login panel needs them.
    game.web = nullptr;
    game.server = nullptr;
    game.Type("LoginPanel", "Frame/SignIn/Name", "anna");
    game.Tap("LoginPanel", "Frame/SignIn/Enter");
    // The second round shows that the first failure left the button usable and that the message
    // comes up again.
    for (int attempt = 0; attempt < 2; ++attempt) {
        game.Tap("LoginPanel", "Frame/Account/Play");
        game.Until("the message", [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); });
        // The waiting dialog has to be gone once the message is there, or the player would be
        // stuck behind it.
        EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UIWaitDialog"));
        game.Tap("UICommonTk", "Frame/Single");
    }
}

}  // namespace
}  // namespace QEND
