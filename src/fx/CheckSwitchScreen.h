// How the picture may lie on a phone, and how far the phone's cutout reaches into it. There is one for the whole run,
// on an object of the first scene; the host application measures the cutout and answers by the name of this object.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class CheckSwitchScreen : public engine::Component {
public:
    static void Describe(engine::Type<CheckSwitchScreen>& type);

    // None before the first scene.
    static engine::Ref<CheckSwitchScreen> instance();

    // The game draws with this share of the pixels that it had; the host goes on measuring in those of the display.
    static void OnScreenScaled(float share);

    // In pixels of the display, for a phone held upright: its height reaches into the game's picture from the side.
    int32_t cutoutWidth = 80, cutoutHeight = 80;
    bool liuHai = false;  // there is one

    // From the host application: width and height, such as "300|90".
    void ScreenAdapation(const std::string& size);
    // How far it reaches into the picture, in units of the canvas that the element lies on; without one in those of a
    // screen that is 1136 wide.
    float getOffset(const engine::Component* element = nullptr) const;

    void OnCreated() override;
};

}  // namespace QEND
