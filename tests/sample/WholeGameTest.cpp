// The way through the sample world when the server falls silent, and when there is no end to it.
#include <unistd.h>

#include <fstream>

#include "actor/ActorMgr.h"
#include "sample/WholeGame.h"
#include "scene/MapMgr.h"
#include "session/NetLogicGame.h"

namespace QEND {
namespace {

// At each request on the way the connection stands and nobody answers: the player is told, and can ask once more.
TEST_F(WholeGame, ASilentServerStopsNobodyForEver) {
    auto meetsSilence = [&](const char* where, const std::function<void()>& ask) {
        SCOPED_TRACE(where);
        // The server stops before the touch, so the request cannot be answered early. It starts
        // again only after the wait dialog is gone, which shows that the client gave up by itself.
        serves = false;
        ask();
        StepUntil("to wait", [] { return Shows("UIWaitDialog"); });
        // Steps ten times as long as usual bring the client's time limit sooner.
        StepUntil("the message", [] { return Shows("UICommonTk") || Shows("TipShowUI"); }, 0.5);
        StepUntil("the end of the wait", [] { return !Shows("UIWaitDialog"); });
        serves = true;
        if (Shows("UICommonTk")) Tap("UICommonTk", "Frame/Single");
    };
    UpToTheLogin();
    meetsSilence("the login", [&] { Login(); });
    Login();
    UpToANewRole();
    meetsSilence("a new role", [&] { MakeRole(); });
    // The role is not asked for again: the request sent during the silence is answered once the
    // server runs.
    StepUntil("the late answer", [&] { return Part("UIRoleSelect", "Frame/Roles/Play")->ActiveInHierarchy(); });
    meetsSilence("the way into the map", [&] { EnterGame(); });
    StepUntil("the map", [] { return Shows("UIMain") && CoreEntry::gActorMgr()->MainPlayer; });
}

int64_t MemoryInUse() {
    // The second number in statm counts resident pages. If the file cannot be read, the result is
    // 0.
    int64_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

// MAP_CHANGES=200 in the environment takes a longer walk.
TEST_F(WholeGame, MapChangesLeaveNothingBehind) {
    UpToTheLogin();
    Login();
    UpToANewRole();
    MakeRole();
    EnterGame();
    auto arrive = [&](int32_t map) {
        StepUntil("map " + std::to_string(map), [&] {
            // Waiting for the player and at least five monsters makes the counts comparable, as
            // the map is then filled.
            return MapMgr::Instance().GetCurSceneID() == map && !MapMgr::Instance().Entering() && Shows("UIMain") &&
                   CoreEntry::gActorMgr()->MainPlayer && CoreEntry::gActorMgr()->GetAllMonsterActors().size() >= 5;
        });
    };
    arrive(1001);
    const char* wish = std::getenv("MAP_CHANGES");
    const int changes = wish ? std::atoi(wish) : 12;
    size_t objects = 0;
    int64_t memory = 0;
    for (int i = 0; i < changes; ++i) {
        bool first = i % 2 != 0;
        NetLogicGame::Instance().SendTeleportRequest(0, first ? 1001 : 1002, 30, first ? 30 : 6);
        arrive(first ? 1001 : 1002);
        // The first third is for warming up, rounded down to an even number so that the count is
        // taken on map 1001: 12 changes give 4, 200 give 66. Fewer than 6 changes give 0, and
        // nothing is noted. An odd number of changes would end on the other map.
        if (i + 1 == changes / 3 / 2 * 2) {
            objects = runtime.Objects().size();
            memory = MemoryInUse();
        }
    }
    std::cout << changes << " map changes: " << objects << " objects became " << runtime.Objects().size() << ", "
              << (MemoryInUse() - memory) / 1024 << " KB more\n";
    // Allows 5 percent more objects, so 2000 may become 2100, and 16 MB more memory.
    EXPECT_LE(runtime.Objects().size(), objects + objects / 20);
    EXPECT_LE(MemoryInUse(), memory + (16 << 20));
}

}  // namespace
}  // namespace QEND
