// The walk grid of a map, in the form that the game reads: cells from the world's origin on, free where an actor can
// stand on the ground of a scene. Its source is a ".grid" file that names the scene and perhaps the side of a cell:
//
//     {"scene": "Scenes/meadow.scene", "cell": 0.5}
#pragma once

#include "engine/assets/AssetReader.h"

namespace packer {

constexpr std::string_view walkGridExtension = ".grid";

// Gives a TextAsset.
engine::Ptr<engine::Asset> MakeWalkGrid(const engine::AssetSource& source);

}  // namespace packer
