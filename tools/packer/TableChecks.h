// Finds rows of the game's tables that name what is not there: other rows, models, pictures, effects, skills of
// Data/skill and texts. Scripts are read, not run, so rows that a loop makes are neither looked at nor missed: a table
// that is not written out counts as having everything.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "packer/LuaText.h"

namespace packer {

class TableChecks {
public:
    using Fail = std::function<void(const std::string& path, size_t line, const std::string& problem)>;

    void ReadScript(const std::string& path, const std::vector<LuaWord>& words);
    void AddRow(const std::string& table, const std::string& id) { rows_[table].insert(id); }
    // `hasFile` is asked for whole paths; `texts` are the keys of all text tables.
    void Run(const std::function<bool(const std::string&)>& hasFile, const std::set<std::string>& texts,
             const Fail& fail) const;

private:
    struct Cell {
        std::string path;  // of the script
        int line;
        std::string table, id;
        std::string column;  // "reward.item"
        std::string value;
    };

    std::map<std::string, std::set<std::string>> rows_;
    std::vector<Cell> cells_;
};

}  // namespace packer
