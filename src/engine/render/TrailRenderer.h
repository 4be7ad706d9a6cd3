// Shows the way that its object has come in the last `duration` seconds, as a band.
#pragma once

#include <deque>

#include "engine/math/Gradient.h"
#include "engine/render/Renderer.h"

namespace engine {

class TrailRenderer : public Renderer {
public:
    static void Describe(Type<TrailRenderer>& type);

    float duration = 1;     // seconds until a point of the way is gone
    float startWidth = 1;   // at the object
    float endWidth = 0;     // at the other end
    float pointGap = 0.1f;  // the least distance between two points
    Ptr<Gradient> color;    // from the object to the end; none = white

    // Removes the band, as after a jump to another place.
    void Clear() { trailPoints_.clear(); }

    void OnDisabled() override;
    void OnLateFrame() override;
    Bounds GetBounds() const override;
    DrawData DrawDataFor(const Camera& camera) override;

private:
    struct Point {
        Vec3 position;
        double time;
    };
    std::deque<Point> trailPoints_;  // newest first
    Ptr<Mesh> band_;
};

}  // namespace engine
