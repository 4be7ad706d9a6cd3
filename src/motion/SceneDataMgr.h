// The walk grid of the entered map: square cells on the ground plane that are free or blocked, with their corner at the
// world's origin.
#pragma once

#include <string_view>
#include <vector>

#include "engine/type/Type.h"

namespace QEND {

class SceneDataMgr : public engine::Record {
public:
    static void Describe(engine::Type<SceneDataMgr>& type);
    static SceneDataMgr& Instance();

    // The grid of the map that is entered now; a map without one leaves none.
    void LoadSceneData(int32_t mapID);
    // From the bytes of a grid file. Throws std::runtime_error when they do not hold the cells they announce.
    void ReadGrid(std::string_view file);
    void Clear() { cells_.clear(); }

    // False without a grid; true outside of it.
    bool IsBlocked(const engine::Vec3& pos) const;
    // How far a straight way leads from the start: the middle of the last free cell among nine samples, at the start's
    // height. The start itself without a grid.
    engine::Vec3 LineSegementDection(const engine::Vec3& startPos, const engine::Vec3& endPos) const;

private:
    struct Cell {
        int32_t column, row;
    };
    Cell CellAt(float x, float z) const;
    bool Inside(Cell cell) const;
    bool Free(Cell cell) const { return Inside(cell) && cells_[cell.row * columns_ + cell.column] == 0; }

    float nodeSize_ = 1;
    int32_t columns_ = 0, rows_ = 0;
    std::vector<uint8_t> cells_;  // 0 = free, row by row
};

}  // namespace QEND
