// The ways of one mesh, as questions and obstacles need them. Making them takes a while, so whoever reads the mesh's
// file does it, on his thread. Internal to the navigation.
#pragma once

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourTileCache.h>
#include <DetourTileCacheBuilder.h>

#include "engine/math/Vector.h"

namespace engine {

class NavigationMesh;

struct NavigationWorld {
    explicit NavigationWorld(const NavigationMesh& source);

    struct PointOnMesh {
        dtPolyRef polygon = 0;
        Vec3 point;
    };
    PointOnMesh Find(const Vec3& point) const;

    struct MarkWalkable : dtTileCacheMeshProcess {
        void process(dtNavMeshCreateParams* params, unsigned char*, unsigned short* flags) override;
    };
    dtTileCacheAlloc memory;
    MarkWalkable walkable;
    dtTileCache cutter;
    dtNavMesh mesh;
    dtNavMeshQuery query;
    dtQueryFilter filter;
};

}  // namespace engine
