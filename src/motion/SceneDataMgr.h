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

    // The ground of the map that is entered now; a map without a grid has no way points either.
    void LoadSceneData(int32_t mapID);
    void SetGrid(std::optional<Grid> grid);

    // Ground that nobody walks on while this object says so: a closed door. One area for each.
    void Bar(engine::SceneObject& who, const engine::Footprint& area);
    void Bar(engine::SceneObject& who, const engine::Rect& area);
    void Release(const engine::SceneObject& who);
    // Another number after each change of where one can walk: a door has opened or closed.
    uint64_t Changes() const { return changes_; }

    // None, or 0, in a map without one.
    float NodeSize() const { return sceneGrid_ ? sceneGrid_->nodeSize() : 0; }
    const Grid* SceneGrid() const { return sceneGrid_ ? &*sceneGrid_ : nullptr; }
    const WayPoints& SceneWayPoint() const { return sceneWayPoint_; }
    WayPoints& SceneWayPoint() { return sceneWayPoint_; }

    // False without a grid; true outside of it.
    bool IsBlocked(const engine::Vec3& pos) const { return sceneGrid_ && !sceneGrid_->NodeAt(pos).canWalk; }
    // Whether somebody can walk straight on from one place to the other. False without a grid.
    bool IsClear(const engine::Vec3& from, const engine::Vec3& to) const {
        return sceneGrid_ && sceneGrid_->IsClear({from.x, from.z}, {to.x, to.z});
    }
    // Whether one can go to `to` in the map `sendID`, and then the very place. Of other maps only the server knows.
    bool GetNearPoint(int32_t sendID, const engine::Vec3& from, const engine::Vec3& to, engine::Vec3& dst,
                      int32_t r) const;
    // Of the ground there; 0 where none is.
    float GetHeight(float x, float z) { return FindGround({x, std::numeric_limits<float>::infinity(), z}).value_or(0); }
    // Of that on which somebody stands whose feet are there.
    std::optional<float> FindGround(const engine::Vec3& feet);
    // How far a straight way leads from the start: the middle of the last free cell among nine samples, at the start's
    // height. The start itself without a grid. Where it leads out of the start's cell in no way, `useSlide` gives a
    // free cell beside it instead, and goes on in that direction until the way is free again.
    engine::Vec3 LineSegementDection(const engine::Vec3& startPos, const engine::Vec3& endPos, bool useSlide,
                                     bool& isSlide);

private:
    void CloseBars();
    engine::Vec3 GetSliderPosition(const engine::Vec3& startPos, const engine::Vec3& endPos);

    std::optional<Grid> sceneGrid_;
    std::vector<std::pair<engine::Ref<engine::SceneObject>, engine::Footprint>> bars_;
    uint64_t changes_ = 0;
    GroundHeights heights_;
    WayPoints sceneWayPoint_;
    std::optional<engine::Vec2> reviseDir_;  // of the slide that is going on
};

}  // namespace QEND
