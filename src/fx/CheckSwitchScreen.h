// Sets how the picture may be turned on a phone, and knows how far the phone's cutout reaches into it. There is one for
// the whole run, on an object of the first scene; the host application measures the cutout and answers by the name of
// this object.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class CheckSwitchScreen : public engine::Component {
public:
    static void Describe(engine::Type<CheckSwitchScreen>& type);

    // Returns the only object of this class; null before the first scene.
    static engine::Ref<CheckSwitchScreen> instance();

    // Has to be called when the screen's width and height in pixels change by this factor. The host goes on measuring
    // in pixels of the display.
    static void NoteResolutionScaled(float changeFactor);

    // The size of the cutout in pixels of the display, for a phone held upright. Its height reaches into the game's
    // picture from the side.
    int32_t cutoutWidth = 80, cutoutHeight = 80;
    bool liuHai = false;  // the phone has a cutout

    // Called by the host application with the cutout's width and height, such as "300|90".
    void ScreenAdapation(const std::string& size);
    // Returns how far the cutout reaches into the picture, in units of the canvas on which the element lies; without an
    // element, in units of a screen that is 1136 wide.
    float getOffset(const engine::Component* element = nullptr) const;

    void OnCreated() override;
};

}  // namespace QEND
