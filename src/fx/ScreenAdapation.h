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

    // For all elements.
    static bool& AdapationEnable();

    AnchorType anchorType = AnchorType::None;

    // Follows the phone when it has been turned, and the canvas when that has got other units.
    void Check();
    void SetView();

    void OnCreated() override;
    void OnFrame() override { Check(); }

private:
    engine::Orientation screenOrientationKind = {};  // that it fits now
    float depth = 0;                                 // of the cutout, that it keeps clear of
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
