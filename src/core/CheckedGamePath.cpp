/*
 * Routes each checked path through engine::Folders with its backslashes normalised; an address is
 * first reduced to a local path, and one without such a path passes unchecked.
 */
#include "core/CheckedGamePath.h"

#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace QEND {

std::string WithForwardSlashes(const std::string& path) { return engine::ReplaceAll(path, "\\", "/"); }

std::string CheckedGamePath(const std::string& absolutePath) {
    return engine::Shared<engine::Folders>().RequirePathInGame(WithForwardSlashes(absolutePath));
}

std::optional<std::string> ToLocalPath(const std::string& address) {
    if (address.starts_with('/')) return address;
    return engine::Shared<engine::Folders>().LocalPath(address);
}

std::string CheckedAddress(const std::string& address) {
    // The checked path is dropped: the call matters only for its exception.
    if (auto path = ToLocalPath(address)) CheckedGamePath(*path);
    return address;
}

}  // namespace QEND
