// A script as its words in their order, for checks that need no more than to see what stands beside what.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace packer {

struct LuaWord {
    enum class Kind : uint8_t { Name, Text, Number, Sign };

    Kind kind;
    std::string text;  // of a text what stands between its quotes; a sign is one letter
    int line;

    bool Is(std::string_view sign) const { return kind != Kind::Text && text == sign; }
};

// Comments are left out. The script has to be free of syntax errors.
std::vector<LuaWord> ReadLua(std::string_view source);

}  // namespace packer
