// The surface of a thing: corners, triangles and, for bodies that move, the bones that they follow. Content files or
// code fill a mesh, and the window uploads it again after each call of `Changed`. To make one by code:
//
//     auto mesh = New<Mesh>();
//     mesh->positions = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}};
//     mesh->triangles = {0, 1, 2};
//     mesh->Changed();
//     renderer->SetMesh(mesh);  // a MeshRenderer; afterwards change the mesh and call Changed() again
#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/assets/Asset.h"
#include "engine/math/Bounds.h"

namespace engine {

class AssetReaders;

class Mesh : public Asset {
public:
    static void Describe(Type<Mesh>& type);
    static void AddReaders(AssetReaders& readers);

    // Simple bodies around the origin, 1 wide; the capsule is 2 high, the plane lies flat and faces up.
    enum class Shape : uint8_t { None, Box, Sphere, Capsule, Cylinder, Cone, Plane };
    // Returns the mesh of a shape, which all callers share; none for `None`.
    static Ptr<Mesh> OfShape(Shape shape);

    // A piece of `triangles`, which is drawn with the renderer's material of the same index.
    struct Part {
        uint32_t first = 0, count = 0;
    };
    struct Bone {
        std::string name;
        Matrix4 fromMesh;  // from the mesh's space into that of the bone, as it stood when the mesh was made
    };
    // The bones that a corner follows, up to four; the weights add up to 1.
    struct Influence {
        std::array<uint8_t, 4> bones{};
        std::array<float, 4> weights{1, 0, 0, 0};
    };

    // One entry for each corner; all but the positions may be left empty.
    std::vector<Vec3> positions, normals;
    std::vector<Vec2> coordinates, secondCoordinates;
    std::vector<Color> colors;
    std::vector<Influence> influences;
    // The indexes of the corners, three for each triangle, clockwise as seen from the front.
    std::vector<uint32_t> triangles;
    std::vector<Part> parts;  // empty = one part with all triangles
    std::vector<Bone> bones;
    // Whether game code may look at the corners; drawing does not care.
    bool readable = true;
    // The distance that the sides of round shapes may have from the round form, in units. It counts for shapes that are
    // added afterwards. Wide shapes are farther off, as none has more than 20 sides.
    float shapeTolerance = fineTolerance;
    static constexpr float fineTolerance = 0.005f, coarseTolerance = 0.025f;
    // The same body with rougher shapes, for shadows and for things far away; none = this mesh is used there, too.
    Ptr<Mesh> coarser;

    void Clear();
    // Adds a shape, placed by `matrix`, to the corners and triangles that are there.
    void Add(Shape shape, const Matrix4& matrix = {}, const Color& color = {1, 1, 1, 1}, uint8_t bone = 0);
    // Has to be called after each change of the fields above, so that the bounds and the window follow. Lists that
    // don't fit the corners are emptied with a log line, so that nobody who draws or reads the mesh has to check them.
    void Changed();

    const Bounds& GetBounds() const { return bounds_; }
    uint32_t Version() const { return version_; }
    size_t ContentSize() const override;
    // Frees the mesh for all who refer to it: they show nothing from now on.
    void Release() override;

private:
    void ClearMismatchedLists();

    Bounds bounds_;
    uint32_t version_ = 1;
};

}  // namespace engine
