// The road of a player through the sample world, against its server and web site: update, login, a new role, the first
// map, and out again.
#include "PanelWorld.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "packer/Packer.h"
#include "scene/MapMgr.h"
#include "server/GameServer.h"
#include "web/WebSite.h"

namespace QEND {
namespace {

class Tour : public PanelWorld {
protected:
    template <class F>
    void Until(F&& done) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!done()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end)
                << runtime.ActiveScene() << testing::PrintToString(Problems());
            if (server) server->Step(0.05);
            Step(0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    void UntilShown(const std::string& panel) {
        SCOPED_TRACE(panel);
        Until([&] { return MainPanelMgr::Instance()->IsShow(panel); });
    }
    template <class T>
    T* Part(const std::string& panel, const std::string& path) {
        engine::Transform* part = MainPanelMgr::Instance()->GetPanel(panel)->GetTransform().FindChild(path);
        return part ? part->GetComponent<T>() : nullptr;
    }
    void Click(const std::string& panel, const std::string& path) {
        auto* button = Part<engine::Button>(panel, path);
        ASSERT_NE(button, nullptr) << path;
        button->onClick->Invoke();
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
};

TEST_F(Tour, FromTheLoginIntoAMapAndBack) {
    ASSERT_THAT(packer::Pack("sample/content", folder.Path(), &AddGameTypes).errors, testing::IsEmpty());
    engine::Shared<engine::Folders>().persistent = folder.Path();
    address = "http://127.0.0.1:" + std::to_string(web->Port());
    engine::files::Write(folder / "ConfigData/ClientSettingCfg.csv",
                         engine::Format("PacketKey={0}\nGameServerHost=127.0.0.1\nGameServerPort={1}\n"
                                        "Domain={2}\nResUpdateCdnUrl={2}/\nResUpdateHostUrl={2}/\n",
                                        packetKey, server->Port(), address));
    ASSERT_TRUE(engine::Shared<engine::Scenes>().Load("Start"));
    UntilShown("LoginPanel");
    Part<engine::InputField>("LoginPanel", "Frame/Account/Name")->SetText(" anna ");
    Click("LoginPanel", "Frame/Account/Enter");
    UntilShown("UIRoleSelect");
    Part<engine::InputField>("UIRoleSelect", "Frame/Create/Name")->SetText("Anna");
    Click("UIRoleSelect", "Frame/Create/Make");
    Until([&] { return Part<engine::Button>("UIRoleSelect", "Frame/Roles/Play")->Owner().ActiveInHierarchy(); });
    Click("UIRoleSelect", "Frame/Roles/Play");
    UntilShown("UIMain");
    EXPECT_EQ(MapMgr::Instance().GetCurSceneID(), 1001);
    EXPECT_EQ(Part<engine::Text>("UIMain", "Player/Name")->GetText(), "Anna");
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UIWaitDialog"));

    Click("UIMain", "FunctionBarHolder/Bag/Leave");
    Click("UICommonTk", "Frame/Ok");
    UntilShown("LoginPanel");

    // A server that is gone leaves the player where he can try again.
    web = nullptr;
    server = nullptr;
    Click("LoginPanel", "Frame/Account/Enter");
    UntilShown("UICommonTk");
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UIWaitDialog"));
}

}  // namespace
}  // namespace QEND
