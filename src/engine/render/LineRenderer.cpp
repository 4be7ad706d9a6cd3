/*
 * Turns the points into a band that faces the given camera, written anew into the same mesh on
 * each DrawDataFor.
 */
#include "engine/render/LineRenderer.h"

#include "engine/render/Ribbon.h"

namespace engine {

void LineRenderer::Describe(Type<LineRenderer>& type) {
    type.Base<Renderer>()
        .Fields<&LineRenderer::points, &LineRenderer::startWidth, &LineRenderer::endWidth, &LineRenderer::startColor,
                &LineRenderer::endColor>();
}

Bounds LineRenderer::GetBounds() const {
    Bounds bounds = GetTransform().ToWorld() * BoundsOf(points);
    // The band reaches half its width to each side of the points: a width of 0.1 adds 0.05.
    float reach = std::max(startWidth, endWidth) / 2;
    bounds.extent += Vec3{reach, reach, reach};
    return bounds;
}

Renderer::DrawData LineRenderer::DrawDataFor(const Camera& camera) {
    if (points.size() < 2) return {};
    std::vector<RibbonPoint> band;
    for (size_t i = 0; i < points.size(); ++i) {
        // Counts points, not distance: three points get 0, 0.5 and 1. A single point would divide
        // by zero, hence the return above.
        float fraction = float(i) / float(points.size() - 1);
        band.push_back({GetTransform().PointToWorld(points[i]), Lerp(startWidth, endWidth, fraction),
                        Lerp(startColor, endColor, fraction), fraction});
    }
    if (!band_) band_ = New<Mesh>();
    WriteRibbon(*band_, band, camera);
    return {band_.Get(), {}, {}};
}

}  // namespace engine
