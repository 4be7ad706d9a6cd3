// The walk grid: which places are blocked, how far straight ways lead, and files that lie about their size.
#include "motion/SceneDataMgr.h"

#include <gtest/gtest.h>

#include <cstring>

#include "core/BaseTool.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

std::string GridFile(int16_t width, int16_t height, float size, std::string cells) {
    std::string file(20, '\0');
    std::memcpy(file.data() + 12, &width, 2);
    std::memcpy(file.data() + 14, &height, 2);
    std::memcpy(file.data() + 16, &size, 4);
    return file + cells;
}

class WalkGrid : public testing::Test {
protected:
    engine::Runtime runtime;
    SceneDataMgr& grid = SceneDataMgr::Instance();
};

TEST_F(WalkGrid, FreeAndBlockedPlaces) {
    EXPECT_FALSE(grid.IsBlocked({100, 0, 100})) << "no grid, no walls";
    EXPECT_EQ(grid.LineSegementDection({1, 2, 3}, {9, 2, 3}), (engine::Vec3{1, 2, 3}));
    // Two rows of six cells, half a unit wide; the fifth of the first row is a wall.
    grid.ReadGrid(GridFile(3, 1, 0.5f, std::string("\0\0\0\0\1\0\0\0\0\0\0\0", 12)));
    EXPECT_FALSE(grid.IsBlocked({1.9f, 5, 0.1f}));
    EXPECT_TRUE(grid.IsBlocked({2.1f, 0, 0.1f}));
    EXPECT_FALSE(grid.IsBlocked({2.1f, 0, 0.6f}));
    EXPECT_TRUE(grid.IsBlocked({3.1f, 0, 0.1f})) << "outside";
    EXPECT_EQ(grid.LineSegementDection({0.1f, 7, 0.1f}, {2.9f, 7, 0.1f}), (engine::Vec3{1.75f, 7, 0.25f}));
    auto tool = CoreEntry::gBaseTool();
    EXPECT_TRUE(tool->CanMoveToPos({2.1f, 0, 0.1f}, {2.1f, 9, 0.1f}, 1)) << "only the height differs";
    EXPECT_FALSE(tool->CanMoveToPos({1, 0, 0.1f}, {2.1f, 0, 0.1f}, 1));
}

TEST_F(WalkGrid, DamagedFilesLeaveNoGrid) {
    const std::string files[] = {"", GridFile(3, 1, 0.5f, "123"), GridFile(3, 1, 0, ""), GridFile(-3, 1, 1, ""),
                                 GridFile(32767, 32767, 1e-9f, "1")};
    for (const std::string& file : files) {
        EXPECT_THROW(grid.ReadGrid(file), std::runtime_error);
        EXPECT_FALSE(grid.IsBlocked({0, 0, 0}));
    }
}

}  // namespace
}  // namespace QEND
