// Adds simple bodies to meshes.
#include <cmath>
#include <numbers>
#include <span>

#include "engine/render/Mesh.h"

namespace engine {
namespace {

// A point of an outline that is turned about the upright axis, with the direction its surface faces.
struct OutlinePoint {
    float radius, height;
    float outwards, up;
};

// Returns as many sides as keep the surface within `tolerance` of the round form, but at least 5 and at most 20.
uint32_t SidesFor(float radius, float tolerance) {
    constexpr float minSides = 5, maxSides = 20;
    if (radius <= tolerance) return static_cast<uint32_t>(minSides);
    float sides = std::numbers::pi_v<float> / std::acos(1 - tolerance / radius);
    return static_cast<uint32_t>(Clamp(std::ceil(sides), minSides, maxSides));
}

class ShapeWriter {
public:
    ShapeWriter(Mesh& mesh, const Matrix4& matrix, const Color& color, uint8_t bone)
        : mesh_(mesh),
          matrix_(matrix),
          inverse_(Inverse(matrix)),
          color_(color),
          bone_(bone),
          mirrored_(IsMirrored(matrix)),
          sides_(SidesFor(std::max(Length(Xyz(matrix.x)), Length(Xyz(matrix.z))) / 2, mesh.shapeTolerance)) {}

    uint32_t AddCorner(const Vec3& position, const Vec3& normal, Vec2 coordinate) {
        mesh_.positions.push_back(TransformPoint(matrix_, position));
        // A normal is turned by the transposed inverse.
        mesh_.normals.push_back(
            Unit(Vec3{Dot(Xyz(inverse_.x), normal), Dot(Xyz(inverse_.y), normal), Dot(Xyz(inverse_.z), normal)}));
        mesh_.coordinates.push_back(coordinate);
        mesh_.colors.push_back(color_);
        mesh_.influences.push_back({{bone_}, {1, 0, 0, 0}});
        return static_cast<uint32_t>(mesh_.positions.size() - 1);
    }

    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
        if (mirrored_) std::swap(b, c);  // else a mirrored body would show its inside
        mesh_.triangles.insert(mesh_.triangles.end(), {a, b, c});
    }

    // Adds one side of a box, or a plane. `right` and `up` are as seen from the front; each is half as long as the
    // side.
    void AddSide(const Vec3& center, const Vec3& right, const Vec3& up) {
        Vec3 normal = Unit(Cross(up, right));
        uint32_t corner = AddCorner(center - right - up, normal, {0, 0});
        AddCorner(center - right + up, normal, {0, 1});
        AddCorner(center + right + up, normal, {1, 1});
        AddCorner(center + right - up, normal, {1, 0});
        AddTriangle(corner, corner + 1, corner + 2);
        AddTriangle(corner, corner + 2, corner + 3);
    }

    // Adds the body that an outline makes when it is turned about the upright axis. The outline goes from the bottom
    // up.
    void AddTurnedOutline(std::span<const OutlinePoint> outline) {
        uint32_t first = static_cast<uint32_t>(mesh_.positions.size());
        for (size_t row = 0; row < outline.size(); ++row) {
            const OutlinePoint& at = outline[row];
            for (uint32_t side = 0; side <= sides_; ++side) {
                float share = float(side) / float(sides_), angle = share * 2 * std::numbers::pi_v<float>;
                float x = std::sin(angle), z = std::cos(angle);
                AddCorner({x * at.radius, at.height, z * at.radius}, {x * at.outwards, at.up, z * at.outwards},
                          {1 - share, float(row) / float(outline.size() - 1)});
            }
        }
        for (uint32_t row = 0; row + 1 < outline.size(); ++row) {
            // Two rows at the same place make a sharp edge; there is no surface between them.
            if (outline[row].radius == outline[row + 1].radius && outline[row].height == outline[row + 1].height)
                continue;
            for (uint32_t side = 0; side < sides_; ++side) {
                uint32_t below = first + row * (sides_ + 1) + side, above = below + sides_ + 1;
                if (outline[row].radius > 0) AddTriangle(below, below + 1, above);
                if (outline[row + 1].radius > 0) AddTriangle(above, below + 1, above + 1);
            }
        }
    }

    // Adds a ball around the origin, with its upper half moved up and its lower half moved down by `apart`.
    void AddBall(float radius, float apart) {
        const uint32_t steps = (sides_ + 3) / 4;
        std::vector<OutlinePoint> outline;
        for (int half : {-1, 1}) {
            for (uint32_t step = 0; step <= steps; ++step) {
                if (half == 1 && step == 0 && apart == 0) continue;  // the middle is there already
                float share = float(step) / float(steps) - (half < 0 ? 1 : 0);
                float angle = share * std::numbers::pi_v<float> / 2;
                float outwards = step == (half < 0 ? 0 : steps) ? 0 : std::cos(angle), up = std::sin(angle);
                outline.push_back({outwards * radius, up * radius + float(half) * apart, outwards, up});
            }
        }
        AddTurnedOutline(outline);
    }

private:
    Mesh& mesh_;
    const Matrix4& matrix_;
    Matrix4 inverse_;
    Color color_;
    uint8_t bone_;
    bool mirrored_;
    uint32_t sides_;
};

}  // namespace

void Mesh::Add(Shape shape, const Matrix4& matrix, const Color& color, uint8_t bone) {
    ShapeWriter writer(*this, matrix, color, bone);
    constexpr float half = 0.5f;
    switch (shape) {
        case Shape::None:
            break;
        case Shape::Box:
            writer.AddSide({0, 0, -half}, {half, 0, 0}, {0, half, 0});
            writer.AddSide({0, 0, half}, {-half, 0, 0}, {0, half, 0});
            writer.AddSide({half, 0, 0}, {0, 0, half}, {0, half, 0});
            writer.AddSide({-half, 0, 0}, {0, 0, -half}, {0, half, 0});
            writer.AddSide({0, half, 0}, {half, 0, 0}, {0, 0, half});
            writer.AddSide({0, -half, 0}, {half, 0, 0}, {0, 0, -half});
            break;
        case Shape::Plane:
            writer.AddSide({0, 0, 0}, {half, 0, 0}, {0, 0, half});
            break;
        case Shape::Sphere:
            writer.AddBall(half, 0);
            break;
        case Shape::Capsule:
            writer.AddBall(half, half);
            break;
        case Shape::Cylinder: {
            constexpr OutlinePoint outline[] = {{0, -half, 0, -1},  {half, -half, 0, -1}, {half, -half, 1, 0},
                                                {half, half, 1, 0}, {half, half, 0, 1},   {0, half, 0, 1}};
            writer.AddTurnedOutline(outline);
            break;
        }
        case Shape::Cone: {
            constexpr OutlinePoint outline[] = {
                {0, -half, 0, -1}, {half, -half, 0, -1}, {half, -half, 2, 1}, {0, half, 2, 1}};
            writer.AddTurnedOutline(outline);
            break;
        }
    }
}

}  // namespace engine
