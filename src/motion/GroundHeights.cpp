#include "motion/GroundHeights.h"

#include <cmath>
#include <limits>

#include "core/CommonTools.h"

namespace QEND {
namespace {

constexpr float unknown = std::numeric_limits<float>::quiet_NaN();

}  // namespace

void GroundHeights::Reset(const Grid* grid) {
    heights_.assign(grid ? static_cast<size_t>(grid->width()) * static_cast<size_t>(grid->height()) : 0, unknown);
}

float GroundHeights::OfNode(const Grid& grid, int32_t column, int32_t row) {
    const Node node = grid.NodeAt(column, row);
    if (!node.canWalk) return unknown;
    float& height =
        heights_[static_cast<size_t>(row) * static_cast<size_t>(grid.width()) + static_cast<size_t>(column)];
    if (std::isnan(height)) {
        // The ground may not be there yet: then it is asked for again.
        float found = CommonTools::GetTerrainHeight(grid.MiddleOf(node));
        if (found != 0) height = found;
    }
    return height;
}

float GroundHeights::At(const Grid& grid, float x, float z) {
    const float column = x / grid.nodeSize(), row = z / grid.nodeSize();
    const float here = OfNode(grid, engine::ToInt(std::floor(column)), engine::ToInt(std::floor(row)));
    if (std::isnan(here)) return CommonTools::GetTerrainHeight(engine::Vec2{x, z});
    // From the middle of one node to that of the next.
    const float left = std::floor(column - 0.5f), below = std::floor(row - 0.5f);
    auto height = [&](float c, float r) {
        float of = OfNode(grid, engine::ToInt(c), engine::ToInt(r));
        return std::isnan(of) ? here : of;
    };
    const float along = column - 0.5f - left;
    return std::lerp(std::lerp(height(left, below), height(left + 1, below), along),
                     std::lerp(height(left, below + 1), height(left + 1, below + 1), along), row - 0.5f - below);
}

}  // namespace QEND
