// Finds what is misspelt in rows of data, by what stands elsewhere: a name that is there once only while others beside
// it have a very similar one, and a value of another kind than all others of its column.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

namespace packer {

class SpellingChecks {
public:
    enum class Kind : uint8_t { None, Number, Text };
    struct Place {
        std::string path;
        size_t line = 0;
        std::string table, row;  // "t_item", "2"; or an element, "<damage>", and its line
    };

    // `column` is a way of names: "reward.item".
    void AddColumn(const Place& place, const std::string& column, Kind kind);
    // Something reads it: it is no mistake.
    void AddKnown(const std::string& name) { known_.insert(name); }
    void Run(const std::function<void(const std::string& path, size_t line, const std::string& problem)>& fail) const;

private:
    struct Column {
        Place first, lastText, lastNumber;
        int texts = 0, numbers = 0;
    };

    std::map<std::pair<std::string, std::string>, std::map<std::string, Column>> columns_;  // by table and way, by name
    std::map<std::string, std::set<std::pair<std::string, std::string>>> rows_;             // that have such a name
    std::set<std::string> known_;
};

}  // namespace packer
