// The places where an actor can walk. It is made from the ground and the walls of a scene, in square pieces, which are
// made anew when an obstacle comes or goes. The packer stores it beside the scene (".navmesh"); for a scene without
// one, it is made when the scene is loaded.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/math/Vector.h"

struct dtTileCacheCompressor;

namespace engine {

class SceneObject;
struct PathfindingData;

class NavigationMesh : public Asset {
public:
    // The actor for whom there has to be room: lengths in units, the slope in degrees.
    static constexpr float actorRadius = 0.4f, actorHeight = 2, maxStepHeight = 0.4f, maxSlopeDegrees = 50;

    NavigationMesh();
    ~NavigationMesh() override;

    static void Describe(Type<NavigationMesh>& type) { type.Base<Asset>(); }
    static void AddReaders(AssetReaders& readers);

    // Makes a mesh from the colliders on the layers "ground" and "wall" in these trees, which may be outside of the
    // game. None if there is no place to stand.
    static Ptr<NavigationMesh> Build(std::span<SceneObject* const> roots);

    // Calls `visit` for each small square in which an actor can stand, as seen from above: with its x and z, and its
    // sides. If floors lie above each other, there is a call for each floor.
    void ForEachWalkableCell(const std::function<void(const Rect& square)>& visit) const;

    // ToBytes returns the content of a ".navmesh" file, Read makes a mesh from it. Damaged bytes throw CodecError.
    std::string ToBytes() const;
    static Ptr<NavigationMesh> Read(std::string_view bytes);

    // Returns the data for finding paths on this mesh: those that were made with the file, else new ones.
    std::unique_ptr<PathfindingData> CreatePathfindingData();

    void Release() override;

private:
    friend struct PathfindingData;

    // Packs and unpacks the pieces.
    static dtTileCacheCompressor& Compressor();

    // The grid in which the surface was measured.
    struct Raster {
        static constexpr int cellsPerSide = 64;  // along each side of a piece

        Vec3 origin;
        float cellSize = 0.25f;   // the sides of a cell, in units
        float heightStep = 0.1f;  // the unit of heights
    };

    Raster raster_;
    std::vector<std::vector<uint8_t>> pieces_;
    std::unique_ptr<PathfindingData> preparedPathfindingData_;
};

}  // namespace engine
