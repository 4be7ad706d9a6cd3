// The cells of a long list: only those in view exist. A cell that scrolls out of view is hidden, and used again for one
// that scrolls in.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace Lui {

class LTableViewCell : public engine::Record {
public:
    static void Describe(engine::Type<LTableViewCell>& type);

    int32_t idx = 0;  // the cell's index in the list; -1 while it is hidden and unused
    engine::SceneObject* Node() const { return _node.Get(); }
    // Sets the cell's object. Its place is measured from its bottom left corner from now on.
    void SetNode(engine::SceneObject* node);
    void reset() { idx = -1; }

private:
    engine::Ref<engine::SceneObject> _node;
};

class LGridViewCell : public LTableViewCell {
public:
    static void Describe(engine::Type<LGridViewCell>& type);
    int32_t row = 0;
};

class ListCells {
public:
    using Cell = engine::Ptr<LTableViewCell>;

    // Returns the cells in view, in the order of their indices.
    const std::vector<Cell>& UsedCells() const { return used_; }
    Cell Find(int32_t idx) const;
    // Hides the cells with an index below `first` or above `last`.
    void HideAndFreeOutside(int32_t first, int32_t last);
    void HideAndFreeAll();
    // Takes a hidden cell to use it again: the one that was hidden first, or the last one. Returns null when there is
    // none.
    Cell TakeFreed(bool takesOldest);
    void Insert(Cell cell, int32_t idx);

    void DestroyUsed() { Destroy(used_); }
    void DestroyFreed() { Destroy(freed_); }

private:
    void HideAndFreeAt(size_t usedIndex);
    static void Destroy(std::vector<Cell>& cells);

    std::vector<Cell> used_, freed_;
};

}  // namespace Lui
