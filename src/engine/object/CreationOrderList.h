// A list of items in order of their creation. An item that leaves stays in the list until `EraseRemoved`, at the end of
// the frame, since somebody may be going through the list.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace engine {

template <class T, uint64_t T::*serial>
class CreationOrderList {
public:
    // New items have the highest serial, so the list stays sorted, which `MarkRemoved` needs.
    void Add(T& item) { items_.push_back(&item); }
    void MarkRemoved(const T& item) {
        auto at = std::lower_bound(items_.begin(), items_.end(), item.*serial,
                                   [](const T* other, uint64_t number) { return other->*serial < number; });
        removedIndexes_.push_back(static_cast<size_t>(at - items_.begin()));
    }
    // Takes out the items that have left. Has to be called before they are freed.
    void EraseRemoved() {
        if (removedIndexes_.empty()) return;
        for (size_t at : removedIndexes_) items_[at] = nullptr;
        removedIndexes_.clear();
        std::erase(items_, nullptr);
    }

    // Items that have left are included until EraseRemoved.
    const std::vector<T*>& Items() const { return items_; }
    size_t Count() const { return items_.size() - removedIndexes_.size(); }

private:
    std::vector<T*> items_;
    std::vector<size_t> removedIndexes_;
};

}  // namespace engine
