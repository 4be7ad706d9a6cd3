// A line of equal cells, or rows of them (LGridView). A script says how many and how large, gives a function that fills
// a cell for an index, and calls `reloadData`; however long the list is, only the cells in view exist.
#pragma once

#include "ui/LScrollView.h"
#include "ui/ListCells.h"

namespace Lui {

using FillCellFunction = engine::Callback<void(int32_t index, engine::SceneObject* cell)>;

// The base of LTableView and LGridView: how many cells there are, what they are made from, and those that exist now.
class LCellView : public LScrollView {
public:
    static void Describe(engine::Type<LCellView>& type);

    int32_t cellsCount = 0;
    Vec2 cellsSize;
    bool autoRelocate = false;                  // the list comes to rest at the edge of a cell
    engine::Ref<engine::SceneObject> cell_tpl;  // null: the object "container/cell_tpl"
    FillCellFunction onCellHandle;

    // Sets the function that fills a cell. It gets the cell's index, counted from 0, and the cell.
    void SetCellHandle(FillCellFunction handle) { onCellHandle = std::move(handle); }
    engine::Ptr<LTableViewCell> cellAtIndex(int32_t idx) const { return cells.Find(idx); }
    void removeAllFromUsed() { cells.DestroyUsed(); }
    void removeAllFromFreed() { cells.DestroyFreed(); }
    void insertSortableCell(const engine::Ptr<LTableViewCell>& cell, int32_t idx);

protected:
    using LScrollView::LScrollView;
    // Ends a move that is under way, and frees all cells.
    void StopAndFreeCells();
    void FillCell(int32_t idx, engine::SceneObject* node) const;
    // Moves the list to the nearer of two edges of cells, which then lies at `viewEdge` of the view.
    void SnapToNearerCell(Vec2 cellPosition, Vec2 nextCellPosition, Vec2 viewEdge, float speed);

    ListCells cells;
};

class LTableView : public LCellView {
public:
    static void Describe(engine::Type<LTableView>& type);
    LTableView() : LCellView(ScrollDirection::HORIZONTAL) {}

    virtual void reloadData();
    // Makes and fills the cell of an index that comes into view.
    virtual void updateCellByAdapter(int32_t idx);
    // Fills the cell `idx` again, if it is in view.
    virtual void updateCellAtIndex(int32_t idx);
    void scrollToIdx(int32_t idx, float duration);

    // Takes the cell that was hidden last, to use it again. Returns null when there is none.
    engine::Ptr<LTableViewCell> dequeueCell() { return cells.TakeFreed(false); }
    // Makes the container as long as the list.
    void updatePositions();
    // Returns the place of a cell in the container: its upper edge, or its left one in a horizontal list.
    Vec2 cellPositionFromIndex(int32_t idx) const;
    int32_t cellBeginIndexFromOffset(Vec2 offset) const;
    int32_t cellEndIndexFromOffset(Vec2 offset) const;

protected:
    void onScrolling() override;
    void onDraggingScrollEnded() override;

private:
    int32_t ClampedIndexAt(float distance) const;
};

enum class GridViewPrefabType : int32_t { LocalPrefab = 0, PrefabSource = 1 };

class LGridView : public LCellView {
public:
    static void Describe(engine::Type<LGridView>& type);
    LGridView() : LCellView(ScrollDirection::VERTICAL) {}

    Vec2 spacing;              // space to the right of each column and below each row
    int32_t cols = 0;          // the number of columns; with 0 no cells appear
    bool isAsyncOnce = false;  // the next time that cells are made, each frame makes only one
    GridViewPrefabType prefabType = GridViewPrefabType::LocalPrefab;
    std::string prefabName;

    void reloadData(bool isToTop);
    // Makes and fills the cell of an index that has none yet.
    void updateCellAtIndex(int32_t idx, int32_t row);
    std::vector<engine::Ptr<LTableViewCell>> getCells() const { return cells.UsedCells(); }

    // Takes the cell that was hidden first, to use it again. Returns null when there is none.
    engine::Ptr<LTableViewCell> dequeueCell() { return cells.TakeFreed(true); }
    // Makes the container as long as the list.
    void updatePositions();
    // Returns the upper left corner of a cell in the container.
    Vec2 cellPositionFromIndex(int32_t idx) const;
    int32_t cellBeginRowFromOffset(Vec2 offset) const;
    int32_t cellEndRowFromOffset(Vec2 offset) const;
    int32_t cellFirstIndexFromRow(int32_t row) const { return row * cols; }

    void OnEnabled() override;

protected:
    void onScrolling() override;
    void onDraggingScrollEnded() override;

private:
    float RowHeight() const { return cellsSize.y + spacing.y; }
    int32_t RowCount() const { return cols > 0 && RowHeight() > 0 ? (cellsCount + cols - 1) / cols : 0; }
    int32_t ClampedRowAt(float distance) const;
    engine::SceneObject* MakeCellObject() const;
    engine::Task FillCellsOverTime(int32_t firstRow, int32_t lastRow);

    engine::Task m_fillTask;
    bool m_isFilling = false;  // FillCellsOverTime() hasn't made all cells yet
};

}  // namespace Lui
