// Finds rows of the game's tables that name what is not there: other rows, models, pictures, effects, skills of
// Data/skill, maps and texts. Scripts are read, not run, so rows that a loop makes are neither looked at nor missed: a
// table that is not written out counts as having everything. What is misspelt is found, too.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/text/XmlElement.h"
#include "packer/LuaText.h"
#include "packer/SpellingChecks.h"

namespace packer {

class TableChecks {
public:
    using Fail = std::function<void(const std::string& path, size_t line, const std::string& problem)>;

    void ReadScript(const std::string& path, const std::vector<LuaWord>& words);
    void AddRow(const std::string& table, const std::string& id) { rows_[table].insert(id); }
    // A file of Data/skill.
    void ReadSkills(const std::string& path, const engine::XmlElement& element);
    // A row of Data/MapData.
    struct Inhabitant {
        std::string path;
        size_t line;
        std::string map, kind, id;
        std::string at;  // "34,36.5"
    };
    void AddInhabitant(Inhabitant inhabitant);
    // `hasFile` is asked for whole paths; `texts` are the keys of all text tables.
    void Run(const std::function<bool(const std::string&)>& hasFile, const std::set<std::string>& texts,
             const Fail& fail) const;

private:
    struct Cell {
        std::string path;  // of the script
        int line;
        std::string table, id;  // no id for what stands in no row
        std::string column;     // "reward.item"
        std::string value;      // lists have commas between
        bool inRow = false;     // that is written as [id] = {...}
    };

    void CheckInhabitants(const std::function<bool(const std::string&, const std::string&)>& has,
                          const Fail& fail) const;

    std::map<std::string, std::set<std::string>> rows_;
    std::vector<Cell> cells_;
    std::vector<Inhabitant> inhabitants_;
    SpellingChecks spelling_;
};

}  // namespace packer
