/*
 * Projects world points to screen pixels with values taken from the canvas's camera once, in the
 * constructor. A view made before the camera moves therefore goes on using the old position and
 * matrix. Without a camera, world coordinates already count as pixels and points pass through
 * unchanged.
 */
#include "engine/ui/CanvasView.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Transform.h"

namespace engine {

CanvasView::CanvasView(const Canvas& canvas)
    : camera_(canvas.GetCamera()), pixelsPerUnit_(canvas.PixelsPerWorldUnit()) {
    // The axes keep their defaults here, so `ToWorldMovement` still works along x and y.
    if (!camera_) return;
    const Transform& transform = camera_->GetTransform();
    position_ = transform.Position();
    Quat rotation = transform.Rotation();
    forward_ = rotation * axis::Forward;
    right_ = rotation * axis::Right;
    up_ = rotation * axis::Up;
    pixels_ = camera_->SizeInPixels();
    toClip_ = camera_->Projection() * camera_->View();
}

Vec3 CanvasView::ToScreen(const Vec3& world) const {
    if (!camera_) return world;
    Vec4 clip = toClip_ * Vec4{world.x, world.y, world.z, 1};
    // A point in the plane of the camera has w = 0; the tiny substitute avoids a division by zero.
    float w = clip.w != 0 ? clip.w : 1e-6f;
    // Clip coordinates run from -1 to 1 across the screen: 0 on a width of 1920 becomes (0 + 1) /
    // 2 * 1920 = 960. The depth is measured along the view direction, not taken from the
    // projection.
    return {(clip.x / w + 1) / 2 * pixels_.x, (clip.y / w + 1) / 2 * pixels_.y, Dot(world - position_, forward_)};
}

bool CanvasView::IsInDepthRange(const Vec3& world) const {
    if (!camera_) return std::abs(world.z) <= Canvas::depthWithoutCamera;
    float depth = Dot(world - position_, forward_);
    return depth >= camera_->nearPlane && depth <= camera_->farPlane;
}

Vec3 CanvasView::ToWorldMovement(Vec2 pixels) const { return (right_ * pixels.x + up_ * pixels.y) / pixelsPerUnit_; }

// All four corners are needed because a turned or tilted rectangle can have its extremes at any of
// them.
Rect CanvasView::ScreenBounds(const std::array<Vec3, 4>& corners) const {
    Vec3 low = ToScreen(corners[0]), high = low;
    for (size_t i = 1; i < corners.size(); ++i) {
        Vec3 corner = ToScreen(corners[i]);
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y), 0};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y), 0};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace engine
