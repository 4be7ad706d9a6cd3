// The part of the world that a camera can show. It serves to leave out early what lies outside.
#pragma once

#include <array>

#include "engine/math/Bounds.h"

namespace engine {

class Frustum {
public:
    // `m` leads from the world into the cube from -1 to 1: the projection times the view.
    explicit constexpr Frustum(const Matrix4& m) {
        Vec4 rows[] = {{m.x.x, m.y.x, m.z.x, m.w.x}, {m.x.y, m.y.y, m.z.y, m.w.y}, {m.x.z, m.y.z, m.z.z, m.w.z}};
        Vec4 last{m.x.w, m.y.w, m.z.w, m.w.w};
        for (size_t i = 0; i < 3; ++i) {
            planes_[2 * i] = last + rows[i];
            planes_[2 * i + 1] = last - rows[i];
        }
    }

    // Whether a box may be seen. Near an edge it may be true although nothing of the box is in the picture.
    constexpr bool Touches(const Bounds& bounds) const {
        for (const Vec4& plane : planes_) {
            Vec3 reach{plane.x < 0 ? -bounds.extent.x : bounds.extent.x,
                       plane.y < 0 ? -bounds.extent.y : bounds.extent.y,
                       plane.z < 0 ? -bounds.extent.z : bounds.extent.z};
            if (Dot(Xyz(plane), bounds.center + reach) + plane.w < 0) return false;
        }
        return true;
    }

private:
    std::array<Vec4, 6> planes_;  // pointing inwards; w is the distance from the origin
};

}  // namespace engine
