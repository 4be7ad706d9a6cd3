/*
 * Decides which cameras draw in a frame and converts between the world and the pixels of a
 * camera's picture. Enabled cameras enter a shared list, and Render either draws at once through
 * the DirectPainter or leaves a request; TakeCamerasToDraw merges both into one sorted list. The
 * conversions all rest on Projection and SizeInPixels, so they also hold for a projection of the
 * camera's own and for a target texture.
 */
#include "engine/render/Camera.h"

#include <algorithm>

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/render/DirectPainter.h"
#include "engine/render/Screen.h"

namespace engine {
namespace {

// `enabled` can hold plain pointers because OnDisabled takes them out. Requests have no such end,
// so they are Refs and are tested for null before use.
struct CameraList {
    std::vector<Camera*> enabled;
    std::vector<Ref<Camera>> requested;
    std::vector<Ref<Camera>> drawing;
};

struct PainterHolder {
    DirectPainter* painter = nullptr;
};

}  // namespace

void Camera::Describe(Type<Camera>& type) {
    type.Base<Component>()
        .Fields<&Camera::orthographic, &Camera::fieldOfView>()
        .Field("orthographicSize", &Camera::size)
        .Fields<&Camera::nearPlane, &Camera::farPlane, &Camera::layers, &Camera::clear, &Camera::background,
                &Camera::order, &Camera::target, &Camera::depthMode>()
        .StaticProperty("main", &Camera::Main)
        .Property("pixelSize", &Camera::SizeInPixels)
        .Methods<&Camera::WorldToScreen, &Camera::ScreenToWorld, &Camera::ScreenRay, &Camera::PixelsPerUnit,
                 &Camera::CopySettings, &Camera::Render>();
}

void Camera::OnEnabled() { Shared<CameraList>().enabled.push_back(this); }
void Camera::OnDisabled() { std::erase(Shared<CameraList>().enabled, this); }

Camera* Camera::Main() {
    for (Camera* camera : Shared<CameraList>().enabled) {
        if (camera->Owner().Tag() == "MainCamera") return camera;
    }
    return nullptr;
}

// The result refers to the shared list and is overwritten by the next call.
const std::vector<Ref<Camera>>& Camera::TakeCamerasToDraw() {
    auto& list = Shared<CameraList>();
    list.drawing.clear();
    auto add = [&](Camera* camera) {
        if (camera->HasLostTarget()) return;
        const auto* screen = dynamic_cast<const Screen*>(camera->target.Get());
        if (screen && !screen->IsShown()) return;
        // upper_bound places a camera behind those of equal order, so equals keep the sequence in
        // which they were added. With orders 0, 1, 1 in the list, another 0 goes to second place.
        auto position = std::upper_bound(list.drawing.begin(), list.drawing.end(), camera,
                                         [](const Camera* a, const Ref<Camera>& b) { return a->order < b->order; });
        list.drawing.insert(position, camera);
    };
    for (Camera* camera : list.enabled) add(camera);
    for (const auto& camera : list.requested) {
        // A running camera has already come from `enabled` and would otherwise be drawn twice.
        if (camera && !camera->Running()) add(camera.Get());
    }
    list.requested.clear();
    return list.drawing;
}

DirectPainter* DirectPainter::Get() { return Shared<PainterHolder>().painter; }
void DirectPainter::Set(DirectPainter* painter) { Shared<PainterHolder>().painter = painter; }

void Camera::Render() {
    if (HasLostTarget()) return;
    DirectPainter* painter = DirectPainter::Get();
    if (target && painter) return painter->Draw(*this);
    auto& requested = Shared<CameraList>().requested;
    // Drops an earlier request of this camera, so that several calls before the next picture count
    // once, and also those of cameras that are gone.
    std::erase_if(requested, [&](const Ref<Camera>& camera) { return !camera || camera == this; });
    requested.push_back(this);
}

Vec2 Camera::SizeInPixels() const {
    if (target) return {float(target->Width()), float(target->Height())};
    const Device& device = Shared<Device>();
    return {float(device.screenWidth), float(device.screenHeight)};
}

float Camera::Aspect() const {
    Vec2 pixels = SizeInPixels();
    return pixels.x > 0 && pixels.y > 0 ? pixels.x / pixels.y : 1;
}

Matrix4 Camera::Projection() const {
    if (ownProjection) return *ownProjection;
    float aspect = Aspect();
    return orthographic ? Orthographic(-size * aspect, size * aspect, -size, size, nearPlane, farPlane)
                        : Perspective(fieldOfView, aspect, nearPlane, farPlane);
}

Matrix4 Camera::View() const { return ViewMatrix(GetTransform().Position(), GetTransform().Rotation()); }

Vec3 Camera::WorldToScreen(const Vec3& point) const {
    Vec4 viewed = View() * Vec4{point.x, point.y, point.z, 1};
    Vec4 clip = Projection() * viewed;
    Vec2 pixels = SizeInPixels();
    float w = clip.w != 0 ? clip.w : 1e-6f;  // a point beside the camera is far off the screen
    // Maps -1 to 1 onto the width and height: 0.5 in a picture 800 wide gives (0.5 + 1) / 2 * 800
    // = 600. The view looks along negative z, so the sign is turned to make depths in front
    // positive.
    return {(clip.x / w + 1) / 2 * pixels.x, (clip.y / w + 1) / 2 * pixels.y, -viewed.z};
}

// The reverse of WorldToScreen. It solves the projection's equations for x and y at the given
// depth instead of inverting the matrix. If the picture has no size or the projection can't be
// divided by, it returns the camera's position.
Vec3 Camera::ScreenToWorld(const Vec3& pixelAndDepth) const {
    const Transform& transform = GetTransform();
    Vec2 pixels = SizeInPixels();
    Matrix4 projection = Projection();
    if (pixels.x <= 0 || pixels.y <= 0 || projection.x.x == 0 || projection.y.y == 0) return transform.Position();
    // In all projections, x and y don't depend on each other, so each follows from the pixel and the depth.
    float w = projection.w.w - projection.z.w * pixelAndDepth.z;
    // The bracket brings the pixel back to -1 to 1, and `w` undoes the division by depth. The
    // other terms remove what the projection adds for depth and shift, as in one that is off
    // centre.
    float x = (pixelAndDepth.x / pixels.x * 2 - 1) * w + projection.z.x * pixelAndDepth.z - projection.w.x;
    float y = (pixelAndDepth.y / pixels.y * 2 - 1) * w + projection.z.y * pixelAndDepth.z - projection.w.y;
    return transform.Position() + transform.Rotation() * Vec3{x / projection.x.x, y / projection.y.y, pixelAndDepth.z};
}

// Measures from the middle of the picture to its top edge. An orthographic camera of size 5 on
// 1000 pixels has 500 / 5 = 100 pixels per unit at any distance.
float Camera::PixelsPerUnit(float distance) const {
    Vec2 pixels = SizeInPixels();
    float unitsInHalfHeight = Distance(ScreenToWorld({pixels.x / 2, pixels.y, distance}),
                                       ScreenToWorld({pixels.x / 2, pixels.y / 2, distance}));
    return unitsInHalfHeight > 0 ? pixels.y / 2 / unitsInHalfHeight : 1;
}

// Takes the direction from two depths and not from the camera's position, so the rays of an
// orthographic camera come out parallel.
Ray Camera::ScreenRay(Vec2 pixel) const {
    Vec3 near = ScreenToWorld({pixel.x, pixel.y, nearPlane});
    Vec3 beyond = ScreenToWorld({pixel.x, pixel.y, nearPlane + 1});
    return {near, Unit(beyond - near)};
}

// Copies field by field, so a new setting has to be added here too. The target is among them: both
// cameras then draw onto the same one.
void Camera::CopySettings(const Camera& source) {
    orthographic = source.orthographic;
    fieldOfView = source.fieldOfView;
    size = source.size;
    nearPlane = source.nearPlane;
    farPlane = source.farPlane;
    layers = source.layers;
    clear = source.clear;
    background = source.background;
    order = source.order;
    target = source.target;
    depthMode = source.depthMode;
    ownProjection = source.ownProjection;
    settingsSource_ = const_cast<Camera*>(&source);
}

}  // namespace engine
