// Checks paths that come from scripts: the game uses them only if they lead into its own folders.
#pragma once

#include <optional>
#include <string>

namespace QEND {

// Returns the path with "/" in place of each "\", which players' devices may have in it.
std::string WithSlashes(const std::string& path);
// Returns the path as WithSlashes does. Throws FileError when it leads out of the game's folders, also through links.
std::string OwnPath(const std::string& path);
// Returns the path of the file on this device that an address names; the address may be a plain path, too. Nothing for
// a web address.
std::optional<std::string> LocalFile(const std::string& address);
// Gives the address back as it is. Throws FileError when it names a file outside the game's folders.
std::string OwnAddress(const std::string& address);

}  // namespace QEND
