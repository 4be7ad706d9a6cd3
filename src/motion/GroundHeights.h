// The height of a map's ground, for everybody who walks on it. One ray measures each cell of the walk grid, until the
// ground changes; between the middles of the cells the ground slopes evenly. Blocked cells don't count, so that nobody
// is lifted by the roof beside him.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "motion/Grid.h"

namespace QEND {

class GroundHeights {
public:
    void Reset(const Grid* grid);
    // Returns the height of the ground under somebody whose feet are at the height `feetHeight`; none where there is no
    // ground. Things well above him, such as a lift that has left, don't count.
    std::optional<float> HeightAt(const Grid& grid, float x, float z, float feetHeight);

private:
    void ClearIfGroundChanged();
    // Returns the height of a cell; infinity where nobody walks.
    float WalkableHeightOrInfinity(const Grid& grid, int32_t column, int32_t row);
    // Where one floor lies above another, returns the height of the one on which these feet stand.
    float WalkableHeightOrInfinity(const Grid& grid, int32_t column, int32_t row, float feetHeight);

    // Returns the height at a place where nobody walks by himself, but to which the server may lead somebody. One ray
    // measures each small square.
    std::optional<float> FindOrMeasureTerrainHeight(float x, float z);

    std::vector<float> heights_;  // row by row, each from its first use on
    std::unordered_map<uint64_t, std::optional<float>> unwalkableHeights_;
    uint64_t groundChanges_ = 0;
};

}  // namespace QEND
