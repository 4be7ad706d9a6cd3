// What the columns of the game's tables are: read from the .table files beside the scripts that hold the tables.
// docs/tables.md tells how they are written.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace packer {

// A value of a table, with all that its line tells.
struct Column {
    std::string name;
    size_t line = 0;                    // in the list
    std::vector<std::string> kinds;     // any of them: "int32", "float", "bool", "text" and so on, or a record
    std::vector<size_t> lists;          // of lists, the outermost last: how many items each has, 0 for any number
    std::vector<std::string> refersTo;  // any of them: a table, or files with a "*" for what the value says
    std::string between;                // what parts several references in one text: "#" first, then "," for example
    std::vector<std::string> shownAs;   // keys of texts, with a "*" for what the value says
    std::string whenColumn, whenValue;  // counts only in rows that say so, or anything when it names no value
    std::vector<std::string> values;    // that it can have, when these are all
    bool isNeeded = false;
    bool isPlaced = false;   // what it refers to has to stand somewhere, too: some row of a Thing names it
    bool isServers = false;  // nobody but the sample server reads it
};

struct Description {
    std::string path;             // of the file that has it
    Column rows;                  // what each of them is, unless it has columns: then what its id leads to
    std::vector<Column> columns;  // in their order; one that depends on others may stand there several times
    bool isOneRow = false;        // rather than a table of them
};

class TableList {
public:
    static constexpr std::string_view Extension = ".table";
    // What columns refer to besides tables and files.
    static constexpr std::string_view Pictures = "picture", Clips = "clip", Panels = "panel",
                                      SkillDisplays = "SkillClassDisplayDesc";

    // Throws ParseError with the line.
    void Read(const std::string& path, std::string_view text);
    // What no single line shows, once all are read: kinds and tables that nobody knows.
    std::set<std::string> Mistakes() const;
    // By the name of a table, such as "ConfigData.NpcConfig.Model", or of a record. None when nobody knows it.
    const Description* Find(const std::string& name) const;
    const std::map<std::string, Description>& All() const { return all_; }

private:
    std::map<std::string, Description> all_;
};

}  // namespace packer
