/*
 * Moves the items of a carousel between fixed slots. dataSet records each item's scale, order and
 * place as a slot; DragTo changes the selected index, and DragEndEffect then tweens the items to
 * the slots they have by that index. A swipe is measured when it ends and moves the selection by
 * one.
 */
#include "ui/CircleDrag.h"

#include <algorithm>
#include <map>

#include "engine/tween/Tweens.h"

namespace QEND {

void CircleDrag::Describe(engine::Type<CircleDrag>& type) {
    using Self = CircleDrag;
    type.Base<engine::Component>()
        .Property<&Self::CurSelectIndex, &Self::SetCurSelectIndex>()
        .Fields<&Self::onCenterChange, &Self::tweenTime, &Self::isSortingDepth, &Self::itemTransformList,
                &Self::changeSize>()
        .Methods<&Self::dataSet, &Self::DragTo, &Self::OnBeginDrag, &Self::OnDrag, &Self::OnEndDrag>();
}

void CircleDrag::SetCurSelectIndex(int32_t index) {
    dataSet();
    auto slots = static_cast<int32_t>(dataList.size());
    // With five slots, 5 becomes 0 and -1 becomes 4. An index further out isn't wrapped by its
    // remainder: 7 and -7 both give 0.
    if (index >= slots) index = 0;
    curSelectIndex = index < 0 ? std::max(0, index + slots) : index;
}

void CircleDrag::dataSet() {
    // The slots are read only once: later on the items stand elsewhere.
    if (dataList.size() == itemTransformList.size()) return;
    // After a change in the number of items, the slots come from where the items stand now, and
    // the selection returns to the first.
    dataList.clear();
    curSelectIndex = 0;
    for (const auto& item : itemTransformList) {
        float scale = item->rect ? item->rect->LocalScale().x : 1;
        maxScale = std::max(maxScale, scale);
        dataList.push_back({scale, item->sortIndex, item->rect ? item->rect->LocalPosition() : engine::Vec3()});
    }
    // Needs its own loop, since maxScale is known only after all items are read. It is at least 1,
    // so a scale of 0.6 among scales up to 1 gives an alpha of 0.6.
    for (size_t i = 0; i < dataList.size(); ++i) {
        if (auto& sprite = itemTransformList[i]->sprite) sprite->SetAlpha(dataList[i].defaultScaleValue / maxScale);
    }
}

void CircleDrag::DragTo(int32_t offset) {
    // Comes before the index is read, because it may reset it.
    dataSet();
    SetCurSelectIndex(curSelectIndex + offset);
    DragEndEffect();
}

engine::Vec2 CircleDrag::ScreenToList(const engine::PointerEvent& event, engine::Vec2 screenPoint) const {
    return engine::RectTransform::GetOrConvert(Owner())
        .ScreenToLocal(screenPoint, event.pressCamera.Get())
        .value_or(engine::Vec2());
}

void CircleDrag::OnEndDrag(engine::PointerEvent& event) {
    // The movement is taken before the finger is released, in the list's own units, so changeSize
    // doesn't depend on the screen's resolution.
    const auto movement = m_grip.MoveFinger(event.finger, ScreenToList(event, event.position));
    m_grip.Release(event.finger);
    if (!movement || std::abs(movement->x) <= changeSize) return;
    // A swipe to the right selects the item before. The event follows only swipes; a direct call
    // of DragTo doesn't raise it.
    DragTo(movement->x > 0 ? -1 : 1);
    onCenterChange->Invoke();
}

void CircleDrag::DragEndEffect() {
    auto slots = static_cast<int32_t>(dataList.size());
    // A multimap, as several slots may have the same sortIndex.
    std::multimap<int32_t, engine::RectTransform*> depths;
    for (int32_t i = 0; i < slots; ++i) {
        // With five slots and item 2 selected, item 2 gets slot 0, item 3 slot 1 and item 1 slot
        // 4. Adding the number of slots keeps the remainder from being negative.
        const CircleDragData& slot = dataList[(i - curSelectIndex + slots) % slots];
        const ItemParaStruct& item = *itemTransformList[i];
        float scale = slot.defaultScaleValue;
        if (item.rect) {
            engine::Tweens::LocalPosition(item.rect->Owner(), slot.defaultPos, tweenTime);
            engine::Tweens::Scale(item.rect->Owner(), {scale, scale, scale}, tweenTime);
            if (isSortingDepth) depths.emplace(slot.sortIndex, item.rect.Get());
        }
        if (item.sprite) engine::Tweens::Alpha(item.sprite->Owner(), scale / maxScale, tweenTime);
    }
    // Goes from the back to the front: setting an item's index shifts only items that get theirs later.
    for (auto [index, rect] : depths) rect->SetSiblingIndex(index);
}

}  // namespace QEND
