// A table of the scripts that belongs to one manager, which scripts reach through that manager and may replace there:
//
//     using Ranks = TableOf<"t_guanzhi">;
//     Column<std::string>(Ranks::Row(id), "title_name")
//     type.StaticProperty("CacheTitleConfig", &Ranks::Rows, &Ranks::SetRows)
#pragma once

#include <algorithm>

#include "config/RawLuaConfig.h"

namespace QEND {

template <size_t N>
struct TableName {
    consteval TableName(const char (&name)[N]) { std::copy_n(name, N, text); }
    char text[N];
};

template <TableName name>
struct TableOf {
    static const ConfigRow& Row(int32_t id) { return RawLuaConfig::Instance().GetRowData(name.text, id); }
    // Returns no rows while the scripts have no such table.
    static const ConfigRows& Rows() {
        static const ConfigRows none;
        const ConfigRows* rows = RawLuaConfig::Instance().LoadConfig(name.text);
        return rows ? *rows : none;
    }
    static void SetRows(const ConfigRows& rows) { RawLuaConfig::Instance().SetConfig(name.text, rows); }
};

}  // namespace QEND
