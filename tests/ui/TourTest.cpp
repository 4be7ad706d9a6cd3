// The road of a player through the sample world, against its server and web site: update, login, roles, maps and out
// again, as the world's own tour takes it.
#include "PanelWorld.h"
#include "engine/io/Preferences.h"
#include "engine/scene/Scenes.h"
#include "net/NetMsgDef.h"
#include "net/msg/Login.h"
#include "net/msg/SceneObject.h"
#include "packer/Packer.h"
#include "server/GameServer.h"
#include "start/Tour.h"
#include "ui/MyLoc.h"
#include "web/WebSite.h"

namespace QEND {
namespace {

class TourTest : public PanelWorld {
protected:
    void SetUp() override {
        ASSERT_THAT(packer::Pack("sample/content", folder.Path(), &AddGameTypes).errors, testing::IsEmpty());
        engine::Shared<engine::Folders>().persistent = folder.Path();
        address = "http://127.0.0.1:" + std::to_string(web->Port());
        engine::files::Write(folder / "ConfigData/ClientSettingCfg.csv",
                             engine::Format("PacketKey={0}\nGameServerHost=127.0.0.1\nGameServerPort={1}\n"
                                            "Domain={2}\nResUpdateCdnUrl={2}/\nResUpdateHostUrl={2}/\n",
                                            packetKey, server->Port(), address));
        world.onRequest = [this](int16_t cmd, const MsgData* request) {
            if (std::string step = StepOf(cmd, request); !step.empty()) way.push_back(step);
        };
        ASSERT_TRUE(engine::Shared<engine::Scenes>().Load("Start"));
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
            case NetMsgDef::C_STRUCT_DEF:
                return "through a portal";
            case NetMsgDef::C_REVIVE:
                return "get up";
            case NetMsgDef::C_LEAVE_GAME:
                return "leave";
            default:
                return "";
        }
    }

    template <class F>
    void Until(F&& done) {
        // Enough for the sanitizers on a busy machine.
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
        while (!HasFatalFailure() && !done()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end)
                << runtime.ActiveScene() << testing::PrintToString(Problems());
            if (server) server->Step(0.05);
            Step(0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    void UntilShown(const std::string& panel) {
        SCOPED_TRACE(panel);
        Until([&] { return MainPanelMgr::Instance() && MainPanelMgr::Instance()->IsShow(panel); });
    }
    void Tap(const std::string& panel, const std::string& path) {
        SCOPED_TRACE(path);
        Until([&] {
            engine::Transform* part = MainPanelMgr::Instance()->GetPanel(panel)->GetTransform().FindChild(path);
            return part && Tour::Instance().Tap(&part->Owner()).empty();
        });
        LetFramesPass();
    }
    // What was touched or typed takes effect.
    void LetFramesPass() {
        for (int frame = 0; frame < 3; ++frame) Step(0.05);
    }

    const std::string packetKey = "0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8";
    sample::World world{"sample/server/data"};
    std::unique_ptr<sample::GameServer> server =
        std::make_unique<sample::GameServer>(world, *PacketUtil::FromSetting(packetKey));
    sample::WebSite site{"sample/web/data"};
    std::string address;
    std::unique_ptr<sample::HttpServer> web = std::make_unique<sample::HttpServer>(
        server->Loop(), "127.0.0.1", 0,
        [this](const sample::HttpRequest& request) { return site.Answer(request, address); });
    std::vector<std::string> way;  // what the server was asked for
};

class WholeTour : public TourTest, public testing::WithParamInterface<const char*> {};

TEST_P(WholeTour, LeadsThroughTheWholeGame) {
    server->SetDelivery(sample::Delivery::Parse(GetParam()));
    Tour& tour = Tour::Instance();
    tour.wanted = true;
    Until([&] { return runtime.Ended(); });
    EXPECT_TRUE(tour.Through()) << tour.Screen();
    EXPECT_THAT(Problems(), testing::Each(testing::StartsWith("W ")));  // no errors, wherever they come from
    // He may fall in his first fights, too.
    auto boss = std::ranges::find(way, "to map 1004");
    way.erase(std::remove(way.begin(), boss, "get up"), boss);
    EXPECT_THAT(way,
                testing::ElementsAre("log in tour", "make Anna", "play", "in the map", "through a portal", "in the map",
                                     "to map 1004", "in the map", "get up", "through a portal", "in the map", "leave",
                                     "make Ben", "play", "in the map", "log in somebody else"));
    // What was chosen on the way is kept.
    const auto& kept = engine::Shared<engine::Preferences>();
    EXPECT_EQ(kept.GetInt("B_AUDIO", 1), 0);
    EXPECT_EQ(kept.GetInt("PicSetting"), 3);
    EXPECT_EQ(MyLoc::CurrentLanguage(), "English");
}

INSTANTIATE_TEST_SUITE_P(Orders, WholeTour, testing::Values("", "burst,late,shuffle"));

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
