// Checks paths that come from scripts: the game uses them only if they lead into its own folders.
#pragma once

#include <optional>
#include <string>

#include "engine/type/ValueType.h"

namespace QEND {

// Returns the path with "/" in place of each "\", which players' devices may have in it.
std::string WithForwardSlashes(const std::string& path);
// Returns the path as WithForwardSlashes does. Throws FileError when it leads out of the game's folders, also through
// links.
std::string CheckedGamePath(const std::string& absolutePath);
// Returns the path of the file on this device that an address names; the address may be a plain path, too. Nothing for
// a web address.
std::optional<std::string> ToLocalPath(const std::string& address);
// Gives the address back as it is. Throws FileError when it names a file outside the game's folders.
std::string CheckedAddress(const std::string& address);

// A path that a script passes to a function of ours: describing the function with this type checks the path.
struct GameFile {
    std::string path;
    operator const std::string&() const { return path; }
};

}  // namespace QEND

template <>
struct engine::Convert<QEND::GameFile> {
    static QEND::GameFile From(const Value& value) {
        return {QEND::CheckedGamePath(Convert<std::string>::From(value))};
    }
    static Value To(const QEND::GameFile& file) { return Convert<std::string>::To(file.path); }
    static constexpr ValueType Type() { return Convert<std::string>::Type(); }
};
