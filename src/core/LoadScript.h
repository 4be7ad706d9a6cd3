// The way from the script host to the scripts.
#pragma once

#include <string>

#include "engine/assets/TextAsset.h"

namespace QEND {

// A script file of the game's content, none when it is missing.
engine::Ptr<engine::TextAsset> LoadScript(const std::string& path, bool quietly);

}  // namespace QEND
