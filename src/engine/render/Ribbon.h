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
    float textureX = 0;  // texture coordinate, 0 to 1 from the start to the end
};

// Writes the band as this camera sees it into `mesh`, so the mesh has to be written anew for each camera. With fewer
// than two points, the mesh is empty.
void WriteRibbon(Mesh& mesh, std::span<const RibbonPoint> points, const Camera& camera);

}  // namespace engine
