// The tables of the game's scripts, as the server reads them: the same rows that the game has.
//
//     Tables tables("sample/content");
//     for (const auto& [id, row] : tables.At("t_monster").Rows()) Meet(id, row.Text("name"), row.Int("level"));
//
// A missing column gives what the caller says, and a missing table has no rows. An error tells its place:
// "t_monster[101].drops[2].item: a number is missing".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/script/ScriptEnvironment.h"

namespace sample {

// A row of a table, or any value in one. It knows its place, which failures name.
class Row {
public:
    Row(engine::Value value, std::string path) : value_(std::move(value)), path_(std::move(path)) {}

    [[noreturn]] void ThrowError(const std::string& what) const;
    // Throws "this can be 0 to 9, not 10", or "... but is missing", for the allowed values "0 to 9".
    [[noreturn]] void ThrowInvalidValue(const std::string& allowed) const;
    explicit operator bool() const { return !value_.IsNone(); }

    // These read the value itself, which `At` has found in a row. They throw when it is missing or of another kind.
    double Number() const;
    // Returns a number that isn't below 0, and throws for others: such a price would pay the buyer.
    double Price() const;
    float Float() const { return static_cast<float>(Number()); }
    int32_t Int() const;
    std::string Text() const;

    // Returns what stands in a column. It is empty when nothing stands there, or when this row is empty itself.
    Row At(std::string_view column) const;
    Row At(int32_t id) const;
    bool Has(std::string_view column) const { return static_cast<bool>(At(column)); }
    double Number(std::string_view column, double valueIfMissing = 0) const;
    double Price(std::string_view column, double valueIfMissing = 0) const;
    float Float(std::string_view column, float valueIfMissing = 0) const;
    int32_t Int(std::string_view column, int32_t valueIfMissing = 0) const;
    bool Bool(std::string_view column) const;
    std::string Text(std::string_view column, std::string valueIfMissing = "") const;

    // Returns the entries of a list in their order; none when the list is missing.
    std::vector<Row> Items() const;
    // Returns the rows of a table with their ids, in the order of the ids.
    std::vector<std::pair<int32_t, Row>> Rows() const;
    std::vector<std::pair<std::string, Row>> Columns() const;

private:
    // Throws "this must be a number, but is a text", or "a number is missing".
    [[noreturn]] void ThrowWrongKind(const std::string& wanted, const char* remedy = "") const;
    engine::Ptr<engine::ScriptTable> Table() const;

    engine::Value value_;
    std::string path_;
};

class Tables {
public:
    // Runs the scripts with the tables of a content folder.
    explicit Tables(const std::string& content);
    // Returns a table by its path: "t_monster", "ConfigData.ItemConfig".
    Row At(const std::string& path) const;

    // Throws when none of the tables, with "|" between them, has this row: "t_item|t_equip".
    void CheckRowExists(const Row& cell, int32_t id, std::string_view barSeparatedTables) const;
    // Returns the id in a column that can't be left out. Throws when none of the tables has this row.
    int32_t RequiredId(const Row& row, std::string_view column, std::string_view barSeparatedTables) const;
    // Returns the id in a column, or 0 without any. Throws when none of the tables has this row.
    int32_t OptionalId(const Row& row, std::string_view column, std::string_view barSeparatedTables) const;
    // Returns the row of `table` whose id stands in a column that can't be left out. Throws when there is no such row.
    Row RequiredRow(const Row& row, std::string_view column, const std::string& table) const;

private:
    mutable engine::ScriptEnvironment scripts_;
};

}  // namespace sample
