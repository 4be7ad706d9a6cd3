/*
 * Runs the content's Lua scripts and reads their tables with errors that say where a mistake is.
 * Tables loads the scripts and hands out a Row, which is a value together with its path. Each step
 * down with At lengthens the path, and the Throw functions put it in front of their message. A
 * missing value is passed along quietly until somebody needs it, while a value of the wrong kind
 * throws.
 */
#include "server/Tables.h"

#include <stdexcept>

#include "engine/io/Files.h"
#include "engine/math/Number.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace sample {

using engine::Value;

namespace {

// Null for anything that is not a table, so callers can use it as a test.
engine::Ptr<engine::ScriptTable> TableOf(const Value& value) {
    return value.GetKind() == Value::Kind::Record ? value.RecordPtr().As<engine::ScriptTable>() : nullptr;
}

// Names the kind of a value, as in "this must be a number, but is a text".
std::string KindName(const Value& value) {
    if (value.IsNumber()) return "a number";
    if (value.GetKind() == Value::Kind::Text) return "a text";
    if (value.GetKind() == Value::Kind::Bool) return value.Bool() ? "true" : "false";
    return TableOf(value) ? "a table" : "a function";
}

}  // namespace

void Row::ThrowError(const std::string& what) const { throw std::runtime_error(path_ + ": " + what); }

void Row::ThrowInvalidValue(const std::string& allowed) const {
    const bool isText = value_.GetKind() == Value::Kind::Text;
    const std::string written = isText ? '"' + value_.Text() + '"' : value_.ToText();
    ThrowError("this can be " + allowed + (*this ? ", not " + written : ", but is missing"));
}

void Row::ThrowWrongKind(const std::string& wanted, const char* remedy) const {
    // Missing values must be caught first, because KindName has no word for them. Both ways throw,
    // which is why Number needs no return after its call.
    if (!*this) ThrowError(wanted + " is missing");
    ThrowError("this must be " + wanted + ", but is " + KindName(value_) + remedy);
}

double Row::Number() const {
    if (value_.IsNumber()) return value_.ToNumber();
    // A number in quotes is a likely slip, so the message tells how to mend it.
    const bool isQuoted = value_.GetKind() == Value::Kind::Text && engine::TryParse<double>(value_.Text());
    ThrowWrongKind("a number", isQuoted ? "; write it without quotes" : "");
}
double Row::Price() const {
    // A price of 0 is allowed.
    if (Number() < 0) ThrowError("this is " + engine::ToText(Number()) + ", but a price can't be below 0");
    return Number();
}
int32_t Row::Int() const { return engine::ToInt(Number()); }

std::string Row::Text() const {
    if (value_.GetKind() != Value::Kind::Text)
        ThrowWrongKind("a text", value_.IsNumber() ? "; write it in quotes" : "");
    return value_.Text();
}

engine::Ptr<engine::ScriptTable> Row::Table() const {
    auto table = TableOf(value_);
    if (!table) ThrowWrongKind("a table in braces");
    return table;
}

// On a missing row this gives another missing row with a longer path, so calls can be chained:
// from t_a[7], At("b") has the path t_a[7].b. On a value that is there but is no table it throws.
Row Row::At(std::string_view column) const {
    return {*this ? Table()->Get<Value>(column) : Value(), path_ + '.' + std::string(column)};
}

Row Row::At(int32_t id) const {
    return {*this ? Table()->Get<Value>(id) : Value(), path_ + '[' + std::to_string(id) + ']'};
}

// The substitute is for a missing cell only; a cell of the wrong kind still throws.
double Row::Number(std::string_view column, double valueIfMissing) const {
    const Row cell = At(column);
    return cell ? cell.Number() : valueIfMissing;
}
double Row::Price(std::string_view column, double valueIfMissing) const {
    const Row cell = At(column);
    return cell ? cell.Price() : valueIfMissing;
}
float Row::Float(std::string_view column, float valueIfMissing) const {
    return static_cast<float>(Number(column, valueIfMissing));
}
int32_t Row::Int(std::string_view column, int32_t valueIfMissing) const {
    return engine::ToInt(Number(column, valueIfMissing));
}

bool Row::Bool(std::string_view column) const {
    const Row cell = At(column);
    if (cell && cell.value_.GetKind() != Value::Kind::Bool)
        cell.ThrowError("this must be true or false, without quotes");
    return cell && cell.value_.Bool();
}

std::string Row::Text(std::string_view column, std::string valueIfMissing) const {
    const Row cell = At(column);
    return cell ? cell.Text() : valueIfMissing;
}

// Reads the list part of a table, counted from 1 as in Lua. A missing table gives an empty list.
std::vector<Row> Row::Items() const {
    std::vector<Row> items;
    if (!*this) return items;
    const auto table = Table();
    for (int64_t i = 1; i <= table->Length(); ++i)
        items.push_back({table->Get<Value>(i), path_ + '[' + std::to_string(i) + ']'});
    return items;
}

// Goes by the keys instead of counting up, so ids may have gaps: rows 3 and 900 give two entries.
// Keys that are not integers are skipped.
std::vector<std::pair<int32_t, Row>> Row::Rows() const {
    std::vector<std::pair<int32_t, Row>> rows;
    if (!*this) return rows;
    const auto table = Table();
    for (const Value& key : table->Keys()) {
        if (key.GetKind() == Value::Kind::Int)
            rows.push_back({static_cast<int32_t>(key.Int()),
                            {table->Get<Value>(key.Int()), path_ + '[' + std::to_string(key.Int()) + ']'}});
    }
    return rows;
}

// The counterpart of Rows for keys that are texts.
std::vector<std::pair<std::string, Row>> Row::Columns() const {
    std::vector<std::pair<std::string, Row>> columns;
    if (!*this) return columns;
    for (const Value& key : Table()->Keys()) {
        if (key.GetKind() == Value::Kind::Text) columns.push_back({key.Text(), At(key.Text())});
    }
    return columns;
}

Tables::Tables(const std::string& content) {
    if (!engine::files::IsFile(content + "/Lua/Config/Tables.lua"))
        throw std::runtime_error(content +
                                 " has no Lua/Config/Tables.lua; --content takes a folder like sample/content");
    // The loader outlives this constructor, so it holds its own copy of the folder's name. It
    // turns the module Lua/Config/Tables into the file Lua/Config/Tables.lua in that folder, and
    // returns nothing if there is no such file.
    scripts_.AddLoader([content](const std::string& module) -> std::optional<std::string> {
        const std::string file = content + '/' + module + ".lua";
        if (!engine::files::IsFile(file)) return {};
        return engine::files::ReadText(file);
    });
    scripts_.Run("require 'Lua/Config/Tables'", content);
}

// A table that does not exist gives a missing Row rather than an error.
Row Tables::At(const std::string& path) const { return {scripts_.Globals()->GetPath<Value>(path), path}; }

// One table with this id is enough. For t_a|t_b and the id 5 the error says "t_a or t_b has no row
// 5", after the path of the cell that holds the id, since that is the place to correct.
void Tables::CheckRowExists(const Row& cell, int32_t id, std::string_view barSeparatedTables) const {
    for (std::string_view table : engine::Split(barSeparatedTables, '|')) {
        if (At(std::string(table)).At(id)) return;
    }
    cell.ThrowError(engine::ReplaceAll(std::string(barSeparatedTables), "|", " or ") + " has no row " +
                    std::to_string(id));
}

int32_t Tables::RequiredId(const Row& row, std::string_view column, std::string_view barSeparatedTables) const {
    const Row cell = row.At(column);
    CheckRowExists(cell, cell.Int(), barSeparatedTables);
    return cell.Int();
}

// A missing cell and a 0 both mean no reference; any other id must exist.
int32_t Tables::OptionalId(const Row& row, std::string_view column, std::string_view barSeparatedTables) const {
    return row.Int(column) == 0 ? 0 : RequiredId(row, column, barSeparatedTables);
}

// Takes the name of a single table, not several with bars, because the row is then fetched from
// it.
Row Tables::RequiredRow(const Row& row, std::string_view column, const std::string& table) const {
    return At(table).At(RequiredId(row, column, table));
}

}  // namespace sample
