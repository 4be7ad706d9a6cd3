/*
 * Collects the names of columns with the kinds of their values, then tells those that stand out.
 * AddColumn and AddKnown have to be called for all the data before Run, since Run judges a name by
 * how many rows have it and a value by the others of its column. Columns are kept by table and by
 * the way of names that leads to them.
 */
#include "packer/SpellingChecks.h"

#include <algorithm>
#include <cctype>

#include "engine/text/Text.h"

namespace packer {
namespace {

// One letter more, less or other, two that have changed places, or other capitals. Numbers tell names apart.
bool IsSimilar(std::string_view left, std::string_view right) {
    if (engine::EqualIgnoringCase(left, right)) return true;
    if (std::min(left.size(), right.size()) < 4) return false;
    while (!left.empty() && !right.empty() && left.front() == right.front())
        left.remove_prefix(1), right.remove_prefix(1);
    while (!left.empty() && !right.empty() && left.back() == right.back())
        left.remove_suffix(1), right.remove_suffix(1);
    auto isDigit = [](unsigned char letter) { return std::isdigit(letter) != 0; };
    if (std::ranges::any_of(left, isDigit) || std::ranges::any_of(right, isDigit)) return false;
    if (left.size() == 2 && right.size() == 2) return left[0] == right[1] && left[1] == right[0];
    return left.size() <= 1 && right.size() <= 1;
}

std::string NameOf(const SpellingChecks::Place& place, const std::string& way, const std::string& name) {
    // An element gives "<damage> name". A row gives "t_item[2].reward.item" for the way "reward"
    // and the name "item".
    if (place.table.starts_with('<')) return place.table + " " + name;
    const std::string row = place.row.empty() ? "" : "[" + place.row + "]";
    return place.table + row + "." + (way.empty() ? "" : way + ".") + name;
}

}  // namespace

void SpellingChecks::AddColumn(const Place& place, const std::string& column, Kind kind) {
    std::string way;
    const auto names = engine::Split(std::string_view(column), '.');
    // "reward.item" notes "reward" under the empty way and then "item" under the way "reward". The
    // kind is counted for the last name only, as the value belongs to that one.
    for (size_t i = 0; i < names.size(); ++i) {
        const std::string name(names[i]);
        if (place.row.empty()) AddKnown(name);  // what holds for all rows tells their columns
        rows_[name].insert({place.table, place.row});
        auto [known, added] = columns_[{place.table, way}].try_emplace(name);
        Column& there = known->second;
        if (added) there.first = place;
        if (i + 1 == names.size() && kind == Kind::Text) ++there.texts, there.lastText = place;
        if (i + 1 == names.size() && kind == Kind::Number) ++there.numbers, there.lastNumber = place;
        way += (way.empty() ? "" : ".") + name;
    }
}

void SpellingChecks::Run(
    const std::function<void(const std::string& path, size_t line, const std::string& problem)>& fail) const {
    constexpr int enough = 3;  // others, to be sure of their kind
    // rows_ holds the rows of all tables, so a name that another table uses is not lonely. at()
    // finds the name, since AddColumn fills rows_ and columns_ together.
    auto isLonely = [&](const std::string& name) { return !known_.contains(name) && rows_.at(name).size() == 1; };
    for (const auto& [where, names] : columns_) {
        for (const auto& [name, column] : names) {
            auto tell = [&](const Place& place, const std::string& problem) {
                fail(place.path, place.line, NameOf(place, where.second, name) + ": " + problem);
            };
            // One text beside three numbers is told. One text beside two numbers is not, and
            // neither are two texts.
            if (column.texts == 1 && column.numbers >= enough) tell(column.lastText, "a text where a number should be");
            if (column.numbers == 1 && column.texts >= enough)
                tell(column.lastNumber, "a number where a text should be");
            if (!isLonely(name)) continue;
            for (const auto& [other, its] : names) {
                // The other name must not be lonely itself, or two rare names would each be told
                // as a mistake for the other.
                if (other != name && !isLonely(other) && IsSimilar(name, other)) {
                    tell(column.first, "unknown; \"" + other + "\" may be meant");
                    break;
                }
            }
        }
    }
}

}  // namespace packer
