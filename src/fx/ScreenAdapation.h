// Elements of the UI that fit themselves to the phone's screen.
#pragma once

#include "engine/device/Device.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RectTransform.h"

namespace QEND {

// Moves an element that is pinned to the left or the right edge away from the phone's cutout, as soon as the host
// application has told of one.
class ScreenAdapation : public engine::Component {
public:
    static void Describe(engine::Type<ScreenAdapation>& type);

    enum class AnchorType : int32_t { None, Left, Right };

    // Whether elements are moved at all; one switch for all of them.
    static bool& AdapationEnable();

    AnchorType anchorType = AnchorType::None;

    // Moves the element again if the phone has been turned, or if the canvas has got other units.
    void Check();
    void SetView();

    void OnCreated() override;
    void OnFrame() override { Check(); }

private:
    engine::Orientation screenOrientationKind = {};  // the orientation that the element fits now
    float depth = 0;                                 // how far the cutout reaches in, which the element keeps clear of
    engine::Ref<engine::RectTransform> rec;
    float startX = 0;  // its distance from the edge in the template
    engine::Vec2 startPos;
};

// Gives an element the size of the whole screen, in units of the UI, once.
class ScreenMatchSize : public engine::Component {
public:
    static void Describe(engine::Type<ScreenMatchSize>& type);

    engine::Ref<engine::Canvas> mCans;
    engine::Ref<engine::RectTransform> mTargetObj;

    static engine::Vec2 GetUIScreenSize(const engine::Ref<engine::Canvas>& canvas);
    void Resize();
    void OnCreated() override { Resize(); }
};

}  // namespace QEND
