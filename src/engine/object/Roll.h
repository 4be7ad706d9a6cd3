// A list of items in order of their creation. An item that leaves stays in the list until `Close`, at the end of the
// frame, since somebody may be going through the list.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace engine {

template <class T, uint64_t T::*serial>
class Roll {
public:
    // New items have the highest serial, so the list stays sorted, which `Leave` needs.
    void Add(T& item) { items_.push_back(&item); }
    void Leave(const T& item) {
        auto at = std::lower_bound(items_.begin(), items_.end(), item.*serial,
                                   [](const T* other, uint64_t number) { return other->*serial < number; });
        left_.push_back(static_cast<size_t>(at - items_.begin()));
    }
    // Takes out the items that have left. Has to be called before they are freed.
    void Close() {
        if (left_.empty()) return;
        for (size_t at : left_) items_[at] = nullptr;
        left_.clear();
        std::erase(items_, nullptr);
    }

    // Items that have left are included until Close.
    const std::vector<T*>& Items() const { return items_; }
    size_t Count() const { return items_.size() - left_.size(); }

private:
    std::vector<T*> items_;
    std::vector<size_t> left_;
};

}  // namespace engine
