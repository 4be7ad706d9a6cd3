// Finds things in lists and maps with one call, where the standard library needs a comparison with the end.
//
//     if (Contains(quests, id)) ...
//     if (Item* item = Find(role.items, uid, &Item::uid)) ++item->count;    // in a list, by one of its fields
//     if (const Row* row = Find(rows, id)) ...                              // in a map, by its key
//     Ptr<Friend> found = Find(friends, id, &Friend::RoleID);               // of pointers, the pointer itself
#pragma once

#include <algorithm>
#include <functional>
#include <ranges>
#include <string>
#include <string_view>
#include <unordered_map>

namespace engine {

namespace detail {

template <class T>
concept WithKeys = requires {
    typename std::remove_const_t<T>::mapped_type;
};
template <class T>
concept Pointing = requires(const T& value) {
    *value;
    value == nullptr;
};

// Returns an item by its address: a copy if it is a pointer itself, else the address. None if `value` is null.
template <class T>
auto FoundOrNull(T* value) {
    if constexpr (Pointing<std::remove_const_t<T>>)
        return value ? *value : std::remove_const_t<T>();
    else
        return value;
}

struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
};

}  // namespace detail

// A map with texts as keys. It can be searched with any kind of text, without making a std::string.
template <class T>
using TextMap = std::unordered_map<std::string, T, detail::TextHash, std::equal_to<>>;

template <class List, class Value, class Field = std::identity>
bool Contains(const List& list, const Value& value, Field field = {}) {
    return std::ranges::find(list, value, field) != std::ranges::end(list);
}

// Returns the first item that passes the test, or none.
template <class List, class Test>
auto FindIf(List& list, Test test) {
    auto found = std::ranges::find_if(list, test);
    return detail::FoundOrNull(found == std::ranges::end(list) ? nullptr : &*found);
}

// The first item with that value, or none. With `field`, a list of pointers is searched by that field of the objects;
// null pointers are skipped.
template <class List, class Value, class Field = std::identity>
requires(!detail::WithKeys<List>) auto Find(List& list, const Value& value, Field field = {}) {
    return FindIf(list, [&](const auto& one) {
        if constexpr (detail::Pointing<decltype(one)> && !std::same_as<Field, std::identity>) {
            if (one == nullptr) return false;
        }
        return std::invoke(field, one) == value;
    });
}

template <detail::WithKeys Map, class Key>
auto Find(Map& map, const Key& key) {
    auto found = map.find(key);
    return detail::FoundOrNull(found == map.end() ? nullptr : &found->second);
}

// Returns the value that a map has for a key, or `fallback` if it has none.
template <class Map>
typename Map::mapped_type Lookup(const Map& map, const auto& key, typename Map::mapped_type fallback = {}) {
    auto found = map.find(key);
    return found == map.end() ? std::move(fallback) : found->second;
}

}  // namespace engine
