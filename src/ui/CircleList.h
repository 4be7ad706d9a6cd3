// Shows items on an ellipse, for scripts: larger in front (at the bottom) than behind (at the top). The list turns
// slowly by itself and follows the finger. Angles grow clockwise; angle 0 is at the top.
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

    // In degrees: the angle of the first item, and the one between two items with IsFixIntervalAngle.
    float StartRotateAngle = 0, IntervalAngle = 30;
    // degrees; with IsLimitAngle, a drag moves the first and last item at most so far past the sides
    float LimitAngle = 30;
    bool IsCCW = false;  // the items follow each other counterclockwise
    float CenterX = 0, CenterY = 0, RadiusX = 500, RadiusY = 500;
    float MinScale = 0.2f, MaxScale = 1;
    float Speed = 0.3f;      // radians a second
    float AdjustArg = 0.2f;  // 1 spreads the items evenly; the smaller it is, the closer together they are at the top
    float OriginalRotation = 0;  // radians by which the whole ellipse is turned
    bool IsAutoMove = true;
    bool IsHideBehind = false;
    bool IsFixIntervalAngle = false;  // the items are IntervalAngle apart, else they fill the circle
    bool IsLimitAngle = false;

    const Items& ItemTransformList() const { return mItemTransformList; }
    void ResetItemPosition();
    void AddItem(Item* item) { BatchAddItem({item}); }
    void RemoveItem(Item* item);
    void InsertItem(int32_t index, Item& item);
    void BatchAddItem(const Items& items);
    // Adds `angleChange` to the list's angle and returns the new one, both in radians. With `isLimitAngle` the ends of
    // the list stay within LimitAngle.
    float AddToRotateAngle(float angleChange, bool isLimitAngle);

    void OnEnabled() override { ResetItemPosition(); }
    void OnDisabled() override { mIsDragging = false; }
    void OnLateFrame() override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnPointerDown(engine::PointerEvent&) override { mIsDragging = true; }
    void OnPointerUp(engine::PointerEvent&) override { mIsDragging = false; }

private:
    void InsertWithoutPlacing(Item& item, size_t index);
    void RespaceAndPlaceItems();
    void SetPosiztionByDistance();

    Items mItemTransformList;
    Items mAssistmItemTransformList;  // the same items as they are drawn, the smallest first
    float mRotateAngle = 0, mDeltaAngle = 0;
    bool mIsDragging = false;
};

}  // namespace QEND
