/*
 * Shows long lists and grids with cells just for the part in view. reloadData frees the cells,
 * sizes the container for the whole content and calls onScrolling. That turns the offset into a
 * range of indexes, frees the cells outside it and fills the gaps: a cell comes from dequeueCell
 * or is copied from a template, is placed, entered in `cells` and passed to the owner's fill
 * function. After a change of the count or size of the cells, reloadData has to be called to bring
 * container and cells into line.
 */
#include "ui/LTableView.h"

#include <algorithm>

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/tween/Tweens.h"
#include "res/ResourceLoader.h"
#include "ui/UiUtil.h"

namespace Lui {

using engine::RectTransform;
using engine::SceneObject;
using engine::Vec2;
namespace log = QEND::log;

namespace {

// Returns the index of the cell at `distance` from the start of the list; before the start or behind the end, that of
// the nearest cell. INVALID_INDEX without cells, or if they have no size.
int32_t ClampedCellIndexAt(float distance, float size, int32_t count) {
    // Written as a negation so that a size that is not a number is refused as well.
    if (count <= 0 || !(size > 0)) return LScrollView::INVALID_INDEX;
    // Limited before the cast, so that a far distance can't overflow. With 10 cells of 100, 250
    // gives 2, -30 gives 0 and 5000 gives 9.
    return static_cast<int32_t>(std::clamp<double>(double{distance} / size, 0, count - 1));
}

SceneObject* FindCellTemplate(const engine::Component& view, const engine::Ref<SceneObject>& ownTemplate) {
    if (ownTemplate) return ownTemplate.Get();
    engine::Transform* child = view.GetTransform().FindChild("container/cell_tpl");
    return child ? &child->Owner() : nullptr;
}

void PlaceCell(SceneObject& node, engine::Transform& container, Vec2 pivot, Vec2 size, Vec2 position) {
    RectTransform& rect = RectTransform::GetOrConvert(node);
    rect.SetPivot(pivot);
    rect.SetSize(size);
    // A reused cell was hidden when it was freed.
    node.SetActive(true);
    rect.SetParent(&container, false);
    // Scale and position are relative to the parent, so they are set after it.
    rect.SetLocalScale({1, 1, 1});
    rect.SetLocalPosition({position.x, position.y, 0});
}

}  // namespace

void LCellView::Describe(engine::Type<LCellView>& type) {
    using Self = LCellView;
    type.Base<LScrollView>()
        .Fields<&Self::cellsCount, &Self::cellsSize, &Self::autoRelocate, &Self::cell_tpl>()
        .ScriptOnlyFields<&Self::onCellHandle>()
        .Methods<&Self::SetCellHandle, &Self::cellAtIndex, &Self::removeAllFromUsed, &Self::removeAllFromFreed,
                 &Self::insertSortableCell>();
}

void LCellView::insertSortableCell(const engine::Ptr<LTableViewCell>& cell, int32_t idx) {
    if (cell) cells.Insert(cell, idx);
}

void LCellView::StopAndFreeCells() {
    EnsureInitialized();
    engine::Tweens::Cancel(container().Owner());  // an animated move may end beyond the new bounds
    cells.HideAndFreeAll();
    // The template itself is never seen.
    if (SceneObject* cell = FindCellTemplate(*this, nullptr)) cell->SetActive(false);
}

// Calls the function that fills a cell. If it fails, the other cells are filled nevertheless.
void LCellView::FillCell(int32_t idx, SceneObject* node) const {
    // Works on a copy, so the function may replace onCellHandle while it runs. Without a function
    // the cell stays as it is.
    if (FillCellFunction fill = onCellHandle) engine::RunAndLogFailure(Owner().Name(), [&] { fill(idx, node); });
}

// Moves the list so that the nearer of two cells lies at viewEdge. With cells 100 wide and an
// offset of -130, cell 1 is 30 away and cell 2 is 70, so the list goes to -100, in 0.3 seconds at
// a speed of 100. A speed of 0 or less gives a duration of 0.
void LCellView::SnapToNearerCell(Vec2 cellPosition, Vec2 nextCellPosition, Vec2 viewEdge, float speed) {
    Vec2 offsetFromEdge = getContentOffset() - viewEdge;
    float toCell = engine::Length(offsetFromEdge + cellPosition),
          toNextCell = engine::Length(offsetFromEdge + nextCellPosition);
    float distance = std::min(toCell, toNextCell);
    setContentOffsetInDuration(viewEdge - (toCell < toNextCell ? cellPosition : nextCellPosition),
                               speed > 0 ? distance / speed : 0);
}

// --- One line

void LTableView::Describe(engine::Type<LTableView>& type) {
    using Self = LTableView;
    type.Base<LCellView>()
        .Methods<&Self::reloadData, &Self::updateCellByAdapter, &Self::updateCellAtIndex, &Self::scrollToIdx,
                 &Self::dequeueCell, &Self::updatePositions, &Self::cellPositionFromIndex,
                 &Self::cellBeginIndexFromOffset, &Self::cellEndIndexFromOffset>();
}

Vec2 LTableView::cellPositionFromIndex(int32_t idx) const {
    if (idx == INVALID_INDEX) return {};
    if (IsHorizontal()) return {idx * cellsSize.x, 0};
    // Gives the cell's upper edge: with 10 cells of 100, cell 0 is at 1000 and cell 3 at 700. The
    // view's height counts if it is greater, so a short list begins at the top of the view.
    return {0, std::max(cellsSize.y * cellsCount, View().Size().y) - idx * cellsSize.y};
}

int32_t LTableView::ClampedIndexAt(float distance) const {
    return ClampedCellIndexAt(distance, IsHorizontal() ? cellsSize.x : cellsSize.y, cellsCount);
}
int32_t LTableView::cellBeginIndexFromOffset(Vec2 offset) const {
    // The vertical sum is the distance scrolled from the top. With a container of 1000 in a view
    // of 400, an offset of -350 gives 250, which is in cell 2 if cells are 100 high.
    return ClampedIndexAt(IsHorizontal() ? -offset.x : offset.y + container().Size().y - View().Size().y);
}
int32_t LTableView::cellEndIndexFromOffset(Vec2 offset) const {
    // The same for the far edge of the view: 650, which is in cell 6.
    return ClampedIndexAt(IsHorizontal() ? View().Size().x - offset.x : offset.y + container().Size().y);
}

void LTableView::updatePositions() {
    setContainerSize(IsHorizontal() ? Vec2{cellsSize.x * cellsCount, cellsSize.y}
                                    : Vec2{cellsSize.x, cellsSize.y * cellsCount});
}

void LTableView::reloadData() {
    // Has to come first, since the old cells were placed and filled for the old data.
    StopAndFreeCells();
    if (cellsCount > 0 && ClampedIndexAt(0) == INVALID_INDEX)
        log::Error("{0} has cells without a size", Owner().Name());
    updatePositions();
    setContentOffsetToTop();
    // setContentOffsetToTop does nothing in a horizontal list, so its cells are made here.
    onScrolling();
    // A horizontal list keeps its offset, which may lie beyond the end if there are fewer cells
    // now.
    relocateContainer();
}

void LTableView::updateCellByAdapter(int32_t idx) {
    auto cell = dequeueCell();
    if (!cell || !cell->Node()) {
        SceneObject* cellTemplate = FindCellTemplate(*this, cell_tpl);
        if (!cellTemplate) throw std::logic_error(Owner().Name() + " has no template for its cells");
        cell = engine::New<LTableViewCell>();
        cell->SetNode(QEND::UiUtil::CopyWithLayerOf(container().Owner(), *cellTemplate));
    }
    // The pivot has to fit cellPositionFromIndex, which gives the upper left corner in a vertical
    // list and the lower left one in a horizontal list.
    if (cell->Node())
        PlaceCell(*cell->Node(), container(), {0, IsHorizontal() ? 0.0f : 1.0f}, cellsSize, cellPositionFromIndex(idx));
    // Entered before it is filled, so that the fill function can already find the cell by its
    // index.
    cells.Insert(cell, idx);
    FillCell(idx, cell->Node());  // may change the list
}

void LTableView::updateCellAtIndex(int32_t idx) {
    // A cell out of view is skipped; it gets its content when it is scrolled into view.
    if (auto cell = cellAtIndex(idx)) FillCell(idx, cell->Node());
}

void LTableView::onScrolling() {
    if (cellsCount <= 0) return;
    Vec2 offset = getContentOffset();
    int32_t first = cellBeginIndexFromOffset(offset), last = cellEndIndexFromOffset(offset);
    // Done before the loop, so that cells that have left the view can be used again for those that
    // enter it.
    cells.HideAndFreeOutside(first, last);
    engine::RunAndLogFailure(Owner().Name(), [&] {
        // cellsCount is read anew for each cell, because filling one may change it. If the cells
        // have no size, `last` is INVALID_INDEX and the loop doesn't run.
        for (int32_t idx = std::max(first, 0); idx <= last && idx < cellsCount; ++idx) {
            if (!cellAtIndex(idx)) updateCellByAdapter(idx);
        }
    });
    LScrollView::onScrolling();
}

void LTableView::onDraggingScrollEnded() {
    if (cellsCount <= 0) return;
    if (autoRelocate) {
        Vec2 offset = getContentOffset();
        Vec2 cellPosition = cellPositionFromIndex(cellBeginIndexFromOffset(offset));
        Vec2 nextCellPosition = cellPosition + (IsHorizontal() ? Vec2{cellsSize.x, 0} : Vec2{0, -cellsSize.y});
        Vec2 viewEdge = IsHorizontal() ? Vec2{} : Vec2{0, View().Size().y};
        SnapToNearerCell(cellPosition, nextCellPosition, viewEdge, autoRelocateSpeed);
    }
    // The handler is told now, while the move to the nearer cell may still be under way; the end
    // of that move is reported by onMoveCompleteHandler.
    LScrollView::onDraggingScrollEnded();
}

void LTableView::scrollToIdx(int32_t idx, float duration) {
    Vec2 target = cellPositionFromIndex(idx);
    // A vertical list brings the cell to the lower edge of the view: with 10 cells of 100, index 9
    // gives 0 and index 5 gives -400. A horizontal one brings it to the left edge, so index 3
    // gives -300.
    if (direction == ScrollDirection::VERTICAL) target = {0, (idx + 1 - cellsCount) * cellsSize.y};
    if (IsHorizontal()) target = -target;
    setContentOffsetInDuration(target, duration);
}

// --- Rows

void LGridView::Describe(engine::Type<LGridView>& type) {
    using Self = LGridView;
    type.Base<LCellView>()
        .Fields<&Self::spacing, &Self::cols, &Self::isAsyncOnce, &Self::prefabType, &Self::prefabName>()
        .Methods<&Self::reloadData, &Self::updateCellAtIndex, &Self::getCells, &Self::dequeueCell,
                 &Self::updatePositions, &Self::cellPositionFromIndex, &Self::cellBeginRowFromOffset,
                 &Self::cellEndRowFromOffset, &Self::cellFirstIndexFromRow>();
}

Vec2 LGridView::cellPositionFromIndex(int32_t idx) const {
    if (cols <= 0) return {};
    idx = std::max(idx, 0);
    float top = std::max(RowCount() * RowHeight(), View().Size().y);
    // With 3 columns, index 7 is in column 1 of row 2. At a width of 100 and a spacing of 10, its
    // x is 110.
    return {idx % cols * (cellsSize.x + spacing.x), top - idx / cols * RowHeight()};
}

int32_t LGridView::ClampedRowAt(float distance) const { return ClampedCellIndexAt(distance, RowHeight(), RowCount()); }
int32_t LGridView::cellBeginRowFromOffset(Vec2 offset) const {
    return ClampedRowAt(offset.y + container().Size().y - View().Size().y);
}
int32_t LGridView::cellEndRowFromOffset(Vec2 offset) const { return ClampedRowAt(offset.y + container().Size().y); }

void LGridView::updatePositions() {
    if (RowCount() > 0) setContainerSize({cols * (cellsSize.x + spacing.x), RowCount() * RowHeight()});
}

void LGridView::reloadData(bool isToTop) {
    StopAndFreeCells();
    if (cellsCount > 0 && RowCount() == 0) {
        log::Error("{0} has cells, but no columns or no height for them", Owner().Name());
    } else {
        engine::RunAndLogFailure(Owner().Name(), [&] {
            updatePositions();
            if (isToTop) setContentOffsetToTop();
            onScrolling();
        });
    }
    // Without isToTop the list stays where it was, which may be beyond the end if it has fewer
    // rows now.
    if (ResetContainer) relocateContainer();
}

SceneObject* LGridView::MakeCellObject() const {
    if (prefabType == GridViewPrefabType::PrefabSource) {
        auto source = QEND::CoreEntry::gResLoader()->LoadResource(prefabName);
        return source ? QEND::UiUtil::CopyWithLayerOf(container().Owner(), *source->Root()) : nullptr;
    }
    SceneObject* source = FindCellTemplate(*this, cell_tpl);
    return source ? QEND::UiUtil::CopyWithLayerOf(container().Owner(), *source) : nullptr;
}

void LGridView::updateCellAtIndex(int32_t idx, int32_t row) {
    // Unlike the method of the same name in LTableView, this makes a missing cell and leaves one
    // that is there unfilled.
    if (cellsCount <= 0 || cellAtIndex(idx)) return;
    auto cell = dequeueCell();
    if (!cell || !cell->Node()) {
        SceneObject* node = MakeCellObject();
        if (!node) return log::Warning("模板为空");
        cell = engine::New<LGridViewCell>();
        cell->SetNode(node);
    }
    if (auto gridCell = cell.As<LGridViewCell>(); gridCell.Stored()) gridCell->row = row;
    if (cell->Node()) PlaceCell(*cell->Node(), container(), {0, 1}, cellsSize, cellPositionFromIndex(idx));
    cells.Insert(cell, idx);
    FillCell(idx, cell->Node());
}

void LGridView::onScrolling() {
    LScrollView::onScrolling();
    // A task still under way would go on filling the rows of an earlier offset.
    StopTask(m_fillTask);
    if (RowCount() == 0) return;
    int32_t first = cellBeginRowFromOffset(getContentOffset()), last = cellEndRowFromOffset(getContentOffset());
    // Rows 2 to 4 of 3 columns are the indexes 6 to 14.
    cells.HideAndFreeOutside(first * cols, (last + 1) * cols - 1);
    // Stays set if the list is disabled before the task has ended, which tells OnEnabled to begin
    // again.
    m_isFilling = isAsyncOnce;
    if (isAsyncOnce) {
        m_fillTask = StartTask(FillCellsOverTime(first, last));
        return;
    }
    for (int32_t idx = first * cols; idx < std::min((last + 1) * cols, cellsCount); ++idx) {
        if (!cellAtIndex(idx)) updateCellAtIndex(idx, idx / cols);
        if (!cellAtIndex(idx)) return;  // there is nothing to make cells of
    }
}

// Goes on with the cells that are missing because the list was disabled.
void LGridView::OnEnabled() {
    LScrollView::OnEnabled();
    if (m_isFilling) onScrolling();
}

// Makes one missing cell a frame, to spread the work; cells that are already there cost no frame.
engine::Task LGridView::FillCellsOverTime(int32_t firstRow, int32_t lastRow) {
    for (int32_t idx = firstRow * cols; idx < std::min((lastRow + 1) * cols, cellsCount); ++idx) {
        if (cellAtIndex(idx)) continue;
        updateCellAtIndex(idx, idx / cols);
        // isAsyncOnce stays set here, so the next scroll tries again in the same way.
        if (!cellAtIndex(idx)) co_return;
        co_await engine::EndOfFrame();
    }
    // Reached when the whole range is filled. From then on, scrolling makes its cells at once.
    isAsyncOnce = m_isFilling = false;
}

void LGridView::onDraggingScrollEnded() {
    if (RowCount() == 0) return;
    if (autoRelocate) {
        Vec2 offset = getContentOffset(), viewEdge{0, View().Size().y};
        int32_t row = cellBeginRowFromOffset(offset);
        // x is 0 in both places, so the grid is aligned by rows and not sideways.
        Vec2 cellPosition{0, cellPositionFromIndex(cellFirstIndexFromRow(row)).y},
            nextCellPosition{0, cellPosition.y - cellsSize.y};
        SnapToNearerCell(cellPosition, nextCellPosition, viewEdge, SharedSettings().AUTO_RELOCATE_SPPED);
    }
    LScrollView::onDraggingScrollEnded();
}

}  // namespace Lui
