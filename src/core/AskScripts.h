// A text that a function of the scripts makes, for what can be shown without it, too:
//
//     name = AskScripts("Common.GetQualityColor", name, quality).value_or(name);
#pragma once

#include <optional>
#include <string>

#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

// None without that function, or when it fails.
template <class... A>
std::optional<std::string> AskScripts(const char* function, const A&... arguments) {
    std::optional<std::string> answer;
    engine::Guard(function, [&] {
        using Script = engine::Callback<std::string(A...)>;
        if (auto script = CoreEntry::gLuaMgr()->Globals()->GetPath<Script>(function)) answer = script(arguments...);
    });
    return answer;
}

}  // namespace QEND
