#include "engine/navigation/PathfindingData.h"

#include <DetourCommon.h>
#include <DetourNavMeshBuilder.h>

#include <algorithm>
#include <stdexcept>

#include "engine/navigation/NavigationMesh.h"

namespace engine {

void PathfindingData::MarkWalkable::process(dtNavMeshCreateParams* params, unsigned char*, unsigned short* flags) {
    std::fill_n(flags, params->polyCount, static_cast<unsigned short>(1));
}

PathfindingData::PathfindingData(const NavigationMesh& source) {
    const auto& raster = source.raster_;
    const int pieces = static_cast<int>(source.pieces_.size());
    dtTileCacheParams cutting{};
    dtNavMeshParams whole{};
    std::copy_n(&raster.origin.x, 3, cutting.orig);
    std::copy_n(&raster.origin.x, 3, whole.orig);
    cutting.cs = raster.cell;
    cutting.ch = raster.step;
    cutting.width = cutting.height = NavigationMesh::Raster::cells;
    cutting.walkableHeight = NavigationMesh::actorHeight;
    cutting.walkableRadius = NavigationMesh::actorRadius;
    cutting.walkableClimb = NavigationMesh::highestStep;
    cutting.maxSimplificationError = 1.3f;
    cutting.maxTiles = pieces;
    cutting.maxObstacles = 1024;
    whole.tileWidth = whole.tileHeight = NavigationMesh::Raster::cells * raster.cell;
    whole.maxTiles = pieces;
    // The numbers of pieces and of polygons share 22 bits of a reference.
    whole.maxPolys = 1 << (22 - dtIlog2(dtNextPow2(static_cast<unsigned int>(pieces))));
    if (dtStatusFailed(cutter.init(&cutting, &memory, &NavigationMesh::Compressor(), &walkable)) ||
        dtStatusFailed(mesh.init(&whole)) || dtStatusFailed(query.init(&mesh, 4096)))
        throw std::runtime_error("the navigation mesh is too large");
    for (const auto& piece : source.pieces_) {
        auto* bytes = static_cast<unsigned char*>(dtAlloc(piece.size(), DT_ALLOC_PERM));
        std::ranges::copy(piece, bytes);
        dtCompressedTileRef reference = 0;
        if (dtStatusFailed(
                cutter.addTile(bytes, static_cast<int>(piece.size()), DT_COMPRESSEDTILE_FREE_DATA, &reference)))
            dtFree(bytes);
        else
            cutter.buildNavMeshTile(reference, &mesh);
    }
}

PathfindingData::PointOnMesh PathfindingData::Find(const Vec3& point) const {
    constexpr float reach[3] = {2, 4, 2};  // how far beside the mesh a point still counts as standing on it
    PointOnMesh found;
    query.findNearestPoly(&point.x, reach, &filter, &found.polygon, &found.point.x);
    return found;
}

}  // namespace engine
