// Shows a line through points in the space of its object. Its broad side is always turned to the camera.
#pragma once

#include "engine/render/Renderer.h"

namespace engine {

class LineRenderer : public Renderer {
public:
    static void Describe(Type<LineRenderer>& type);

    std::vector<Vec3> points;
    float startWidth = 0.1f, endWidth = 0.1f;
    Color startColor{1, 1, 1, 1}, endColor{1, 1, 1, 1};

    Bounds GetBounds() const override;
    DrawData DrawDataFor(const Camera& camera) override;

private:
    Ptr<Mesh> band_;
};

}  // namespace engine
