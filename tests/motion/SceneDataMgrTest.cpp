// The walk grid: which places are blocked, how far straight ways lead, slides along walls, and files that lie about
// their size.
#include "motion/SceneDataMgr.h"

#include "core/CoreEntry.h"
#include "motion/BaseTool.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using engine::Vec3;

// Tests the walk grid with small hand-made maps, from the bytes of a grid file up to the answers
// that walkers get. Positions become nodes by dividing x and z by the node size, and the height
// plays no part in whether a place is blocked. The later tests draw their walls as text and then
// ask for slides or for barriers on a line. Slides depend on the calls before them, so the order
// of the walks matters there.
TEST_F(WalkGrid, WallsAndOutsideAreBlocked) {
    auto tool = CoreEntry::gBaseTool();
    EXPECT_FALSE(ground.IsBlocked({100, 0, 100})) << "no grid, no walls";
    // Without a grid nothing is blocked, yet a line leads nowhere: the answer is its start.
    EXPECT_EQ(tool->GetLineReachablePos({1, 2, 3}, {9, 2, 3}), (Vec3{1, 2, 3}));
    // Two rows of six cells, half a unit wide; the fifth of the first row is a wall.
    ground.SetGrid(Grid(GridFile(3, 1, 0.5f, std::string("\0\0\0\0\1\0\0\0\0\0\0\0", 12))));
    // 1.9 / 0.5 is 3.8, which is the fourth cell; 2.1 / 0.5 is 4.2, the fifth, which is the wall.
    // The string needs its length, since it would otherwise end at its first zero byte.
    EXPECT_FALSE(ground.IsBlocked({1.9f, 5, 0.1f}));
    EXPECT_TRUE(ground.IsBlocked({2.1f, 0, 0.1f}));
    EXPECT_FALSE(ground.IsBlocked({2.1f, 0, 0.6f}));
    // -0.4 / 0.5 is -0.8, which is cut off to 0; -0.6 / 0.5 is -1.2 and becomes -1, outside the
    // grid.
    EXPECT_FALSE(ground.IsBlocked({0.1f, 0, -0.4f})) << "counts as the first row";
    EXPECT_TRUE(ground.IsBlocked({0.1f, 0, -0.6f})) << "outside";
    EXPECT_TRUE(ground.IsBlocked({3.1f, 0, 0.1f})) << "outside";
    // Neither number fits into an integer, so they have to be sorted out before a cell is
    // computed.
    EXPECT_TRUE(ground.IsBlocked({std::nanf(""), 0, 1e30f}));
    // The wall is cell 4, so the line ends in the middle of cell 3, at 3.5 * 0.5 = 1.75, and keeps
    // the height of its start.
    EXPECT_EQ(tool->GetLineReachablePos({0.1f, 7, 0.1f}, {2.9f, 7, 0.1f}), (Vec3{1.75f, 7, 0.25f}));
    EXPECT_TRUE(tool->CanMoveToPos({2.1f, 0, 0.1f}, {2.1f, 9, 0.1f}, 1)) << "only the height differs";
    EXPECT_FALSE(tool->CanMoveToPos({1, 0, 0.1f}, {2.1f, 0, 0.1f}, 1));

    Vec3 nearPoint;
    EXPECT_TRUE(ground.GetNearPoint(0, {}, {1, 0, 0.1f}, nearPoint, 1));
    EXPECT_EQ(nearPoint, (Vec3{1, 0, 0.1f}));
    // A refusal also clears the point, which still held the answer from above.
    EXPECT_FALSE(ground.GetNearPoint(0, {}, {2.1f, 0, 0.1f}, nearPoint, 1));
    EXPECT_EQ(nearPoint, Vec3());
    EXPECT_TRUE(ground.GetNearPoint(7, {}, {2.1f, 0, 0.1f}, nearPoint, 1)) << "nobody here knows that map";
}

TEST_F(WalkGrid, DamagedFilesAreRefused) {
    // A size of 3 by 1 with nodes of 0.5 needs 6 * 2 = 12 bytes, and 3 are too few. The last file
    // asks for some 3e13 nodes a side, more than 32 bits hold.
    const std::string files[] = {"",
                                 GridFile(3, 1, 0.5f, "123"),
                                 GridFile(3, 1, 0, "123"),
                                 GridFile(3, 1, std::nanf(""), "123"),
                                 GridFile(3, 1, INFINITY, "123"),
                                 GridFile(-3, 1, 1, "123"),
                                 GridFile(32767, 32767, 1e-9f, "1")};
    for (const std::string& file : files) EXPECT_THROW(Grid{file}, std::runtime_error);
    EXPECT_NO_THROW(Grid(GridFile(1, 1, 1, "123"))) << "more than it needs";
}

TEST_F(WalkGrid, WalkersSlideAlongWalls) {
    // The last string is the row at z 0, so north is up. The long wall stands at x 2 from z 1 to
    // 3, the single one at x 4, z 4.
    Draw({"....#",  //
          "..#..",  //
          "..#..",  //
          "..#..",  //
          "....."});
    bool slides = false;
    auto walk = [&](float x, float z, float toX, float toZ) {
        return ground.LineSegementDection({x, 1, z}, {toX, 1, toZ}, true, slides);
    };
    EXPECT_EQ(walk(1.5f, 2.5f, 4.5f, 2.5f), (Vec3{1.5f, 1, 3.5f})) << "the wall is in the east: north is the next best";
    EXPECT_TRUE(slides);
    // The target now lies a little to the south, yet he keeps the side he chose; otherwise he
    // would go back and forth.
    EXPECT_EQ(walk(1.5f, 3.5f, 4.5f, 3.0f), (Vec3{1.5f, 1, 4.5f})) << "still north";
    EXPECT_EQ(walk(1.5f, 4.5f, 4.5f, 4.5f), (Vec3{3.5f, 1, 4.5f})) << "past the end of the wall";
    EXPECT_FALSE(slides);
    // The straight walk has ended the slide, so now the direction of the target decides, and he
    // turns south.
    EXPECT_EQ(walk(1.5f, 2.5f, 4.5f, 2.0f), (Vec3{1.5f, 1, 1.5f})) << "the next slide begins anew";
}

TEST_F(WalkGrid, ShortStepsReachTheNextCell) {
    Draw({"...", "...", "..."});
    const Vec3 middle{1.5f, 0, 1.5f};
    for (int angle = 0; angle < 360; angle += 15) {
        float turn = engine::ToRadians(static_cast<float>(angle));
        Vec3 step{std::cos(turn) * 0.1f, 0, std::sin(turn) * 0.1f};
        bool slides = false;
        // A step of 0.1 from the middle stays inside the cell. With sliding allowed, the walker is
        // still sent on to a neighbouring one, within 45 degrees of his direction.
        Vec3 next = ground.LineSegementDection(middle, middle + step, true, slides);
        EXPECT_TRUE(slides);
        EXPECT_LE(engine::Angle(next - middle, step), 45.1f) << angle;
        // Without sliding, he ends exactly where the step does.
        EXPECT_EQ(ground.LineSegementDection(middle, middle + step, false, slides), middle + step);
    }
}

TEST_F(WalkGrid, FindsBarriersInBothDirections) {
    Draw({".....",  //
          "...#.",  //
          ".#...",  //
          "....."});
    const Grid& grid = *ground.SceneGrid();
    struct Line {
        int32_t fromX, fromY, toX, toY;
        bool barrier;
    };
    // Lines run between the lower corners of the nodes. From 0 3 to 3 0, the line crosses the
    // blocked node 1 1 from 1 2 to 2 1; from 0 2 to 2 0, it just touches its corner at 1 1.
    const Line lines[] = {
        {0, 0, 4, 0, false},
        {0, 1, 4, 1, true},
        {3, 0, 3, 3, true},
        {2, 0, 2, 3, false},
        {1, 1, 1, 2, false},  // the lower node, which the line leaves, does not count
        {1, 0, 1, 1, true},
        {1, 1, 1, 1, false},
        {0, 0, 4, 3, true},
        {0, 3, 3, 0, true},                  // from corner to corner of a blocked one
        {0, 2, 2, 0, false},                 // past its corner
        {INT32_MIN, 1, INT32_MAX, 1, true},  // as a script may ask; the way outside costs nothing
    };
    for (const Line& line : lines) {
        Node a = grid.NodeAt(line.fromX, line.fromY), b = grid.NodeAt(line.toX, line.toY);
        std::string name = engine::Format("{0} {1} to {2} {3}", line.fromX, line.fromY, line.toX, line.toY);
        EXPECT_EQ(grid.HasBarrier(a, b), line.barrier) << name;
        // The direction must not matter: from 1 2 to 1 1, the line ends in the blocked node, and
        // still there is no barrier.
        EXPECT_EQ(grid.HasBarrier(b, a), line.barrier) << name << " and back";
    }
    // Both ends are in free nodes, but at x 1 the line is at 1.8, inside the blocked node 1 1.
    EXPECT_FALSE(grid.CanWalkStraight({0.7f, 1.5f}, {1.5f, 2.3f})) << "over a corner";
    EXPECT_EQ(grid.GetNodeByPosition(Vec3{-7, 0, 99}), grid.NodeAt(0, 3)) << "the nearest one";
}

}  // namespace
}  // namespace QEND
