/*
 * Arranges items on an ellipse and turns them by dragging or by themselves. mRotateAngle is the
 * angle of the first item, in radians clockwise from the top, and mDeltaAngle the step to the
 * next. Changes to the list renew the step, drags and automatic turning change the angle, and both
 * end in SetPosiztionByDistance, which derives place, scale and drawing order. Two lists hold the
 * same items: mItemTransformList in their order on the ring, mAssistmItemTransformList sorted by
 * scale.
 */
#include "ui/CircleList.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/Clock.h"
#include "engine/math/Rotation.h"
#include "engine/object/Runtime.h"

namespace QEND {

using engine::ToRadians;
using engine::Vec2;

namespace {

constexpr float pi = std::numbers::pi_v<float>, circle = 2 * pi;

// Brings an angle into the range from 0 to a full circle. Because of floor this works for negative
// ones too: -90 degrees becomes 270.
float WrapAngle(float angle) { return angle - circle * std::floor(angle / circle); }

}  // namespace

void CircleList::Describe(engine::Type<CircleList>& type) {
    using Self = CircleList;
    type.Base<engine::Component>()
        .Properties<&Self::ItemTransformList>()
        .Methods<&Self::ResetItemPosition, &Self::AddItem, &Self::RemoveItem, &Self::InsertItem, &Self::BatchAddItem,
                 &Self::AddToRotateAngle>()
        .Method("LateUpdate", &Self::OnLateFrame)
        .Methods<&Self::OnDrag, &Self::OnPointerDown, &Self::OnPointerUp>()
        .Fields<&Self::StartRotateAngle, &Self::IntervalAngle, &Self::LimitAngle, &Self::IsCCW, &Self::CenterX,
                &Self::CenterY, &Self::RadiusX, &Self::RadiusY, &Self::MinScale, &Self::MaxScale, &Self::Speed,
                &Self::AdjustArg, &Self::OriginalRotation, &Self::IsAutoMove, &Self::IsHideBehind,
                &Self::IsFixIntervalAngle, &Self::IsLimitAngle>();
}

void CircleList::ResetItemPosition() {
    mRotateAngle = ToRadians(StartRotateAngle);
    SetPosiztionByDistance();
}

// Has to follow each change in the number of items, since without a fixed interval they share the
// circle evenly: four items stand 90 degrees apart. An empty list counts as one item, to avoid
// dividing by zero.
void CircleList::RespaceAndPlaceItems() {
    bool fixed = IsFixIntervalAngle && IntervalAngle != 0;
    auto count = static_cast<float>(std::max<size_t>(1, mItemTransformList.size()));
    mDeltaAngle = fixed ? ToRadians(IntervalAngle) : circle / count;
    SetPosiztionByDistance();
}

void CircleList::InsertWithoutPlacing(Item& item, size_t index) {
    item.SetParent(&GetTransform(), false);
    if (item.Parent() != &GetTransform()) return;  // refused: the item is the list itself or holds it
    // Both lists have to get the item: one gives it its angle, the other its place in the drawing
    // order.
    mItemTransformList.insert(mItemTransformList.begin() + static_cast<ptrdiff_t>(index), &item);
    mAssistmItemTransformList.push_back(&item);
}

void CircleList::BatchAddItem(const Items& items) {
    // Spaces and places the items once at the end instead of after each one.
    for (const auto& item : items) InsertWithoutPlacing(*item, mItemTransformList.size());
    RespaceAndPlaceItems();
}

void CircleList::InsertItem(int32_t index, Item& item) {
    // A negative index inserts at the front, one beyond the end appends.
    InsertWithoutPlacing(item, std::min(static_cast<size_t>(std::max(index, 0)), mItemTransformList.size()));
    RespaceAndPlaceItems();
}

void CircleList::RemoveItem(Item* item) {
    // The item leaves both lists before its object is destroyed, so the placing below doesn't meet
    // it.
    std::erase(mItemTransformList, engine::Ref<Item>(item));
    std::erase(mAssistmItemTransformList, engine::Ref<Item>(item));
    if (item) engine::Runtime::Current().Destroy(&item->Owner());
    RespaceAndPlaceItems();
}

void CircleList::SetPosiztionByDistance() {
    float step = IsCCW ? -mDeltaAngle : mDeltaAngle;
    for (size_t i = 0; i < mItemTransformList.size(); ++i) {
        auto& item = mItemTransformList[i];
        if (!item) continue;
        float angle = WrapAngle(mRotateAngle + static_cast<float>(i) * step);
        // Moves the items on both sides closer to the top, as AdjustArg asks for.
        bool isRightHalf = angle < pi;
        float angleFromTop = isRightHalf ? angle : circle - angle;
        // Top and bottom stay where they are, whatever AdjustArg is. A value of 1 changes nothing;
        // with 0.5, an item at 90 degrees moves to 90 * (0.5 + 0.25) = 67.5.
        angleFromTop *= AdjustArg + angleFromTop * (1 - AdjustArg) / pi;
        angle = isRightHalf ? angleFromTop : circle - angleFromTop;
        // Behind means the upper half: items less than 90 degrees from the top are hidden, by the
        // adjusted angle.
        item->Owner().SetActive(!IsHideBehind || angleFromTop >= pi / 2);

        // Sine goes with x and cosine with y, so angle 0 is at the top and 90 degrees at the
        // right. The offset is then turned clockwise by OriginalRotation, which is in radians,
        // unlike StartRotateAngle.
        Vec2 offset{std::sin(angle) * RadiusX, std::cos(angle) * RadiusY};
        float sine = std::sin(OriginalRotation), cosine = std::cos(OriginalRotation);
        item->SetAnchoredPosition(
            {CenterX + offset.x * cosine + offset.y * sine, CenterY + offset.y * cosine - offset.x * sine});
        // Grows evenly from MinScale at the top to MaxScale at the bottom. With 0.5 and 1, an item
        // at the side gets 0.75.
        float scale = MinScale + angleFromTop * (MaxScale - MinScale) / pi;
        item->SetLocalScale({scale, scale, scale});
    }
    // Sorts from small to large, so that the largest item is made last and is drawn over the
    // others. The sort is stable so that items of equal size don't swap places from frame to
    // frame.
    std::ranges::stable_sort(mAssistmItemTransformList, {},
                             [](const auto& item) { return item ? item->LocalScale().x : 0; });
    for (auto& item : mAssistmItemTransformList) {
        if (item) item->MakeLast();
    }
}

float CircleList::AddToRotateAngle(float angleChange, bool isLimitAngle) {
    auto count = static_cast<float>(mItemTransformList.size());
    // A list that fills the circle has no ends to stop at, so it turns freely.
    if (!isLimitAngle || count == 0 || count * IntervalAngle >= 360)
        return mRotateAngle = WrapAngle(mRotateAngle + angleChange);
    // The angles of the first item at which one end of the list is at its right limit, or the other end at its left
    // one.
    const float right = ToRadians(90 + LimitAngle), left = ToRadians(270 - LimitAngle);
    // With three items 30 degrees apart, clockwise, and LimitAngle 0, the chain is 60 degrees
    // long. The first item may go from 90 to 210: there the last one reaches 270.
    const float chain = (count - 1) * mDeltaAngle;
    const float firstLimit = IsCCW ? right + chain : right, secondLimit = IsCCW ? left : left - chain;
    const float middle = (firstLimit + secondLimit) / 2, halfRange = std::abs(firstLimit - secondLimit) / 2;
    // A list that begins beyond the limits follows the finger until it is between them.
    constexpr float tolerance = 1e-4f;
    // The remainder gives the shorter way round, so the limits also work across angle 0: 350
    // degrees lies -160 from a middle of 150, not 200. With that middle and half a range of 60,
    // turning from 200 by 30 stops at 210.
    const float fromMiddle = std::remainder(mRotateAngle - middle, circle), nextFromMiddle = fromMiddle + angleChange;
    return mRotateAngle = WrapAngle(middle + (std::abs(fromMiddle) > halfRange + tolerance
                                                  ? nextFromMiddle
                                                  : std::clamp(nextFromMiddle, -halfRange, halfRange)));
}

void CircleList::OnLateFrame() {
    if (!IsAutoMove || mIsDragging) return;
    // Uses unscaled time, so the turning doesn't depend on the game's time scale. Speed is in
    // radians per second here, and a positive one turns counterclockwise, without limits.
    AddToRotateAngle(-Speed * UnscaledFrameTime(), false);
    SetPosiztionByDistance();
}

void CircleList::OnDrag(engine::PointerEvent& event) {
    constexpr float radiansPerPixel = 0.005f;
    auto point = Item::GetOrConvert(Owner()).ScreenToLocal(event.position, event.pressCamera.Get());
    if (!point) return;
    Vec2 fromCenter = *point - Vec2{CenterX, CenterY};
    // Points clockwise along the circle, so only the movement in that direction turns the list. At
    // the top, 100 pixels to the right with a Speed of 1 give 0.5 radians; at the bottom they give
    // -0.5, and the items follow the finger in both cases.
    Vec2 tangent = engine::Unit(Vec2{fromCenter.y, -fromCenter.x});
    AddToRotateAngle(engine::Dot(event.movement, tangent) * Speed * radiansPerPixel, IsLimitAngle);
    SetPosiztionByDistance();
}

}  // namespace QEND
