// How content is spread over bundles: which bundle holds the asset at a path, and which of the three builds the bundle
// belongs to. The packer writes by these rules, and whoever loads by path finds by them.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace engine {

// At the end of every bundle's name. Only the bundles of the manifests have none.
inline constexpr std::string_view BundleExtension = ".content";

// Each is the name of a folder and of the manifest's bundle in it.
inline constexpr std::array<std::string_view, 3> Manifests = {"Lua_Bundles", "UI_Bundles", "World_Bundles"};

// `path` has no extension: "UI/Prefabs/Bag/UIBag" lies in "ui/prefabs/bag.content". Folders of data, scripts, panels,
// sounds and fonts share a bundle each; anything else has its own.
std::string BundleOf(std::string_view path);

// "ui/prefabs/bag.content" belongs to "UI_Bundles".
std::string_view ManifestOf(std::string_view bundle);

}  // namespace engine
