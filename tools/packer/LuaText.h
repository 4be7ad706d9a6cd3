// Splits a script into its tokens, for checks that need no more than to see what stands beside what, and finds the
// tables that it writes out.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace packer {

struct LuaToken {
    enum class Kind : uint8_t { Name, Text, Number, Sign };

    Kind kind;
    std::string text;  // a text without its quotes; a sign is one character
    int line;
    size_t offset;  // index of its first character in the script

    bool Is(std::string_view sign) const { return kind != Kind::Text && text == sign; }
};

// Returns the tokens of a script, without comments. The script has to be free of syntax errors.
std::vector<LuaToken> TokenizeLua(std::string_view source);

// A table that a script writes out: {name = 1, [5] = {}, "item"}
struct LuaTable {
    size_t openIndex, closeIndex;                   // indexes of its brackets among the tokens
    std::vector<std::pair<std::string, int>> keys;  // "name" and "[5]", each with its line
    bool isGenerated;                               // a function or a loop makes it, perhaps many times
};

// Returns all tables, also those inside others, in the order in which they begin.
std::vector<LuaTable> FindTableLiterals(const std::vector<LuaToken>& tokens);

}  // namespace packer
