/*
 * Lays out a list of entries that open and close. EmbaChildList() collects the entries below
 * `grid` and ties their buttons to CheckItemState(), which toggles one entry, closes the one open
 * before and has RefreshTreeView() place everything again. _yIndex runs down through a layout and
 * is shared with RefreshTreeViewChild(). The open entry is noted in curItem during the layout, not
 * at the click.
 */
#include "ui/TreeView.h"

#include <cstdlib>

#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/ui/Button.h"

namespace QEND {

void TreeViewItem::Describe(engine::Type<TreeViewItem>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&TreeViewItem::IsExpanding>()
        .Fields<&TreeViewItem::grid>()
        .Methods<&TreeViewItem::GetChildrenNumber, &TreeViewItem::GetChildrenByIndex, &TreeViewItem::ShowViewChild,
                 &TreeViewItem::HideViewChild>();
}

void TreeViewItem::SetExpanded(bool expanded) {
    // The flag changes even without a grid, so an entry that has nothing below it still counts as
    // open or closed.
    IsExpanding = expanded;
    if (!grid) return;
    for (engine::SceneObject* child : grid->Children()) child->SetActive(expanded);
}

void TreeView::Describe(engine::Type<TreeView>& type) {
    using Self = TreeView;
    type.Base<engine::Component>()
        .Fields<&Self::grid, &Self::gridSpaceY, &Self::gridItemHeight, &Self::itemGridSpaceY,
                &Self::itemGridItemHeight>()
        .Methods<&Self::OpenIndex, &Self::EmbaChildList, &Self::CheckItemState, &Self::RefreshTreeView,
                 &Self::RefreshTreeViewChild>();
}

void TreeView::OpenIndex(int32_t index) {
    // Collects the entries at the first use. Later calls rely on what is there, as bfinish stays
    // true.
    if (!bfinish) EmbaChildList();
    if (index < 0 || index >= static_cast<int32_t>(_treeViewItems.size()))
        return log::Error("参数传递错误,下拉表的成员个数小于传入参数--> {0}", index);
    CheckItemState(_treeViewItems[index].Get());
}

void TreeView::EmbaChildList() {
    if (!grid) return;
    std::erase_if(_treeViewItems, [](const auto& item) { return !item; });
    for (engine::SceneObject* child : grid->Children()) {
        engine::Ref<TreeViewItem> item = child->GetComponent<TreeViewItem>();
        // Skips entries known from an earlier call. A second handler on the same button would
        // toggle the entry twice per click, so it would open and close at once. New entries go to
        // the end of the list, whatever their place among the children, and both the index and the
        // layout follow that order.
        if (!item || engine::Contains(_treeViewItems, item)) continue;
        item->HideViewChild();
        if (auto button = child->GetComponent<engine::Button>())
            button->onClick->Add(engine::Callback<void()>([self = engine::Ref<TreeView>(this), item] {
                if (self) self->CheckItemState(item.Get());
            }));
        _treeViewItems.push_back(item);
    }
    bfinish = true;
}

void TreeView::CheckItemState(TreeViewItem* item) {
    if (!item) return;
    // Leaves `item` itself alone: if it were closed here, the next line would open it again, and a
    // click could not close an open entry.
    if (curItem && curItem != item) curItem->HideViewChild();
    item->IsExpanding ? item->HideViewChild() : item->ShowViewChild();
    // Has to come after the toggling, because the layout reads IsExpanding.
    RefreshTreeView();
}

void TreeView::RefreshTreeViewChild(const TreeViewItem& tvi) {
    // With a spacing of 2, a height of 30 and three entries below, the next entry moves down by
    // 96.
    _yIndex -= (itemGridSpaceY + itemGridItemHeight) * tvi.GetChildrenNumber();
}

void TreeView::RefreshTreeView() {
    // With a height of 40 and a spacing of 10, closed entries lie at -20, -70, -120 and so on.
    _yIndex = -gridItemHeight / 2;
    // Walks a copy, so a change to _treeViewItems during the layout can't invalidate the loop.
    // Inactive entries take up no room.
    for (const auto& item : std::vector(_treeViewItems)) {
        if (!item || !item->Owner().ActiveSelf()) continue;
        item->GetTransform().SetLocalPosition({0, static_cast<float>(_yIndex), 0});
        _yIndex -= gridSpaceY + gridItemHeight;
        if (!item->IsExpanding) continue;
        curItem = item;
        RefreshTreeViewChild(*item);
    }
    auto view = GetComponent<engine::ScrollView>();
    // For two closed entries of height 40 and spacing 10, _yIndex ends at -120, and the content
    // becomes 160 high.
    if (view && view->content) view->content->SetSizeDelta({0, static_cast<float>(std::abs(_yIndex) + gridItemHeight)});
}

}  // namespace QEND
