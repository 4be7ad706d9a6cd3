// A walk grid that a test draws.
#pragma once

#include <gtest/gtest.h>

#include <cstring>

#include "engine/object/Runtime.h"
#include "motion/SceneDataMgr.h"

namespace QEND {

// Returns the content of a grid file. `width` and `height` are in units, `size` is the side of a cell; a cell is 0
// where one can walk.
inline std::string GridFile(int16_t width, int16_t height, float size, const std::string& cells) {
    std::string file(20, '\0');
    std::memcpy(file.data() + 12, &width, 2);
    std::memcpy(file.data() + 14, &height, 2);
    std::memcpy(file.data() + 16, &size, 4);
    return file + cells;
}

class WalkGrid : public testing::Test {
protected:
    // Sets a grid with cells of one unit. The last row touches the x axis, as on a map, and '#' is blocked.
    void Draw(std::vector<std::string> rows) {
        std::string cells;
        for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
            for (char cell : *row) cells += cell == '#' ? '\1' : '\0';
        }
        ground.SetGrid(
            Grid(GridFile(static_cast<int16_t>(rows[0].size()), static_cast<int16_t>(rows.size()), 1, cells)));
    }

    engine::Runtime runtime;
    SceneDataMgr& ground = SceneDataMgr::Instance();
};

}  // namespace QEND
