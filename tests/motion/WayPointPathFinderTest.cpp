// Pathfinding across a map: straight ahead, along the way points, or none.
#include "motion/WayPointPathFinder.h"

#include <gmock/gmock.h>

#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using engine::Vec2;
using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

// Row z = 3 has a wall that leaves gaps only at x = 0 and x = 6, and one more blocked cell lies at
// x = 3, z = 1. The finder takes the grid and the way points from SceneDataMgr, so a test changes
// them there and then calls Find.
class Pathfinding : public WalkGrid {
protected:
    Pathfinding() {
        Draw({".......",  //
              ".#####.",  //
              ".......",  //
              "...#...",  //
              "......."});
    }
    // A way point holds its id, its x and z, and the ids it leads to.
    void Link(std::vector<WayPoint> points) { ground.SceneWayPoint().wayPointsData = std::move(points); }
    std::vector<Vec3> Find(const Vec3& from, const Vec3& to) { return finder.FindPath(from, to); }

    WayPointPathFinder finder;
};

TEST_F(Pathfinding, NeedsWayPointsAroundObstacles) {
    EXPECT_THAT(Find({0.7f, 0, 0.7f}, {6.2f, 0, 0.4f}), ElementsAre(Vec3{6, 0, 0})) << "the corner of the last cell";
    EXPECT_THAT(Find({0.7f, 0, 0.7f}, {3.5f, 0, 1.5f}), IsEmpty()) << "blocked";
    EXPECT_THAT(Find({3, 0, 0}, {3, 0, 4}), IsEmpty()) << "no way points";
    ground.SetGrid(std::nullopt);
    EXPECT_THAT(Find({0, 0, 0}, {1, 0, 1}), IsEmpty()) << "no grid";
}

TEST_F(Pathfinding, WayPointsLeadAroundWalls) {
    // From 1, beside the start, the links lead over 2 and 4 to 5, beside the end. The first and
    // the last are left out, and the goal {4.5, 4.5} becomes the corner of its cell, {4, 4}.
    Link({{1, {3, 2}, {2, 3}}, {2, {0, 2}, {1, 4}}, {3, {6, 2}, {1}}, {4, {0, 4}, {2, 5}}, {5, {3, 4}, {4}}});
    EXPECT_THAT(Find({3.5f, 0, 2.5f}, {4.5f, 0, 4.5f}), ElementsAre(Vec3{0, 0, 2}, Vec3{0, 0, 4}, Vec3{4, 0, 4}))
        << "without the points beside the start and the end, which are no help";
    EXPECT_THAT(Find({3.5f, 0, 4.5f}, {6.5f, 0, 2.5f}),
                ElementsAre(Vec3{0, 0, 4}, Vec3{0, 0, 2}, Vec3{3, 0, 2}, Vec3{6, 0, 2}))
        << "back along the same links";
}

TEST_F(Pathfinding, PathLeadsOutOfBlockedStart) {
    Draw({".....",  //
          ".###.",  //
          ".###.",  //
          ".###.",  //
          "....."});
    EXPECT_THAT(Find({2.5f, 0, 2.5f}, {0.5f, 0, 0.5f}), ElementsAre(Vec3{2.5f, 0, 0.5f}, Vec3{0, 0, 0}));
}

TEST_F(Pathfinding, LinksWorkOnlyInStoredDirection) {
    Link({{1, {3, 2}, {2}}, {2, {0, 2}, {4}}, {4, {0, 4}, {}}});
    EXPECT_THAT(Find({3.5f, 0, 2.5f}, {1.5f, 0, 4.5f}), testing::SizeIs(2));
    EXPECT_THAT(Find({1.5f, 0, 4.5f}, {3.5f, 0, 2.5f}), IsEmpty()) << "only one way";
}

TEST_F(Pathfinding, PrefersShorterRoute) {
    WayPoints points;
    // Both routes have two links, so the length decides: over 2 it is 9 + 10.8, over 3 only 3.2 +
    // 3.2. Point 3 is linked twice and still appears once.
    points.wayPointsData = {{1, {0, 0}, {2, 3, 3}}, {2, {0, 9}, {4}}, {3, {3, 1}, {4}}, {4, {6, 0}, {}}};
    std::vector<int32_t> ids;
    for (const WayPoint* point : points.FindPath(points.wayPointsData[0], points.wayPointsData[3]))
        ids.push_back(point->id);
    EXPECT_THAT(ids, ElementsAre(1, 3, 4));
    EXPECT_EQ(points.GetNearPoint(Vec2{0, 4.5f})->id, 1) << "the first of two as near";
}

}  // namespace
}  // namespace QEND
