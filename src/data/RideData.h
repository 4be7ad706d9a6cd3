// The main player's mounts.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class RideData : public engine::Record {
public:
    static void Describe(engine::Type<RideData>&) {}
    static RideData& Instance() { return engine::Shared<RideData>(); }

    int32_t mRideID = 0;
    int32_t mRideState = 0;  // 1 while he rides

    // Whether it is far enough to mount for.
    bool CheckMountDistance(int32_t map, const engine::Vec3& pos) const { return (void)map, (void)pos, false; }
    // 1 to ride, 0 to walk.
    void SendChangeRideStateRequest(int32_t state) { (void)state; }
};

}  // namespace QEND
