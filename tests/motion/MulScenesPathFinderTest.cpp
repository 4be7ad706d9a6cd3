// Ways through several maps: which portals they take, and how the main player follows them.
#include "motion/MulScenesPathFinder.h"

#include "actor/ActorMgr.h"
#include "core/EventNames.h"
#include "net/msg/Player.h"
#include "res/PackedContent.h"
#include "scene/MapMgr.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

// A player that only notes where it is sent.
class Walker : public PlayerObj {
public:
    static void Describe(engine::Type<Walker>& type) { type.Base<PlayerObj>(); }
    // Notes the destination even when stuck, and then returns false to tell the caller that he
    // cannot get there.
    bool MoveToPos(const Vec3& pos, bool) override {
        destinations.push_back(pos.x);
        return !stuck;
    }
    std::vector<float> destinations;  // the x of each
    bool stuck = false;
};

// A small world of five maps for the path finder. A portal's number is also its x, so a player's
// destinations read as portal numbers. Its digits name the two maps it joins: 24 leads from map 2
// to map 4.
class CrossMapPathfinding : public PackedContent {
protected:
    // Map 1 has portals to 2 and 3, these to 4, and there is a way back from 2. Portal 13 leads from 1 to 3.
    void SetUp() override {
        // The runtime has to know the type before Enter creates a Walker as a component.
        runtime.Types().Add<Walker>();
        std::vector<Text> texts{{"Lua/main.lua",
                                 "t_map = {[2] = {type = 1}} "
                                 "t_portal = {[12] = {targetMap = 2}, [13] = {targetMap = 3}, [21] = {targetMap = 1}, "
                                 "[24] = {targetMap = 4}, [34] = {targetMap = 4}, [45] = {targetMap = 5}}"}};
        auto map = [&](const char* id, std::vector<int> portals) {
            std::string rows;
            for (int portal : portals)
                rows +=
                    engine::Format("<a id='{0}' modelId='0' wave_index='0' index='0' x='{0}' y='0' z='0'/>", portal);
            texts.push_back({engine::Format("Data/MapData/{0}.xml", id),
                             "<root><First><portal>" + rows + "</portal></First></root>"});
        };
        // Portal 99 stands in the map but has no row in t_portal, so it has no target and must not
        // be chosen or upset the search.
        map("1", {99, 12, 13});
        map("2", {21, 24});
        map("3", {34});
        map("4", {45});
        map("5", {});
        Pack(texts);
        Enter(1);
    }
    // Enters a map. The player gets a new body there.
    void Enter(int32_t map) {
        // The map's number and the new player are set before the events, so that listeners already
        // find both.
        MapMgr::Instance().EnterMapId = map;
        // A new body starts with an empty list, so destinations show just what was asked since the
        // last Enter.
        player = runtime.Create("Player")->AddComponent<Walker>();
        CoreEntry::gActorMgr()->MainPlayer = player;
        CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH);
        CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE);
    }
    void Raise(GameEvent event) { CoreEntry::gEventMgr()->TriggerEvent(event); }

    engine::Ref<Walker> player;
    MulScenesPathFinder& finder = MulScenesPathFinder::Instance();
};

TEST_F(CrossMapPathfinding, TakesTheFewestPortals) {
    auto portals = [](int32_t from, int32_t to) {
        std::vector<int32_t> ids;
        auto path = MulScenesPathFinder::AnalysePath(from, to);
        // No way at all and a way without portals both come out as an empty list.
        for (const auto& portal : path.value_or(MulScenesPathFinder::Portals())) ids.push_back(portal->configID);
        return ids;
    };
    EXPECT_THAT(portals(1, 3), ElementsAre(13));
    // 12, 24, 45 and 13, 34, 45 both take three portals. Map 1 lists 12 before 13, which decides
    // it.
    EXPECT_THAT(portals(1, 5), ElementsAre(12, 24, 45)) << "of two as short the one that stands first";
    // From 3 the portals lead to 4 and on to 5, which has none, so there is no way back to 1.
    EXPECT_THAT(portals(3, 1), IsEmpty());
}

TEST_F(CrossMapPathfinding, ContinuesInEachNewMap) {
    // The way to map 4 is 12 and then 24, and in the last map he goes to the goal itself, at x =
    // 7. Each Enter stands for passing a portal, and the finder must send the new body on.
    finder.StartPathFinder(4, {7, 0, 7});
    EXPECT_THAT(player->destinations, ElementsAre(12));
    Enter(2);
    EXPECT_THAT(player->destinations, ElementsAre(24));
    Enter(4);
    EXPECT_THAT(player->destinations, ElementsAre(7));
    EXPECT_FALSE(finder.IsUnderWay);
    Enter(1);
    EXPECT_THAT(player->destinations, IsEmpty()) << "he has arrived";

    finder.StartPathFinder(4, {7, 0, 7});
    // Map 5 is not on the way from 1 to 4. The finder has to give up there and stay quiet when he
    // is back in map 1.
    Enter(5);
    EXPECT_THAT(player->destinations, IsEmpty()) << "somebody has taken him elsewhere";
    EXPECT_FALSE(finder.IsUnderWay);
    Enter(1);

    finder.StartPathFinder(1, {3, 0, 3});
    EXPECT_THAT(player->destinations, ElementsAre(3)) << "this very map";
    // Map 77 does not exist. The list keeps its one entry from the call before, so nothing was
    // added.
    finder.StartPathFinder(77, {3, 0, 3});
    EXPECT_THAT(player->destinations, ElementsAre(3)) << "no way leads there";
}

TEST_F(CrossMapPathfinding, StartDuringMapChangeWaitsForNextMap) {
    MapMgr::Instance().Init();
    auto entry = engine::New<MsgData_sEnterScene>();
    entry->MapID = 2;
    auto parameter = EventParameter::Get(engine::Ptr<MsgData>(entry));
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ENTER_SCENE, parameter);
    // The message for map 2 has come, but he still has his body in map 1. Going to portal 12 now
    // would be wrong; the way must be worked out from map 2, whose first portal is 24.
    finder.StartPathFinder(4, {7, 0, 7});
    EXPECT_THAT(player->destinations, IsEmpty()) << "this is the map that he leaves";
    MapMgr::Instance().NoteMapLoaded();
    Enter(2);
    EXPECT_THAT(player->destinations, ElementsAre(24));
    Enter(4);
    EXPECT_THAT(player->destinations, ElementsAre(7));
}

TEST_F(CrossMapPathfinding, EndsOnJoystickLogoutOrBlockedPortal) {
    for (GameEvent event : {GE_JOYSTICK_DOWN, GE_CLEANUP_USER_DATA}) {
        Enter(1);
        finder.StartPathFinder(4, {7, 0, 7});
        EXPECT_TRUE(finder.IsUnderWay);
        Raise(event);
        // Portal 24 would be noted here if the way were still being followed.
        Enter(2);
        EXPECT_THAT(player->destinations, IsEmpty());
    }
    Enter(1);
    // Set after Enter, because each Enter makes a new Walker that is not stuck.
    player->stuck = true;
    finder.StartPathFinder(4, {7, 0, 7});
    EXPECT_FALSE(finder.IsUnderWay) << "he cannot get to the portal";
}

}  // namespace
}  // namespace QEND
