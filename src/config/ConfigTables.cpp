/*
 * Turns tables of the scripts into rows and numbers that the config families keep. FindTableOrWarn
 * looks a table up, ForEachNumberedItem walks it, and ReadRows builds on both; wrong items are
 * logged and left out, so one bad entry doesn't cost the rest. Rows hold only a view of their
 * table's name, so the names are stored in one shared set that outlives them.
 */
#include "config/ConfigTables.h"

#include <set>

#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"

namespace QEND {

namespace {

struct TableNames {
    // Entries must stay where they are, because rows point into them. A std::set doesn't move its
    // strings when others are added; a vector would.
    std::set<std::string, std::less<>> names;
    std::set<std::string> loggedColumns;  // the columns whose wrong value was logged
};

std::string_view KeepTableName(std::string_view tableName) {
    // For a known name emplace adds nothing and returns the entry that is there, so all rows of a
    // table share one text.
    return *engine::Shared<TableNames>().names.emplace(tableName).first;
}

void LogWrongItem(std::string_view tableName, int32_t key, const char* expected, const engine::Value& item) {
    log::Error("{0}[{1}] is not used: it must be a {2}, but is a {3}", tableName, key, expected, item.KindName());
}

}  // namespace

void ConfigRow::LogWrongColumn(std::string_view column, std::string_view problem) const {
    // Id 0 stands for a whole table, so only the name is logged then; a row whose id really is 0
    // reads the same.
    std::string rowName = m_id ? engine::Format("{0}[{1}]", m_tableName, m_id) : std::string(m_tableName);
    // The insertion succeeds only the first time, which keeps a column read every frame from
    // flooding the log. For column "name" of row 5 in t_consts the entry is "t_consts[5].name", so
    // row 6 is still logged separately.
    if (engine::Shared<TableNames>().loggedColumns.insert(engine::Format("{0}.{1}", rowName, column)).second)
        log::Error("{0}: {1}", rowName, problem);
}

ConfigRow FindTableOrWarn(std::string_view tableName) {
    engine::Ptr<engine::ScriptTable> table;
    // A lookup that fails leaves `table` null and so ends in the same null result as a table that
    // doesn't exist.
    engine::RunAndLogFailure(tableName,
                             [&] { table = LuaMgr::Instance()->Globals()->GetPath<decltype(table)>(tableName); });
    if (!table) log::Warning("the scripts have no table " + std::string(tableName));
    return {table, KeepTableName(tableName)};
}

void ForEachNumberedItem(std::string_view tableName,
                         const std::function<void(int32_t, const engine::Value&)>& callback) {
    auto table = FindTableOrWarn(tableName);
    if (!table) return;
    table.Table()->ForEachPair([&](const engine::Value& key, const engine::Value& item) {
        // Other keys are skipped silently. The range check comes before the cast, which would
        // otherwise turn 4294967297 into 1 and pass the item off as another row. Each call is
        // guarded by itself, so a failing item doesn't stop the walk.
        if (key.GetKind() == engine::Value::Kind::Int && std::in_range<int32_t>(key.Int()))
            engine::RunAndLogFailure(tableName, [&] { callback(static_cast<int32_t>(key.Int()), item); });
    });
}

ConfigRows ReadRows(std::string_view tableName) {
    ConfigRows rows;
    // The rows keep this view, so it must point to the stored name and not to the caller's text,
    // which may be temporary.
    tableName = KeepTableName(tableName);
    ForEachNumberedItem(tableName, [&](int32_t id, const engine::Value& item) {
        auto row = item.GetKind() == engine::Value::Kind::Record ? item.RecordPtr().As<engine::ScriptTable>() : nullptr;
        if (!row) return LogWrongItem(tableName, id, "table", item);
        rows.try_emplace(id, ConfigRow(std::move(row), tableName, id));
    });
    return rows;
}

std::vector<ConfigRow> ConvertListToRows(std::string_view tableNameForLog, const engine::Value& list) {
    std::vector<ConfigRow> rows;
    tableNameForLog = KeepTableName(tableNameForLog);
    for (int32_t index = 0; const auto& item : engine::FromValue<std::vector<engine::Value>>(list)) {
        // Counts left-out items too, so that an id is the position in the list, from 1. For a row,
        // a number and a row, the result holds ids 1 and 3, and item 2 is logged.
        ++index;
        auto row = item.GetKind() == engine::Value::Kind::Record ? item.RecordPtr().As<engine::ScriptTable>() : nullptr;
        if (row)
            rows.emplace_back(std::move(row), tableNameForLog, index);
        else
            LogWrongItem(tableNameForLog, index, "table", item);
    }
    return rows;
}

std::vector<int32_t> ReadNumbers(std::string_view tableName) {
    std::vector<int32_t> numbers;
    auto table = FindTableOrWarn(tableName);
    if (!table) return numbers;
    int32_t index = 0;
    table.Table()->ForEachArrayItem([&](const engine::Value& item) {
        // Counted before the check so that the log names the true position: 3, "x", 8 gives the
        // numbers 3 and 8 and a line about item 2.
        ++index;
        if (item.IsNumber())
            numbers.push_back(engine::FromValue<int32_t>(item));
        else
            LogWrongItem(tableName, index, "number", item);
    });
    return numbers;
}

const ConfigRow& FindRow(const ConfigRows& rows, int32_t id) {
    // Static because the result is a reference, which must stay valid after the return. A found
    // row is a reference into `rows` and must not be used after that map is gone.
    static const ConfigRow none;
    auto found = rows.find(id);
    return found == rows.end() ? none : found->second;
}

void ForEachRowOrLog(std::string_view nameForFailureLog, const ConfigRows& rows,
                     const std::function<void(int32_t, const ConfigRow&)>& callback) {
    for (const auto& [id, row] : rows) engine::RunAndLogFailure(nameForFailureLog, [&] { callback(id, row); });
}

}  // namespace QEND
