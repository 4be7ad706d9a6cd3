#include "config/ConfigTables.h"

#include <set>

#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"

namespace QEND {

namespace {

struct TableNames {
    std::set<std::string, std::less<>> names;
    std::set<std::string> loggedColumns;  // the columns whose wrong value was logged
};

std::string_view Keep(std::string_view source) { return *engine::Shared<TableNames>().names.emplace(source).first; }

void LogWrongItem(std::string_view source, int32_t key, const char* expected, const engine::Value& item) {
    log::Error("{0}[{1}] is not used: it must be a {2}, but is a {3}", source, key, expected, item.KindName());
}

}  // namespace

void ConfigRow::LogWrongColumn(std::string_view column, std::string_view problem) const {
    std::string place = m_id ? engine::Format("{0}[{1}]", m_source, m_id) : std::string(m_source);
    if (engine::Shared<TableNames>().loggedColumns.insert(engine::Format("{0}.{1}", place, column)).second)
        log::Error("{0}: {1}", place, problem);
}

ConfigRow FindTable(std::string_view source) {
    engine::Ptr<engine::ScriptTable> table;
    engine::RunAndLogFailure(source, [&] { table = LuaMgr::Instance()->Globals()->GetPath<decltype(table)>(source); });
    if (!table) log::Warning("the scripts have no table " + std::string(source));
    return {table, Keep(source)};
}

void ForEachRow(std::string_view source, const std::function<void(int32_t, const engine::Value&)>& each) {
    auto table = FindTable(source);
    if (!table) return;
    table.Table()->ForEachPair([&](const engine::Value& key, const engine::Value& item) {
        if (key.GetKind() == engine::Value::Kind::Int && std::in_range<int32_t>(key.Int()))
            engine::RunAndLogFailure(source, [&] { each(static_cast<int32_t>(key.Int()), item); });
    });
}

ConfigRows ReadRows(std::string_view source) {
    ConfigRows rows;
    source = Keep(source);
    ForEachRow(source, [&](int32_t id, const engine::Value& item) {
        auto row = item.GetKind() == engine::Value::Kind::Record ? item.RecordPtr().As<engine::ScriptTable>() : nullptr;
        if (!row) return LogWrongItem(source, id, "table", item);
        rows.try_emplace(id, ConfigRow(std::move(row), source, id));
    });
    return rows;
}

std::vector<ConfigRow> ReadList(std::string_view source, const engine::Value& list) {
    std::vector<ConfigRow> rows;
    source = Keep(source);
    for (const auto& item : engine::FromValue<std::vector<engine::Value>>(list)) {
        auto index = static_cast<int32_t>(rows.size()) + 1;
        auto row = item.GetKind() == engine::Value::Kind::Record ? item.RecordPtr().As<engine::ScriptTable>() : nullptr;
        if (row)
            rows.emplace_back(std::move(row), source, index);
        else
            LogWrongItem(source, index, "table", item);
    }
    return rows;
}

std::vector<int32_t> ReadNumbers(std::string_view source) {
    std::vector<int32_t> numbers;
    auto table = FindTable(source);
    if (!table) return numbers;
    table.Table()->ForEachItem([&](const engine::Value& item) {
        if (item.IsNumber())
            numbers.push_back(engine::FromValue<int32_t>(item));
        else
            LogWrongItem(source, static_cast<int32_t>(numbers.size()) + 1, "number", item);
    });
    return numbers;
}

const ConfigRow& FindRow(const ConfigRows& rows, int32_t id) {
    static const ConfigRow none;
    auto found = rows.find(id);
    return found == rows.end() ? none : found->second;
}

void ForEachRowOrLog(std::string_view source, const ConfigRows& rows,
                     const std::function<void(int32_t, const ConfigRow&)>& add) {
    for (const auto& [id, row] : rows) engine::RunAndLogFailure(source, [&] { add(id, row); });
}

}  // namespace QEND
