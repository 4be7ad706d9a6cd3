/*
 * Works out how many pixels one canvas unit takes and how large the canvas is in units. The
 * setters store a value and end in `Rescale`, which has the canvas on the same object update its
 * rectangle. `ScaleFactorFor` picks the side that decides the scale, and `SizeInUnits` divides by
 * that factor.
 */
#include "engine/ui/CanvasScaler.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace engine {

void CanvasScaler::Describe(Type<CanvasScaler>& type) {
    type.Base<Component>()
        .Property("referenceResolution", &CanvasScaler::ReferenceResolution, &CanvasScaler::SetReferenceResolution)
        .SettableInContent()
        .Property("matchWidthOrHeight", &CanvasScaler::MatchWidthOrHeight, &CanvasScaler::SetMatchWidthOrHeight)
        .SettableInContent()
        .Property("showsAll", &CanvasScaler::ShowsWholeReference, &CanvasScaler::SetShowsWholeReference)
        .SettableInContent();
}

void CanvasScaler::SetReferenceResolution(Vec2 resolution) {
    reference_ = resolution;
    Rescale();
}

// Compares pixel width / reference width with pixel height / reference height, multiplied out so
// that nothing is divided. With a reference of 1280x720 and a screen of 1000x720, 720000 < 921600
// gives 0: the width is tighter.
float CanvasScaler::MatchWidthOrHeight() const {
    const auto* canvas = showsAll_ ? GetComponent<Canvas>() : nullptr;
    if (!canvas) return match_;
    const Rect screen = canvas->PixelRect();
    return screen.width * reference_.y < screen.height * reference_.x ? 0 : 1;
}

// The rescaling happens in `SetShowsWholeReference`, so `match_` must be stored before that call.
void CanvasScaler::SetMatchWidthOrHeight(float zeroForWidth) {
    match_ = zeroForWidth;
    SetShowsWholeReference(false);
}

void CanvasScaler::SetShowsWholeReference(bool showsAll) {
    showsAll_ = showsAll;
    Rescale();
}

float CanvasScaler::ScaleFactorFor(Vec2 pixels) const {
    const float across = pixels.x / reference_.x, upwards = pixels.y / reference_.y;
    const float factor = showsAll_ ? std::min(across, upwards) : match_ == 0 ? across : upwards;
    // A reference side of 0 gives infinity or NaN and a canvas without pixels gives 0; a scale of
    // 1 keeps later divisions finite.
    return std::isfinite(factor) && factor > 0 ? factor : 1;
}

Vec2 CanvasScaler::SizeInUnits(Vec2 pixels) const {
    const float factor = ScaleFactorFor(pixels);
    auto length = [factor](float pixels, float reference) {
        // Dividing back could miss the reference by a rounding error, so the deciding side returns
        // it directly. For 1920x1200 pixels, a reference of 1280x720 and match 0, the factor is
        // 1.5 and the size 1280x800.
        return pixels / reference == factor ? reference : pixels / factor;
    };
    return {length(pixels.x, reference_.x), length(pixels.y, reference_.y)};
}

void CanvasScaler::Rescale() {
    if (auto* canvas = GetComponent<Canvas>()) canvas->UpdateRectangle();
}

}  // namespace engine
