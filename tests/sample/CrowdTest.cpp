// Several whole games on one server, in one map, fighting by themselves: who falls there, falls for everybody who looks
// on. CROWD_PLAYERS and CROWD_SECONDS make it a longer trial, and tell what happened:
//     CROWD_PLAYERS=10 CROWD_SECONDS=300 build/release/bin/test_sample --gtest_filter='Crowd.*'
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <set>
#include <thread>

#include "LogLines.h"
#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "packer/Packer.h"
#include "server/GameServer.h"
#include "server/WorldData.h"
#include "types.h"
#include "ui/MainPanelMgr.h"
#include "web/WebSite.h"

using namespace QEND;

namespace {

int Wish(const char* name, int usual) {
    const char* value = std::getenv(name);
    return value ? engine::ParseOr(value, usual) : usual;
}

// Leads a game from the login into the map and lets it fight there.
constexpr const char* lead = R"(
    local Hands, QEND = require "Lua/Hands", Native.QEND
    local walk = coroutine.create(function()
        Hands.Type("LoginPanel", "Frame/SignIn/Name", "{0}")
        Hands.Tap("LoginPanel", "Frame/SignIn/Enter")
        Hands.Tap("LoginPanel", "Frame/Account/Play")
        Hands.MakeRole("{0}", {1})
        Hands.Tap("UIRoleSelect", "Frame/Roles/Play")
        Hands.UntilInMap(1001)
        QEND.NetLogicGame.Instance:SendTeleportRequest(0, {2}, {3}, {4})
        Hands.UntilInMap({2})
        local fighter = QEND.CoreEntry.gAutoAIMgr
        while true do
            fighter.Config.Relive = true
            if not fighter.AutoFight then fighter.AutoFight = true end
            coroutine.yield()
        end
    end)
    function GoOn() assert(coroutine.resume(walk)) end
)";

struct Player {
    Player(const std::string& name, const std::string& packed) : name(name) {
        AddGameTypes(game.Types());
        auto& folders = game.Shared<engine::Folders>();
        folders.packaged = folders.applicationData = packed;
        folders.persistent = folder.Path();
        folders.cache = folder / "cache";
        EXPECT_TRUE(game.Shared<engine::Scenes>().Load("Start"));
    }
    ~Player() {
        engine::Runtime::Scope scope(game);
        game.Quit();
        game.Step(0);
    }

    void Step(double seconds) {
        engine::Runtime::Scope scope(game);
        game.Step(seconds);
        if (led) LuaMgr::Instance()->DoString("GoOn()");
        if (auto actors = CoreEntry::gActorMgr(); led && actors) {
            for (const auto& actor : actors->GetAllActors()) {
                if (actor && actor->IsDeath()) fallen.insert(actor->ServerID);
            }
        }
    }

    const std::string name;
    engine::TempFolder folder;
    engine::Runtime game;
    bool led = false;
    std::set<int64_t> fallen;  // whom its player has seen dead
    std::set<int64_t> due;     // whom he should have
};

class Crowd : public testing::Test {
protected:
    static constexpr double frame = 0.05;
    static constexpr const char* key = "0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8";

    Crowd() {
        EXPECT_THAT(packer::Pack("sample/content", packed.Path(), &AddGameTypes).errors, testing::IsEmpty());
        address = "http://127.0.0.1:" + std::to_string(web.Port());
        engine::files::Write(packed / "ConfigData/ClientSettingCfg.csv",
                             engine::Format("PacketKey={0}\nGameServerHost=127.0.0.1\nGameServerPort={1}\n"
                                            "Domain={2}\nResUpdateCdnUrl={2}/\nResUpdateHostUrl={2}/\n",
                                            key, server.Port(), address));
    }

    void Step() {
        server.Step(frame);
        SeeWhoFalls();
        for (const auto& player : players) player->Step(frame);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    template <class F>
    void Until(const char* what, F&& done) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
        while (!done()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end) << what;
            Step();
        }
    }
    void Join(const std::string& name, int job, const sample::Place& place) {
        players.push_back(std::make_unique<Player>(name, packed.Path()));
        Player& player = *players.back();
        Until("the login", [&] {
            engine::Runtime::Scope scope(player.game);
            return MainPanelMgr::Instance() && MainPanelMgr::Instance()->IsShow("LoginPanel");
        });
        if (HasFatalFailure()) return;
        engine::Runtime::Scope scope(player.game);
        LuaMgr::Instance()->DoString(engine::Format(lead, name, job, place.map, place.at.x, place.at.y));
        player.led = true;
    }

    const sample::Role* RoleOf(const Player& player) const {
        auto account = world.accounts.find(player.name);
        return account == world.accounts.end() || account->second.roles.empty() ? nullptr
                                                                                : &account->second.roles.front();
    }
    // Whoever has fallen since the last call is due to all who know of him.
    void SeeWhoFalls() {
        auto fell = [&](const sample::Being& being) {
            if (!being.dead) return void(dead.erase(being.id));
            if (!dead.insert(being.id).second) return;
            ++deaths;
            all.insert(being.id);
            if (!counts) return;
            for (const auto& player : players) {
                const sample::Role* role = RoleOf(*player);
                if (role && role->shown && (role == &being || std::ranges::binary_search(role->seen, being.id)))
                    player->due.insert(being.id);
            }
        };
        for (const sample::Map& map : world.maps) {
            for (const sample::Thing& thing : map.things) fell(thing);
            for (const sample::Role* role : map.roles) fell(*role);
        }
    }

    LogLines log;
    engine::TempFolder packed;
    sample::World world{"sample/server/data"};
    sample::GameServer server{world, *PacketUtil::FromSetting(key)};
    sample::WebSite site{"sample/web/data"};
    std::string address;
    sample::HttpServer web{server.Loop(), "127.0.0.1", 0,
                           [this](const sample::HttpRequest& request) { return site.Answer(request, address); }};
    std::vector<std::unique_ptr<Player>> players;
    std::set<int64_t> dead, all;
    int deaths = 0;
    bool counts = true;  // no longer for what nobody may have heard of yet
};

TEST_F(Crowd, AllSeeTheSameDeaths) {
    const int count = Wish("CROWD_PLAYERS", 3), seconds = Wish("CROWD_SECONDS", 30);
    const sample::Place place{1003, {42, 24}, 0};
    sample::Map& map = *world.FindMap(place.map);
    for (int i = 0; i < count && !HasFatalFailure(); ++i) Join(engine::Format("Fighter{0}", i), i % 4 + 1, place);
    Until("the map", [&] {
        return std::ranges::all_of(players, [&](const auto& player) {
            const sample::Role* role = RoleOf(*player);
            return role && role->map == &map && role->shown;
        });
    });
    ASSERT_FALSE(HasFatalFailure());

    for (double time = 0; time < seconds; time += frame) Step();
    counts = false;
    for (double time = 0; time < 2; time += frame) Step();  // the last news arrive
    EXPECT_GT(deaths, 0);
    for (const auto& player : players) {
        std::vector<int64_t> missed;
        std::ranges::set_difference(player->due, player->fallen, std::back_inserter(missed));
        EXPECT_THAT(missed, testing::IsEmpty()) << player->name << " has not seen them fall";
        EXPECT_TRUE(std::ranges::includes(all, player->fallen)) << player->name << " sees somebody dead who lives";
        if (std::getenv("CROWD_SECONDS"))
            std::printf("%s: %zu of %zu deaths\n", player->name.c_str(), player->due.size() - missed.size(),
                        player->due.size());
    }
    if (std::getenv("CROWD_SECONDS")) std::printf("%d deaths in %d seconds\n", deaths, seconds);
    for (const std::string& line : log.Take()) EXPECT_FALSE(line.starts_with("E ") || line.starts_with("X ")) << line;
    while (!players.empty()) players.pop_back();  // the last game first
}

}  // namespace
