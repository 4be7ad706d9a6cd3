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
        .Stored()
        .Property("planeDistance", &Canvas::PlaneDistance, &Canvas::SetPlaneDistance)
        .Stored()
        .Field("sortingOrder", &Canvas::sortingOrder)
        .Field("overrideSorting", &Canvas::overrideSorting)
        .Property("pixelRect", &Canvas::PixelRect)
        .Property("scaleFactor", &Canvas::ScaleFactor)
        .Property("isOutermost", &Canvas::IsOutermost);
}

void Canvas::OnCreated() { Refresh(); }
void Canvas::OnEnabled() { Shared<Ui>().Add(*this); }
void Canvas::OnDisabled() { Shared<Ui>().Remove(*this); }

const Canvas& Canvas::Outermost() const {
    const Canvas* outermost = this;
    for (SceneObject* at = Owner().Parent(); at; at = at->Parent()) {
        if (const Canvas* canvas = at->GetComponent<Canvas>()) outermost = canvas;
    }
    return *outermost;
}

void Canvas::SetCamera(Ref<Camera> camera) {
    camera_ = camera;
    Refresh();
}

void Canvas::SetPlaneDistance(float distance) {
    distance_ = distance;
    Refresh();
}

void Canvas::Refresh() {
    if (!InGame()) return;
    RectTransform& rectangle = RectTransform::Of(Owner());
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

float Canvas::ScaleFactor() const {
    const Canvas& outermost = Outermost();
    auto* scaler = outermost.GetComponent<CanvasScaler>();
    return scaler && scaler->Enabled() ? scaler->Factor(outermost.PixelSize()) : 1;
}

Rect Canvas::PixelRect() const {
    if (!IsOutermost()) return CanvasView(*this).Around(RectTransform::Of(Owner()).Corners());
    Vec2 pixels = PixelSize();
    return {0, 0, pixels.x, pixels.y};
}

Canvas::Place Canvas::FindPlace() const {
    Vec2 pixels = PixelSize();
    float factor = ScaleFactor();
    Place place;
    place.size = pixels / factor;
    if (const Camera* camera = GetCamera()) {
        place.position = camera->ScreenToWorld({pixels.x / 2, pixels.y / 2, distance_});
        place.rotation = camera->GetTransform().Rotation();
    } else {
        place.position = {pixels.x / 2, pixels.y / 2, 0};
    }
    place.scale = factor / PixelsPerWorldUnit();
    return place;
}

float Canvas::PixelsPerWorldUnit() const {
    const Camera* camera = GetCamera();
    if (!camera) return 1;
    Vec2 pixels = PixelSize();
    float distance = PlaneDistance();
    float half = Distance(camera->ScreenToWorld({pixels.x / 2, pixels.y, distance}),
                          camera->ScreenToWorld({pixels.x / 2, pixels.y / 2, distance}));
    return half > 0 ? pixels.y / 2 / half : 1;
}

}  // namespace engine
