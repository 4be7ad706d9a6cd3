#include "packer/LuaText.h"

#include <algorithm>
#include <cctype>
#include <optional>

namespace packer {
namespace {

bool IsNameLetter(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

// Returns whether a number begins here: 5 and .5 do, the second half of "a..5" does not.
bool BeginsNumber(std::string_view source, size_t at) {
    const bool hasPoint = source[at] == '.' && (at == 0 || source[at - 1] != '.');
    const size_t digit = at + hasPoint;
    return digit < source.size() && std::isdigit(static_cast<unsigned char>(source[digit]));
}

// Returns the end of the "[[" or "[==[" at this place: "]]" or "]==]"; empty when there is none.
std::string LongBracketEnd(std::string_view source, size_t at) {
    if (at >= source.size() || source[at] != '[') return "";
    size_t open = source.find_first_not_of('=', at + 1);
    if (open == source.npos || source[open] != '[') return "";
    return "]" + std::string(open - at - 1, '=') + "]";
}

}  // namespace

std::vector<LuaToken> TokenizeLua(std::string_view source) {
    std::vector<LuaToken> words;
    int line = 1;
    size_t at = 0;
    // Goes on to `end`, which is cut to the source's, and counts the lines on the way.
    auto go = [&](size_t end) {
        end = std::min(end, source.size());
        std::string_view passed = source.substr(at, end - at);
        line += static_cast<int>(std::ranges::count(passed, '\n'));
        at = end;
        return passed;
    };
    auto goBehind = [&](std::string_view end, size_t from) {
        size_t found = source.find(end, from);
        go(found == source.npos ? found : found + end.size());
    };
    while (at < source.size()) {
        char letter = source[at];
        const int begun = line;
        const size_t first = at;
        if (std::isspace(static_cast<unsigned char>(letter))) {
            go(at + 1);
        } else if (source.substr(at, 2) == "--") {
            std::string end = LongBracketEnd(source, at + 2);
            goBehind(end.empty() ? "\n" : end, at + 2);
        } else if (std::string end = LongBracketEnd(source, at); !end.empty()) {
            size_t from = at + end.size();
            goBehind(end, from);
            words.push_back(
                {LuaToken::Kind::Text, std::string(source.substr(from, at - from - end.size())), begun, first});
        } else if (letter == '"' || letter == '\'') {
            size_t to = at + 1;
            while (to < source.size() && source[to] != letter) to += source[to] == '\\' ? 2 : 1;
            std::string_view text = go(to + 1);
            words.push_back({LuaToken::Kind::Text, std::string(text.substr(1, text.size() - 2)), begun, first});
        } else if (const bool number = BeginsNumber(source, at); number || IsNameLetter(letter)) {
            size_t to = at + 1;
            while (to < source.size() && (IsNameLetter(source[to]) || (number && source[to] == '.'))) ++to;
            words.push_back(
                {number ? LuaToken::Kind::Number : LuaToken::Kind::Name, std::string(go(to)), begun, first});
        } else {
            words.push_back({LuaToken::Kind::Sign, std::string(go(at + 1)), begun, first});
        }
    }
    return words;
}

std::vector<LuaTable> FindTables(const std::vector<LuaToken>& words) {
    std::vector<LuaTable> tables;
    // A bracket or a block that has begun and not ended yet.
    struct Open {
        std::optional<size_t> table = {};  // the index in `tables`, if it is a table
        bool repeats = false;              // a function or a loop, whose content may run several times
    };
    std::vector<Open> open;
    auto is = [&](size_t at, std::string_view sign) { return at < words.size() && words[at].Is(sign); };
    for (size_t i = 0; i < words.size(); ++i) {
        const LuaToken& word = words[i];
        const bool begins = i > 0 && (is(i - 1, "{") || is(i - 1, ",") || is(i - 1, ";"));
        if (begins && !open.empty() && open.back().table) {
            const bool bracket = word.Is("[") && is(i + 2, "]");
            const size_t name = bracket ? i + 1 : i, equals = bracket ? i + 3 : i + 1;
            const bool constant =
                bracket ? words[name].kind != LuaToken::Kind::Name : word.kind == LuaToken::Kind::Name;
            if (constant && is(equals, "=") && !is(equals + 1, "=")) {
                // [5] and ["5"] are two keys, name and ["name"] are one.
                const LuaToken& key = words[name];
                tables[*open.back().table].keys.emplace_back(
                    key.kind == LuaToken::Kind::Number ? "[" + key.text + "]" : key.text, key.line);
            }
        }
        if (word.kind == LuaToken::Kind::Text) continue;
        if (word.text == "{") {
            tables.push_back({i, i, {}, std::ranges::any_of(open, &Open::repeats)});
            open.push_back({.table = tables.size() - 1});
        }
        for (const char* other : {"(", "[", "if"}) {
            if (word.text == other) open.push_back({});
        }
        for (const char* other : {"function", "do", "repeat"}) {
            if (word.text == other) open.push_back({.repeats = true});
        }
        for (const char* close : {"}", ")", "]", "end", "until"}) {
            if (word.text != close || open.empty()) continue;
            if (open.back().table) tables[*open.back().table].close = i;
            open.pop_back();
        }
    }
    return tables;
}

}  // namespace packer
