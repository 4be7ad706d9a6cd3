// Scales the outermost canvas on its object, so that the canvas has the same width or height in units on every screen,
// or always has room for its whole reference size.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class CanvasScaler : public Component {
public:
    static void Describe(Type<CanvasScaler>& type);
    void OnEnabled() override { Rescale(); }
    void OnDisabled() override { Rescale(); }

    // The size of the screen, in units, for which the panels were designed.
    Vec2 ReferenceResolution() const { return reference_; }
    void SetReferenceResolution(Vec2 resolution);
    // 0: the canvas always has the reference's width; any other value: always its height. Setting this ends `showsAll`.
    float MatchWidthOrHeight() const;
    void SetMatchWidthOrHeight(float zeroForWidth);
    // Whether the canvas always has room for the whole reference size: its width or its height is the reference's then,
    // whichever is the tighter one on the present screen. `matchWidthOrHeight` tells which.
    bool ShowsWholeReference() const { return showsAll_; }
    void SetShowsWholeReference(bool showsAll);

    // Returns the pixels per unit for a canvas of this size in pixels.
    float ScaleFactorFor(Vec2 pixels) const;
    // Returns the size in units of a canvas of this size in pixels. The side that decides the scale has exactly the
    // reference's length.
    Vec2 SizeInUnits(Vec2 pixels) const;

private:
    void Rescale();

    Vec2 reference_{1280, 720};
    float match_ = 0;
    bool showsAll_ = false;
};

}  // namespace engine
