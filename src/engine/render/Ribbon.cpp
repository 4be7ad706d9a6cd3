/*
 * Rebuilds the mesh as a strip: a point gives two corners, half its width to either side, and from
 * the second point on two triangles join them to the pair before.
 */
#include "engine/render/Ribbon.h"

namespace engine {

void WriteRibbon(Mesh& mesh, std::span<const RibbonPoint> points, const Camera& camera) {
    mesh.Clear();
    const Transform& eye = camera.GetTransform();
    Vec3 eyePosition = eye.Position(), view = eye.ForwardAxis();
    Vec3 side;
    for (size_t i = 0; i < points.size() && points.size() > 1; ++i) {
        const RibbonPoint& point = points[i];
        // The direction runs from the previous point to the next, which smooths bends; at either
        // end the point itself stands in for the missing neighbour.
        Vec3 direction = points[std::min(i + 1, points.size() - 1)].position - points[i == 0 ? 0 : i - 1].position;
        Vec3 viewDirection = camera.orthographic ? view : point.position - eyePosition;
        Vec3 across = Unit(Cross(direction, viewDirection));
        if (across != Vec3()) side = across;  // else, as when the band is seen from its end, the last side counts
        mesh.positions.push_back(point.position - side * (point.width / 2));
        mesh.positions.push_back(point.position + side * (point.width / 2));
        mesh.coordinates.push_back({point.textureX, 0});
        mesh.coordinates.push_back({point.textureX, 1});
        mesh.colors.insert(mesh.colors.end(), 2, point.color);
        if (i == 0) continue;
        // At the second point there are 4 positions, so `corner` is 0 and the triangles are 0 2 1
        // and 2 3 1.
        uint32_t corner = static_cast<uint32_t>(mesh.positions.size() - 4);
        mesh.triangles.insert(mesh.triangles.end(),
                              {corner, corner + 2, corner + 1, corner + 2, corner + 3, corner + 1});
    }
    mesh.Changed();
}

}  // namespace engine
