// One corner of a triangle of a UI mesh. Meshes are plain lists of triangles, three corners each, in the space of their
// graphic; graphics build them, mesh effects change them.
#pragma once

#include <vector>

#include "engine/math/Vector.h"
#include "engine/type/Type.h"

namespace engine {

struct UiVertex {
    Vec3 position;
    Vec2 uv;  // 0 to 1 from the bottom left of the graphic's texture
    Color color{1, 1, 1, 1};
    bool operator==(const UiVertex&) const = default;
};

void Describe(Type<UiVertex>& type);

using UiMesh = std::vector<UiVertex>;

// Adds the two triangles of a rectangle, with their corners in this order: bottom left, top left, top right, top right,
// bottom right, bottom left.
void AddQuad(UiMesh& mesh, const Rect& area, const Rect& uv, const Color& color);

}  // namespace engine
