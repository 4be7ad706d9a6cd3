#include "engine/ui/Outline.h"

namespace engine {

void Outline::Describe(Type<Outline>& type) {
    type.Base<MeshEffect>()
        .Property("color", &Outline::GetColor, &Outline::SetColor)
        .Stored()
        .Property("reach", &Outline::Reach, &Outline::SetReach)
        .Stored();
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
    UiMesh outlined;
    outlined.reserve(mesh.size() * 5);
    for (Vec2 way : {Vec2{1, 1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{-1, -1}}) {
        for (UiVertex vertex : mesh) {
            vertex.position += Vec3{way.x * reach_.x, way.y * reach_.y, 0};
            vertex.color = {color_.r, color_.g, color_.b, color_.a * vertex.color.a};
            outlined.push_back(vertex);
        }
    }
    outlined.insert(outlined.end(), mesh.begin(), mesh.end());
    mesh = std::move(outlined);
}

}  // namespace engine
