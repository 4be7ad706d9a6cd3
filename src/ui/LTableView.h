// A line of equal cells, or rows of them (LGridView). The owner says how many and how large, gives a function that
// fills a cell for an index, and calls `reloadData`; however long the list is, only the cells in view exist.
#pragma once

#include "ui/LScrollView.h"
#include "ui/ListCells.h"

namespace Lui {

using CellHandle = engine::Callback<void(int32_t index, engine::SceneObject* cell)>;

class LTableView : public LScrollView {
public:
    static void Describe(engine::Type<LTableView>& type);
    LTableView() : LScrollView(ScrollDirection::HORIZONTAL) {}

    int32_t cellsCount = 0;
    Vec2 cellsSize;
    bool autoRelocate = false;                  // comes to rest at the edge of a cell
    engine::Ref<engine::SceneObject> cell_tpl;  // none = "container/cell_tpl"
    CellHandle onCellHandle;

    void SetCellHandle(CellHandle handle) { onCellHandle = std::move(handle); }
    void reloadData();
    // Makes the cell of an index that comes into view.
    void updateCellByAdapter(int32_t idx);
    // Fills it again, if it is in view.
    void updateCellAtIndex(int32_t idx);
    void scrollToIdx(int32_t idx, float duration);
    engine::Ptr<LTableViewCell> cellAtIndex(int32_t idx) const { return cells.Find(idx); }
    void removeAllFromUsed() { cells.DestroyUsed(); }
    void removeAllFromFreed() { cells.DestroyFreed(); }

protected:
    void onScrolling() override;
    void onDraggingScrollEnded() override;

private:
    // Where the upper edge of a cell lies in the container, or its left one.
    Vec2 cellPositionFromIndex(int32_t idx) const;
    int32_t cellBeginIndexFromOffset(Vec2 offset) const;
    int32_t cellEndIndexFromOffset(Vec2 offset) const;
    int32_t IndexAt(float way) const;

    ListCells cells;
};

enum class GridViewPrefabType : int32_t { LocalPrefab = 0, PrefabSource = 1 };

class LGridView : public LScrollView {
public:
    static void Describe(engine::Type<LGridView>& type);
    LGridView() : LScrollView(ScrollDirection::VERTICAL) {}

    Vec2 cellsSize;
    Vec2 spacing;  // behind each column and below each row
    int32_t cellsCount = 0;
    int32_t cols = 0;
    bool autoRelocate = false;
    bool isAsyncOnce = false;  // the next filling makes one cell in a frame
    GridViewPrefabType prefabType = GridViewPrefabType::LocalPrefab;
    engine::Ref<engine::SceneObject> cell_tpl;  // none = "container/cell_tpl"
    std::string prefabName;
    CellHandle onCellHandle;

    void SetCellHandle(CellHandle handle) { onCellHandle = std::move(handle); }
    void reloadData(bool isToTop);
    // Makes the cell of an index that has none yet.
    void updateCellAtIndex(int32_t idx, int32_t row);
    std::vector<engine::Ptr<LTableViewCell>> getCells() const { return cells.Used(); }
    engine::Ptr<LTableViewCell> cellAtIndex(int32_t idx) const { return cells.Find(idx); }
    void removeAllFromUsed() { cells.DestroyUsed(); }
    void removeAllFromFreed() { cells.DestroyFreed(); }

protected:
    void onScrolling() override;
    void onDraggingScrollEnded() override;

private:
    float RowHeight() const { return cellsSize.y + spacing.y; }
    int32_t Rows() const { return cols > 0 ? (cellsCount + cols - 1) / cols : 0; }
    Vec2 cellPositionFromIndex(int32_t idx) const;
    int32_t RowAt(float way) const;
    engine::SceneObject* MakeNode() const;
    engine::Task FillOverTime(int32_t first, int32_t last);

    ListCells cells;
    engine::Task m_filling;
};

}  // namespace Lui
