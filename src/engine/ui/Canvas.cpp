/*
 * Computes where a canvas lies and how large it is, so that an outermost one fills the view of its
 * camera or the screen. ReadPoseInputs gathers what the place depends on, FindPoseAndSize compares
 * that with the inputs of the last computation, and ComputePoseAndSize runs only when needed. The
 * setters and OnCreated go through UpdateRectangle, which discards the stored inputs. Enabling and
 * disabling add the canvas to the shared Ui and remove it.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/CanvasView.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Ui.h"

namespace engine {

void Canvas::Describe(Type<Canvas>& type) {
    type.Base<Component>()
        .Property("camera", &Canvas::GetCamera, &Canvas::SetCamera)
        .SettableInContent()
        .Property("planeDistance", &Canvas::PlaneDistance, &Canvas::SetPlaneDistance)
        .SettableInContent()
        .Fields<&Canvas::sortingOrder, &Canvas::overrideSorting>()
        .Property("pixelRect", &Canvas::PixelRect)
        .Property("scaleFactor", &Canvas::ScaleFactor)
        .Property("isOutermost", &Canvas::IsOutermost);
}

void Canvas::OnCreated() { UpdateRectangle(); }
void Canvas::OnEnabled() { Shared<Ui>().Add(*this); }
void Canvas::OnDisabled() { Shared<Ui>().Remove(*this); }
void Canvas::BringToFrontWithinOrder() { Shared<Ui>().BringToFrontWithinOrder(*this); }

const Canvas& Canvas::Outermost() const {
    const Canvas* outermost = this;
    // The walk doesn't stop at the first canvas found but goes on to the root, so the last one
    // found is the outermost.
    for (SceneObject* at = Owner().Parent(); at; at = at->Parent()) {
        if (const Canvas* canvas = at->GetComponent<Canvas>()) outermost = canvas;
    }
    return *outermost;
}

void Canvas::SetCamera(Ref<Camera> camera) {
    // On a canvas below another one this value is only stored: GetCamera reads the outermost
    // canvas. It counts once this canvas is outermost itself.
    camera_ = camera;
    UpdateRectangle();
}

void Canvas::SetPlaneDistance(float distance) {
    distance_ = distance;
    UpdateRectangle();
}

void Canvas::UpdateRectangle() {
    if (!InGame()) return;
    // Default inputs have a size of 0 pixels, while ViewPixelSize gives at least 1 by 1. They
    // therefore never equal real inputs, and the next FindPoseAndSize computes the place anew.
    poseInputs_ = {};
    RectTransform& rectangle = RectTransform::GetOrConvert(Owner());
    rectangle.MarkPoseChanged();
    rectangle.UpdateLocalPose();
}

Vec2 Canvas::ViewPixelSize() const {
    Vec2 pixels;
    if (const Camera* camera = GetCamera()) {
        pixels = camera->SizeInPixels();
    } else {
        const auto& device = Shared<Device>();
        pixels = {static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)};
    }
    return {std::max(pixels.x, 1.0f), std::max(pixels.y, 1.0f)};
}

float Canvas::ScaleFactor() const { return Outermost().ReadPoseInputs().factor; }

Rect Canvas::PixelRect() const {
    // A canvas below another one covers only its own rectangle, so its corners are projected onto
    // the screen.
    if (!IsOutermost()) return CanvasView(*this).ScreenBounds(RectTransform::GetOrConvert(Owner()).Corners());
    Vec2 pixels = ViewPixelSize();
    return {0, 0, pixels.x, pixels.y};
}

Canvas::PoseInputs Canvas::ReadPoseInputs() const {
    PoseInputs inputs{.parent = GetTransform().Parent(), .pixels = ViewPixelSize(), .distance = distance_};
    auto* scaler = GetComponent<CanvasScaler>();
    inputs.factor = scaler && scaler->Enabled() ? scaler->ScaleFactorFor(inputs.pixels) : 1;
    // Version numbers stand for the poses of parent and camera, so a move is noticed without
    // comparing positions and rotations.
    if (inputs.parent) inputs.parentVersion = inputs.parent->PoseVersion();
    if (const Camera* camera = camera_.Get()) {
        inputs.camera = camera;
        inputs.cameraVersion = camera->GetTransform().PoseVersion();
        inputs.orthographic = camera->orthographic;
        inputs.sizeOrFieldOfView = camera->orthographic ? camera->size : camera->fieldOfView;
    }
    return inputs;
}

const Canvas::PoseAndSize& Canvas::FindPoseAndSize() const {
    PoseInputs inputs = ReadPoseInputs();
    // The inputs hold nothing about a camera's own projection, so a change in it would go
    // unnoticed. The place is computed at each call in that case.
    if (inputs != poseInputs_ || (inputs.camera && inputs.camera->ownProjection)) {
        poseAndSize_ = ComputePoseAndSize(inputs);
        poseInputs_ = inputs;
    }
    return poseAndSize_;
}

Canvas::PoseAndSize Canvas::ComputePoseAndSize(const PoseInputs& inputs) const {
    Vec2 pixels = inputs.pixels;
    // Without a scaler the factor is 1. At 50 pixels per world unit the scale is 1 / 50 = 0.02,
    // and a canvas 1920 units wide spans 1920 * 0.02 = 38.4 world units, which is 1920 pixels
    // again.
    float scale = inputs.factor / PixelsPerWorldUnit();
    const auto* scaler = GetComponent<CanvasScaler>();
    const Vec2 size = scaler && scaler->Enabled() ? scaler->SizeInUnits(pixels) : pixels;
    PoseAndSize pose{{pixels.x / 2, pixels.y / 2, 0}, {}, {scale, scale, scale}, size};
    if (inputs.camera) {
        pose.position = inputs.camera->ScreenToWorld({pixels.x / 2, pixels.y / 2, distance_});
        pose.rotation = inputs.camera->GetTransform().Rotation();
    }
    // The pose so far is in world space, but the result is relative to the parent, so the parent's
    // pose is taken out. A scale of 0.02 below a parent scaled by 2 becomes 0.01. A parent scale
    // of 0 counts as 1 to avoid a division by zero.
    if (inputs.parent) {
        auto nonZero = [](float value) { return value != 0 ? value : 1; };
        Vec3 parentScale = inputs.parent->WorldScale();
        pose.position = inputs.parent->PointToLocal(pose.position);
        pose.rotation = Inverse(inputs.parent->Rotation()) * pose.rotation;
        pose.scale = {scale / nonZero(parentScale.x), scale / nonZero(parentScale.y), scale / nonZero(parentScale.z)};
    }
    return pose;
}

float Canvas::PixelsPerWorldUnit() const {
    const Camera* camera = GetCamera();
    return camera ? camera->PixelsPerUnit(PlaneDistance()) : 1;
}

}  // namespace engine
