// A list of pointers to items that come and go by the thousand. Each item stores its index (`indexMember`), so removing
// one costs the same however many there are. The gap that it leaves is closed when the list is read next.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace engine {

template <class T, auto indexMember>
class IndexedList {
public:
    void Add(T& item) {
        item.*indexMember = static_cast<uint32_t>(items_.size());
        items_.push_back(&item);
    }
    // Closes the gaps once there are many: for a list to which thousands are added, and which nobody may ever read.
    void CloseGapsIfMany() {
        if (gaps_ > Count() + 64) CloseGaps();
    }
    void Insert(T& item, size_t index) {
        CloseGaps();
        items_.insert(items_.begin() + static_cast<std::ptrdiff_t>(std::min(index, items_.size())), &item);
        StoreIndexes();
    }
    // Returns false if the item was not in the list.
    bool Remove(const T& item) {
        size_t at = FindIndex(item);
        if (at == items_.size()) return false;
        items_[at] = nullptr;
        firstGap_ = gaps_++ == 0 ? at : std::min(firstGap_, at);
        return true;
    }
    void Replace(const T& old, T& item) {
        size_t at = FindIndex(old);
        item.*indexMember = static_cast<uint32_t>(at);
        items_[at] = &item;
    }

    // The item has to be in the list.
    size_t IndexOf(const T& listedItem) const {
        CloseGaps();
        return FindIndex(listedItem);
    }
    size_t Count() const { return items_.size() - gaps_; }
    const std::vector<T*>& Items() const {
        if (gaps_ > 0) CloseGaps();
        return items_;
    }
    // Returns the list without closing its gaps, which are null pointers: for somebody who is still going through it.
    const std::vector<T*>& ItemsWithGaps() const { return items_; }

private:
    size_t FindIndex(const T& item) const {
        // Since the last numbering, an item can only have moved towards the front, and by few places.
        for (size_t at = std::min<size_t>(item.*indexMember + size_t{1}, items_.size()); at > 0; --at) {
            if (items_[at - 1] == &item) return at - 1;
        }
        return items_.size();
    }
    void CloseGaps() const {
        if (gaps_ == 0) return;
        auto from = items_.begin() + static_cast<std::ptrdiff_t>(firstGap_);
        items_.erase(std::remove(from, items_.end(), nullptr), items_.end());
        maxIndexShift_ += gaps_;
        gaps_ = 0;
        if (maxIndexShift_ > 64) StoreIndexes();
    }
    void StoreIndexes() const {
        for (size_t i = 0; i < items_.size(); ++i) items_[i]->*indexMember = static_cast<uint32_t>(i);
        maxIndexShift_ = 0;
    }

    mutable size_t gaps_ = 0;
    mutable std::vector<T*> items_;
    mutable size_t maxIndexShift_ = 0;  // how many places nearer to the front than its `indexMember` an item may stand
    size_t firstGap_ = 0;
};

}  // namespace engine
