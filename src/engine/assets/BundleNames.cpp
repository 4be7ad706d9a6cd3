#include "engine/assets/BundleNames.h"

#include "engine/assets/AssetPath.h"
#include "engine/text/Text.h"

namespace engine {
namespace {

// Returns the folder below `start`, or the path itself when the file lies directly there. The file's name with its
// slash is taken out wherever it occurs, so "a/ab/a" gives "ab": stored lists of bundles have such names.
std::string FolderBelow(std::string_view start, std::string_view path) {
    std::string rest = ReplaceAll(path, start, "");
    return std::string(start) + ReplaceAll(rest, "/" + std::string(FileName(rest)), "");
}

}  // namespace

std::string BundleNameOf(std::string_view pathWithoutExtension) {
    std::string name = LowerCase(pathWithoutExtension);
    if (name.starts_with("data/") || name.starts_with("lua/"))
        name.resize(name.rfind('/'));
    else if (name.starts_with("ui/prefabs/"))
        name = FolderBelow("ui/prefabs/", name);
    else if (name.starts_with("sound/") && !name.starts_with("sound/scene/"))
        name = FolderBelow("sound/", name);
    else if (name.starts_with("ui/font/"))
        name = "ui/font";
    if (name.find(BundleExtension) == name.npos) name += BundleExtension;
    return name;
}

std::string_view ManifestThatLists(std::string_view bundle) {
    if (bundle.starts_with("lua") || bundle.starts_with("data")) return Manifests[0];
    return bundle.starts_with("ui/") ? Manifests[1] : Manifests[2];
}

}  // namespace engine
