// The road of a player through the sample world, against its server and web site: update, login, roles, maps and out
// again, as the world's own tour takes it.
#include "SampleGame.h"
#include "engine/io/Preferences.h"
#include "net/NetMsgDef.h"
#include "net/msg/Login.h"
#include "net/msg/SceneObject.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

class TourTest : public SampleGame {
protected:
    void SetUp() override {
        world.onRequest = [this](int16_t cmd, const MsgData* request) {
            if (std::string step = StepOf(cmd, request); !step.empty()) way.push_back(step);
        };
        SampleGame::SetUp();
    }

    // The requests that lead from screen to screen.
    static std::string StepOf(int16_t cmd, const MsgData* request) {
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
            case NetMsgDef::C_LEAVE_GAME:
                return "leave";
            default:
                return "";
        }
    }

    std::vector<std::string> way;  // what the server was asked for
};

TEST_F(TourTest, LeadsThroughTheWholeGame) {
    Tour& tour = Tour::Instance();
    tour.wanted = true;
    Until([&] { return runtime.Ended(); });
    EXPECT_TRUE(tour.Through()) << tour.Screen();
    EXPECT_THAT(Problems(), testing::Each(testing::StartsWith("W ")));  // no errors, wherever they come from
    EXPECT_THAT(way, testing::ElementsAre("log in tour", "make Anna", "play", "in the map", "to map 1002", "in the map",
                                          "leave", "make Ben", "play", "in the map", "log in somebody else"));
    // What was chosen on the way is kept.
    const auto& kept = engine::Shared<engine::Preferences>();
    EXPECT_EQ(kept.GetInt("B_AUDIO", 1), 0);
    EXPECT_EQ(kept.GetInt("PicSetting"), 3);
    EXPECT_EQ(MyLoc::CurrentLanguage(), "English");
}

TEST_F(TourTest, AServerThatIsGoneLeavesThePlayerWhereHeCanTryAgain) {
    UntilShown("LoginPanel");
    web = nullptr;
    server = nullptr;
    Tap("LoginPanel", "Frame/SignIn/Name");
    Tour::Instance().Type("anna\n");
    LetFramesPass();
    Tap("LoginPanel", "Frame/SignIn/Enter");
    for (int attempt = 0; attempt < 2; ++attempt) {
        Tap("LoginPanel", "Frame/Account/Play");
        UntilShown("UICommonTk");
        EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UIWaitDialog"));
        Tap("UICommonTk", "Frame/Single");
    }
}

}  // namespace
}  // namespace QEND
