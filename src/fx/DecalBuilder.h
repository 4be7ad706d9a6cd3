// Puts the pieces of surfaces that a decal lies on together to its mesh. One decal at a time: what is added waits until
// CreateMesh takes it.
#pragma once

#include "fx/Decal.h"
#include "fx/DecalPolygon.h"

namespace QEND {

class DecalBuilder {
public:
    static void Describe(engine::Type<DecalBuilder>& type);

    static void BuildDecalForObject(const Decal& decal, CLIPSHAPE_TYPE shape, float angle,
                                    const engine::SceneObject& object);
    // Moves all corners along their normals.
    static void Push(float distance);
    // None when nothing was added.
    static engine::Ptr<engine::Mesh> CreateMesh();

    static void AddPolygon(const DecalPolygon& polygon, const engine::Vec3& normal);
    // Corners at one place are one, with the normal between them. Gives its place in the list.
    static int32_t AddVertex(const engine::Vec3& vertex, const engine::Vec3& normal);
    static int32_t FindVertex(const engine::Vec3& vertex);
    // For the corners from `first` on.
    static void GenerateTexCoords(int32_t first, const Decal& decal);
};

}  // namespace QEND
