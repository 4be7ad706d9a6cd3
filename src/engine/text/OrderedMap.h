// A map that keeps its entries in the order they came in. A key that is removed and added again goes last; a new value
// for a present key leaves the order alone.
//
// It is named like a standard map and can stand in for one. References and iterators stay valid until their own entry
// is erased.
#pragma once

#include <functional>
#include <initializer_list>
#include <list>
#include <stdexcept>
#include <unordered_set>
#include <utility>

namespace engine {

template <class Key, class Value, class Hash = std::hash<Key>>
class OrderedMap {
public:
    using key_type = Key;
    using mapped_type = Value;
    using value_type = std::pair<const Key, Value>;
    using iterator = typename std::list<value_type>::iterator;
    using const_iterator = typename std::list<value_type>::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (const auto& entry : entries) try_emplace(entry.first, entry.second);
    }
    OrderedMap(const OrderedMap& other) : entries_(other.entries_) {
        for (auto entry = begin(); entry != end(); ++entry) index_.insert(entry);
    }
    OrderedMap(OrderedMap&& other) noexcept { swap(other); }
    OrderedMap& operator=(OrderedMap other) noexcept {
        swap(other);
        return *this;
    }

    iterator begin() { return entries_.begin(); }
    iterator end() { return entries_.end(); }
    const_iterator begin() const { return entries_.begin(); }
    const_iterator end() const { return entries_.end(); }
    size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }

    iterator find(const Key& key) {
        auto found = index_.find(key);
        return found == index_.end() ? end() : *found;
    }
    const_iterator find(const Key& key) const {
        auto found = index_.find(key);
        return found == index_.end() ? end() : const_iterator(*found);
    }
    bool contains(const Key& key) const { return index_.contains(key); }

    Value& at(const Key& key) { return RequireFound(find(key))->second; }
    const Value& at(const Key& key) const { return RequireFound(find(key))->second; }
    Value& operator[](const Key& key) { return try_emplace(key).first->second; }

    template <class... Arguments>
    std::pair<iterator, bool> try_emplace(const Key& key, Arguments&&... arguments) {
        if (auto entry = find(key); entry != end()) return {entry, false};
        entries_.emplace_back(std::piecewise_construct, std::forward_as_tuple(key),
                              std::forward_as_tuple(std::forward<Arguments>(arguments)...));
        index_.insert(std::prev(end()));
        return {std::prev(end()), true};
    }
    template <class Other>
    std::pair<iterator, bool> insert_or_assign(const Key& key, Other&& value) {
        auto result = try_emplace(key, std::forward<Other>(value));
        if (!result.second) result.first->second = std::forward<Other>(value);
        return result;
    }

    iterator erase(iterator entry) {
        index_.erase(entry);
        return entries_.erase(entry);
    }
    size_t erase(const Key& key) {
        auto entry = find(key);
        if (entry == end()) return 0;
        erase(entry);
        return 1;
    }
    void clear() {
        index_.clear();
        entries_.clear();
    }
    void swap(OrderedMap& other) noexcept {
        entries_.swap(other.entries_);
        index_.swap(other.index_);
    }

    bool operator==(const OrderedMap& other) const { return entries_ == other.entries_; }

private:
    static const Key& KeyOf(const Key& key) { return key; }
    static const Key& KeyOf(const iterator& entry) { return entry->first; }

    // The index holds the entries' places and finds them by their keys.
    struct HashOfKey {
        using is_transparent = void;
        size_t operator()(const auto& item) const { return Hash()(KeyOf(item)); }
    };
    struct SameKey {
        using is_transparent = void;
        bool operator()(const auto& a, const auto& b) const { return KeyOf(a) == KeyOf(b); }
    };

    template <class Iterator>
    Iterator RequireFound(Iterator entry) const {
        if (const_iterator(entry) == end()) throw std::out_of_range("OrderedMap::at: no such key");
        return entry;
    }

    std::list<value_type> entries_;
    std::unordered_set<iterator, HashOfKey, SameKey> index_;
};

}  // namespace engine
