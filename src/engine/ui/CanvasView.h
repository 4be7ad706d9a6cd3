// Converts points of the world to points of the screen, as the camera of one outermost canvas shows them. Made once for
// many points. Internal to the UI.
#pragma once

#include <array>

#include "engine/ui/Canvas.h"

namespace engine {

class CanvasView {
public:
    explicit CanvasView(const Canvas& canvas);

    Camera* GetCamera() const { return camera_; }
    float PixelsPerWorldUnit() const { return pixelsPerUnit_; }
    // Returns the point in pixels from the bottom left; z is its distance before the camera.
    Vec3 ToScreen(const Vec3& world) const;
    // Returns whether a point lies between the camera's near and far planes.
    bool IsInDepthRange(const Vec3& world) const;
    bool Sees(int32_t layer) const { return !camera_ || camera_->Sees(layer); }
    // Converts a movement on the screen, in pixels, to the same movement in the world at the canvas's distance.
    Vec3 ToWorldMovement(Vec2 pixels) const;
    // Returns the smallest upright rectangle on the screen, in pixels, around these points of the world.
    Rect ScreenBounds(const std::array<Vec3, 4>& corners) const;

private:
    Camera* camera_;
    Matrix4 toClip_;
    Vec3 position_, forward_{0, 0, 1}, right_{1, 0, 0}, up_{0, 1, 0};
    Vec2 pixels_;
    float pixelsPerUnit_;
};

}  // namespace engine
