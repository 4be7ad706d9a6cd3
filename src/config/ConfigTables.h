// The game's tables are tables of the scripts. Each family of them lists its own once:
//
//     #define STATUE_TABLES(TABLE) TABLE(m_CacheStatueConfig, "t_statue", GetStatueConfig)
//
// a field, the table's path below the scripts' globals and, if there is one, the look-up by id. From this list come the
// members (CONFIG_MEMBERS), what scripts can call (CONFIG_DESCRIBE) and the reading (CONFIG_READ).
#pragma once

#include "engine/script/ScriptTable.h"
#include "engine/text/OrderedMap.h"

namespace QEND {

// Live: a column that the scripts change reads changed.
using ConfigRow = engine::Ptr<engine::ScriptTable>;
// The rows by their ids, in the order of the ids. Rows that come or go after the reading are not seen.
using ConfigRows = engine::OrderedMap<int32_t, ConfigRow>;

// The table at a dotted path; none, with a line in the log, when it is missing.
ConfigRow FindTable(std::string_view source);
// Calls `each` for every item of a table that stands under a whole number.
void ForEachRow(std::string_view source, const std::function<void(int32_t id, const engine::Value& item)>& each);
ConfigRows ReadRows(std::string_view source);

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

#define CONFIG_FIELD(field, source, ...) QEND::ConfigRows field;
#define CONFIG_LOOK_UP(field, source, ...) \
    __VA_OPT__(const QEND::ConfigRow& __VA_ARGS__(int32_t id) const { return QEND::FindRow(field, id); })
#define CONFIG_MEMBERS(TABLES) \
public:                        \
    TABLES(CONFIG_LOOK_UP)     \
private:                       \
    TABLES(CONFIG_FIELD)

// Inside Describe, after `using Self = <the class>`.
#define CONFIG_DESCRIBE(field, source, ...) __VA_OPT__(type.Method(#__VA_ARGS__, &Self::__VA_ARGS__);)
#define CONFIG_READ(field, source, ...) field = QEND::ReadRows(source);
