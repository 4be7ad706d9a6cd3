#include "engine/render/Mesh.h"

#include "engine/object/Runtime.h"

namespace engine {
namespace {

struct ShapeMeshes {
    std::array<Ptr<Mesh>, 7> made;
};

}  // namespace

void Mesh::Describe(Type<Mesh>& type) {
    type.Base<Asset>().Constructor<>().Field("readable", &Mesh::readable).Static("OfShape", &Mesh::OfShape);
}

Ptr<Mesh> Mesh::OfShape(Shape shape) {
    if (shape == Shape::None) return nullptr;
    Ptr<Mesh>& mesh = Shared<ShapeMeshes>().made.at(static_cast<size_t>(shape));
    if (!mesh) {
        mesh = New<Mesh>();
        mesh->SetName(std::string(TypeOf<Shape>().NameOf(static_cast<int64_t>(shape))));
        mesh->Add(shape);
        mesh->colors.clear();
        mesh->influences.clear();
        mesh->Changed();
    }
    return mesh;
}

size_t Mesh::ContentSize() const {
    auto bytes = [](const auto&... lists) { return (0 + ... + (lists.size() * sizeof(lists[0]))); };
    return bytes(positions, normals, coordinates, secondCoordinates, colors, influences, triangles, parts, bones);
}

void Mesh::Clear() {
    positions.clear();
    normals.clear();
    coordinates.clear();
    secondCoordinates.clear();
    colors.clear();
    influences.clear();
    triangles.clear();
    parts.clear();
    bones.clear();
    coarser = nullptr;
}

void Mesh::Changed() {
    bounds_ = BoundsOf(positions);
    ++version_;
}

void Mesh::Release() {
    Clear();
    Changed();
    Asset::Release();
}

}  // namespace engine
