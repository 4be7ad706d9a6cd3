// The ground of the sample world: nobody stands in a wall, and everything can be walked to.
#include <random>

#include "PackedSample.h"
#include "Seed.h"
#include "actor/ActorMgr.h"
#include "config/GameDBMgr.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "motion/SceneDataMgr.h"
#include "motion/WayPointPathFinder.h"
#include "server/WorldData.h"
#include "start/GameContent.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

using engine::Vec2;
using engine::Vec3;

// Checks the ground of the sample maps: starts, things, portal exits and dungeon rooms have to lie
// on free cells, and the walks between places have to be possible without touching a wall. The
// expected places come from the world data and the game's configuration, the ground from the
// shared SceneDataMgr. A map has to be loaded, or its scene entered, before the helpers are used,
// since they ask whichever map the ground holds at that moment. One helper tests a single place;
// the other asks the finder for a path and has the grid judge its legs.
class SampleMaps : public GameContent {
protected:
    void SetUp() override {
        CopyPackedSample(folder / "packed");
        BeginGame();
        StepInto("LoginUI");
    }
    void Load(int32_t map) {
        MapMgr::Instance().EnterMapId = map;
        ground.LoadSceneData(map);
        ASSERT_TRUE(ground.SceneGrid()) << map;
    }
    // Places in the world data are flat: their y is the z of the ground, and the height is set to
    // 0.
    void ExpectFree(const Vec2& position, const std::string& who) {
        EXPECT_FALSE(ground.IsBlocked({position.x, 0, position.y})) << who << " at " << position.x << " " << position.y;
    }
    // The first leg runs from the start itself to the first point of the path, so a path that
    // begins behind a wall fails too. An empty path fails at once and leaves no legs to test.
    void ExpectWay(const Vec2& from, const Vec2& to) {
        auto path = finder.FindPath({from.x, 0, from.y}, {to.x, 0, to.y});
        EXPECT_FALSE(path.empty()) << from.x << " " << from.y << " to " << to.x << " " << to.y;
        Vec2 position = from;
        for (const Vec3& point : path) {
            const Vec2 next{point.x, point.z};
            // std::exchange hands over the end of the last leg and stores the new one: from 1 1
            // with the points 4 1 and 4 5, the legs are 1 1 to 4 1 and 4 1 to 4 5.
            EXPECT_TRUE(ground.SceneGrid()->CanWalkStraight(std::exchange(position, next), next))
                << from.x << " " << from.y << " to " << to.x << " " << to.y << ", before " << point.x << " " << point.z;
        }
    }

    // A reference to the shared instance: each Load replaces the map that the helpers see.
    SceneDataMgr& ground = SceneDataMgr::Instance();
    WayPointPathFinder finder;
};

TEST_F(SampleMaps, AllPlacesAreFreeAndReachable) {
    // Places are read from the content, while the grid comes from LoadSceneData, so the test fails
    // when one is changed without the other.
    const auto world = sample::WorldData::Read("sample/content");
    for (const sample::MapData& map : world.maps) {
        const int32_t id = map.start.map;
        Load(id);
        std::string name = "map " + std::to_string(id);
        ExpectFree(map.start.at, name + " start");
        for (const sample::ThingData& thing : map.things) {
            std::string thingName = name + " thing " + std::to_string(thing.config);
            // A thing may appear around its place, so two circles are sampled in steps of 10
            // degrees. With a spread of 4 their radii are 2 and 4, which makes 72 places; with a
            // spread of 0 they all fall on the place itself.
            for (int angle = 0; angle < 360; angle += 10) {
                float turn = engine::ToRadians(static_cast<float>(angle));
                for (float part : {0.5f, 1.0f})
                    ExpectFree(thing.spawnPlace.at + Vec2{std::cos(turn), std::sin(turn)} * (thing.spread * part),
                               thingName);
            }
            ExpectWay(map.start.at, thing.spawnPlace.at);
        }
        // Guests and carts walk in straight lines, so nothing may stand in their way.
        const Grid& grid = *ground.SceneGrid();
        auto expectStraight = [&](const Vec2& from, const Vec2& to, const std::string& who) {
            // Both ends are turned into grid nodes first, so the line is judged between nodes and
            // not between the exact positions.
            EXPECT_FALSE(grid.HasBarrier(grid.GetNodeByPosition(from), grid.GetNodeByPosition(to)))
                << who << ", " << from.x << " " << from.y << " to " << to.x << " " << to.y;
        };
        for (const sample::ThingData& thing : map.things) {
            Vec2 at = thing.spawnPlace.at;
            // The first leg begins where the thing appears; after that, each leg begins where the
            // last one ended. A thing without a path adds no checks.
            for (const Vec2& next : thing.path) expectStraight(std::exchange(at, next), next, thing.name);
        }
        for (const sample::GuestData& guest : world.guests) {
            Vec2 at = guest.start.at;
            for (const sample::GuestStep& step : guest.routine) {
                // Steps other than walks leave the position alone, so the next walk begins where
                // the last one ended. Guests of other maps are left out, since this grid knows
                // nothing of their ground.
                if (guest.start.map == id && step.act == sample::GuestAct::Walk)
                    expectStraight(std::exchange(at, step.to), step.to, guest.name);
            }
        }
        // The exit of a portal has to be tested on the grid of the map it leads to, so the things
        // of all maps are searched for portals to this one, its own included.
        for (const sample::MapData& other : world.maps) {
            for (const sample::ThingData& thing : other.things) {
                if (thing.to && thing.to->map == id) ExpectFree(thing.to->at, name + " behind a portal");
            }
        }
        // These positions come from the configuration the game itself reads. They have a height,
        // so x and z are taken here.
        for (const auto& set : *CoreEntry::gGameDBMgr()->GetEnityConfigInfo(id)) {
            for (const auto& entity : set->entityList)
                ExpectFree({entity->position.x, entity->position.z}, name + " data");
        }
        for (const WayPoint& point : ground.SceneWayPoint().wayPointsData) {
            auto neighbours = ground.SceneWayPoint().GetNeighbours(point);
            // A listed neighbour that cannot be found would make the result shorter than the list.
            EXPECT_EQ(neighbours.size(), point.neighbours.size()) << name << " point " << point.id;
            for (const WayPoint* next : neighbours)
                EXPECT_FALSE(grid.HasBarrier(grid.GetNodeByPosition(point.pos), grid.GetNodeByPosition(next->pos)))
                    << name << " points " << point.id << " and " << next->id;
        }
    }
}

// A portal on the way from where a player arrives would take him back, again and again.
TEST_F(SampleMaps, ArrivalPathsAvoidPortals) {
    // A path has to stay farther than this from the place of a portal; a distance of exactly 2
    // fails already.
    constexpr float reach = 2;
    const auto world = sample::WorldData::Read("sample/content");
    for (const sample::MapData& map : world.maps) {
        Load(map.start.map);
        // Players arrive at the start of the map or at the exit of a portal that leads here; the
        // loop below adds the exits.
        std::vector<Vec2> arrivals{map.start.at}, portals;
        for (const sample::MapData& other : world.maps) {
            for (const sample::ThingData& thing : other.things) {
                if (thing.to && thing.to->map == map.start.map) arrivals.push_back(thing.to->at);
            }
        }
        for (const sample::ThingData& thing : map.things) {
            if (thing.to) portals.push_back(thing.spawnPlace.at);
        }
        for (const Vec2& from : arrivals) {
            for (const sample::ThingData& thing : map.things) {
                const Vec2 to = thing.spawnPlace.at;
                Vec2 position = from;
                for (const Vec3& point : finder.FindPath({from.x, 0, from.y}, {to.x, 0, to.y})) {
                    const Vec2 next{point.x, point.z}, step = next - position;
                    for (const Vec2& portal : portals) {
                        const float length = engine::Dot(step, step);
                        // Finds the point of the leg that is nearest to the portal, as a fraction
                        // of the leg. From 0 0 to 10 0 with a portal at 4 1, it is 40 / 100 = 0.4,
                        // so the nearest point is 4 0, at a distance of 1, which fails. The clamp
                        // keeps the point between the ends of the leg, and a leg without length
                        // counts as its start instead of dividing by zero.
                        const float fraction =
                            length > 0 ? std::clamp(engine::Dot(portal - position, step) / length, 0.0f, 1.0f) : 0;
                        // Whoever walks to a portal has to reach it, so the target itself is left
                        // out.
                        EXPECT_TRUE(portal == to || engine::Distance(position + step * fraction, portal) > reach)
                            << "map " << map.start.map << " from " << from.x << " " << from.y << " to " << to.x << " "
                            << to.y << " through " << portal.x << " " << portal.y;
                    }
                    // Moves on after the last portal, since all portals have to be compared with
                    // the same leg.
                    position = next;
                }
            }
        }
    }
}

// A player who backs away from a monster towards the entrance must not get into a portal: it would take him out of the
// fight.
TEST_F(SampleMaps, RetreatFromMonstersAvoidsPortals) {
    constexpr float reach = 2;
    const auto world = sample::WorldData::Read("sample/content");
    for (const sample::MapData& map : world.maps) {
        for (const sample::ThingData& thing : map.things) {
            if (!sample::UsesMonsterData(thing.kind)) continue;
            const Vec2 from = thing.spawnPlace.at, towardsEntrance = engine::Unit(map.start.at - from);
            const float leash = world.monsters.at(thing.config).leash;
            for (const sample::ThingData& portal : map.things) {
                // How far he has backed away when he is level with the portal. With the monster at
                // 0 0, the entrance at 0 10 and a portal at 1 4, it is 4. With a leash of 8 that
                // still counts, and the portal is 1 away from his way, which fails.
                const float retreatDistance = engine::Dot(portal.spawnPlace.at - from, towardsEntrance);
                // Things that are no portals pass, and so do portals beyond the leash.
                EXPECT_TRUE(!portal.to || retreatDistance > leash ||
                            engine::Distance(from + towardsEntrance * retreatDistance, portal.spawnPlace.at) > reach)
                    << "map " << map.start.map << ", monster " << thing.config;
            }
        }
    }
}

// The monsters of dungeons stand in rooms that the server knows, and nothing blocks these: there, monsters walk
// straight.
TEST_F(SampleMaps, DungeonMonstersStandInFreeRooms) {
    const auto world = sample::WorldData::Read("sample/content");
    for (const sample::DungeonData& dungeon : world.dungeons) {
        const int32_t id = dungeon.start.map;
        const auto& rooms = world.FindMap(id)->rooms;
        Load(id);
        for (const auto& wave : dungeon.waves) {
            for (const sample::ThingData& thing : wave) {
                ExpectFree(thing.spawnPlace.at,
                           "map " + std::to_string(id) + " monster " + std::to_string(thing.config));
                // One room is enough, and its edges belong to it. The from corner has to be the
                // lower one in both directions, or no place would be inside.
                EXPECT_TRUE(std::ranges::any_of(rooms,
                                                [at = thing.spawnPlace.at](const sample::Room& room) {
                                                    return at.x >= room.from.x && at.x <= room.to.x &&
                                                           at.y >= room.from.y && at.y <= room.to.y;
                                                }))
                    << id << " at " << thing.spawnPlace.at.x << " " << thing.spawnPlace.at.y;
            }
        }
        for (const sample::Room& room : rooms) {
            const float middle = (room.from.x + room.to.x) / 2;
            // Samples rows one unit apart, at both sides and in the middle. A room from 2 3 to 6 5
            // gives the rows 3, 4 and 5 with x at 2, 4 and 6.
            for (float y = room.from.y; y <= room.to.y; ++y) {
                for (float x : {room.from.x, middle, room.to.x})
                    ExpectFree({x, y}, "map " + std::to_string(id) + " room");
            }
        }
    }
}

TEST_F(SampleMaps, PathsAvoidBlockedCorners) {
    const unsigned seed = Seed();
    std::mt19937 random(seed);
    // Failures print the seed, which is needed to get the same points again.
    SCOPED_TRACE(seed);
    for (int32_t map : {1001, 1002, 1003}) {
        Load(map);
        const Grid& grid = *ground.SceneGrid();
        // Picks any node and moves to the nearest free one, so that a pick inside a wall still
        // gives a usable point. The unsigned remainder keeps the node inside the grid.
        auto randomFreePoint = [&] {
            const Node node{static_cast<int32_t>(random() % static_cast<unsigned>(grid.width())),
                            static_cast<int32_t>(random() % static_cast<unsigned>(grid.height()))};
            return grid.MiddleOf(grid.NearestFree(grid.MiddleOf(node)));
        };
        for (int i = 0; i < 60; ++i) {
            const Vec2 from = randomFreePoint(), to = randomFreePoint();
            // Leaves out places in a nook between corners: whoever was put there may squeeze out.
            if (grid.FindPath(grid.GetNodeByPosition(from), grid.GetNodeByPosition(to)).empty()) continue;
            // ExpectWay would report an empty path as a failure, but here it is accepted that the
            // finder knows no way. What it does find must not cut through a wall.
            if (!finder.FindPath({from.x, 0, from.y}, {to.x, 0, to.y}).empty()) ExpectWay(from, to);
        }
    }
}

TEST_F(SampleMaps, PathsLeadAroundHouse) {
    Load(1001);
    const Vec2 house{21, 39}, sides[] = {{0, 6}, {6, 0}, {0, -6}, {-6, 0}};
    // Makes sure that the house still stands there; otherwise the ways below would prove nothing.
    EXPECT_TRUE(ground.IsBlocked({house.x, 0, house.y}));
    // The sides are 21 45, 27 39, 21 33 and 15 39. Between opposite ones the straight line runs
    // through the blocked middle, so the path has to bend. A side is paired with itself as well,
    // and that path must not be empty either.
    for (const Vec2& from : sides) {
        for (const Vec2& to : sides) ExpectWay(house + from, house + to);
    }
}

TEST_F(SampleMaps, PlayerWalksAroundHouse) {
    PlayerData& data = PlayerData::Instance();
    MainRole::Instance().serverID = data.RoleID = 7;
    data.SetJob(2);
    data.BaseAttr->SetSpeed(5);
    // Has to be set before the scene is entered. He begins 6 units from the middle of the house,
    // opposite to his target.
    MapMgr::Instance().PlayerInitPos = {21, 33};
    StepUntil([] { return CoreEntry::gMainPanelMgr()->IsShow("LoginPanel"); });
    MapMgr::Instance().DoEnterScene(1001);
    auto actors = CoreEntry::gActorMgr();
    // The active scene alone is not enough: the main player is used below and has to exist.
    StepUntil([&] { return runtime.ActiveScene() == "village" && actors->MainPlayer; });

    const Vec3 house{21, 0, 39}, behind{21, 0, 45};
    // A target inside a wall is refused.
    EXPECT_FALSE(data.MoveToPos(house, 0, 0));
    EXPECT_TRUE(data.MoveToPos(behind, 0, 0));
    EXPECT_EQ(data.PathTarget, behind);
    // The distance to the house is tested whenever the condition is asked, so a short cut through
    // it shows on the way. He has arrived when he is less than one node from the target.
    StepUntil([&] {
        Vec3 position = actors->MainPlayer->GetPosition();
        EXPECT_GT(Distance(position, house), 2) << "he is in the house";
        return Distance(position, behind) < ground.SceneGrid()->nodeSize();
    });
}

}  // namespace
}  // namespace QEND
