/*
 * Builds Detour's tile cache and navigation mesh from the stored pieces of a NavigationMesh, then
 * finds points on the result. The constructor gives both the same origin and tile size, so that a
 * tile of the cache fits its place in the mesh. `WalkableMarker` is called back while a tile is
 * built.
 */
#include "engine/navigation/PathfindingData.h"

#include <DetourCommon.h>
#include <DetourNavMeshBuilder.h>

#include <algorithm>
#include <stdexcept>

#include "engine/navigation/NavigationMesh.h"

namespace engine {

void PathfindingData::WalkableMarker::process(dtNavMeshCreateParams* params, unsigned char*, unsigned short* flags) {
    // The default dtQueryFilter skips polygons without flags, so no query would find a polygon
    // left at 0.
    std::fill_n(flags, params->polyCount, static_cast<unsigned short>(1));
}

PathfindingData::PathfindingData(const NavigationMesh& source) {
    const auto& raster = source.raster_;
    const int pieces = static_cast<int>(source.pieces_.size());
    dtTileCacheParams cacheSettings{};
    dtNavMeshParams meshSettings{};
    std::copy_n(&raster.origin.x, 3, cacheSettings.orig);
    std::copy_n(&raster.origin.x, 3, meshSettings.orig);
    cacheSettings.cs = raster.cellSize;
    cacheSettings.ch = raster.heightStep;
    cacheSettings.width = cacheSettings.height = NavigationMesh::Raster::cellsPerSide;
    cacheSettings.walkableHeight = NavigationMesh::actorHeight;
    cacheSettings.walkableRadius = NavigationMesh::actorRadius;
    cacheSettings.walkableClimb = NavigationMesh::maxStepHeight;
    cacheSettings.maxSimplificationError = 1.3f;
    cacheSettings.maxTiles = pieces;
    cacheSettings.maxObstacles = 1024;
    meshSettings.tileWidth = meshSettings.tileHeight = NavigationMesh::Raster::cellsPerSide * raster.cellSize;
    // With 100 pieces, the next power of two is 128, which takes 7 bits; 15 are left, so a tile
    // may have 32768 polygons.
    meshSettings.maxTiles = pieces;
    // The numbers of pieces and of polygons share 22 bits of a reference.
    meshSettings.maxPolys = 1 << (22 - dtIlog2(dtNextPow2(static_cast<unsigned int>(pieces))));
    if (dtStatusFailed(tileCache.init(&cacheSettings, &memory, &NavigationMesh::Compressor(), &walkable)) ||
        dtStatusFailed(mesh.init(&meshSettings)) || dtStatusFailed(query.init(&mesh, 4096)))
        throw std::runtime_error("the navigation mesh is too large");
    for (const auto& piece : source.pieces_) {
        // The cache later frees the bytes with dtFree, so they have to come from dtAlloc. If it
        // refuses a piece, they still belong to this loop, which goes on without that tile.
        auto* bytes = static_cast<unsigned char*>(dtAlloc(piece.size(), DT_ALLOC_PERM));
        std::ranges::copy(piece, bytes);
        dtCompressedTileRef reference = 0;
        if (dtStatusFailed(
                tileCache.addTile(bytes, static_cast<int>(piece.size()), DT_COMPRESSEDTILE_FREE_DATA, &reference)))
            dtFree(bytes);
        else
            tileCache.buildNavMeshTile(reference, &mesh);
    }
}

PathfindingData::PointOnMesh PathfindingData::FindNearbyPoint(const Vec3& point) const {
    // These are half sizes: the box reaches 4 units up and 4 down.
    constexpr float searchRange[3] = {2, 4, 2};  // how far beside the mesh a point still counts as standing on it
    PointOnMesh found;
    query.findNearestPoly(&point.x, searchRange, &filter, &found.polygon, &found.point.x);
    return found;
}

}  // namespace engine
