/*
 * Keeps the lists of a mesh in step with each other and makes the shared meshes of simple shapes.
 * Code writes the lists directly, and nothing follows until Changed empties those that don't fit,
 * works out the bounds and raises the version. Clear alone leaves bounds and version as they were,
 * so Release calls Changed after it.
 */
#include "engine/render/Mesh.h"

#include <algorithm>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

// One place for each value of Shape, used as the index; that of None stays empty. Another shape
// needs another place, or `at` throws.
struct ShapeMeshes {
    std::array<Ptr<Mesh>, 7> made;
};

}  // namespace

void Mesh::Describe(Type<Mesh>& type) {
    type.Base<Asset>()
        .Constructor<>()
        .Fields<&Mesh::positions, &Mesh::normals, &Mesh::coordinates, &Mesh::secondCoordinates, &Mesh::colors,
                &Mesh::triangles, &Mesh::readable>()
        .Property("bounds", &Mesh::GetBounds)
        .Methods<&Mesh::Clear, &Mesh::Changed, &Mesh::Release>()
        .Statics<&Mesh::OfShape>();
}

Ptr<Mesh> Mesh::OfShape(Shape shape) {
    if (shape == Shape::None) return nullptr;
    // A reference, so that the mesh made below stays in its place for later callers.
    Ptr<Mesh>& mesh = Shared<ShapeMeshes>().made.at(static_cast<size_t>(shape));
    if (!mesh) {
        mesh = New<Mesh>();
        mesh->SetName(std::string(TypeOf<Shape>().NameOf(static_cast<int64_t>(shape))));
        mesh->Add(shape);
        // The shared shapes carry neither colours nor bones, whatever Add has written.
        mesh->colors.clear();
        mesh->influences.clear();
        mesh->Changed();
    }
    return mesh;
}

size_t Mesh::ContentSize() const {
    // Counts the entries in use, without the text of bone names or the coarser mesh.
    auto byteCount = [](const auto&... lists) { return (0 + ... + (lists.size() * sizeof(lists[0]))); };
    return byteCount(positions, normals, coordinates, secondCoordinates, colors, influences, triangles, parts, bones);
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

void Mesh::ClearMismatchedLists() {
    auto drop = [&](auto& list, const char* what) {
        log::Error("mesh " + Name() + ": " + what + " do not fit its corners");
        list.clear();
    };
    const size_t corners = positions.size();
    auto check = [&](auto& list, const char* what) {
        if (!list.empty() && list.size() != corners) drop(list, what);
    };
    check(normals, "normals");
    check(coordinates, "texture coordinates");
    check(secondCoordinates, "second texture coordinates");
    check(colors, "colors");
    check(influences, "bones");
    uint32_t last = 0;
    for (uint32_t corner : triangles) last = std::max(last, corner);
    if (triangles.size() % 3 != 0 || (!triangles.empty() && last >= corners)) drop(triangles, "triangles");
    // Added in 64 bits: a first of 4294967295 with a count of 2 would wrap to 1 in 32 bits and
    // pass. If the triangles were dropped above, parts that point into them go as well.
    auto beyond = [&](const Part& part) { return uint64_t{part.first} + part.count > triangles.size(); };
    if (std::ranges::any_of(parts, beyond)) drop(parts, "parts");
}

void Mesh::Changed() {
    ClearMismatchedLists();
    bounds_ = BoundsOf(positions);
    ++version_;
}

void Mesh::Release() {
    Clear();
    Changed();
    Asset::Release();
}

}  // namespace engine
