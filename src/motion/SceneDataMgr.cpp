/*
 * Holds the walk grid of the entered map and answers from it where one can walk, how high the
 * ground is and how far a straight step leads. A new grid and each change of the blocked areas go
 * through ApplyBlockedAreas, which brings the grid, the heights and the version number into line.
 * The areas are stored apart from the grid, so they are laid over the next one too.
 * LineSegementDection remembers the direction of a slide, so its result can depend on earlier
 * calls.
 */
#include "motion/SceneDataMgr.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/object/SceneObject.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

using engine::Vec2;
using engine::Vec3;

struct Offset {
    int32_t x, y;
};
// The cells around a cell, from the east over the north.
constexpr Offset neighbours[] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};

// The neighbours that are tried when somebody pushes against a wall, the best one first.
struct Slide {
    int x, z;        // the signs of the direction
    int longerAxis;  // 1 when it is longer along x, -1 along z, 0 for a diagonal
    int candidates[5];
};
// Candidates are indices into `neighbours`. Straight north (0, 1, -1) tries 2, 1, 3, 0, 4: north,
// north-east, north-west, east, west. The three cells that lie behind are left out of every row.
constexpr Slide slides[] = {
    {0, 1, -1, {2, 1, 3, 0, 4}},   {0, -1, -1, {6, 5, 7, 4, 0}}, {1, 0, 1, {0, 1, 7, 2, 6}},
    {-1, 0, 1, {4, 5, 3, 6, 2}},   {1, 1, 1, {0, 1, 2, 7, 3}},   {1, 1, 0, {1, 0, 2, 7, 3}},
    {1, 1, -1, {2, 1, 0, 3, 7}},   {1, -1, 1, {0, 7, 6, 1, 5}},  {1, -1, 0, {7, 0, 6, 1, 5}},
    {1, -1, -1, {6, 7, 0, 5, 1}},  {-1, 1, 1, {4, 3, 2, 5, 1}},  {-1, 1, 0, {3, 4, 2, 5, 1}},
    {-1, 1, -1, {2, 3, 4, 1, 5}},  {-1, -1, 1, {4, 5, 6, 3, 7}}, {-1, -1, 0, {5, 4, 6, 3, 7}},
    {-1, -1, -1, {6, 5, 4, 7, 3}},
};

int SignOf(float value) {
    // Without this margin a push straight north with a trace of x would be looked up as a
    // diagonal.
    constexpr float nothing = 0.00001f;
    return value > nothing ? 1 : value < -nothing ? -1 : 0;
}

std::span<const int> GetNodesByDir(const Vec2& direction) {
    int x = SignOf(direction.x), z = SignOf(direction.y);
    float wide = std::abs(direction.x), deep = std::abs(direction.y);
    int longer = wide > deep ? 1 : wide < deep ? -1 : 0;
    // For (0.6, -0.2) the key is x = 1, z = -1, longer along x, which gives 0, 7, 6, 1, 5: east
    // first, then south-east.
    auto slide = std::ranges::find_if(slides, [&](const Slide& candidate) {
        return candidate.x == x && candidate.z == z && candidate.longerAxis == longer;
    });
    // Somebody who pushes nowhere goes east.
    static constexpr int east[] = {0};
    return slide == std::end(slides) ? std::span<const int>(east) : slide->candidates;
}

}  // namespace

void SceneDataMgr::Describe(engine::Type<SceneDataMgr>& type) {
    using Self = SceneDataMgr;
    type.StaticProperties<&Self::Instance>()
        .Properties<&Self::NodeSize>()
        .ScriptOnlyField("SceneGrid", &Self::sceneGrid_)
        .ScriptOnlyField("SceneWayPoint", &Self::sceneWayPoint_)
        .Methods<&Self::LoadSceneData, &Self::IsBlocked, &Self::GetHeight, &Self::GetNearPoint,
                 &Self::LineSegementDection>();
}

void SceneDataMgr::SetGrid(std::optional<Grid> grid) {
    sceneGrid_ = std::move(grid);
    ApplyBlockedAreas();
}

void SceneDataMgr::ApplyBlockedAreas() {
    // Goes up even when the grid is taken away, so anyone who compares versions notices that as
    // well.
    ++groundVersion_;
    std::vector<engine::Footprint> areas;
    // Areas whose owner is gone are dropped here, that is, at the next change of the ground and
    // not at once.
    std::erase_if(blockedAreas_, [](const auto& blocked) { return !blocked.first; });
    for (const auto& [owner, area] : blockedAreas_) areas.push_back(area);
    // The grid gets the whole list each time, not just the change, so overlapping areas need no
    // special care when one of them goes.
    if (sceneGrid_) sceneGrid_->SetBlockedAreas(areas);
    heights_.Reset(SceneGrid());  // blocked ground has none
}

void SceneDataMgr::BlockArea(engine::SceneObject& blocker, const engine::Footprint& area) {
    std::erase_if(blockedAreas_, [&](const auto& blocked) { return blocked.first == &blocker; });
    blockedAreas_.emplace_back(&blocker, area);
    ApplyBlockedAreas();
}

void SceneDataMgr::BlockArea(engine::SceneObject& blocker, const engine::Rect& area) {
    const engine::Vec3 half{area.width / 2, 0, area.height / 2};
    // Turns a corner and a size into a middle and half sizes; the rectangle's y is z on the
    // ground. A corner at (2, 4) with width 6 and height 2 gives the half (3, 0, 1) and the middle
    // (5, 0, 5).
    BlockArea(blocker, engine::Bounds{engine::Vec3{area.x, 0, area.y} + half, half});
}

void SceneDataMgr::UnblockArea(const engine::SceneObject& blocker) {
    // For an object that blocks nothing, the version and the heights stay as they are.
    if (std::erase_if(blockedAreas_, [&](const auto& blocked) { return blocked.first == &blocker; }))
        ApplyBlockedAreas();
}

std::optional<float> SceneDataMgr::FindGroundHeight(const Vec3& feetPosition) {
    return sceneGrid_ ? heights_.HeightAt(*sceneGrid_, feetPosition.x, feetPosition.z, feetPosition.y)
                      : CommonTools::FindTerrainHeight({feetPosition.x, feetPosition.z});
}

void SceneDataMgr::LoadSceneData(int32_t) {
    // The old ground goes first, so every early return below leaves the map without grid and way
    // points rather than with those of the last map.
    SetGrid(std::nullopt);
    sceneWayPoint_.wayPointsData.clear();
    int32_t map = CurrentMap::Instance().EnterMapId;
    auto row = ConfigManager::Instance().Map().GetMapConfig(map);
    std::string path = row ? row->Get<std::string>("path") : "";
    if (path.empty()) return;
    std::string asset = "Data/MapData/" + path;
    std::filesystem::path parts = path;
    // The path comes from the map table and is appended to the data folder, so one that is
    // absolute or has ".." in it is refused.
    if (parts.is_absolute() || engine::Contains(parts, ".."))
        return log::Error(asset + ": leaves the folder of the map data");
    auto file = CoreEntry::gResLoader()->LoadTextAsset(asset);
    if (!file) return;
    try {
        // The grid is built before SetGrid is called. If its constructor throws, the empty ground
        // from above remains.
        SetGrid(Grid(file->Bytes()));
    } catch (const std::runtime_error& failure) {
        return log::Error(asset + ": " + failure.what());
    }
    sceneWayPoint_.LoadWayPoints(map);
}

bool SceneDataMgr::GetNearPoint(int32_t sendID, const Vec3&, const Vec3& to, Vec3& dst, int32_t) const {
    bool entered = sendID == CurrentMap::Instance().EnterMapId;
    if (!entered) log::Warning("场景数据目前使用当前场景，应该改成sendID对应的数据");
    bool reachable = !entered || !IsBlocked(to);
    dst = reachable ? to : Vec3();
    return reachable;
}

Vec3 SceneDataMgr::LineSegementDection(const Vec3& startPos, const Vec3& endPos, bool useSlide, bool& isSlide) {
    if (!sceneGrid_) return startPos;
    // A tenth of the way. The nine samples below lie at 0.1 to 0.9 of it; the end itself is not
    // among them.
    Vec3 step = (endPos - startPos) / 10;
    Node start = sceneGrid_->NodeAt(startPos), reached = start;
    if (useSlide && !start.canWalk) {
        // Somebody who was put into a wall gets out of it.
        isSlide = false;
        Vec2 freePoint = sceneGrid_->MiddleOf(sceneGrid_->NearestFree({startPos.x, startPos.z}));
        return {freePoint.x, startPos.y, freePoint.y};
    }
    // Nothing is in the way. Walkers go from middle to middle.
    if (!useSlide && sceneGrid_->NodeAt(endPos).canWalk &&
        sceneGrid_->CanWalkStraight({startPos.x, startPos.z}, {endPos.x, endPos.z})) {
        isSlide = false;
        slideDirection_.reset();
        return {endPos.x, startPos.y, endPos.z};
    }
    Node lastClear = start;  // the last one whose middle he reaches without touching a corner
    for (int sample = 1; sample <= 9; ++sample) {
        Node node = sceneGrid_->NodeAt(startPos + step * static_cast<float>(sample));
        // Stops at the first blocked sample, so that a free cell behind a wall is not taken.
        if (!node.canWalk) break;
        reached = node;
        if (sceneGrid_->CanWalkStraight({startPos.x, startPos.z}, sceneGrid_->MiddleOf(node))) lastClear = node;
    }
    // If no middle could be reached cleanly, the last free sample counts, though the way there
    // touches a corner.
    if (lastClear != start) reached = lastClear;
    isSlide = useSlide && reached == start;
    if (isSlide) return GetSliderPosition(startPos, endPos);
    slideDirection_.reset();
    // Without `useSlide` the start may lie outside the grid. If the first sample is blocked then,
    // there is no cell to go to.
    if (!sceneGrid_->Inside(reached)) return startPos;
    Vec2 middle = sceneGrid_->MiddleOf(reached);
    return {middle.x, startPos.y, middle.y};
}

Vec3 SceneDataMgr::GetSliderPosition(const Vec3& startPos, const Vec3& endPos) {
    Node start = sceneGrid_->NodeAt(startPos);
    if (!sceneGrid_->Inside(start)) return startPos;
    // A slide that is going on leads by its own last step, not by the push. Say he pushes north
    // and only east and west are free: he goes east, as 0 comes before 4. The next call looks up
    // east, which has no west among its candidates, so he does not turn back.
    for (int candidate : GetNodesByDir(slideDirection_.value_or(Vec2{endPos.x - startPos.x, endPos.z - startPos.z}))) {
        Offset offset = neighbours[candidate];
        Node node = sceneGrid_->NodeAt(start.x + offset.x, start.y + offset.y);
        if (!node.canWalk) continue;
        Vec2 middle = sceneGrid_->MiddleOf(node);
        slideDirection_ = middle - Vec2{startPos.x, startPos.z};
        return {middle.x, startPos.y, middle.y};
    }
    // All five candidates are blocked. He stays, and the slide direction is kept for the next
    // call.
    return startPos;
}

}  // namespace QEND
