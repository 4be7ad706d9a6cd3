// The way an object has come in the last moments, as a band that thins out and fades.
#pragma once

#include <deque>

#include "engine/math/Gradient.h"
#include "engine/render/Renderer.h"

namespace engine {

class TrailRenderer : public Renderer {
public:
    static void Describe(Type<TrailRenderer>& type);

    float duration = 1;    // seconds until a point of the way is gone
    float startWidth = 1;  // at the object
    float endWidth = 0;
    float pointGap = 0.1f;  // the least distance between two points
    Ptr<Gradient> color;    // from the object to the end; none = white

    // Forgets the way, as after a jump.
    void Clear() { way_.clear(); }

    void OnDisabled() override;
    void OnLateFrame() override;
    Bounds GetBounds() const override;
    Look LookFrom(const Camera& camera) override;

private:
    struct Point {
        Vec3 position;
        double time;
    };
    std::deque<Point> way_;  // newest first
    Ptr<Mesh> band_;
};

}  // namespace engine
