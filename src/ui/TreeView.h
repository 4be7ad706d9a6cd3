// A list with two levels in a scroll view, for scripts: a touched entry shows the entries below it, and the one that
// was open before closes.
#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"

namespace QEND {

class TreeViewItem : public engine::Component {
public:
    static void Describe(engine::Type<TreeViewItem>& type);

    bool IsExpanding = false;
    engine::Ref<engine::SceneObject> grid;  // holds the entries below this one

    int32_t GetChildrenNumber() const { return grid ? grid->GetTransform().ChildCount() : 0; }
    TreeViewItem* GetChildrenByIndex(int32_t index) { return (void)index, this; }  // always returns this entry itself
    void ShowViewChild() { SetExpanded(true); }
    void HideViewChild() { SetExpanded(false); }

private:
    void SetExpanded(bool expanded);
};

class TreeView : public engine::Component {
public:
    static void Describe(engine::Type<TreeView>& type);

    engine::Ref<engine::SceneObject> grid;  // holds the entries, each a button with a TreeViewItem
    int32_t gridSpaceY = 0, gridItemHeight = 0;
    int32_t itemGridSpaceY = 0, itemGridItemHeight = 0;  // the same for the entries of the second level

    // Opens an entry, or closes it if it is open.
    void OpenIndex(int32_t index);
    // Reads the entries of the list. Call it again when entries have been added.
    void EmbaChildList();
    void CheckItemState(TreeViewItem* item);
    void RefreshTreeView();
    // Leaves room for the entries below this one.
    void RefreshTreeViewChild(const TreeViewItem& tvi);

private:
    std::vector<engine::Ref<TreeViewItem>> _treeViewItems;
    bool bfinish = false;
    int32_t _yIndex = 0;  // where the next entry is laid out; further down it is smaller
    engine::Ref<TreeViewItem> curItem;
};

}  // namespace QEND
