// The game's tables are tables of the scripts. A family of them keeps the rows of each and finds one by its id:
//
//     const ConfigRow& GetStatueConfig(int32_t id) const { return FindRow(m_CacheStatueConfig, id); }
//     ConfigRows m_CacheStatueConfig = ReadRows("t_statue");
#pragma once

#include "engine/script/ScriptTable.h"
#include "engine/text/OrderedMap.h"

namespace QEND {

// One row of a table. It reads the scripts' table itself, so it sees what they change. Used like a pointer. A missing
// column reads as 0, false, null or empty; so does one of the wrong kind, which is logged once.
class ConfigRow {
public:
    ConfigRow() = default;
    ConfigRow(engine::Ptr<engine::ScriptTable> table, std::string_view tableName = {}, int32_t id = 0)
        : m_table(std::move(table)), m_tableName(tableName), m_id(id) {}

    explicit operator bool() const { return static_cast<bool>(m_table); }
    const ConfigRow* operator->() const { return this; }
    const engine::Ptr<engine::ScriptTable>& Table() const { return m_table; }
    operator const engine::Ptr<engine::ScriptTable>&() const { return m_table; }
    bool operator==(const ConfigRow& other) const { return m_table == other.m_table; }

    template <class T>
    T Get(std::string_view column) const {
        try {
            return m_table->Get<T>(column);
        } catch (const engine::TypeMismatch& wrong) {
            LogWrongColumn(column, wrong.what());
            return T{};
        }
    }

private:
    void LogWrongColumn(std::string_view column, std::string_view problem) const;

    engine::Ptr<engine::ScriptTable> m_table;
    std::string_view m_tableName;  // the name of its table, kept for the whole game
    int32_t m_id = 0;
};

// The rows of a table by their ids, in the order of the ids. Rows that scripts add or remove later are not noticed.
using ConfigRows = engine::OrderedMap<int32_t, ConfigRow>;

// Returns the scripts' table at a path such as "ConfigData.ItemConfig"; null, with a line in the log, when there is
// none.
ConfigRow FindTableOrWarn(std::string_view tableName);
// Calls `callback` for every item of a table whose key is a whole number.
void ForEachNumberedItem(std::string_view tableName,
                         const std::function<void(int32_t id, const engine::Value& item)>& callback);
ConfigRows ReadRows(std::string_view tableName);
// Returns the rows of a list in their order. An item that is no row is logged and left out.
std::vector<ConfigRow> ConvertListToRows(std::string_view tableNameForLog, const engine::Value& list);
// Returns the numbers of a table in their order. An item that is no number is logged and left out.
std::vector<int32_t> ReadNumbers(std::string_view tableName);

// Returns the row with this id; null when there is none.
const ConfigRow& FindRow(const ConfigRows& rows, int32_t id);

// Returns a column of the row; 0, false, null or empty when the row is null.
template <class T>
T Column(const ConfigRow& row, std::string_view name) {
    return row ? row->Get<T>(name) : T{};
}

// Calls `callback` for every row. When it fails, this is logged and the next row follows.
void ForEachRowOrLog(std::string_view nameForFailureLog, const ConfigRows& rows,
                     const std::function<void(int32_t id, const ConfigRow& row)>& callback);

}  // namespace QEND

template <>
struct engine::Convert<QEND::ConfigRow> {
    using Table = Ptr<ScriptTable>;
    static QEND::ConfigRow From(const Value& value) { return Convert<Table>::From(value); }
    static Value To(const QEND::ConfigRow& row) { return Convert<Table>::To(row.Table()); }
    static ValueType Type() {
        ValueType type = PlainValueType<QEND::ConfigRow>(ValueType::Kind::Record);
        type.type = &TypeOf<ScriptTable>;
        return type;
    }
};
