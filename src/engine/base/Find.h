// Looking something up in one word, where the standard library has an iterator to compare with the end.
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

// None at the end.
template <class T>
auto FoundOrNone(T* value) {
    if constexpr (Pointing<std::remove_const_t<T>>)
        return value ? *value : std::remove_const_t<T>();
    else
        return value;
}

struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
};

}  // namespace detail

// A map by texts. It is searched for any kind of text without making a std::string of that.
template <class T>
using TextMap = std::unordered_map<std::string, T, detail::TextHash, std::equal_to<>>;

template <class List, class Value, class Field = std::identity>
bool Contains(const List& list, const Value& value, Field field = {}) {
    return std::ranges::find(list, value, field) != std::ranges::end(list);
}

// The first that passes the test, or none.
template <class List, class Test>
auto FindIf(List& list, Test test) {
    auto found = std::ranges::find_if(list, test);
    return detail::FoundOrNone(found == std::ranges::end(list) ? nullptr : &*found);
}

// The first with that value, or none. Pointers are asked for a field of what they point to; those to nothing have none.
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
    return detail::FoundOrNone(found == map.end() ? nullptr : &found->second);
}

// What a map has for a key; 0 or empty without it, if nothing else is said.
template <class Map>
typename Map::mapped_type Lookup(const Map& map, const auto& key, typename Map::mapped_type missing = {}) {
    auto found = map.find(key);
    return found == map.end() ? std::move(missing) : found->second;
}

}  // namespace engine
