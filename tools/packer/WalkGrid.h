// The walk grid of a map, in the form that the game reads: cells from the world's origin on, free where an actor can
// stand on the ground of a scene. Its source is a ".grid" file that names the scene and perhaps the side of a cell:
//
//     {"scene": "Scenes/meadow.scene", "cell": 0.5}
#pragma once

#include "engine/assets/AssetReader.h"
#include "engine/navigation/NavigationMesh.h"
#include "engine/scene/Scene.h"

namespace packer {

constexpr std::string_view walkGridExtension = ".grid";

// Returns where actors can walk in a scene, or null when there is no ground. Both the scene's navigation mesh and its
// walk grid are made of this.
engine::Ptr<engine::NavigationMesh> FindOrBuildMesh(const engine::Scene& scene);

// Makes a walk grid, which is a TextAsset, of its source.
engine::Ptr<engine::Asset> MakeWalkGrid(const engine::AssetSource& source);

// Returns whether a place of a finished walk grid is free.
bool IsWalkable(std::string_view grid, engine::Vec2 at);

}  // namespace packer
