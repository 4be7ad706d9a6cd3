// The cells of a long list: only those in view have an object. What scrolls out of it waits hidden, and is used again
// for what scrolls in.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace Lui {

class LTableViewCell : public engine::Record {
public:
    static void Describe(engine::Type<LTableViewCell>& type);

    int32_t idx = 0;  // -1 while it waits
    engine::SceneObject* Node() const { return _node.Get(); }
    // Measured from its bottom left corner from now on.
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

    // Those in view, in the order of their indices.
    const std::vector<Cell>& Used() const { return used_; }
    Cell Find(int32_t idx) const;
    // Hides all that show an index beyond these.
    void KeepOnly(int32_t first, int32_t last);
    void FreeAll();
    // One that waits, the first or the last that came; none when there is none.
    Cell Take(bool longestFree);
    void Insert(Cell cell, int32_t idx);

    void DestroyUsed() { Destroy(used_); }
    void DestroyFreed() { Destroy(freed_); }

private:
    void Free(size_t at);
    static void Destroy(std::vector<Cell>& cells);

    std::vector<Cell> used_, freed_;
};

}  // namespace Lui
