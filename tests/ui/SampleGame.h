// The sample world as a player has it, with its server and web site in the same process: all take their steps together,
// so that the game may run as fast as the machine can.
#pragma once

#include "PanelWorld.h"
#include "actor/ActorMgr.h"
#include "engine/scene/Scenes.h"
#include "packer/Packer.h"
#include "server/GameServer.h"
#include "start/Tour.h"
#include "web/WebSite.h"

namespace QEND {

class SampleGame : public PanelWorld {
protected:
    void SetUp() override {
        ASSERT_THAT(packer::Pack("sample/content", folder.Path(), &AddGameTypes).errors, testing::IsEmpty());
        engine::Shared<engine::Folders>().persistent = folder.Path();
        address = "http://127.0.0.1:" + std::to_string(web->Port());
        // The settings must be written before the Start scene is loaded. They carry the same
        // packet key as the server, and ports that are known only now because the servers are
        // already listening.
        engine::files::Write(folder / "ConfigData/ClientSettingCfg.csv",
                             engine::Format("PacketKey={0}\nGameServerHost=127.0.0.1\nGameServerPort={1}\n"
                                            "Domain={2}\nResUpdateCdnUrl={2}/\nResUpdateHostUrl={2}/\n",
                                            packetKey, server->Port(), address));
        ASSERT_TRUE(engine::Shared<engine::Scenes>().Load("Start"));
    }

    // The server goes first, so the game can meet its answers in the same frame. The short sleep
    // is real time, which sockets need however fast the game runs. A test may take the server
    // away.
    void Frame(double seconds = 0.05) {
        if (server) server->Step(seconds);
        Step(seconds);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    template <class F>
    void Until(F&& done) {
        // Enough for the sanitizers on a busy machine.
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
        // The condition is checked before any frame passes. A failed assertion only leaves this
        // function, so HasFatalFailure makes every later wait end at once instead of taking its
        // full time.
        while (!HasFatalFailure() && !done()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end)
                << runtime.ActiveScene() << testing::PrintToString(Problems());
            Frame();
        }
    }

    // A warrior, and the way into the world as her.
    sample::Role& MakeAnna(const sample::Place& place) {
        // The result refers into the list of roles and is good only until that list grows.
        sample::Account& account = world.accounts["anna"];
        account.name = "anna";
        account.guid = world.nextRole++;
        account.roles.push_back(world.MakeRole("Anna", 1));
        account.roles[0].place = place;
        return account.roles[0];
    }
    sample::Role& Anna() { return world.accounts.at("anna").roles[0]; }
    void EnterWorld() {
        UntilShown("LoginPanel");
        Tap("LoginPanel", "Frame/SignIn/Name");
        Tour::Instance().Type("anna\n");
        LetFramesPass();
        Tap("LoginPanel", "Frame/SignIn/Enter");
        Tap("LoginPanel", "Frame/Account/Play");
        UntilShown("UIRoleSelect");
        Tap("UIRoleSelect", "Frame/Roles/Play");
        UntilShown("UIMain");
        Until([] { return CoreEntry::gActorMgr()->MainPlayer; });
    }

    void UntilShown(const std::string& panel) {
        SCOPED_TRACE(panel);
        Until([&] { return MainPanelMgr::Instance() && MainPanelMgr::Instance()->IsShow(panel); });
    }
    void Tap(const std::string& panel, const std::string& path) {
        SCOPED_TRACE(path);
        // An empty answer from Tap means success; anything else is tried again in the next frame.
        // The panel itself must already exist, so wait with UntilShown first.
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
    // Members are built in this order and destroyed in reverse: the server uses the world, and the
    // web server runs on the loop of the game server. The address is read when a request comes,
    // after SetUp has filled it.
    sample::World world{"sample/server/data"};
    std::unique_ptr<sample::GameServer> server =
        std::make_unique<sample::GameServer>(world, *PacketUtil::FromSetting(packetKey));
    sample::WebSite site{"sample/web/data"};
    std::string address;
    std::unique_ptr<sample::HttpServer> web = std::make_unique<sample::HttpServer>(
        server->Loop(), "127.0.0.1", 0,
        [this](const sample::HttpRequest& request) { return site.Answer(request, address); });
};

}  // namespace QEND
