/*
 * Finds the height of the ground at a point from cached measurements, and blends it between the
 * middles of neighbouring cells. HeightAt first drops both caches if the ground's colliders have
 * changed, then looks up the cell under the point. A walkable cell leads to a blend of four cells;
 * otherwise a finer cache of small squares answers. Reset has to come first with the same grid,
 * because its size fixes the length of heights_ and the grid's width is used to index it.
 */
#include "motion/GroundHeights.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/CommonTools.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Physics.h"

namespace QEND {
namespace {

// Both infinities are markers that no measured height can equal. Unlike NaN, they can be compared
// with == and !=.
constexpr float unknown = -std::numeric_limits<float>::infinity();
constexpr float nobodyWalks = std::numeric_limits<float>::infinity();

}  // namespace

void GroundHeights::Reset(const Grid* grid) {
    unwalkableHeights_.clear();
    heights_.assign(grid ? static_cast<size_t>(grid->width()) * static_cast<size_t>(grid->height()) : 0, unknown);
}

// Forgets all heights if the ground has changed: a lift has moved, or a bridge has come.
void GroundHeights::ClearIfGroundChanged() {
    constexpr int32_t ground = engine::LayerMask({"ground"});
    const uint64_t changes = engine::Shared<engine::Physics>().CollidersVersion(ground);
    // The exchange stores the new version and yields the old one, so one change clears the caches
    // once.
    if (std::exchange(groundChanges_, changes) == changes) return;
    unwalkableHeights_.clear();
    std::ranges::fill(heights_, unknown);
}

float GroundHeights::WalkableHeightOrInfinity(const Grid& grid, int32_t column, int32_t row) {
    // HeightAt asks for neighbours beyond the edge: in the left half of the first column it wants
    // column -1.
    if (column < 0 || row < 0 || column >= grid.width() || row >= grid.height()) return nobodyWalks;
    float& height =
        heights_[static_cast<size_t>(row) * static_cast<size_t>(grid.width()) + static_cast<size_t>(column)];
    if (height != unknown) return height;
    const Node node = grid.NodeAt(column, row);
    // A blocked cell is remembered too, so it costs no second look at the grid until the caches
    // are cleared.
    if (!node.canWalk) return height = nobodyWalks;
    // The ground may not be there yet: then it is asked for again.
    const std::optional<float> found = CommonTools::FindTerrainHeight(grid.MiddleOf(node));
    return found ? height = *found : nobodyWalks;
}

float GroundHeights::WalkableHeightOrInfinity(const Grid& grid, int32_t column, int32_t row, float feetHeight) {
    constexpr float wellAbove = 1;
    const float topHeight = WalkableHeightOrInfinity(grid, column, row);
    // With feet at 2, a top of 2.8 is taken as it is. A top of 6 is well above, so a ray goes from
    // 3 down to 1 to find the floor in between; if it hits nothing, the top counts after all.
    // Infinite feet always get the top.
    if (topHeight == nobodyWalks || topHeight <= feetHeight + wellAbove) return topHeight;
    const engine::Vec2 middle = grid.MiddleOf(grid.NodeAt(column, row));
    const auto below =
        engine::Shared<engine::Physics>().Cast({{middle.x, feetHeight + wellAbove, middle.y}, -engine::axis::Up},
                                               2 * wellAbove, engine::LayerMask({"ground"}));
    return below ? below->point.y : topHeight;
}

std::optional<float> GroundHeights::FindOrMeasureTerrainHeight(float x, float z) {
    constexpr float squareSize = 0.25f;
    constexpr size_t maxSquares = 1 << 16;
    // Clearing comes before the insertion, so that the entry used below stays valid.
    if (unwalkableHeights_.size() > maxSquares) unwalkableHeights_.clear();
    auto squareIndex = [&](float coordinate) {
        // Rounding down keeps -0.1 (square -1) apart from 0.1 (square 0). The unsigned 32-bit type
        // stops a negative z index from spilling into the half of the key that holds x.
        return static_cast<uint32_t>(engine::ToInt(std::floor(coordinate / squareSize)));
    };
    const auto [entry, isNew] = unwalkableHeights_.try_emplace(uint64_t{squareIndex(x)} << 32 | squareIndex(z));
    // The first point asked for in a square sets the height for the whole square. An empty result
    // is kept as well.
    if (isNew) entry->second = CommonTools::FindTerrainHeight({x, z});
    return entry->second;
}

std::optional<float> GroundHeights::HeightAt(const Grid& grid, float x, float z, float feetHeight) {
    ClearIfGroundChanged();
    const float column = x / grid.nodeSize(), row = z / grid.nodeSize();
    const float here =
        WalkableHeightOrInfinity(grid, engine::ToInt(std::floor(column)), engine::ToInt(std::floor(row)), feetHeight);
    if (here == nobodyWalks) return FindOrMeasureTerrainHeight(x, z);
    // The ground slopes from the middle of one cell to that of the next.
    const float left = std::floor(column - 0.5f), below = std::floor(row - 0.5f);
    const int32_t c = engine::ToInt(left), r = engine::ToInt(below);
    auto height = [&](int32_t atColumn, int32_t atRow) {
        const float nodeHeight = WalkableHeightOrInfinity(grid, atColumn, atRow, feetHeight);
        // A neighbour without a walkable height takes this cell's own, so the ground runs level
        // towards it.
        return nodeHeight == nobodyWalks ? here : nodeHeight;
    };
    // For column 2.3, left is 1 and along is 0.8: the height is one fifth that of column 1 and
    // four fifths that of column 2.
    const float along = column - 0.5f - left;
    return engine::Lerp(engine::Lerp(height(c, r), height(c + 1, r), along),
                        engine::Lerp(height(c, r + 1), height(c + 1, r + 1), along), row - 0.5f - below);
}

}  // namespace QEND
