// Runs the scripts of the game's tables, as the game does, and knows where each part of them is written.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/script/ScriptEnvironment.h"
#include "packer/LuaText.h"

namespace packer {

using ScriptTable = engine::Ptr<engine::ScriptTable>;

struct WrittenPlace {
    std::string path;
    int line = 0;
    bool isMade = false;  // a function or a loop makes it of something that stands elsewhere
};

class TableScripts {
public:
    static constexpr const char* First = "Lua/Config/Tables";  // this script requires the others

    explicit TableScripts(std::string folder);
    // Returns why the scripts have not come to their end; empty when they have.
    const std::string& Failure() const { return failure_; }

    ScriptTable Globals() { return scripts_.Globals(); }
    // Returns where the scripts write this table, or a column of it: "name", "[5]". Returns `otherwise` for a table
    // that no script has written out.
    WrittenPlace PlaceOf(const ScriptTable& table, const std::string& column, const WrittenPlace& otherwise);
    bool Writes(const ScriptTable& table, const std::string& column);
    // Returns the row that filled in what the rows of this table leave out (Lua/Config/WithDefaults.lua), or null.
    ScriptTable DefaultsOf(const ScriptTable& table);

private:
    struct Written {
        WrittenPlace place;
        std::map<std::string, int> columns;  // with their lines
    };

    // Returns the same script, in which each table also notes where it stands.
    std::string WithPlaces(const std::string& path, std::string_view source);
    void FindChanges(const std::string& path, const std::vector<LuaWord>& words);
    const Written* Find(const ScriptTable& table);

    std::string folder_, failure_;
    std::vector<Written> written_;
    std::map<std::string, WrittenPlace> changes_;  // by the names of columns
    engine::ScriptEnvironment scripts_;
};

}  // namespace packer
