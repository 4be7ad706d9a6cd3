// The columns that the code reads from the game's tables have the names and kinds that the lists of the tables
// describe. The test searches the sources for them, so that no look-up has to know the lists.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "engine/io/Files.h"
#include "engine/text/Format.h"
#include "engine/text/Pattern.h"
#include "packer/TableList.h"

namespace packer {
namespace {

using engine::Pattern;

class ColumnReads : public testing::Test {
protected:
    ColumnReads() {
        const std::string folder = "sample/content/Lua/Config/";
        for (const std::string& file : engine::files::List(folder)) {
            if (file.ends_with(TableList::Extension)) list.Read(file, engine::files::ReadText(folder + file));
        }
        for (const auto& [table, description] : list.All()) {
            for (const Column& column : description.columns) columns.emplace(column.name, &column);
        }
    }

    // Calls `visit` for each match in the sources below a folder, or in a single file.
    void SearchSources(const std::string& folder, const Pattern& pattern,
                       const std::function<void(const engine::PatternMatch&)>& visit) {
        std::vector<std::string> paths;
        if (std::filesystem::is_directory(folder)) {
            for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
                paths.push_back(entry.path());
        } else {
            paths = {folder};
        }
        for (const std::string& path : paths) {
            if ((!path.ends_with(".cpp") && !path.ends_with(".h")) || path.starts_with("src/engine/")) continue;
            const std::string source = engine::files::ReadText(path);
            for (const auto& match : pattern.FindAll(source)) {
                readLocation = engine::Format("{0}: line {1}", path,
                                              std::count(source.begin(), source.begin() + match.ByteBegin(), '\n') + 1);
                visit(match);
            }
        }
    }

    // Notes a problem if no table has this column, or none with this kind. `begins`: the code adds a number to the
    // name.
    void CheckRead(const std::string& name, bool begins, std::string_view kind, bool isServer) {
        bool isKnown = false, fits = false;
        for (auto it = columns.lower_bound(name); it != columns.end() && it->first.starts_with(name); ++it) {
            const Column& column = *it->second;
            if (begins ? !std::isdigit(static_cast<unsigned char>(column.name[name.size()])) : column.name != name)
                continue;
            isKnown |= isServer || !column.isServerOnly;
            // A column of whole numbers may be read as any number.
            fits |= std::ranges::any_of(column.kinds, [&](const std::string& each) {
                return kind.empty() || each == kind || (kind == "float" && each == "int32");
            });
        }
        ++reads;
        if (!isKnown) problems.push_back(readLocation + ": no table of the game has " + name);
        if (isKnown && !fits)
            problems.push_back(engine::Format("{0}: {1} is not described as {2}", readLocation, name, kind));
    }

    TableList list;
    std::multimap<std::string, const Column*> columns;
    std::string readLocation;
    std::vector<std::string> problems;
    int reads = 0;
};

TEST_F(ColumnReads, ClientReadsOnlyDescribedColumns) {
    const std::map<std::string_view, std::string_view> kinds = {
        {"int8_t", "int32"},    {"int32_t", "int32"},
        {"int64_t", "int32"},   {"std::optional<int32_t>", "int32"},
        {"float", "float"},     {"std::optional<float>", "float"},
        {"bool", "bool"},       {"std::vector<int32_t>", "int32"},
        {"std::string", "text"}};
    // These belong to requests of scripts, not to tables.
    const std::set<std::string> others = {"Agree", "RoleID"};
    const Pattern last(R"re("(\w+)"( \+ [^"]*)?$)re");
    SearchSources("src", Pattern(R"re((?:->Get|\bColumn|GetValue)<((?:[\w:]|<\w+>)+)>(\((?:[^()]++|(?2))*\)))re"),
                  [&](const engine::PatternMatch& read) {
                      auto kind = kinds.find(read[1]);
                      const std::string_view arguments = read[2].substr(1, read[2].size() - 2);
                      const auto column = last.Find(arguments);
                      if (kind == kinds.end() || !column || others.contains(std::string((*column)[1]))) return;
                      CheckRead(std::string((*column)[1]), !(*column)[2].empty(), kind->second, false);
                  });
    // The names of the tables are checked, too. The panels have a list of their own.
    SearchSources(
        "src", Pattern(R"re("(t_(?!MainPanelUI)\w+|ConfigData\.[\w.]+)")re"), [&](const engine::PatternMatch& read) {
            auto isIn = [&](const auto& table) { return (std::string(read[1]) + '.').starts_with(table.first + '.'); };
            if (std::ranges::none_of(list.All(), isIn))
                problems.push_back(readLocation + ": nothing describes " + std::string(read[1]));
        });
    EXPECT_THAT(problems, testing::IsEmpty());
    EXPECT_GT(reads, 300) << "they are written in a new way";
}

TEST_F(ColumnReads, SampleServerReadsOnlyDescribedColumns) {
    const std::map<std::string_view, std::string_view> kinds = {
        {"Int", "int32"}, {"Number", "float"},     {"Float", "float"},      {"Text", "text"},
        {"Bool", "bool"}, {"OptionalId", "int32"}, {"RequiredId", "int32"}, {"Price", "float"}};
    // These are names in Data/skill, or names of rows.
    const std::set<std::string> others = {"damage", "skillID", "companion", "realm"};
    SearchSources("sample/server/WorldData.cpp", Pattern(R"re((?<!cell)\.(\w+)\((?:\w+, )?"(\w+)")re"),
                  [&](const engine::PatternMatch& read) {
                      const std::string name(read[2]);
                      auto kind = kinds.find(read[1]);
                      if (!name.starts_with("t_") && !others.contains(name))
                          CheckRead(name, false, kind == kinds.end() ? "" : kind->second, true);
                  });
    EXPECT_THAT(problems, testing::IsEmpty());
    EXPECT_GT(reads, 150) << "they are written in a new way";
    // Only the server needs these columns, so it has to read all of them.
    const std::string source = engine::files::ReadText("sample/server/WorldData.cpp");
    for (const auto& [name, column] : columns)
        EXPECT_TRUE(!column->isServerOnly || source.find('"' + name + '"') != source.npos) << name;
}

// The program looks for everything that each world is asked to have.
TEST_F(ColumnReads, ClientUsesEveryRequiredWorldEntry) {
    for (const Column& column : list.Find("World")->columns) {
        for (const std::string& name : column.values) {
            const int before = reads;
            SearchSources("src", Pattern("[\"/]" + name.substr(name.rfind('/') + 1) + '"'),
                          [&](const auto&) { ++reads; });
            EXPECT_GT(reads, before) << name;
        }
    }
}

// Names are in English in the rows. Names.lua has to translate all that players read.
TEST_F(ColumnReads, NamesShownToPlayersAreTranslated) {
    const std::string translator = engine::files::ReadText("sample/content/Lua/Config/Names.lua");
    for (const auto& [table, description] : list.All()) {
        for (const Column& column : description.columns) {
            if (column.shownAs != std::vector<std::string>{"LOC:*"}) continue;
            const Pattern line(column.name + " = \\{[^}]*\\b" + table.substr(table.rfind('.') + 1) + "\\b");
            EXPECT_TRUE(line.Find(translator)) << table << '.' << column.name;
        }
    }
}

}  // namespace
}  // namespace packer
