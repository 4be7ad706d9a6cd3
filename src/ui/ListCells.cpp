/*
 * Keeps the cells of a list in two vectors: those in use, sorted by index, and those that are
 * hidden, in the order they were hidden. Hiding moves a cell from the first to the second;
 * TakeFreed() and then Insert() bring it back under a new index. The searches are binary, so they
 * work only while `used_` stays sorted.
 */
#include "ui/ListCells.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/ui/RectTransform.h"

namespace Lui {

void LTableViewCell::Describe(engine::Type<LTableViewCell>& type) {
    type.Constructor()
        .ScriptOnlyFields<&LTableViewCell::idx>()
        .Property("node", &LTableViewCell::Node, &LTableViewCell::SetNode)
        .Methods<&LTableViewCell::reset>();
}

void LGridViewCell::Describe(engine::Type<LGridViewCell>& type) {
    type.Base<LTableViewCell>().Constructor().ScriptOnlyFields<&LGridViewCell::row>();
}

void LTableViewCell::SetNode(engine::SceneObject* node) {
    _node = node;
    if (!node) return;
    auto& rect = engine::RectTransform::GetOrConvert(*node);
    rect.SetPivot({});
    rect.SetAnchors({}, {});
}

ListCells::Cell ListCells::Find(int32_t idx) const {
    // Finds the first index that isn't smaller, which may be a different one: with cells 3, 4 and
    // 6, a search for 5 stops at 6 and gives null.
    auto found = std::ranges::lower_bound(used_, idx, {}, [](const Cell& cell) { return cell->idx; });
    return found != used_.end() && (*found)->idx == idx ? *found : nullptr;
}

void ListCells::HideAndFreeAt(size_t usedIndex) {
    Cell cell = std::move(used_[usedIndex]);
    used_.erase(used_.begin() + static_cast<ptrdiff_t>(usedIndex));
    // Only after the cell has left `used_`, since an index of -1 there would break the order.
    cell->reset();
    freed_.push_back(cell);
    // Comes last: scripts on the object may use the list, or change it, when they are disabled.
    if (auto node = cell->Node()) node->SetActive(false);
}

void ListCells::HideAndFreeOutside(int32_t first, int32_t last) {
    while (!used_.empty() && used_.front()->idx < first) HideAndFreeAt(0);
    while (!used_.empty() && used_.back()->idx > last) HideAndFreeAt(used_.size() - 1);
}

void ListCells::HideAndFreeAll() {
    while (!used_.empty()) HideAndFreeAt(0);
}

ListCells::Cell ListCells::TakeFreed(bool takesOldest) {
    if (freed_.empty()) return nullptr;
    auto freed = takesOldest ? freed_.begin() : freed_.end() - 1;
    Cell cell = std::move(*freed);
    freed_.erase(freed);
    return cell;
}

void ListCells::Insert(Cell cell, int32_t idx) {
    cell->idx = idx;
    auto behind = std::ranges::upper_bound(used_, idx, {}, [](const Cell& other) { return other->idx; });
    used_.insert(behind, std::move(cell));
}

void ListCells::Destroy(std::vector<Cell>& cells) {
    // The vector is emptied before the first object is destroyed, so code that runs meanwhile
    // finds no dying cells in it.
    for (const Cell& cell : std::exchange(cells, {})) engine::Runtime::Current().Destroy(cell->Node());
}

}  // namespace Lui
