// Things in order of their creation. One that left stays in its place until the end of the frame, since somebody may be
// on his way through; so leaving costs the same however many there are.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace engine {

template <class T, uint64_t T::*serial>
class Roll {
public:
    // Serials only grow.
    void Add(T& item) { items_.push_back(&item); }
    void Leave(const T& item) {
        auto at = std::lower_bound(items_.begin(), items_.end(), item.*serial,
                                   [](const T* other, uint64_t number) { return other->*serial < number; });
        left_.push_back(static_cast<size_t>(at - items_.begin()));
    }
    // Before those that left are freed.
    void Close() {
        if (left_.empty()) return;
        for (size_t at : left_) items_[at] = nullptr;
        left_.clear();
        std::erase(items_, nullptr);
    }

    // Those that left included.
    const std::vector<T*>& Items() const { return items_; }
    size_t Count() const { return items_.size() - left_.size(); }

private:
    std::vector<T*> items_;
    std::vector<size_t> left_;
};

}  // namespace engine
