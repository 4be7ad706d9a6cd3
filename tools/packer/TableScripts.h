// Runs the scripts of the game's tables, as the game does, and knows where each part of them is written.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/script/ScriptEnvironment.h"
#include "packer/LuaText.h"

namespace packer {

using ScriptTable = engine::Ptr<engine::ScriptTable>;

struct SourcePlace {
    std::string path;
    int line = 0;
    bool isGenerated = false;  // a function or a loop makes it of something that stands elsewhere
};

class TableScripts {
public:
    static constexpr const char* FirstScript = "Lua/Config/Tables";  // this script requires the others
    static constexpr const char* Folder = "Lua/Config/";

    explicit TableScripts(std::string folder);
    // Returns why the scripts have not come to their end; empty when they have.
    const std::string& Failure() const { return failure_; }

    ScriptTable Globals() { return scripts_.Globals(); }
    // Returns where the scripts write this table, or a column of it: "name", "[5]". Returns `fallback` for a table that
    // no script has written out.
    SourcePlace PlaceOf(const ScriptTable& table, const std::string& column, const SourcePlace& fallback);
    bool IsColumnWritten(const ScriptTable& table, const std::string& column);
    // Returns the row that filled in what the rows of this table leave out (Lua/Config/WithDefaults.lua), or null.
    ScriptTable FindDefaultsOf(const ScriptTable& table);

private:
    struct TableSource {
        SourcePlace place;
        std::map<std::string, int> columns;  // with their lines
    };

    // Returns the same script, in which each table also notes where it stands.
    std::string MarkTablePlaces(const std::string& path, std::string_view source);
    void NoteColumnChanges(const std::string& path, const std::vector<LuaToken>& tokens);
    const TableSource* FindSourceOf(const ScriptTable& table);

    std::string folder_, failure_;
    std::vector<TableSource> tableSources_;
    std::map<std::string, SourcePlace> changes_;  // by the names of columns
    engine::ScriptEnvironment scripts_;
};

}  // namespace packer
