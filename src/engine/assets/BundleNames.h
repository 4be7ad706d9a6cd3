// How content is spread over bundles: which bundle holds the asset at a path, and which of the three builds the bundle
// belongs to. The packer uses these rules, and so do all who load an asset by its path.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace engine {

// The end of every bundle's name, except for the bundles of the manifests.
inline constexpr std::string_view BundleExtension = ".content";

// Each is the name of a folder and of the manifest's bundle in it.
inline constexpr std::array<std::string_view, 3> Manifests = {"Lua_Bundles", "UI_Bundles", "World_Bundles"};

// Returns the name of an asset's bundle: "ui/prefabs/bag.content" for "UI/Prefabs/Bag/UIBag". Folders of data, scripts,
// panels, sounds and fonts share a bundle each; anything else has its own.
std::string BundleNameOf(std::string_view pathWithoutExtension);

// Returns the manifest that lists a bundle: "UI_Bundles" for "ui/prefabs/bag.content".
std::string_view ManifestThatLists(std::string_view bundle);

}  // namespace engine
