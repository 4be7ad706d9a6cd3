// The ground of a map in square cells that are free or blocked. Its corner is the world's origin: the node (x, y)
// reaches from x * nodeSize to the next one, and so does y along z.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/math/Footprint.h"
#include "engine/type/Type.h"

namespace QEND {

struct Node {
    static void Describe(engine::Type<Node>& type);

    int32_t x = 0, y = 0;     // column and row
    bool canWalk = false;     // never outside of the grid
    engine::Vec2 position{};  // its corner; only GetNodeByPosition sets it

    bool operator==(const Node& other) const { return x == other.x && y == other.y && canWalk == other.canWalk; }
};

class Grid {
public:
    static void Describe(engine::Type<Grid>& type);

    // Reads the bytes of a grid file. Throws std::runtime_error if they don't hold the cells that they announce.
    explicit Grid(std::string_view file);

    int32_t width() const { return width_; }
    int32_t height() const { return height_; }
    float nodeSize() const { return nodeSize_; }

    // Returns the node at a place. A place less than one cell below 0 still belongs to the first node.
    Node NodeAt(const engine::Vec3& position) const {
        return NodeAt(UnclampedIndex(position.x), UnclampedIndex(position.z));
    }
    Node NodeAt(int32_t x, int32_t y) const;
    bool Inside(const Node& node) const { return node.x >= 0 && node.x < width_ && node.y >= 0 && node.y < height_; }
    // Returns the node at a place; beside the grid, the nearest one at its border.
    Node GetNodeByPosition(const engine::Vec2& position) const;
    Node GetNodeByPosition(const engine::Vec3& position) const {
        return GetNodeByPosition(engine::Vec2{position.x, position.z});
    }

    // Returns x and z of the node's corner with the least of both; MiddleOf those of its middle.
    engine::Vec2 MinCornerOf(const Node& node) const { return PointIn(node, 0); }
    engine::Vec2 MiddleOf(const Node& node) const { return PointIn(node, 0.5f); }

    // Blocks these areas. All other ground is as the file says again.
    void SetBlockedAreas(std::span<const engine::Footprint> areas);

    // Returns whether the straight line between the corners of two nodes crosses a blocked one. The end with the
    // lower coordinate along the line's longer axis does not count.
    bool HasBarrier(const Node& a, const Node& b) const { return Crosses(a, b, blocked | blockedByArea); }
    // Returns whether the line crosses an area that `SetBlockedAreas` has blocked, as HasBarrier does for all blocked
    // nodes.
    bool CrossesBlockedArea(const Node& a, const Node& b) const { return Crosses(a, b, blockedByArea); }
    // Returns whether somebody who walks straight from one place to another stays on free cells. The cell that he
    // leaves does not count. Stricter than HasBarrier, whose line may pass over corners.
    bool CanWalkStraight(const engine::Vec2& from, const engine::Vec2& to) const;
    // Returns the free node that is nearest to a place; the node at the place if none is free.
    Node NearestFree(const engine::Vec2& position) const;
    // Returns the nodes at which a way around all blocked cells turns, `to` last; empty if there is no way. The way
    // leads from middle to middle. `from` may be blocked.
    std::vector<Node> FindPath(const Node& from, const Node& to) const;

private:
    static constexpr uint8_t blocked = 1, blockedByArea = 2;

    bool Crosses(const Node& a, const Node& b, uint8_t blockMask) const;
    // The node has to be `Inside`.
    uint8_t BlockFlagsOf(const Node& node) const {
        return cells_[static_cast<size_t>(node.y) * static_cast<size_t>(width_) + static_cast<size_t>(node.x)];
    }
    int32_t UnclampedIndex(float coordinate) const { return engine::ToInt(coordinate * reciprocalSize_); }
    engine::Vec2 PointIn(const Node& node, float fraction) const {
        return engine::Vec2{static_cast<float>(node.x) + fraction, static_cast<float>(node.y) + fraction} * nodeSize_;
    }

    int32_t width_ = 0, height_ = 0;
    float nodeSize_ = 1, reciprocalSize_ = 1;
    std::vector<uint8_t> cells_;  // 0 = free, row by row
};

}  // namespace QEND
