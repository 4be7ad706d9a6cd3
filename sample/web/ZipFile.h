// Packs a folder for the web.
#pragma once

#include <string>

namespace sample {

// Returns the bytes of a ZIP archive of all files below the folder.
std::string ZipFolder(const std::string& folder);

}  // namespace sample
