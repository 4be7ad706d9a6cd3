// Builds the mesh of a decal out of pieces of the surfaces on which it lies, for one decal at a time: the pieces wait
// until CreateMesh takes them.
#pragma once

#include "fx/Decal.h"
#include "fx/DecalPolygon.h"

namespace QEND {

class DecalBuilder {
public:
    static void Describe(engine::Type<DecalBuilder>& type);

    static void BuildDecalForObject(const Decal& decal, CLIPSHAPE_TYPE shape, float angle,
                                    const engine::SceneObject& object);
    // Moves all corners by this distance along their normals.
    static void Push(float distance);
    // Returns the mesh of all pieces, and forgets them; null if there are none.
    static engine::Ptr<engine::Mesh> CreateMesh();

    static void AddPolygon(const DecalPolygon& polygon, const engine::Vec3& normal);
    // Adds a corner, and returns its index. Corners at one place become one, with the normal between them.
    static int32_t AddVertex(const engine::Vec3& vertex, const engine::Vec3& normal);
    static int32_t FindVertex(const engine::Vec3& vertex);
    // Sets the texture coordinates of the corners from `first` on.
    static void GenerateTexCoords(int32_t first, const Decal& decal);
};

}  // namespace QEND
