/*
 * Records the object's position over time and draws its way as a ribbon mesh. Each late frame adds
 * a point once the object has moved far enough and drops points that are too old. Bounds and
 * drawing both put the present position before the recorded ones, so the band reaches the object
 * even between two points.
 */
#include "engine/render/TrailRenderer.h"

#include "engine/object/Runtime.h"
#include "engine/render/Ribbon.h"

namespace engine {

void TrailRenderer::Describe(Type<TrailRenderer>& type) {
    type.Base<Renderer>()
        .Fields<&TrailRenderer::duration, &TrailRenderer::startWidth, &TrailRenderer::endWidth,
                &TrailRenderer::pointGap, &TrailRenderer::color>()
        .Methods<&TrailRenderer::Clear>();
}

void TrailRenderer::OnDisabled() {
    Clear();
    Renderer::OnDisabled();
}

void TrailRenderer::OnLateFrame() {
    double now = Runtime::Current().Time().time;
    Vec3 position = GetTransform().Position();
    // With a `pointGap` of 0.1, an object that moves 0.04 per frame leaves a point every third
    // frame, at 0.12.
    if (trailPoints_.empty() || Distance(trailPoints_.front().position, position) >= pointGap)
        trailPoints_.push_front({position, now});
    while (!trailPoints_.empty() && now - trailPoints_.back().time > duration) trailPoints_.pop_back();
}

Bounds TrailRenderer::GetBounds() const {
    std::vector<Vec3> points{GetTransform().Position()};
    for (const Point& point : trailPoints_) points.push_back(point.position);
    Bounds bounds = BoundsOf(points);
    float reach = std::max(startWidth, endWidth) / 2;
    bounds.extent += Vec3{reach, reach, reach};
    return bounds;
}

Renderer::DrawData TrailRenderer::DrawDataFor(const Camera& camera) {
    if (trailPoints_.empty() || duration <= 0) return {};
    double now = Runtime::Current().Time().time;
    std::vector<RibbonPoint> band;
    auto add = [&](const Vec3& position, double time) {
        // 0 at the object, 1 at the far end: with a `duration` of 2, a point that is 0.5 seconds
        // old gets 0.25.
        float age = Clamp(float((now - time) / duration), 0, 1);
        band.push_back(
            {position, Lerp(startWidth, endWidth, age), color ? color->Evaluate(age) : Color{1, 1, 1, 1}, age});
    };
    add(GetTransform().Position(), now);
    for (const Point& point : trailPoints_) add(point.position, point.time);
    if (!band_) band_ = New<Mesh>();
    WriteRibbon(*band_, band, camera);
    return {band_.Get(), {}, {}};
}

}  // namespace engine
