// What a load that answers later calls: with a LoadedBundle, an asset, or (for scenes) true or false; with none when
// there is nothing to be had.
#pragma once

#include "engine/type/Callback.h"

namespace QEND {

using LoadedCallback = engine::Callback<void(const engine::Value& data)>;

}  // namespace QEND
