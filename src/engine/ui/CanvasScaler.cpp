#include "engine/ui/CanvasScaler.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace engine {

void CanvasScaler::Describe(Type<CanvasScaler>& type) {
    type.Base<Component>()
        .Property("referenceResolution", &CanvasScaler::ReferenceResolution, &CanvasScaler::SetReferenceResolution)
        .Stored()
        .Property("matchWidthOrHeight", &CanvasScaler::Match, &CanvasScaler::SetMatch)
        .Stored();
}

void CanvasScaler::SetReferenceResolution(Vec2 resolution) {
    reference_ = resolution;
    Rescale();
}

void CanvasScaler::SetMatch(float match) {
    match_ = match;
    Rescale();
}

float CanvasScaler::Factor(Vec2 pixels) const {
    float factor = match_ == 0 ? pixels.x / reference_.x : pixels.y / reference_.y;
    return std::isfinite(factor) && factor > 0 ? factor : 1;
}

void CanvasScaler::Rescale() {
    if (auto* canvas = GetComponent<Canvas>()) canvas->Refresh();
}

}  // namespace engine
