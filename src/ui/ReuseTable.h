// A list on the content of a scroll view that has a fixed set of items, enough for the view and two lines more. An item
// that scrolls out at one end comes back at the other, and the listeners of OnItemUpdate fill it anew. Several items
// may share a line.
#pragma once

#include <vector>

#include "engine/object/LazyComponent.h"
#include "engine/type/Callback.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/ScrollView.h"

namespace QEND {

using UpdateItemDelegate = engine::Callback<void(int32_t index, engine::RectTransform* item)>;

class ReuseTable : public engine::LazyComponent<engine::Component> {
public:
    enum class ScrollDirection : int32_t { Horizontal = 0, Vertical = 1 };
    using Item = engine::RectTransform;

    static void Describe(engine::Type<ReuseTable>& type);

    engine::Ptr<engine::UiEvent<int32_t, Item*>> OnItemUpdate = engine::New<engine::UiEvent<int32_t, Item*>>();
    int32_t ScrollMaxIndex = -1;  // the largest index that the first item in view can get; 0 or less: no limit
    engine::Ref<engine::SceneObject> m_ItemPrefab;
    engine::Ref<engine::ScrollView> m_ScrollView;
    ScrollDirection m_Direction = ScrollDirection::Vertical;
    float m_Space = 0;          // the space before the first line and behind the last
    int32_t m_BasicNumber = 1;  // items in a line
    engine::Vec2 m_CellSize{50, 50};

    void AddItemUpdateListener(UpdateItemDelegate listener) { OnItemUpdate->Add(std::move(listener)); }
    void RemoveItemUpdateListener(const UpdateItemDelegate& listener) { OnItemUpdate->Remove(listener); }

    // The number of entries. Setting it lays out the list anew, from its start.
    int32_t Count() const { return m_Count; }
    void SetCount(int32_t count);
    Item& CacheRectTransform() const { return Item::GetOrConvert(Owner()); }
    void SetNormalized(float normalized);
    // Scrolls to a line. Where several entries share one, `index` counts lines; everywhere else it counts entries.
    void ScrollToIndex(int32_t index);
    void RefreshAllItem();
    void UpdateItem(int32_t index);
    void UpdateItem(int32_t index, Item* item);
    // Returns the item that shows an entry, or null if the entry is not in view.
    Item* GetItem(int32_t index);

    void OnInitialized() override;

private:
    bool IsVertical() const { return m_Direction == ScrollDirection::Vertical; }
    float CellLength() const { return IsVertical() ? m_CellSize.y : m_CellSize.x; }
    float ViewLength() const;
    engine::Vec3 GetPosition(int32_t index) const;
    Item* CreateInactiveItem();
    bool IsIndexInView(int32_t index) const;
    // Puts the item of a slot to the place of an entry, and hides it beyond the last one. UpdateItem fills it.
    void PlaceItem(int32_t slot, int32_t index);
    void OnScrollViewChanged(engine::Vec2 position);
    int32_t FirstEntryInView() const;

    float m_CurNormalized = 0;
    int32_t m_Count = 0;
    int32_t m_FirstIndex = 0;  // the entry that the first item shows; the other items show the next ones
    std::vector<engine::Ref<Item>> m_CellItems;
};

// Keeps a scroll view at a position for two frames, so that layouts in between don't move it.
class ScrollRectUtil : public engine::Component {
public:
    static void Describe(engine::Type<ScrollRectUtil>& type);

    static void SetNormalized(engine::ScrollView& view, float h, float v);
    static void SetHorizontalNormalized(engine::ScrollView& view, float h);
    static void SetVerticalNormalized(engine::ScrollView& view, float v);

    void OnFrame() override;

private:
    engine::Ref<engine::ScrollView> _target;
    engine::Vec2 _position;
    int32_t _count = 0;
};

// Only writes a warning to the log; old scripts may still call it.
class TaskCheckScrollBar : public engine::Component, public engine::DragHandler {
public:
    static void Describe(engine::Type<TaskCheckScrollBar>& type);
    void SetLightState(int32_t questType);
};

}  // namespace QEND
