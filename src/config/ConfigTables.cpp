#include "config/ConfigTables.h"

#include "core/LogMgr.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

ConfigRow FindTable(std::string_view source) {
    auto table = LuaMgr::Instance()->Globals()->GetPath<ConfigRow>(source);
    if (!table) LogMgr::WarningSink("the scripts have no table " + std::string(source));
    return table;
}

void ForEachRow(std::string_view source, const std::function<void(int32_t, const engine::Value&)>& each) {
    auto table = FindTable(source);
    if (!table) return;
    table->ForEachPair([&](const engine::Value& key, const engine::Value& item) {
        if (key.GetKind() == engine::Value::Kind::Int && std::in_range<int32_t>(key.Int()))
            each(static_cast<int32_t>(key.Int()), item);
    });
}

ConfigRows ReadRows(std::string_view source) {
    ConfigRows rows;
    ForEachRow(source, [&](int32_t id, const engine::Value& item) {
        if (item.GetKind() != engine::Value::Kind::Record) return;
        if (auto row = item.RecordPtr().As<engine::ScriptTable>()) rows.try_emplace(id, std::move(row));
    });
    return rows;
}

const ConfigRow& FindRow(const ConfigRows& rows, int32_t id) {
    static const ConfigRow none;
    auto found = rows.find(id);
    return found == rows.end() ? none : found->second;
}

void BuildIndex(std::string_view source, const ConfigRows& rows,
                const std::function<void(int32_t, const ConfigRow&)>& add) {
    for (const auto& [id, row] : rows) engine::Guard(source, [&] { add(id, row); });
}

}  // namespace QEND
