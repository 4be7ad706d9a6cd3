// The game's tables are tables of the scripts. A family of them keeps the rows of each and finds one by its id:
//
//     const ConfigRow& GetStatueConfig(int32_t id) const { return FindRow(m_CacheStatueConfig, id); }
//     ConfigRows m_CacheStatueConfig = ReadRows("t_statue");
#pragma once

#include "engine/script/ScriptTable.h"
#include "engine/text/OrderedMap.h"

namespace QEND {

// One row, live: a column that the scripts change reads changed. Used like a pointer. A missing column reads as 0,
// false, none or empty, and so does one of the wrong kind, which the log names once.
class ConfigRow {
public:
    ConfigRow() = default;
    ConfigRow(engine::Ptr<engine::ScriptTable> table, std::string_view source = {}, int32_t id = 0)
        : m_table(std::move(table)), m_source(source), m_id(id) {}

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
            Report(column, wrong.what());
            return T{};
        }
    }

private:
    void Report(std::string_view column, std::string_view problem) const;

    engine::Ptr<engine::ScriptTable> m_table;
    std::string_view m_source;  // of the table that it stands in; kept for the whole game
    int32_t m_id = 0;
};

// The rows by their ids, in the order of the ids. Rows that come or go after the reading are not seen.
using ConfigRows = engine::OrderedMap<int32_t, ConfigRow>;

// The table at a dotted path; none, with a line in the log, when it is missing or no table.
ConfigRow FindTable(std::string_view source);
// Calls `each` for every item of a table that stands under a whole number.
void ForEachRow(std::string_view source, const std::function<void(int32_t id, const engine::Value& item)>& each);
ConfigRows ReadRows(std::string_view source);
// The rows or numbers of a list in their order. An item of another kind is named in the log and left out.
std::vector<ConfigRow> ReadList(std::string_view source, const engine::Value& list);
std::vector<int32_t> ReadNumbers(std::string_view source);

// None for a missing one.
const ConfigRow& FindRow(const ConfigRows& rows, int32_t id);

// 0, false, none or empty without a row.
template <class T>
T Column(const ConfigRow& row, std::string_view name) {
    return row ? row->Get<T>(name) : T{};
}

// Calls `add` for every row; one with a broken column is logged and passed over.
void BuildIndex(std::string_view source, const ConfigRows& rows,
                const std::function<void(int32_t id, const ConfigRow& row)>& add);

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
