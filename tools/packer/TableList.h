// The descriptions of the game's tables and of their columns, read from the .table files beside the scripts that hold
// the tables. docs/tables.md tells how they are written.
#pragma once

#include <limits>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace packer {

// A column of a table, with all that its line tells.
struct Column {
    std::string name;
    size_t line = 0;                  // in the list
    std::vector<std::string> kinds;   // any of them: "int32", "float", "bool", "text" and so on, or a record
    std::vector<size_t> listLengths;  // how many items each list has, 0 for any number; the outermost list is the last
    std::vector<std::string> refersTo;  // any of them: a table, or files with a "*" for the value
    std::string separators;  // the signs between several references in one text: "#" first, then "," for example
    std::vector<std::string> shownAs;  // keys of texts, with a "*" for the value
    // The column counts only in rows where `whenColumn` has the value `whenValue`; with an empty `whenValue`, where it
    // has any value.
    std::string whenColumn, whenValue;
    std::vector<std::string> values;  // the only values that it can have; empty: any
    double min = -std::numeric_limits<double>::infinity(), max = std::numeric_limits<double>::infinity();
    bool isNeeded = false;
    bool mustBeOnMap = false;   // the row that it refers to has to stand on some map, too
    bool isServerOnly = false;  // only the sample server reads it
};

struct TableDescription {
    std::string path;             // of the .table file
    Column rowColumn;             // the type of each row, if it has no columns, and what the ids refer to
    std::vector<Column> columns;  // in their order; a column that depends on others may stand there several times
    bool isOneRow = false;        // one row rather than a table of them
};

class TableList {
public:
    static constexpr std::string_view Extension = ".table";
    // Groups of names to which columns refer besides tables and files.
    static constexpr std::string_view Pictures = "picture", Clips = "clip", Panels = "panel",
                                      SkillDisplays = "SkillClassDisplayDesc";

    // Reads a .table file. Throws ParseError with the line.
    void Read(const std::string& path, std::string_view text);
    // Returns the mistakes that show only when all files are read: unknown types and tables.
    std::set<std::string> FindMistakes() const;
    // Returns the description of a table, such as "ConfigData.NpcConfig.Model", or of a record; null when there is
    // none.
    const TableDescription* Find(const std::string& name) const;
    const std::map<std::string, TableDescription>& All() const { return all_; }

private:
    std::map<std::string, TableDescription> all_;
};

}  // namespace packer
