// Lets the script host read script files. The function is in start/ServicesForCore.cpp, as core/ includes no loader.
#pragma once

#include <string>

#include "engine/assets/TextAsset.h"

namespace QEND {

// Loads a script file of the game's content. Returns null when it is missing, with a line in the log unless `quietly`.
engine::Ptr<engine::TextAsset> LoadScript(const std::string& path, bool quietly);

}  // namespace QEND
