/*
 * Adds an outline by putting four tinted copies of the mesh, each shifted along one diagonal,
 * before the mesh itself.
 */
#include "engine/ui/Outline.h"

#include <algorithm>

namespace engine {

void Outline::Describe(Type<Outline>& type) {
    type.Base<MeshEffect>()
        .Property("color", &Outline::GetColor, &Outline::SetColor)
        .SettableInContent()
        .Property("reach", &Outline::Reach, &Outline::SetReach)
        .SettableInContent();
}

void Outline::SetColor(const Color& color) {
    if (color_ == color) return;
    color_ = color;
    SetVerticesDirty();
}

void Outline::SetReach(Vec2 reach) {
    reach_ = reach;
    SetVerticesDirty();
}

void Outline::ModifyMesh(UiMesh& mesh) {
    // In place: texts that fade are made anew in each frame.
    const size_t count = mesh.size(), originalsStart = count * 4;
    mesh.resize(originalsStart + count);
    // With 6 vertices the mesh grows to 30: the originals are copied to 24 to 29, last and so on
    // top, which leaves 0 to 23 free for the four shifted copies.
    std::copy_n(mesh.begin(), count, mesh.begin() + static_cast<ptrdiff_t>(originalsStart));
    size_t next = 0;
    for (Vec2 direction : {Vec2{1, 1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{-1, -1}}) {
        for (size_t i = 0; i < count; ++i) {
            UiVertex& vertex = mesh[next++];
            vertex = mesh[originalsStart + i];
            vertex.position += Vec3{direction.x * reach_.x, direction.y * reach_.y, 0};
            // Multiplying the alphas lets the outline fade together with the graphic: 0.5 times
            // 0.5 gives 0.25.
            vertex.color = {color_.r, color_.g, color_.b, color_.a * vertex.color.a};
        }
    }
}

}  // namespace engine
