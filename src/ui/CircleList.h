// Items that scripts put on an ellipse, larger in front (below) than behind. It turns slowly by itself and follows the
// finger. Angle 0 is behind; angles grow clockwise.
#pragma once

#include <vector>

#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/RectTransform.h"

namespace QEND {

class CircleList : public engine::Component, public engine::DragHandler, public engine::PressHandler {
public:
    using Item = engine::RectTransform;
    using Items = std::vector<engine::Ref<Item>>;

    static void Describe(engine::Type<CircleList>& type);

    // Degrees.
    float StartRotateAngle = 0, IntervalAngle = 30;
    float LimitAngle = 30;  // how far past the sides the last items may go, with IsLimitAngle
    bool IsCCW = false;     // the items follow each other the other way around
    float CenterX = 0, CenterY = 0, RadiusX = 500, RadiusY = 500;
    float MinScale = 0.2f, MaxScale = 1;
    float Speed = 0.3f;          // radians a second
    float AdjustArg = 0.2f;      // how close together items are behind, against evenly spread
    float OriginalRotation = 0;  // of the whole ellipse, in radians
    bool IsAutoMove = true;
    bool IsHideBehind = false;
    bool IsFixIntervalAngle = false;  // IntervalAngle between items, else they fill the circle
    bool IsLimitAngle = false;

    const Items& ItemTransformList() const { return mItemTransformList; }
    void ResetItemPosition();
    void AddItem(Item* item) { BatchAddItem({item}); }
    void RemoveItem(Item* item);
    void InsertItem(int32_t index, Item& item);
    void BatchAddItem(const Items& items);
    // Gives the new angle, in radians.
    float AddToRotateAngle(float delt, bool isLimitAngle);

    void OnEnabled() override { ResetItemPosition(); }
    void OnDisabled() override { mIsDragging = false; }
    void OnLateFrame() override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnPointerDown(engine::PointerEvent&) override { mIsDragging = true; }
    void OnPointerUp(engine::PointerEvent&) override { mIsDragging = false; }

private:
    void Take(Item& item, size_t index);
    void Respace();
    void SetPosiztionByDistance();

    Items mItemTransformList;
    Items mAssistmItemTransformList;  // as they are drawn, the smallest first
    float mRotateAngle = 0, mDeltaAngle = 0;
    bool mIsDragging = false;
};

}  // namespace QEND
