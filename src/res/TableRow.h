// A row of the game's tables in the scripts, by the table's name or dotted path. None when either is missing.
#pragma once

#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/script/ScriptTable.h"

namespace QEND {

inline engine::Ptr<engine::ScriptTable> TableRow(std::string_view table, int64_t id) {
    auto rows = CoreEntry::gLuaMgr()->Globals()->GetPath<engine::Ptr<engine::ScriptTable>>(table);
    return rows ? rows->Get<engine::Ptr<engine::ScriptTable>>(id) : nullptr;
}

}  // namespace QEND
