// A script as its words in their order, for checks that need no more than to see what stands beside what, and the
// tables that it writes out.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace packer {

struct LuaWord {
    enum class Kind : uint8_t { Name, Text, Number, Sign };

    Kind kind;
    std::string text;  // of a text what stands between its quotes; a sign is one letter
    int line;
    size_t at;  // of its first letter in the script

    bool Is(std::string_view sign) const { return kind != Kind::Text && text == sign; }
};

// Comments are left out. The script has to be free of syntax errors.
std::vector<LuaWord> ReadLua(std::string_view source);

// {name = 1, [5] = {}, "item"}
struct LuaTable {
    size_t open, close;                             // its brackets, among the words
    std::vector<std::pair<std::string, int>> keys;  // "name" and "[5]", each with its line
    bool isMade;                                    // by a function or a loop, perhaps many times
};

// In the order in which they begin.
std::vector<LuaTable> FindTables(const std::vector<LuaWord>& words);

}  // namespace packer
