#include "engine/physics/MeshCollider.h"

#include <btBulletCollisionCommon.h>

#include <algorithm>
#include <array>
#include <map>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/object/Transform.h"
#include "engine/physics/ToPhysics.h"

namespace engine {
namespace {

// A surface of triangles, together with the corners to which it refers.
struct Surface {
    Surface(std::vector<Vec3> points, std::vector<uint32_t> indices)
        : corners(std::move(points)), triangles(std::move(indices)) {
        btIndexedMesh part;
        part.m_numTriangles = static_cast<int>(triangles.size() / 3);
        part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(triangles.data());
        part.m_triangleIndexStride = 3 * sizeof(uint32_t);
        part.m_numVertices = static_cast<int>(corners.size());
        part.m_vertexBase = reinterpret_cast<const unsigned char*>(corners.data());
        part.m_vertexStride = sizeof(Vec3);
        part.m_vertexType = PHY_FLOAT;
        view.addIndexedMesh(part);
        shape = std::make_unique<btBvhTriangleMeshShape>(&view, true);
        shape->setMargin(0);
    }

    const std::vector<Vec3> corners;
    const std::vector<uint32_t> triangles;
    btTriangleIndexVertexArray view;
    std::unique_ptr<btBvhTriangleMeshShape> shape;
};

// For a closed surface, returns 1 if the normals of its triangles point out, and -1 if they point in. Returns 0 for a
// surface with an edge, such as a piece of ground: it has no inside.
int SideOfNormals(const std::vector<Vec3>& corners, const std::vector<uint32_t>& triangles) {
    // A mesh has several corners at the same place where the texture or the light changes.
    std::map<std::array<float, 3>, uint32_t> indexByPosition;
    std::vector<uint32_t> positionIndexes;
    for (const Vec3& corner : corners)
        positionIndexes.push_back(
            indexByPosition.try_emplace({corner.x, corner.y, corner.z}, indexByPosition.size()).first->second);
    std::unordered_map<uint64_t, int> edgeBalance;  // edges, and how much more often they are walked up than down
    double volume = 0;
    for (size_t i = 0; i < triangles.size(); i += 3) {
        for (int side = 0; side < 3; ++side) {
            uint64_t from = positionIndexes[triangles[i + side]], to = positionIndexes[triangles[i + (side + 1) % 3]];
            if (from != to) edgeBalance[std::min(from, to) << 32 | std::max(from, to)] += from < to ? 1 : -1;
        }
        volume += Dot(corners[triangles[i]], Cross(corners[triangles[i + 1]], corners[triangles[i + 2]]));
    }
    if (std::ranges::any_of(edgeBalance, [](const auto& edge) { return edge.second != 0; })) return 0;
    return volume > 0 ? 1 : volume < 0 ? -1 : 0;
}

}  // namespace

void MeshCollider::Describe(Type<MeshCollider>& type) {
    type.Base<Collider>()
        .Property("mesh", &MeshCollider::GetMesh, &MeshCollider::SetMesh)
        .SettableInContent()
        .Property("convex", &MeshCollider::IsConvex, &MeshCollider::SetConvex)
        .SettableInContent();
}

void MeshCollider::SetMesh(const Ptr<Mesh>& mesh) {
    mesh_ = mesh;
    MarkShapeChanged();
}

void MeshCollider::AddShapeToMesh(Mesh& mesh) const {
    if (!mesh_) return;
    Matrix4 matrix = GetTransform().ToWorld() * FromPose(Center(), {});
    auto first = static_cast<uint32_t>(mesh.positions.size());
    for (const Vec3& corner : mesh_->positions) mesh.positions.push_back(TransformPoint(matrix, corner));
    for (uint32_t corner : mesh_->triangles) mesh.triangles.push_back(first + corner);
}

std::shared_ptr<btCollisionShape> MeshCollider::MakeShape(const Vec3& scale) const {
    if (!mesh_ || mesh_->positions.empty() || mesh_->triangles.size() < 3) return nullptr;
    std::vector<Vec3> corners = mesh_->positions;
    for (Vec3& corner : corners) corner = corner * scale;
    if (convex_) {
        auto hull = std::make_shared<btConvexHullShape>();
        for (const Vec3& corner : corners) hull->addPoint(ToPhysics(corner), false);
        hull->optimizeConvexHull();
        hull->setMargin(0);
        hull->recalcLocalAabb();
        return hull;
    }
    std::vector<uint32_t> triangles = mesh_->triangles;
    triangles.resize(triangles.size() / 3 * 3);
    if (*std::ranges::max_element(triangles) >= corners.size()) {
        log::Error("mesh " + mesh_->Name() + " has triangles without corners; nothing can collide with it");
        return nullptr;
    }
    int side = SideOfNormals(corners, triangles);
    auto surface = std::make_shared<Surface>(std::move(corners), std::move(triangles));
    surface->shape->setUserIndex(side);  // RayHits uses it for rays that begin inside
    return {surface, surface->shape.get()};
}

}  // namespace engine
