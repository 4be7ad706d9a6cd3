// Gives a canvas the same width or height in units on every screen, or room for all of its reference. Sits on the
// object of an outermost canvas.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class CanvasScaler : public Component {
public:
    static void Describe(Type<CanvasScaler>& type);
    void OnEnabled() override { Rescale(); }
    void OnDisabled() override { Rescale(); }

    // The size of the screen in units that the panels were drawn for.
    Vec2 ReferenceResolution() const { return reference_; }
    void SetReferenceResolution(Vec2 resolution);
    // 0: the reference width fills the screen's width; anything else: the height fills the height.
    float Match() const;
    void SetMatch(float match);
    // In place of that: whichever shows all of the reference, also when the screen changes its shape.
    bool ShowsAll() const { return showsAll_; }
    void SetShowsAll(bool all);

    // Screen pixels a unit.
    float Factor(Vec2 pixels) const;

private:
    void Rescale();

    Vec2 reference_{1280, 720};
    float match_ = 0;
    bool showsAll_ = false;
};

}  // namespace engine
