#include "core/OwnPath.h"

#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace QEND {

std::string WithSlashes(const std::string& path) { return engine::ReplaceAll(path, "\\", "/"); }

std::string OwnPath(const std::string& path) {
    std::string written = WithSlashes(path);
    const auto& folders = engine::Shared<engine::Folders>();
    for (const std::string& folder : {folders.persistent, folders.cache, folders.packaged}) {
        if (folder.empty() || !written.starts_with(folder + "/")) continue;
        engine::files::SafeJoin(folder, written.substr(folder.size()));
        return written;
    }
    throw engine::FileError("not in a folder of the game: " + path);
}

}  // namespace QEND
