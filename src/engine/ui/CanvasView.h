// The way from the world onto the screen for what hangs on one outermost canvas, worked out once for many points.
// Internal to the UI.
#pragma once

#include <array>

#include "engine/ui/Canvas.h"

namespace engine {

class CanvasView {
public:
    explicit CanvasView(const Canvas& canvas);

    Camera* GetCamera() const { return camera_; }
    float PixelsPerWorldUnit() const { return pixelsPerUnit_; }
    // Pixels from the bottom left, with the distance from the camera in z.
    Vec3 ToScreen(const Vec3& world) const;
    // Between the near and the far plane.
    bool Reaches(const Vec3& world) const;
    bool Sees(int32_t layer) const { return !camera_ || camera_->Sees(layer); }
    // The way in the world that is so many pixels on the screen.
    Vec3 WayOf(Vec2 pixels) const;
    // The smallest upright rectangle around these corners.
    Rect Around(const std::array<Vec3, 4>& corners) const;

private:
    Camera* camera_;
    Matrix4 toClip_;
    Vec3 position_, forward_{0, 0, 1}, right_{1, 0, 0}, up_{0, 1, 0};
    Vec2 pixels_;
    float pixelsPerUnit_;
};

}  // namespace engine
