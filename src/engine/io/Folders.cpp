/*
 * Finds the folders of the game for the current user and translates addresses into paths within
 * them. CreateForUser picks and creates the folders for saved data and cache, LocalPath maps
 * addresses of packaged files to the packaged folder, and RequirePathInGame refuses paths
 * elsewhere.
 */
#include "engine/io/Folders.h"

#include <cstdlib>
#include <string_view>

#include "engine/io/Files.h"

namespace engine {
namespace {

// With the variable set to /data and the name "game" this gives /data/game; without it, "game"
// goes below HOME, or below the working folder if HOME is missing too.
std::string UserFolder(const char* variable, const char* belowHome, const std::string& name) {
    const char* folder = std::getenv(variable);
    // Relative paths are ignored, as the desktop's own rule says.
    if (folder && folder[0] == '/') return std::string(folder) + "/" + name;
    const char* home = std::getenv("HOME");
    return std::string(home ? home : ".") + "/" + belowHome + "/" + name;
}

// Removes the query that addresses of texts often have, which is only there to keep caches off.
std::string WithoutQuery(std::string path) {
    size_t query = path.rfind('?');
    // "a.txt?v=3" becomes "a.txt", unless a file with the full name exists.
    if (query != path.npos && !files::Exists(path)) path.resize(query);
    return path;
}

// Leaves `text` as it was if the start doesn't match, so optional parts can be tried without
// checking the result.
bool SkipPrefix(std::string_view& text, std::string_view start) {
    if (!text.starts_with(start)) return false;
    text.remove_prefix(start.size());
    return true;
}

}  // namespace

Folders Folders::CreateForUser(const std::string& installFolder, const std::string& programName) {
    Folders folders{installFolder, installFolder + "/StreamingAssets",
                    UserFolder("XDG_DATA_HOME", ".local/share", programName),
                    UserFolder("XDG_CACHE_HOME", ".cache", programName)};
    files::CreateFolder(folders.persistent);
    files::CreateFolder(folders.cache);
    return folders;
}

std::optional<std::string> Folders::LocalPath(const std::string& address) const {
    std::string_view rest = address;
    if (SkipPrefix(rest, "file://")) return WithoutQuery(std::string(rest));
    SkipPrefix(rest, "jar:file://");
    // Anything that doesn't lead into the package gives nullopt rather than an error.
    if (!SkipPrefix(rest, applicationData) || !SkipPrefix(rest, "!")) return std::nullopt;
    SkipPrefix(rest, "/");
    if (!SkipPrefix(rest, "assets/")) return std::nullopt;
    return WithoutQuery(files::SafeJoin(packaged, rest));
}

std::string Folders::RequirePathInGame(const std::string& absolutePath) const {
    for (const std::string& folder : {persistent, cache, packaged}) {
        // The added slash keeps /data/game2 from passing as a path in /data/game.
        if (folder.empty() || !absolutePath.starts_with(folder + "/")) continue;
        // Called only for its exception, which refuses paths that leave the folder through ".." or
        // a link.
        files::SafeJoin(folder, absolutePath.substr(folder.size()));
        return absolutePath;
    }
    throw FileError("not in a folder of the game: " + absolutePath);
}

}  // namespace engine
