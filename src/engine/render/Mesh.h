// The surface of a thing: corners, triangles and, for bodies that move, the bones they hang on. Filled by content files
// or by code; a window uploads it again whenever its version has changed. A mesh of one's own:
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
    // The same mesh for all who ask; none for `None`.
    static Ptr<Mesh> OfShape(Shape shape);

    // A run of `triangles`, drawn with the renderer's material of the same place.
    struct Part {
        uint32_t first = 0, count = 0;
    };
    struct Bone {
        std::string name;
        Matrix4 fromMesh;  // into the bone's own space, as it stood when the mesh was made
    };
    // Up to four bones that hold a corner; the weights add up to 1.
    struct Influence {
        std::array<uint8_t, 4> bones{};
        std::array<float, 4> weights{1, 0, 0, 0};
    };

    // One entry for each corner; all but the positions may be left empty.
    std::vector<Vec3> positions, normals;
    std::vector<Vec2> coordinates, secondCoordinates;
    std::vector<Color> colors;
    std::vector<Influence> influences;
    // Three corners each, clockwise as seen from the front.
    std::vector<uint32_t> triangles;
    std::vector<Part> parts;  // none = one of all triangles
    std::vector<Bone> bones;
    // Whether game code may look at the corners; drawing does not care.
    bool readable = true;
    // How far the sides of round shapes that are added may stand off their form.
    float roughness = fine;
    static constexpr float fine = 0.005f, coarse = 0.025f;
    // The same body with `coarse` shapes, for shadows and for what is far away; none = this one.
    Ptr<Mesh> coarser;

    void Clear();
    // Adds a shape, placed by `matrix`, to the corners and triangles that are there.
    void Add(Shape shape, const Matrix4& matrix = {}, const Color& color = {1, 1, 1, 1}, uint8_t bone = 0);
    // Call it after each change of the above: bounds and windows follow. Lists that do not fit the corners are dropped
    // with a log line, so that nobody who draws or reads the mesh has to look.
    void Changed();

    const Bounds& GetBounds() const { return bounds_; }
    uint32_t Version() const { return version_; }
    size_t ContentSize() const override;
    // Destroys it for all who hold it: they show nothing from now on.
    void Release() override;

private:
    void DropWhatDoesNotFit();

    Bounds bounds_;
    uint32_t version_ = 1;
};

}  // namespace engine
