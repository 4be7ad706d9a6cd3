// The ground of the map that is entered: where one can walk, how far straight ways lead, and the way points.
#pragma once

#include <limits>
#include <optional>

#include "engine/object/Runtime.h"
#include "motion/Grid.h"
#include "motion/GroundHeights.h"
#include "motion/WayPoints.h"

namespace QEND {

class SceneDataMgr : public engine::Record {
public:
    static void Describe(engine::Type<SceneDataMgr>& type);
    static SceneDataMgr& Instance() { return engine::Shared<SceneDataMgr>(); }

    // Loads the ground of the map that is entered now; `mapID` plays no part. A map without a grid has no way points
    // either.
    void LoadSceneData(int32_t mapID);
    void SetGrid(std::optional<Grid> grid);

    // Blocks an area of the ground on behalf of an object, such as a closed door, until `UnblockArea`. Each object has
    // one area.
    void BlockArea(engine::SceneObject& blocker, const engine::Footprint& area);
    void BlockArea(engine::SceneObject& blocker, const engine::Rect& area);
    void UnblockArea(const engine::SceneObject& blocker);
    // Returns a number that changes whenever the free ground does: a door has opened or closed, or a map was loaded.
    uint64_t FreeGroundVersion() const { return groundVersion_; }

    // Returns the size of a cell of the walk grid; 0 in a map without one. SceneGrid returns null there.
    float NodeSize() const { return sceneGrid_ ? sceneGrid_->nodeSize() : 0; }
    const Grid* SceneGrid() const { return sceneGrid_ ? &*sceneGrid_ : nullptr; }
    const WayPoints& SceneWayPoint() const { return sceneWayPoint_; }
    WayPoints& SceneWayPoint() { return sceneWayPoint_; }

    // Returns whether nobody can walk there. Always false without a grid; true outside of it.
    bool IsBlocked(const engine::Vec3& pos) const { return sceneGrid_ && !sceneGrid_->NodeAt(pos).canWalk; }
    // Returns whether somebody can walk straight on from one place to the other. False without a grid.
    bool CanWalkStraight(const engine::Vec3& from, const engine::Vec3& to) const {
        return sceneGrid_ && sceneGrid_->CanWalkStraight({from.x, from.z}, {to.x, to.z});
    }
    // Returns whether the place `to` is free to walk on; `dst` becomes `to` then, else (0, 0, 0). Always true for any
    // other map than the entered one. `from` and `r` play no part.
    bool GetNearPoint(int32_t sendID, const engine::Vec3& from, const engine::Vec3& to, engine::Vec3& dst,
                      int32_t r) const;
    // Returns the height of the ground; 0 where there is none.
    float GetHeight(float x, float z) {
        return FindGroundHeight({x, std::numeric_limits<float>::infinity(), z}).value_or(0);
    }
    // Returns the height of the ground under somebody whose feet are at this place. A bridge above him does not count
    // where he stands on a free cell of the grid; elsewhere, and without a grid, the highest ground counts. None
    // without ground.
    std::optional<float> FindGroundHeight(const engine::Vec3& feetPosition);
    // Returns how far one can walk straight from the start to the end, at the start's height: the end itself if nothing
    // is in the way (not with `useSlide`), else the middle of the last free cell among nine samples. The start without
    // a grid. If no cell but the start's own is free, `useSlide` gives a free one beside it, and keeps to that
    // direction until the way is free again.
    engine::Vec3 LineSegementDection(const engine::Vec3& startPos, const engine::Vec3& endPos, bool useSlide,
                                     bool& isSlide);

private:
    void ApplyBlockedAreas();
    engine::Vec3 GetSliderPosition(const engine::Vec3& startPos, const engine::Vec3& endPos);

    std::optional<Grid> sceneGrid_;
    std::vector<std::pair<engine::Ref<engine::SceneObject>, engine::Footprint>> blockedAreas_;
    uint64_t groundVersion_ = 0;
    GroundHeights heights_;
    WayPoints sceneWayPoint_;
    std::optional<engine::Vec2> slideDirection_;  // of the slide that is going on
};

}  // namespace QEND
