// How high the ground of a map is, for all who walk on it: a ray for each cell of the walk grid until the ground
// changes, and even slopes between their middles. Blocked cells have no say, so that nobody is lifted by the roof
// beside him.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "motion/Grid.h"

namespace QEND {

class GroundHeights {
public:
    void Reset(const Grid* grid);
    // For somebody whose feet are so high: what hangs well above him, such as a lift that has left, is not his ground.
    // None where no ground is.
    std::optional<float> At(const Grid& grid, float x, float z, float feet);

private:
    void ForgetChanged();
    // Infinite where nobody walks.
    float OfNode(const Grid& grid, int32_t column, int32_t row);
    float OfNode(const Grid& grid, int32_t column, int32_t row, float feet);

    // Where nobody walks by himself, but the server leads many. A ray for each small square.
    std::optional<float> Beside(float x, float z);

    std::vector<float> heights_;  // row by row, each from its first use on
    std::unordered_map<uint64_t, std::optional<float>> beside_;
    uint64_t groundChanges_ = 0;
};

}  // namespace QEND
