// What makers of maps place: doors, lifts, fog, traps, explosions, the countdown of dungeons.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "data/DungeonMgr.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "fx/RenderManager.h"
#include "motion/WalkGrid.h"
#include "res/PackedContent.h"
#include "scene/Door.h"
#include "scene/DungeonMono.h"
#include "scene/Elevator.h"
#include "scene/FogDoor.h"
#include "scene/SpawnMarks.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Vec3;

class Furniture : public PackedContent {
protected:
    Furniture() {
        AddGameTypes(runtime.Types());
        Pack({{"Lua/main.lua", ""}});
    }
    void Run(double seconds) {
        for (; seconds > 0; seconds -= 0.05) runtime.Step(0.05);
    }
    template <class T>
    T* Add(const char* name) {
        return runtime.Create(name)->AddComponent<T>();
    }
};

TEST_F(Furniture, ADoorBarsTheWayUntilItIsOpened) {
    SceneDataMgr& ground = SceneDataMgr::Instance();
    ground.SetGrid(Grid(GridFile(10, 10, 1, std::string(100, '\0'))));
    auto* door = Add<Door>("door");
    door->GetTransform().SetPosition({5, 0, 5});
    door->Owner().AddComponent<engine::BoxCollider>()->SetSize({6, 3, 1});
    auto barred = [&] { return ground.IsBlocked({2.5f, 0, 5}) && !ground.IsBlocked({2.5f, 0, 7}); };
    Run(0.1);
    EXPECT_TRUE(barred());
    ground.SetGrid(*ground.SceneGrid());  // the ground may come later than its doors
    EXPECT_TRUE(barred());
    auto* obstacle = door->Owner().FindBelow<engine::NavigationObstacle>(true);
    ASSERT_TRUE(obstacle);
    EXPECT_TRUE(obstacle->carving);
    EXPECT_FALSE(door->IsOpen());
    door->Open();
    EXPECT_TRUE(door->IsOpen());
    EXPECT_FALSE(obstacle->carving || ground.IsBlocked({2.5f, 0, 5}));
    door->Close();
    EXPECT_FALSE(door->IsOpen());
    door->isUsed = false;
    door->Owner().SetActive(false);
    door->Owner().SetActive(true);
    EXPECT_TRUE(door->IsOpen());  // one that is not used never closes
}

TEST_F(Furniture, FogChangesWithTheWayThrough) {
    auto* air = Add<RenderManager>("fog");
    air->Owner().SetTag("fogManager");
    air->far = 100;
    auto* door = Add<FogDoor>("fog door");
    door->far = 20;
    auto* visitor = Add<engine::BoxCollider>("visitor");
    visitor->Owner().SetLayer(engine::LayerNumber("mainplayer"));
    Run(0.1);
    door->OnTriggerEnter(*visitor);
    Run(1);
    EXPECT_NEAR(air->far, 60, 5);
    door->OnTriggerEnter(*visitor);  // back again before it has changed
    Run(4);
    EXPECT_FLOAT_EQ(air->far, 100);
    // Who falls behind it and gets up where the map begins is outside again.
    visitor->GetTransform().SetPosition({0, 0, -1});
    door->OnTriggerEnter(*visitor);
    Run(3);
    visitor->GetTransform().SetPosition({0, 0, 30});
    Run(3);
    EXPECT_FLOAT_EQ(air->far, 20);
    visitor->GetTransform().SetPosition({0, 0, -30});
    Run(3);
    EXPECT_FLOAT_EQ(air->far, 100);
}

TEST_F(Furniture, ADungeonCountsDownAndLetsItsMonstersIn) {
    std::vector<int32_t> counted;
    CoreEntry::gEventMgr()->AddListener(GE_CC_DungeonStartTimeDown, [&](GameEvent, EventParameter* parameter) {
        counted.push_back(parameter->intParameter);
    });
    DungeonMgr::Instance().bLoadFirstUI = true;
    auto* dungeon = Add<DungeonMono>("dungeon");
    Run(2.5);
    EXPECT_FALSE(dungeon->bStart);
    Run(2.5);
    EXPECT_THAT(counted, testing::ElementsAre(3, 2, 1, 0));
    EXPECT_TRUE(dungeon->bStart);
    counted.clear();
    Add<DungeonMono>("the next one");  // without a new fight
    Run(2);
    EXPECT_TRUE(counted.empty());
}

TEST_F(Furniture, ChosenMarksShowTheirArea) {
    auto* mark = Add<SpawnZone>("zone");
    auto* zone = mark->Owner().AddComponent<RectangleZone>();
    mark->maximumPos = {4, 0, 6};
    Run(0.1);
    EXPECT_FALSE(zone->IsShown());
    mark->selectInEditor = true;
    Run(0.1);
    EXPECT_TRUE(zone->IsShown());
    EXPECT_EQ(zone->maxPoint, (Vec3{4, 0, 6}));
}

}  // namespace
}  // namespace QEND
