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
void Canvas::BringToFront() { Shared<Ui>().BringToFront(*this); }

const Canvas& Canvas::Outermost() const {
    const Canvas* outermost = this;
    for (SceneObject* at = Owner().Parent(); at; at = at->Parent()) {
        if (const Canvas* canvas = at->GetComponent<Canvas>()) outermost = canvas;
    }
    return *outermost;
}

void Canvas::SetCamera(Ref<Camera> camera) {
    camera_ = camera;
    UpdateRectangle();
}

void Canvas::SetPlaneDistance(float distance) {
    distance_ = distance;
    UpdateRectangle();
}

void Canvas::UpdateRectangle() {
    if (!InGame()) return;
    poseInputs_ = {};
    RectTransform& rectangle = RectTransform::GetOrConvert(Owner());
    rectangle.Invalidate();
    rectangle.Resolve();
}

Vec2 Canvas::PixelSize() const {
    Vec2 pixels;
    if (const Camera* camera = GetCamera()) {
        pixels = camera->PixelSize();
    } else {
        const auto& device = Shared<Device>();
        pixels = {static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)};
    }
    return {std::max(pixels.x, 1.0f), std::max(pixels.y, 1.0f)};
}

float Canvas::ScaleFactor() const { return Outermost().ReadPoseInputs().factor; }

Rect Canvas::PixelRect() const {
    if (!IsOutermost()) return CanvasView(*this).ScreenBounds(RectTransform::GetOrConvert(Owner()).Corners());
    Vec2 pixels = PixelSize();
    return {0, 0, pixels.x, pixels.y};
}

Canvas::PoseInputs Canvas::ReadPoseInputs() const {
    PoseInputs basis{.parent = GetTransform().Parent(), .pixels = PixelSize(), .distance = distance_};
    auto* scaler = GetComponent<CanvasScaler>();
    basis.factor = scaler && scaler->Enabled() ? scaler->Factor(basis.pixels) : 1;
    if (basis.parent) basis.parentVersion = basis.parent->Version();
    if (const Camera* camera = camera_.Get()) {
        basis.camera = camera;
        basis.cameraVersion = camera->GetTransform().Version();
        basis.orthographic = camera->orthographic;
        basis.lens = camera->orthographic ? camera->size : camera->fieldOfView;
    }
    return basis;
}

const Canvas::PoseAndSize& Canvas::FindPoseAndSize() const {
    PoseInputs basis = ReadPoseInputs();
    if (basis != poseInputs_ || (basis.camera && basis.camera->ownProjection)) {
        poseAndSize_ = ComputePoseAndSize(basis);
        poseInputs_ = basis;
    }
    return poseAndSize_;
}

Canvas::PoseAndSize Canvas::ComputePoseAndSize(const PoseInputs& basis) const {
    Vec2 pixels = basis.pixels;
    float scale = basis.factor / PixelsPerWorldUnit();
    PoseAndSize place{{pixels.x / 2, pixels.y / 2, 0}, {}, {scale, scale, scale}, pixels / basis.factor};
    if (basis.camera) {
        place.position = basis.camera->ScreenToWorld({pixels.x / 2, pixels.y / 2, distance_});
        place.rotation = basis.camera->GetTransform().Rotation();
    }
    if (basis.parent) {
        auto divisor = [](float around) { return around != 0 ? around : 1; };
        Vec3 around = basis.parent->WorldScale();
        place.position = basis.parent->PointToLocal(place.position);
        place.rotation = Inverse(basis.parent->Rotation()) * place.rotation;
        place.scale = {scale / divisor(around.x), scale / divisor(around.y), scale / divisor(around.z)};
    }
    return place;
}

float Canvas::PixelsPerWorldUnit() const {
    const Camera* camera = GetCamera();
    return camera ? camera->PixelsPerUnit(PlaneDistance()) : 1;
}

}  // namespace engine
