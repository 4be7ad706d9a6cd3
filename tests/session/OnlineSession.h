// A whole client without panels, with scripts of the test's own, that plays against sample servers in the same process.
#pragma once

#include "Threads.h"
#include "config/ClientSetting.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "engine/object/RealSeconds.h"
#include "net/MsgInfo.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "res/PackedContent.h"
#include "scene/MapMgr.h"
#include "server/GameServer.h"
#include "session/Account.h"
#include "session/NetLogicGame.h"
#include "types.h"

namespace QEND {

class OnlineSession : public PackedContent {
protected:
    OnlineSession() {
        engine::Shared<engine::Folders>().persistent = folder.Path();
        AddGameTypes(runtime.Types());
        Pack({{"Lua/main.lua", ""}, {"Effect/glow.template", "{}"}});
        ClientSetting::Instance().ReloadClientBackstage("PacketKey=" + packetKey);
        Run(R"(
            Q = Native.QEND
            E = Q.GameEvent
            game = Q.NetLogicGame.Instance
            account = Q.Account.Instance
            function On(event, f) Q.CoreEntry.gEventMgr:AddListener(event, f, false) end
            tips = {}
            t_map = {[0] = {}, [1001] = {}, [1002] = {}, [2001] = {}}
            Common = {ShowTips = function(text) tips[#tips + 1] = text end}
        )");
        log.Take();
    }

    static void Run(const std::string& script) { CoreEntry::gLuaMgr()->DoString(script); }
    template <class T>
    static T Global(const std::string& path) {
        return CoreEntry::gLuaMgr()->Globals()->GetPath<T>(path);
    }

    void Frame(double seconds = 0.1) {
        for (auto* one : {server.get(), crossServer.get()}) {
            if (one) one->Step(seconds);
        }
        engine::SkipRealTime(seconds);
        runtime.Step(seconds);
    }
    // Runs frames until `condition` returns true; fails after 20 real seconds. The sockets between client and server
    // need real time.
    template <class F>
    [[nodiscard]] bool Until(F&& condition) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) {
                ADD_FAILURE() << "waited in vain; logged since: " << testing::PrintToString(log.Take());
                return false;
            }
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            LetOthersRun();
        }
        return true;
    }

    void StartServers() {
        MapMgr::Instance().Init();  // outside of maps the client doesn't reconnect
        server = std::make_unique<sample::GameServer>(world, util);
        crossServer = std::make_unique<sample::GameServer>(world, util);
    }
    // Starts the servers and connects the client, without a login.
    void Connect() {
        StartServers();
        CoreEntry::gEventMgr()->AddListener(GE_CONNECTINFO, [this](GameEvent, EventParameter* parameter) {
            isConnected = isConnected || parameter->intParameter == NetMgr::connectedlogin_Successfull;
        });
        NetLogicGame::Instance().connectGame("127.0.0.1", server->Port());
        ASSERT_TRUE(Until([&] { return isConnected && !server->Clients().empty(); }));
    }

    const std::string packetKey = "0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8";
    const PacketUtil util = *PacketUtil::FromSetting(packetKey);
    sample::World world{"sample/content"};
    bool isConnected = false;  // the game has been told that it is connected
    std::unique_ptr<sample::GameServer> server, crossServer;
};

// Calls a handler or a request by its name, as scripts do.
template <class... A>
void CallSession(const std::string& name, const A&... arguments) {
    const engine::Member* member = engine::TypeOf<NetLogicGame>().Find(name);
    ASSERT_TRUE(member) << name;
    engine::Value values[] = {engine::Value(), engine::Value(engine::ToValue(arguments))...};
    engine::TypeInfo::Call(*member, static_cast<engine::Record*>(&NetLogicGame::Instance()),
                           std::span(values).subspan(1));
}

}  // namespace QEND
