// The data of one mesh that are needed to find paths and to cut out obstacles. Making them takes a while, so this
// happens on the thread that reads the mesh's file. Only for this folder.
#pragma once

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourTileCache.h>
#include <DetourTileCacheBuilder.h>

#include "engine/math/Vector.h"

namespace engine {

class NavigationMesh;

struct PathfindingData {
    explicit PathfindingData(const NavigationMesh& source);

    struct PointOnMesh {
        dtPolyRef polygon = 0;
        Vec3 point;
    };
    // Returns the nearest point on the mesh; `polygon` is 0 if there is none nearby.
    PointOnMesh FindNearbyPoint(const Vec3& point) const;

    struct WalkableMarker : dtTileCacheMeshProcess {
        void process(dtNavMeshCreateParams* params, unsigned char*, unsigned short* flags) override;
    };
    dtTileCacheAlloc memory;
    WalkableMarker walkable;
    dtTileCache tileCache;
    dtNavMesh mesh;
    dtNavMeshQuery query;
    dtQueryFilter filter;
};

}  // namespace engine
