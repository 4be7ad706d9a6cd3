/*
 * Turns the bytes of a grid file into one byte of flags per cell and answers from them where
 * somebody can walk. One bit holds what the file says and another what SetBlockedAreas adds, so
 * areas can change without reading the file again. NodeAt is where a cell's flags become
 * `canWalk`, and the searches build on it. FindPath first searches from cell to cell, then uses
 * CanWalkStraight to drop the nodes at which the way needn't turn.
 */
#include "motion/Grid.h"

#include "core/Log.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <queue>
#include <stdexcept>

namespace QEND {
namespace {

// Three numbers of 4 bytes, two of 2 bytes and a float of 4 make 20. The cells follow directly,
// one byte each.
constexpr size_t headerSize = 20;

// Copies the bytes because the offset may not be aligned for T. It doesn't check the range; the
// constructor compares the file's size with the header first.
template <class T>
T ValueAt(std::string_view file, size_t offset) {
    T value;
    std::memcpy(&value, file.data() + offset, sizeof value);
    return value;
}

}  // namespace

void Node::Describe(engine::Type<Node>& type) { type.Fields<&Node::x, &Node::y, &Node::canWalk, &Node::position>(); }

void Grid::Describe(engine::Type<Grid>& type) {
    type.Properties<&Grid::width, &Grid::height, &Grid::nodeSize>()
        .Method("GetNodeByPosition", static_cast<Node (Grid::*)(const engine::Vec2&) const>(&Grid::GetNodeByPosition))
        .Method("GetNodeByPosition", static_cast<Node (Grid::*)(const engine::Vec3&) const>(&Grid::GetNodeByPosition))
        .Methods<&Grid::HasBarrier>();
}

Grid::Grid(std::string_view file) {
    if (file.size() < headerSize) throw std::runtime_error("a walk grid without its header");
    auto width = ValueAt<int16_t>(file, 12), height = ValueAt<int16_t>(file, 14);
    log::Info("LoadSceneData fourcc:{0} version:{1} mapId:{2} width:{3} height:{4}", ValueAt<uint32_t>(file, 0),
              ValueAt<int32_t>(file, 4), ValueAt<int32_t>(file, 8), width, height);
    nodeSize_ = ValueAt<float>(file, 16);
    reciprocalSize_ = 1 / nodeSize_;
    // Written as a negation so that NaN is refused too.
    if (!(nodeSize_ > 0)) throw std::runtime_error("a walk grid with cells of no size");
    // The header gives the extent in world units, not in cells: a width of 100 with cells of 0.5
    // makes 200 columns.
    width_ = engine::ToInt(width * reciprocalSize_);
    height_ = engine::ToInt(height * reciprocalSize_);
    if (width_ <= 0 || height_ <= 0) throw std::runtime_error("a walk grid without cells");
    size_t count = static_cast<size_t>(width_) * static_cast<size_t>(height_);
    // The subtraction cannot wrap, since the size was checked at the top. Surplus bytes at the end
    // are ignored.
    if (count > file.size() - headerSize) throw std::runtime_error("a walk grid with fewer cells than it announces");
    auto* cells = reinterpret_cast<const uint8_t*>(file.data()) + headerSize;
    cells_.resize(count);
    // Reduces each nonzero byte to the one flag, so that a 2 in the file isn't taken for
    // `blockedByArea`.
    std::ranges::transform(cells, cells + count, cells_.begin(), [](uint8_t cell) { return cell == 0 ? 0 : blocked; });
}

void Grid::SetBlockedAreas(std::span<const engine::Footprint> areas) {
    for (int32_t y = 0; y < height_; ++y) {
        for (int32_t x = 0; x < width_; ++x) {
            uint8_t& cell = cells_[static_cast<size_t>(y) * static_cast<size_t>(width_) + static_cast<size_t>(x)];
            // The middle decides for the whole cell: an area that covers only its edge leaves it
            // free.
            const engine::Vec2 middle = MiddleOf({x, y});
            const bool isBlocked =
                std::ranges::any_of(areas, [middle](const auto& area) { return area.Covers(middle); });
            // Keeps the file's bit and rewrites the other, so each call replaces the areas of the
            // last one, and an empty span clears them.
            cell = static_cast<uint8_t>((cell & blocked) | (isBlocked ? blockedByArea : 0));
        }
    }
}

Node Grid::NodeAt(int32_t x, int32_t y) const {
    Node node{x, y, false};
    // Inside has to be asked first, because BlockFlagsOf indexes the cells unchecked.
    node.canWalk = Inside(node) && BlockFlagsOf(node) == 0;
    return node;
}

Node Grid::GetNodeByPosition(const engine::Vec2& position) const {
    // With cells of 0.5 and at least 8 columns, the place (3.7, -2) gives column 7 and row 0,
    // whose corner is (3.5, 0).
    Node node = NodeAt(engine::Clamp(UnclampedIndex(position.x), 0, width_ - 1),
                       engine::Clamp(UnclampedIndex(position.y), 0, height_ - 1));
    node.position = MinCornerOf(node);
    return node;
}

bool Grid::Crosses(const Node& a, const Node& b, uint8_t blockMask) const {
    // Checks one node for each step along the axis on which the line is longer.
    bool alongX = std::abs(int64_t{a.x} - b.x) > std::abs(int64_t{a.y} - b.y);
    int64_t from = alongX ? a.x : a.y, to = alongX ? b.x : b.y;
    int64_t fromSide = alongX ? a.y : a.x, toSide = alongX ? b.y : b.x;
    // Going upwards in either case makes the answer the same whichever end is named first.
    if (from > to) {
        std::swap(from, to);
        std::swap(fromSide, toSide);
    }
    // Scripts may name nodes far outside, where nothing is blocked.
    const int64_t end = std::min<int64_t>(to + 1, alongX ? width_ : height_);
    // From (0, 0) to (4, 2) this checks (1, 0), (2, 1), (3, 1) and (4, 2). If both nodes are the
    // same, the loop doesn't run, which also avoids a division by 0.
    for (int64_t at = std::max<int64_t>(from + 1, 0); at < end; ++at) {
        double side = static_cast<double>(fromSide) + static_cast<double>(toSide - fromSide) *
                                                          static_cast<double>(at - from) /
                                                          static_cast<double>(to - from);
        auto cell = static_cast<int32_t>(side);
        // A falling line that meets a corner, or nearly so, goes on in the cell below it.
        constexpr double nearly = 0.1;
        // `nearly` is a distance in world units: a fifth of a cell of 0.5. From (0, 2) to (4, 0)
        // the line meets row 1 exactly at column 2, so (2, 0) is checked.
        if (toSide < fromSide && (side - cell) * nodeSize_ < nearly) --cell;
        const auto step = static_cast<int32_t>(at);
        Node node = alongX ? NodeAt(step, cell) : NodeAt(cell, step);
        if (Inside(node) && (BlockFlagsOf(node) & blockMask) != 0) return true;
    }
    return false;
}

bool Grid::CanWalkStraight(const engine::Vec2& from, const engine::Vec2& to) const {
    constexpr float samplesPerCell = 8;
    const Node start = GetNodeByPosition(from);
    const auto samples = engine::ToInt(engine::Distance(from, to) * reciprocalSize_ * samplesPerCell);
    // Three cells' length gives 24 samples, of which 1 to 23 are tested. Places closer than an
    // eighth of a cell have none between them and count as free.
    for (int32_t i = 1; i < samples; ++i) {
        const Node node =
            GetNodeByPosition(engine::Lerp(from, to, static_cast<float>(i) / static_cast<float>(samples)));
        if (!node.canWalk && node != start) return false;
    }
    return true;
}

Node Grid::NearestFree(const engine::Vec2& position) const {
    Node nearest = GetNodeByPosition(position);
    if (nearest.canWalk) return nearest;
    float nearestDistance = std::numeric_limits<float>::max();
    for (int32_t y = 0; y < height_; ++y) {
        for (int32_t x = 0; x < width_; ++x) {
            const Node node = NodeAt(x, y);
            const float distance = engine::SquaredLength(MiddleOf(node) - position);
            // Of several free nodes at the same distance the first one found stays: the lowest
            // row, then the lowest column.
            if (!node.canWalk || distance >= nearestDistance) continue;
            nearest = node;
            nearestDistance = distance;
        }
    }
    return nearest;
}

std::vector<Node> Grid::FindPath(const Node& from, const Node& to) const {
    // `canWalk` is read from the node as passed, so `to` should come from this grid after the last
    // SetBlockedAreas.
    if (!Inside(from) || !Inside(to) || !to.canWalk) return {};
    struct Step {
        float estimatedLength;  // the way up to here, and the least that is left
        int32_t cell;
        // Reversed because std::priority_queue puts the greatest element on top, and the shortest
        // estimate has to come first.
        bool operator<(const Step& b) const { return estimatedLength > b.estimatedLength; }
    };
    constexpr float unknown = std::numeric_limits<float>::max();
    const auto cellOf = [&](const Node& node) { return node.y * width_ + node.x; };
    std::vector<float> lengths(cells_.size(), unknown);
    std::vector<int32_t> previousCells(cells_.size(), -1);
    std::priority_queue<Step> open;
    lengths[static_cast<size_t>(cellOf(from))] = 0;
    open.push({0, cellOf(from)});
    // The straight distance never exceeds the way that is left, so once `to` is on top, no shorter
    // way to it remains, apart from rounding.
    while (!open.empty() && open.top().cell != cellOf(to)) {
        const int32_t cell = open.top().cell, x = cell % width_, y = cell / width_;
        open.pop();
        for (int32_t dy = -1; dy <= 1; ++dy) {
            for (int32_t dx = -1; dx <= 1; ++dx) {
                const Node next = NodeAt(x + dx, y + dy);
                // Nobody squeezes through between two corners.
                if (!next.canWalk || (dx != 0 && dy != 0 && !(NodeAt(x + dx, y).canWalk && NodeAt(x, y + dy).canWalk)))
                    continue;
                const auto index = static_cast<size_t>(cellOf(next));
                const float length =
                    lengths[static_cast<size_t>(cell)] + std::hypot(static_cast<float>(dx), static_cast<float>(dy));
                // Also skips the cell itself (dx and dy both 0). A cell may be queued more than
                // once; an outdated entry does no harm, since lengths are read from `lengths`.
                if (length >= lengths[index]) continue;
                lengths[index] = length;
                previousCells[index] = cell;
                open.push({length + std::hypot(static_cast<float>(to.x - next.x), static_cast<float>(to.y - next.y)),
                           cellOf(next)});
            }
        }
    }
    if (lengths[static_cast<size_t>(cellOf(to))] == unknown) return {};
    // Goes back from the end, and keeps only the nodes at which the way has to turn.
    std::vector<Node> turns{to};
    Node last = to;
    for (int32_t cell = previousCells[static_cast<size_t>(cellOf(to))]; cell >= 0;
         cell = previousCells[static_cast<size_t>(cell)]) {
        const Node node = NodeAt(cell % width_, cell / width_);
        // For a way A, B, C, D where B and C see D but A doesn't, B becomes a turn and the result
        // is B, D. The start isn't listed unless it is also the end. The earlier node goes first
        // because CanWalkStraight exempts the cell it leaves, and `from` may be blocked.
        if (!CanWalkStraight(MiddleOf(node), MiddleOf(turns.back()))) turns.push_back(last);
        last = node;
    }
    std::ranges::reverse(turns);
    return turns;
}

}  // namespace QEND
