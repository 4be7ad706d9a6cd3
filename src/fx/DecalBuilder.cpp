/*
 * Cuts the triangles of scene objects to the shape of a decal and gathers them in one shared
 * buffer. For each decal, BuildDecalForObject is called once per object, then Push, then
 * CreateMesh, which takes the result and empties the buffer. As the buffer doesn't know its decal,
 * one decal has to be finished before the next begins.
 */
#include "fx/DecalBuilder.h"

#include <algorithm>

#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/physics/MeshCollider.h"

namespace QEND {
namespace {

using engine::Mesh;
using engine::Vec3;

struct MeshBuffer {
    std::vector<Vec3> vertices, normals;
    std::vector<engine::Vec2> coordinates;
    std::vector<uint32_t> triangles;
};
MeshBuffer& Buffer() { return engine::Shared<MeshBuffer>(); }

// The collider's mesh goes first; the drawn mesh serves when there is no collider or it has no
// mesh.
engine::Ptr<Mesh> FindSurfaceMesh(const engine::SceneObject& object) {
    if (auto* collider = object.GetComponent<engine::MeshCollider>(); collider && collider->GetMesh())
        return collider->GetMesh();
    auto* renderer = object.GetComponent<engine::MeshRenderer>();
    return renderer ? renderer->GetMesh() : nullptr;
}

}  // namespace

void DecalBuilder::Describe(engine::Type<DecalBuilder>& type) {
    type.Statics<&DecalBuilder::BuildDecalForObject, &DecalBuilder::Push, &DecalBuilder::CreateMesh,
                 &DecalBuilder::AddPolygon, &DecalBuilder::AddVertex, &DecalBuilder::FindVertex,
                 &DecalBuilder::GenerateTexCoords>();
}

void DecalBuilder::BuildDecalForObject(const Decal& decal, CLIPSHAPE_TYPE shape, float angle,
                                       const engine::SceneObject& object) {
    engine::Ptr<Mesh> mesh = FindSurfaceMesh(object);
    if (!mesh || !mesh->readable) return;
    if (shape == CST_SECTOR && !(angle > 0 && angle < 360))
        return log::Error("Sector angle beyond Range! Must limit it greater than 0 degree and less than 360 degree.");
    auto first = static_cast<int32_t>(Buffer().vertices.size());
    // Goes from the object through the world into the decal's space. There the box can be clipped
    // without regard to its place or turn, and the decal's own renderer can draw the corners as
    // they are.
    engine::Matrix4 toDecal = decal.GetTransform().ToLocal() * object.GetTransform().ToWorld();
    for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
        Vec3 corners[3];
        for (size_t j = 0; j < 3; ++j) corners[j] = TransformPoint(toDecal, mesh->positions[mesh->triangles[i + j]]);
        const auto& [c1, c2, c3] = corners;
        Vec3 normal = Unit(Cross(c2 - c1, c3 - c1));
        // The slope is measured from the decal's own up axis. With a limit of 45, a slope of 30 is
        // kept and one of exactly 45 is left out.
        if (Angle(engine::axis::Up, normal) >= decal.maxSlopeAngle) continue;
        if (shape == CST_SQUARE) {
            AddPolygon(DecalPolygon::ClipPolygonBySquare(c1, c2, c3), normal);
        } else if (angle <= 180) {
            AddPolygon(DecalPolygon::ClipPolygonByConvexSector(angle, c1, c2, c3), normal);
        } else {
            // A sector of more than 180 degrees isn't convex, so it is clipped in two parts, and a
            // triangle may add a polygon to both.
            for (bool second : {false, true})
                AddPolygon(DecalPolygon::ClipPolygonByNonConvexSector(angle, c1, c2, c3, second), normal);
        }
    }
    GenerateTexCoords(first, decal);
}

// Splits the polygon into a fan around its first corner, which needs a convex one: five corners
// give 0-1-2, 0-2-3 and 0-3-4. Fewer than three mean that nothing was left after clipping.
void DecalBuilder::AddPolygon(const DecalPolygon& polygon, const Vec3& normal) {
    if (polygon.vertices.size() < 3) return;
    int32_t start = AddVertex(polygon.vertices[0], normal);
    for (size_t i = 1; i + 1 < polygon.vertices.size(); ++i) {
        int32_t second = AddVertex(polygon.vertices[i], normal), third = AddVertex(polygon.vertices[i + 1], normal);
        for (int32_t corner : {start, second, third}) Buffer().triangles.push_back(static_cast<uint32_t>(corner));
    }
}

int32_t DecalBuilder::AddVertex(const Vec3& vertex, const Vec3& normal) {
    MeshBuffer& buffer = Buffer();
    int32_t found = FindVertex(vertex);
    if (found < 0) {
        buffer.vertices.push_back(vertex);
        buffer.normals.push_back(normal);
        return static_cast<int32_t>(buffer.vertices.size()) - 1;
    }
    // A shared corner gets a normal between its faces: (0, 1, 0) and (1, 0, 0) give about (0.71,
    // 0.71, 0). Push then moves it once, and the faces stay joined.
    Vec3& sharedNormal = buffer.normals[static_cast<size_t>(found)];
    sharedNormal = Unit(sharedNormal + normal);
    return found;
}

// Tries all corners gathered so far, those of earlier objects too. The distance is in the decal's
// space: with a decal scaled to 10, corners less than 0.1 apart in the world become one.
int32_t DecalBuilder::FindVertex(const Vec3& vertex) {
    constexpr float minDistance = 0.01f;
    const auto& vertices = Buffer().vertices;
    auto found = std::ranges::find_if(
        vertices, [&](const Vec3& other) { return SquaredLength(other - vertex) < minDistance * minDistance; });
    return found == vertices.end() ? -1 : static_cast<int32_t>(found - vertices.begin());
}

// Corners before first keep their coordinates from earlier objects. The box reaches from -0.5 to
// 0.5, so x = 0.25 with a tiling of 2 and an offset of 0.1 gives 0.75 * 2 + 0.1 = 1.6. Height
// plays no part, so the picture falls straight down.
void DecalBuilder::GenerateTexCoords(int32_t first, const Decal& decal) {
    MeshBuffer& buffer = Buffer();
    buffer.coordinates.resize(buffer.vertices.size());
    for (auto i = static_cast<size_t>(std::max(first, 0)); i < buffer.vertices.size(); ++i) {
        const Vec3& corner = buffer.vertices[i];
        buffer.coordinates[i] = {(corner.x + 0.5f) * decal.tiling.x + decal.offset.x,
                                 (corner.z + 0.5f) * decal.tiling.y + decal.offset.y};
    }
}

void DecalBuilder::Push(float distance) {
    MeshBuffer& buffer = Buffer();
    for (size_t i = 0; i < buffer.vertices.size(); ++i) buffer.vertices[i] += buffer.normals[i] * distance;
}

engine::Ptr<Mesh> DecalBuilder::CreateMesh() {
    MeshBuffer buffer = std::move(Buffer());
    // A moved-from vector needn't be empty, so the buffer is cleared outright, and before the test
    // for triangles, so that nothing is left for the next decal.
    Buffer() = {};
    if (buffer.triangles.empty()) return nullptr;
    auto mesh = engine::New<Mesh>();
    mesh->SetName("DecalMesh");
    mesh->positions = std::move(buffer.vertices);
    mesh->normals = std::move(buffer.normals);
    mesh->coordinates = mesh->secondCoordinates = std::move(buffer.coordinates);
    mesh->triangles = std::move(buffer.triangles);
    mesh->Changed();
    return mesh;
}

}  // namespace QEND
