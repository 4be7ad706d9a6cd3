/*
 * Cuts a script into tokens in one pass from left to right, then finds its tables with a stack of
 * the brackets and blocks that are open. Quoted text gets a kind of its own, so that the second
 * step doesn't take a bracket or keyword inside it for code. Closing tokens aren't checked against
 * what they close, so the stack is right only for scripts without syntax errors.
 */
#include "packer/LuaText.h"

#include <algorithm>
#include <cctype>
#include <optional>

namespace packer {
namespace {

bool IsNameLetter(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

// Returns whether a number begins here: 5 and .5 do, the second half of "a..5" does not.
bool BeginsNumber(std::string_view source, size_t at) {
    // In "a..5" the first point has no digit behind it and the second has a point before it, so
    // both become signs and 5 is a number by itself.
    const bool hasPoint = source[at] == '.' && (at == 0 || source[at - 1] != '.');
    const size_t digit = at + hasPoint;
    return digit < source.size() && std::isdigit(static_cast<unsigned char>(source[digit]));
}

// Returns the end of the "[[" or "[==[" at this place: "]]" or "]==]"; empty when there is none.
std::string LongBracketEnd(std::string_view source, size_t at) {
    if (at >= source.size() || source[at] != '[') return "";
    // For "[==[" at 0 the second bracket is at 3, which gives 3 - 0 - 1 = 2 equals signs. In
    // "a[1]" a digit stands there, so it is a plain index.
    size_t open = source.find_first_not_of('=', at + 1);
    if (open == source.npos || source[open] != '[') return "";
    return "]" + std::string(open - at - 1, '=') + "]";
}

}  // namespace

std::vector<LuaToken> TokenizeLua(std::string_view source) {
    std::vector<LuaToken> tokens;
    int line = 1;
    size_t offset = 0;
    // Goes on to `end`, which is cut to the source's, and counts the lines on the way.
    auto advanceTo = [&](size_t end) {
        end = std::min(end, source.size());
        std::string_view passed = source.substr(offset, end - offset);
        line += static_cast<int>(std::ranges::count(passed, '\n'));
        offset = end;
        return passed;
    };
    // Without an end it goes to the end of the source, as for a comment on a last line that has no
    // line break.
    auto advanceBehind = [&](std::string_view end, size_t from) {
        size_t found = source.find(end, from);
        advanceTo(found == source.npos ? found : found + end.size());
    };
    while (offset < source.size()) {
        char letter = source[offset];
        const int startLine = line;
        const size_t startOffset = offset;
        if (std::isspace(static_cast<unsigned char>(letter))) {
            advanceTo(offset + 1);
        } else if (source.substr(offset, 2) == "--") {
            std::string end = LongBracketEnd(source, offset + 2);
            advanceBehind(end.empty() ? "\n" : end, offset + 2);
        } else if (std::string end = LongBracketEnd(source, offset); !end.empty()) {
            size_t from = offset + end.size();
            advanceBehind(end, from);
            // The offset is behind the closing bracket by now: for "[[ab]]" it is 6 and `from` is
            // 2, which leaves 6 - 2 - 2 = 2 characters.
            tokens.push_back({LuaToken::Kind::Text, std::string(source.substr(from, offset - from - end.size())),
                              startLine, startOffset});
        } else if (letter == '"' || letter == '\'') {
            // A backslash takes the next character with it, so an escaped quote doesn't end the
            // text. Escapes stay as they are written.
            size_t to = offset + 1;
            while (to < source.size() && source[to] != letter) to += source[to] == '\\' ? 2 : 1;
            std::string_view text = advanceTo(to + 1);
            tokens.push_back(
                {LuaToken::Kind::Text, std::string(text.substr(1, text.size() - 2)), startLine, startOffset});
        } else if (const bool number = BeginsNumber(source, offset); number || IsNameLetter(letter)) {
            // Letters go on in a number too, which keeps 0x1F whole, but points only in a number:
            // a.b gives three tokens.
            size_t to = offset + 1;
            while (to < source.size() && (IsNameLetter(source[to]) || (number && source[to] == '.'))) ++to;
            tokens.push_back({number ? LuaToken::Kind::Number : LuaToken::Kind::Name, std::string(advanceTo(to)),
                              startLine, startOffset});
        } else {
            tokens.push_back({LuaToken::Kind::Sign, std::string(advanceTo(offset + 1)), startLine, startOffset});
        }
    }
    return tokens;
}

std::vector<LuaTable> FindTableLiterals(const std::vector<LuaToken>& tokens) {
    std::vector<LuaTable> tables;
    // A bracket or a block that has begun and not ended yet.
    struct OpenBlock {
        std::optional<size_t> table = {};  // the index in `tables`, if it is a table
        bool repeats = false;              // a function or a loop, whose content may run several times
    };
    std::vector<OpenBlock> open;
    auto is = [&](size_t at, std::string_view sign) { return at < tokens.size() && tokens[at].Is(sign); };
    for (size_t i = 0; i < tokens.size(); ++i) {
        const LuaToken& token = tokens[i];
        const bool beginsEntry = i > 0 && (is(i - 1, "{") || is(i - 1, ",") || is(i - 1, ";"));
        // The innermost bracket has to be the table's own, so the comma in {f(a, b)} begins no
        // entry.
        if (beginsEntry && !open.empty() && open.back().table) {
            const bool isBracketed = token.Is("[") && is(i + 2, "]");
            const size_t name = isBracketed ? i + 1 : i, equals = isBracketed ? i + 3 : i + 1;
            // A name in brackets is a variable, whose value isn't known here: [x] = 1 gives no
            // key, ["x"] = 1 does.
            const bool isConstant =
                isBracketed ? tokens[name].kind != LuaToken::Kind::Name : token.kind == LuaToken::Kind::Name;
            // Signs are single characters, so a second "=" means a comparison, as in {a == b}.
            if (isConstant && is(equals, "=") && !is(equals + 1, "=")) {
                // [5] and ["5"] are two keys, name and ["name"] are one.
                const LuaToken& key = tokens[name];
                tables[*open.back().table].keys.emplace_back(
                    key.kind == LuaToken::Kind::Number ? "[" + key.text + "]" : key.text, key.line);
            }
        }
        if (token.kind == LuaToken::Kind::Text) continue;
        if (token.text == "{") {
            // One repeating block anywhere around it is enough, not just the innermost. The
            // closing index is a placeholder until the bracket ends.
            tables.push_back({i, i, {}, std::ranges::any_of(open, &OpenBlock::repeats)});
            open.push_back({.table = tables.size() - 1});
        }
        for (const char* other : {"(", "[", "if"}) {
            if (token.text == other) open.push_back({});
        }
        // The loops "for" and "while" are counted by their "do", so that each "end" takes just one
        // block off the stack.
        for (const char* other : {"function", "do", "repeat"}) {
            if (token.text == other) open.push_back({.repeats = true});
        }
        for (const char* close : {"}", ")", "]", "end", "until"}) {
            if (token.text != close || open.empty()) continue;
            if (open.back().table) tables[*open.back().table].closeIndex = i;
            open.pop_back();
        }
    }
    return tables;
}

}  // namespace packer
