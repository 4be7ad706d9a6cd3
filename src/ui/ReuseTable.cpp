/*
 * Shows a long list with only as many items as fill the view, and a few more. m_CellItems[slot]
 * stands for entry m_FirstIndex + slot, and this has to hold whenever a listener is called.
 * Scrolling changes m_FirstIndex; items that drop out at one end are placed at the other and
 * handed to OnItemUpdate to be filled. SetCount lays the list out again from its start. Scroll
 * positions go through ScrollRectUtil, a helper component that sets them in two frames and then
 * removes itself.
 */
#include "ui/ReuseTable.h"

#include <algorithm>

#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "ui/UiUtil.h"

namespace QEND {

using engine::Vec2;
using engine::Vec3;

void ReuseTable::Describe(engine::Type<ReuseTable>& type) {
    using Self = ReuseTable;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::OnItemUpdate, &Self::ScrollMaxIndex>()
        .Fields<&Self::m_ItemPrefab, &Self::m_ScrollView, &Self::m_Direction, &Self::m_Space, &Self::m_BasicNumber,
                &Self::m_CellSize>()
        .Methods<&Self::AddItemUpdateListener, &Self::RemoveItemUpdateListener>()
        .Property<&Self::Count, &Self::SetCount>()
        .Properties<&Self::CacheRectTransform>()
        .Methods<&Self::SetNormalized, &Self::ScrollToIndex, &Self::RefreshAllItem>()
        .Method<Self, void, int32_t>("UpdateItem", &Self::UpdateItem)
        .Method<Self, void, int32_t, Item*>("UpdateItem", &Self::UpdateItem)
        .Methods<&Self::GetItem>();
}

float ReuseTable::ViewLength() const {
    const auto& view = m_ScrollView->viewport ? *m_ScrollView->viewport : Item::GetOrConvert(m_ScrollView->Owner());
    return IsVertical() ? view.Size().y : view.Size().x;
}

void ReuseTable::OnInitialized() {
    // Children that the content already has are removed even if the checks below fail, so that it
    // holds just the items created here.
    UiUtil::ClearAllChildImmediate(GetTransform());
    if (!m_ScrollView || !m_ItemPrefab || m_BasicNumber < 1 || !(CellLength() > 0))
        return log::Error("{0}: a list needs a scroll view, an item, and sizes above 0", Owner().Name());
    m_ScrollView->horizontal = !IsVertical();
    m_ScrollView->vertical = IsVertical();
    m_ScrollView->onChange->Add({this, &ReuseTable::OnScrollViewChanged});
    // Two lines more than fit whole, for those cut off at the ends: a view of 320 with cells of 50
    // shows parts of up to 8 lines, 6 + 2. With 2 entries a line that makes 16 items. The view
    // needs its size by now, as the number isn't worked out again.
    int32_t items = m_BasicNumber * (static_cast<int32_t>(ViewLength() / CellLength()) + 2);
    for (int32_t i = 0; i < items; ++i) m_CellItems.push_back(CreateInactiveItem());
    if (m_Count > 0) SetCount(m_Count);  // the number was set before the panel was active
}

ReuseTable::Item* ReuseTable::CreateInactiveItem() {
    engine::SceneObject* copy = UiUtil::CopyWithLayerOf(Owner(), *m_ItemPrefab);
    copy->SetActive(false);
    Item& item = Item::GetOrConvert(*copy);
    item.SetParent(&GetTransform(), false);
    item.SetLocalScale({1, 1, 1});
    return &item;
}

Vec3 ReuseTable::GetPosition(int32_t index) const {
    float across = static_cast<float>(index % m_BasicNumber), along = static_cast<float>(index / m_BasicNumber);
    if (IsVertical()) return {m_CellSize.x * across, -(m_Space + m_CellSize.y * along), 0};
    return {m_Space + m_CellSize.x * along, -m_CellSize.y * across, 0};
}

void ReuseTable::PlaceItem(int32_t slot, int32_t index) {
    auto& item = m_CellItems[slot];
    if (!item) {  // a listener has destroyed it
        if (!m_ItemPrefab) return;
        item = CreateInactiveItem();
    }
    item->SetAnchoredPosition3D(GetPosition(index));
    item->Owner().SetActive(index < m_Count);
}

void ReuseTable::SetCount(int32_t count) {
    m_Count = std::max(count, 0);
    m_FirstIndex = 0;
    // Before the items exist only the number is kept; OnInitialized calls again with it.
    if (m_CellItems.empty() || !m_ScrollView) return;
    for (size_t slot = 0; slot < m_CellItems.size(); ++slot)
        PlaceItem(static_cast<int32_t>(slot), static_cast<int32_t>(slot));
    // Rounds up: 7 entries with 3 a line need 3 lines.
    int32_t lines = (m_Count + m_BasicNumber - 1) / m_BasicNumber;
    float length = std::max(lines * CellLength() + 2 * m_Space, ViewLength());
    Item& content = CacheRectTransform();
    Vec2 size = content.Size(), position = content.AnchoredPosition();
    content.SetAnchoredPosition(IsVertical() ? Vec2{position.x, 0} : Vec2{0, position.y});
    content.SetSize(IsVertical() ? Vec2{size.x, length} : Vec2{length, size.y});
    // The start is 1 in a vertical view and 0 in a horizontal one. With the value set here,
    // OnScrollViewChanged doesn't take the return to the start for a scroll.
    m_CurNormalized = IsVertical() ? 1 : 0;
    SetNormalized(m_CurNormalized);
    // A script may scroll back to the old position in this very frame. The view hasn't moved then, but the items have
    // to be updated.
    m_ScrollView->RequestChangeEvent();
    RefreshAllItem();
}

void ReuseTable::SetNormalized(float normalized) {
    EnsureInitialized();
    if (!m_ScrollView) return;
    IsVertical() ? ScrollRectUtil::SetVerticalNormalized(*m_ScrollView, normalized)
                 : ScrollRectUtil::SetHorizontalNormalized(*m_ScrollView, normalized);
}

void ReuseTable::ScrollToIndex(int32_t index) {
    EnsureInitialized();
    if (!m_ScrollView) return;
    // The content is moved to the line for a moment: only then the view tells the scroll position there.
    Item& content = CacheRectTransform();
    Vec2 position = content.AnchoredPosition();
    content.SetAnchoredPosition(IsVertical() ? Vec2{position.x, index * m_CellSize.y}
                                             : Vec2{-index * m_CellSize.x, position.y});
    float targetPosition = IsVertical() ? m_ScrollView->VerticalPosition() : m_ScrollView->HorizontalPosition();
    // Put back at once; the view gets the new position through SetNormalized, in the next frames.
    content.SetAnchoredPosition(position);
    SetNormalized(targetPosition);
}

void ReuseTable::RefreshAllItem() {
    for (int32_t slot = 0; slot < static_cast<int32_t>(m_CellItems.size()) && m_FirstIndex + slot < m_Count; ++slot)
        UpdateItem(m_FirstIndex + slot);
}

void ReuseTable::UpdateItem(int32_t index) {
    // Replaces an item that a listener has destroyed; GetItem returns null for it.
    if (IsIndexInView(index) && !GetItem(index)) PlaceItem(index - m_FirstIndex, index);
    if (Item* item = GetItem(index)) UpdateItem(index, item);
}

void ReuseTable::UpdateItem(int32_t index, Item* item) { OnItemUpdate->Invoke(index, item); }

ReuseTable::Item* ReuseTable::GetItem(int32_t index) {
    EnsureInitialized();
    return IsIndexInView(index) ? m_CellItems[index - m_FirstIndex].Get() : nullptr;
}

// True if the entry has a slot, even if the viewport cuts it off. With m_FirstIndex 10, 16 items
// and 20 entries, that holds for 10 to 19.
bool ReuseTable::IsIndexInView(int32_t index) const {
    int32_t slot = index - m_FirstIndex;
    return slot >= 0 && slot < static_cast<int32_t>(m_CellItems.size()) && index < m_Count;
}

void ReuseTable::OnScrollViewChanged(Vec2 position) {
    // FirstEntryInView clamps to m_Count - 1, which needs at least one entry.
    if (m_Count <= 0) return;
    float normalized = std::clamp(IsVertical() ? position.y : position.x, 0.0f, 1.0f);
    // A tiny move leaves m_CurNormalized as it is, so that several of them add up until they
    // count.
    if (std::abs(m_CurNormalized - normalized) <= 0.00001f) return;
    m_CurNormalized = normalized;
    int32_t start = FirstEntryInView(), shift = start - m_FirstIndex;
    if (shift == 0) return;
    auto size = static_cast<int32_t>(m_CellItems.size());
    // Going from entry 0 to 4 with 16 items takes the first four to the end, where slots 12 to 15
    // get entries 16 to 19; the other twelve keep theirs and aren't updated. A jump of 16 or more
    // places all items anew.
    int32_t movedCount = std::min(size, std::abs(shift));
    // Items that have left the view at one end are used at the other.
    std::rotate(m_CellItems.begin(), m_CellItems.begin() + (shift > 0 ? movedCount : size - movedCount),
                m_CellItems.end());
    m_FirstIndex = start;
    int32_t first = shift > 0 ? size - movedCount : 0;
    // A listener may set another count, which lays out the list anew; this loop ends then.
    for (int32_t slot = first; slot < first + movedCount && m_FirstIndex == start; ++slot) {
        PlaceItem(slot, start + slot);
        UpdateItem(start + slot);
    }
}

int32_t ReuseTable::FirstEntryInView() const {
    const Item& content = CacheRectTransform();
    const Vec2 position = content.AnchoredPosition(), size = content.Size();
    // A list that is pulled beyond its end springs back without another event, so its end counts here.
    const float maxScrolled = std::max((IsVertical() ? size.y : size.x) - ViewLength(), 0.0f);
    const float scrolled = std::clamp(IsVertical() ? position.y : -position.x, 0.0f, maxScrolled);
    auto line = static_cast<int32_t>((scrolled - m_Space) / CellLength());
    int32_t start = std::clamp(std::max(0, line) * m_BasicNumber, 0, m_Count - 1);
    return ScrollMaxIndex > 0 ? std::min(start, ScrollMaxIndex) : start;
}

// --- Helpers for scroll views

void ScrollRectUtil::Describe(engine::Type<ScrollRectUtil>& type) {
    type.Base<engine::Component>()
        .Statics<&ScrollRectUtil::SetNormalized, &ScrollRectUtil::SetHorizontalNormalized,
                 &ScrollRectUtil::SetVerticalNormalized>();
}

void ScrollRectUtil::SetNormalized(engine::ScrollView& view, float h, float v) {
    auto* util = view.GetComponent<ScrollRectUtil>();
    // A helper that is about to be destroyed would lose the request. A live one is used again, so
    // the latest request wins and gets its full two frames.
    if (!util || util->WillBeDestroyed()) util = view.Owner().AddComponent<ScrollRectUtil>();
    util->_target = &view;
    util->_position = {h, v};
    util->_count = 0;
}
void ScrollRectUtil::SetHorizontalNormalized(engine::ScrollView& view, float h) {
    // The other axis comes from where the view is now, not from a waiting request, so moving both
    // takes one call of SetNormalized.
    SetNormalized(view, h, view.VerticalPosition());
}
void ScrollRectUtil::SetVerticalNormalized(engine::ScrollView& view, float v) {
    SetNormalized(view, view.HorizontalPosition(), v);
}

void ScrollRectUtil::OnFrame() {
    if (_target) {
        _target->Stop();
        _target->SetPosition(_position);
    }
    // The counter is 1 after the first frame and 2 after the second, which ends the helper even if
    // the view is gone.
    if (++_count > 1) engine::Runtime::Current().Destroy(this);
}

void TaskCheckScrollBar::Describe(engine::Type<TaskCheckScrollBar>& type) {
    type.Base<engine::Component>().Methods<&TaskCheckScrollBar::OnEndDrag, &TaskCheckScrollBar::SetLightState>();
}

void TaskCheckScrollBar::SetLightState(int32_t) { log::Warning("TaskCheckScrollBar.SetLightState 已废弃"); }

}  // namespace QEND
