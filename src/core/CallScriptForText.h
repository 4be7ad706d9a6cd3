// Calls a function of the scripts for a text, where the game has something to show without that function, too:
//
//     name = CallScriptForText("Common.GetQualityColor", name, quality).value_or(name);
#pragma once

#include <optional>
#include <string>

#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

// Returns no text when the scripts don't have this function, or when it fails. A failure is logged.
template <class... A>
std::optional<std::string> CallScriptForText(const char* function, const A&... arguments) {
    std::optional<std::string> answer;
    engine::RunAndLogFailure(function, [&] {
        using Script = engine::Callback<std::string(A...)>;
        if (auto script = CoreEntry::gLuaMgr()->Globals()->GetPath<Script>(function)) answer = script(arguments...);
    });
    return answer;
}

}  // namespace QEND
