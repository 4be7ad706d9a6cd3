// Lines and boxes that help authors to see areas, paths and grids. The running game never draws them; tests get them
// from `Guides::CollectAll`, which calls OnDrawGuides on all running components.
#pragma once

#include <vector>

#include "engine/math/Vector.h"

namespace engine {

class Guides {
public:
    struct Line {
        Vec3 from, to;
        Color color;
    };
    struct Box {
        Vec3 center, size;
        Color color;
    };

    static Guides CollectAll();

    // For use in OnDrawGuides.
    void AddLine(const Vec3& from, const Vec3& to, const Color& color) { lines_.push_back({from, to, color}); }
    void AddBox(const Vec3& center, const Vec3& size, const Color& color) { boxes_.push_back({center, size, color}); }

    const std::vector<Line>& Lines() const { return lines_; }
    const std::vector<Box>& Boxes() const { return boxes_; }

private:
    std::vector<Line> lines_;
    std::vector<Box> boxes_;
};

}  // namespace engine
