// Called at the end of a load: with a LoadedBundle, an asset, or (for scenes) true or false; with null when it has
// failed.
#pragma once

#include "engine/type/Callback.h"

namespace QEND {

using LoadedCallback = engine::Callback<void(const engine::Value& data)>;

}  // namespace QEND
