/*
 * Keeps a ring of equally spaced children around the visible part of a scroll view. The first
 * frame sorts and places the children; after that, each frame in which the content has moved runs
 * WrapContent(), which shifts far children by whole rings and switches their visibility. The list
 * of children is taken when sorting, so later additions need another sort.
 */
#include "ui/UIWrapContentWithoutActive.h"

#include <algorithm>
#include <cmath>

#include "core/CommonTools.h"
#include "engine/object/Runtime.h"
#include "engine/ui/PointerInput.h"

namespace QEND {

using engine::Transform;
using engine::Vec3;

void UIWrapContentWithoutActive::Describe(engine::Type<UIWrapContentWithoutActive>& type) {
    using Self = UIWrapContentWithoutActive;
    type.Base<engine::Component>()
        .Fields<&Self::itemSize, &Self::cullContent>()
        .Methods<&Self::SortBasedOnScrollMovement, &Self::SortAlphabetically, &Self::WrapContent>();
}

bool UIWrapContentWithoutActive::FindOneWayScrollView() {
    if (!mScroll) mScroll = Owner().FindAbove<engine::ScrollView>();
    // The ring has one axis, so a view that scrolls both ways, or neither, is refused.
    if (!mScroll || mScroll->horizontal == mScroll->vertical) return false;
    mHorizontal = mScroll->horizontal;
    return true;
}

void UIWrapContentWithoutActive::OnFirstFrame() {
    if (!FindOneWayScrollView()) return;
    mScroll->endless = true;
    SortBasedOnScrollMovement();
    WrapContent();
}

void UIWrapContentWithoutActive::OnLateFrame() {
    // mScroll is empty until a view has been found. Comparing positions skips frames without
    // movement.
    if (!mScroll || GetTransform().Position() == m_lastContentPosition) return;
    m_lastContentPosition = GetTransform().Position();
    OnMove(mScroll->Position());
}

template <class Less>
void UIWrapContentWithoutActive::SortAndPlaceChildren(Less&& less) {
    if (!FindOneWayScrollView()) return;
    const auto& children = GetTransform().Children();
    mChildren.assign(children.begin(), children.end());
    // Children that compare equal keep their order.
    std::ranges::stable_sort(mChildren, less);
    for (size_t i = 0; i < mChildren.size(); ++i) {
        auto distance = static_cast<float>(static_cast<int32_t>(i) * itemSize);
        // With an itemSize of 100, a vertical list gets y = 0, -100, -200: it grows downwards,
        // which is why the sort by position puts the greatest y first.
        mChildren[i]->SetLocalPosition(mHorizontal ? Vec3{distance, 0, 0} : Vec3{0, -distance, 0});
    }
}

void UIWrapContentWithoutActive::SortBasedOnScrollMovement() {
    SortAndPlaceChildren([this](const auto& a, const auto& b) {
        return mHorizontal ? a->LocalPosition().x < b->LocalPosition().x : a->LocalPosition().y > b->LocalPosition().y;
    });
}

void UIWrapContentWithoutActive::SortAlphabetically() {
    SortAndPlaceChildren([](const auto& a, const auto& b) { return a->Owner().Name() < b->Owner().Name(); });
}

void UIWrapContentWithoutActive::WrapContent() {
    if (!FindOneWayScrollView() || mChildren.empty()) return;
    const auto& view = mScroll->viewport ? *mScroll->viewport : engine::RectTransform::GetOrConvert(mScroll->Owner());
    auto corners = view.Corners();
    // The view's corners are brought into the content's space, where they can be compared with the
    // children's local positions.
    float low = PositionAlongScroll(GetTransform().PointToLocal(corners[0])),
          high = PositionAlongScroll(GetTransform().PointToLocal(corners[2]));
    // Half the length of the ring: 10 children of 100 give 500.
    float middle = (low + high) / 2, extent = static_cast<float>(itemSize) * static_cast<float>(mChildren.size()) / 2;
    for (size_t i = 0; i < mChildren.size(); ++i) {
        // A destroyed child is skipped but keeps its place in the ring's length and in the
        // indices.
        if (!mChildren[i]) continue;
        Transform& child = *mChildren[i];
        Vec3 position = child.LocalPosition();
        float& along = mHorizontal ? position.x : position.y;
        float before = along;
        // Moves by whole rings, so one step is enough after a big jump. With middle 0 and extent
        // 500, 520 becomes -480 and 1700 becomes -300. The test for extent > 0 prevents a division
        // by zero.
        if (extent > 0 && std::abs(along - middle) > extent)
            along -= 2 * extent * std::round((along - middle) / (2 * extent));
        if (along != before) {
            child.SetLocalPosition(position);
            UpdateItem(child, static_cast<int32_t>(i));
        }
        // A child under a press keeps its present visibility.
        if (!cullContent || engine::Shared<engine::PointerInput>().IsPressingWithin(child.Owner())) continue;
        auto margin = static_cast<float>(itemSize);
        // One item of margin at each end: a view from -300 to 300 shows children between -400 and
        // 400.
        bool isVisible = along > low - margin && along < high + margin;
        // Only a change goes on, so the child isn't notified again on every movement.
        if (isVisible == CommonTools::IsRenderActive(child)) continue;
        CommonTools::SetRenderActive(child, isVisible);
        child.Owner().Call(isVisible ? "OnSetEnable" : "OnSetDisable", {}, engine::SceneObject::Receivers::Own, false);
    }
}

}  // namespace QEND
