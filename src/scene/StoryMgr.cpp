/*
 * Gives scripts the shared story flags and compares places for the walking events.
 */
#include "scene/StoryMgr.h"

#include <cmath>

namespace QEND {

void StoryMgr::Describe(engine::Type<StoryMgr>& type) {
    type.StaticField<&StoryMgr::IsInStory>("IsInStory")
        .StaticField<&StoryMgr::DebugTime>("DebugTime")
        .Statics<&StoryMgr::IsMoveTo>();
}

bool StoryMgr::IsMoveTo(const engine::Vec3& pos0, const engine::Vec3& pos1) {
    // (3, 0, 4) and (3.03, 0.9, 4.04) match: 0.05 across, 0.9 in height.
    return std::hypot(pos0.x - pos1.x, pos0.z - pos1.z) <= 0.1f && std::abs(pos0.y - pos1.y) <= 1;
}

}  // namespace QEND
