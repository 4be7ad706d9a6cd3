// A band through points in the world that always shows its broad side to the camera: lines and trails.
#pragma once

#include <span>

#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"

namespace engine {

struct RibbonPoint {
    Vec3 position;
    float width = 0;
    Color color;
    float along = 0;  // texture coordinate, 0 to 1 from the start to the end
};

// The mesh must be one that is filled anew for each camera; it comes out empty for fewer than two points.
void WriteRibbon(Mesh& mesh, std::span<const RibbonPoint> points, const Camera& camera);

}  // namespace engine
