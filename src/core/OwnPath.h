// The paths that scripts name: the game follows them below its own folders only.
#pragma once

#include <optional>
#include <string>

namespace QEND {

// With "/" for every "\\", as the devices of the players write it.
std::string WithSlashes(const std::string& path);
// The same path so written. Throws FileError when it leads out of the game's folders, also behind links.
std::string OwnPath(const std::string& path);
// The file on this device that an address names, also one of the package or a plain path; none for those of the web.
std::optional<std::string> LocalFile(const std::string& address);
// The same for an address, which may name a file; those of the web pass as they are.
std::string OwnAddress(const std::string& address);

}  // namespace QEND
