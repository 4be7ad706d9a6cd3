/*
 * Keeps the pathfinding data of the present mesh and cuts standing obstacles out of it as holes.
 * Step runs in the simulation phase: it queues the hole changes of the obstacles, carries them
 * out, and only then lets the agents walk, so that they move through the mesh of this frame.
 * FindPath and Obstruction carry out waiting changes first as well. Each change of the mesh raises
 * version_, by which an agent notices that its path is out of date.
 */
#include "engine/navigation/Navigation.h"

#include <algorithm>
#include <array>

#include "engine/navigation/NavigationAgent.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/navigation/PathfindingData.h"

namespace engine {

Navigation::Navigation() {
    Runtime::Current().OnPhase(Phase::Simulation, 50, [this] { Step(); });
}

// Stands here because the unique_ptr needs the complete PathfindingData to destroy it, and the
// header only declares that type.
Navigation::~Navigation() = default;

void Navigation::SetMesh(const Ptr<NavigationMesh>& mesh) {
    pathfinding_ = mesh ? mesh->CreatePathfindingData() : nullptr;
    ++version_;
    // The hole numbers belong to the old tile cache and mean nothing in a new one. With 0,
    // UpdateHole can cut the holes again.
    obstacles_.ForEach([](NavigationObstacle& obstacle) { obstacle.hole_ = 0; });
}

Navigation::Path Navigation::FindPath(const Vec3& from, const Vec3& to) {
    Path path;
    if (!pathfinding_) return path;
    ApplyHoleChanges();
    auto start = pathfinding_->FindNearbyPoint(from), end = pathfinding_->FindNearbyPoint(to);
    if (!start.polygon || !end.polygon) return path;
    std::array<dtPolyRef, 1024> polygons;
    int count = 0;
    pathfinding_->query.findPath(start.polygon, end.polygon, &start.point.x, &end.point.x, &pathfinding_->filter,
                                 polygons.data(), &count, static_cast<int>(polygons.size()));
    if (count == 0) return path;
    path.complete = polygons[count - 1] == end.polygon;
    // The last polygon isn't that of the goal, so the end moves onto it. Otherwise the corners
    // would lead to a place that the polygons don't reach.
    if (!path.complete)
        pathfinding_->query.closestPointOnPoly(polygons[count - 1], &end.point.x, &end.point.x, nullptr);
    std::array<Vec3, 256> corners;
    int found = 0;
    pathfinding_->query.findStraightPath(&start.point.x, &end.point.x, polygons.data(), count, &corners[0].x, nullptr,
                                         nullptr, &found, static_cast<int>(corners.size()));
    path.corners.assign(corners.begin(), corners.begin() + found);
    return path;
}

std::optional<Vec3> Navigation::Obstruction(const Vec3& from, const Vec3& to) {
    if (!pathfinding_) return std::nullopt;
    ApplyHoleChanges();
    auto start = pathfinding_->FindNearbyPoint(from);
    if (!start.polygon) return from;
    std::array<dtPolyRef, 256> polygons;
    float share = 0;
    Vec3 normal;
    int count = 0;
    pathfinding_->query.raycast(start.polygon, &start.point.x, &to.x, &pathfinding_->filter, &share, &normal.x,
                                polygons.data(), &count, static_cast<int>(polygons.size()));
    // The share is the part of the way before the first wall, and a huge number if there is none.
    // With 0.3 on the way from x = 0 to x = 10, the block lies at x = 3.
    if (share >= 1) return std::nullopt;
    return start.point + (to - start.point) * share;
}

// --- The step of a frame

void Navigation::FillHole(NavigationObstacle& obstacle) {
    if (obstacle.hole_ && pathfinding_) {
        // The library queues only a few changes. When its queue is full, `ApplyHoleChanges` carries them out.
        while (pathfinding_->tileCache.removeObstacle(obstacle.hole_) & DT_BUFFER_TOO_SMALL) ApplyHoleChanges();
        // Has to follow every queued change: without it, ApplyHoleChanges returns at once, and a
        // loop that waits for room in the queue would not end.
        holesChanged_ = true;
    }
    obstacle.hole_ = 0;
}

void Navigation::UpdateHole(NavigationObstacle& obstacle, double now) {
    Vec3 position = obstacle.GetTransform().Position();
    if (Distance(position, obstacle.lastPosition_) > 0.1f) {
        obstacle.lastPosition_ = position;
        // An obstacle seen for the first time needs no wait. Later, each move of more than 0.1
        // from the last noted place starts the wait again; slow creeping adds up, since smaller
        // moves aren't noted.
        obstacle.standsStillAt_ = obstacle.hasLastPosition_ ? now + NavigationObstacle::standStillSeconds : now;
        FillHole(obstacle);
    }
    obstacle.hasLastPosition_ = true;
    if (!obstacle.carving || obstacle.radius != obstacle.holeRadius_) FillHole(obstacle);
    if (obstacle.hole_ || !obstacle.carving || !pathfinding_ || now < obstacle.standsStillAt_) return;
    // Paths are those of an actor's middle, so the hole is wider than the obstacle by the actor's radius.
    float radius = std::min(500.0f, obstacle.radius) + NavigationMesh::actorRadius;
    // The cylinder stands on its foot: it reaches from 0.5 below the position to actorHeight above
    // it, 2.5 units in all.
    Vec3 foot = position - Vec3{0, 0.5f, 0};
    while (pathfinding_->tileCache.addObstacle(&foot.x, radius, NavigationMesh::actorHeight + 0.5f, &obstacle.hole_) &
           DT_BUFFER_TOO_SMALL)
        ApplyHoleChanges();
    // Keeps the radius before the limit of 500. If the limited one were kept, an obstacle of
    // radius 600 would be filled and cut again in each step.
    obstacle.holeRadius_ = obstacle.radius;
    holesChanged_ = true;
}

void Navigation::ApplyHoleChanges() {
    if (!pathfinding_ || !holesChanged_) return;
    for (bool done = false; !done;) {
        // One call rebuilds at most one piece of the mesh, hence the loop.
        if (dtStatusFailed(pathfinding_->tileCache.update(0, &pathfinding_->mesh, &done))) break;
    }
    holesChanged_ = false;
    ++version_;
}

void Navigation::Step() {
    const Clock& clock = Runtime::Current().Time();
    obstacles_.ForEach([&](NavigationObstacle& obstacle) { UpdateHole(obstacle, clock.time); });
    ApplyHoleChanges();
    // While time stands still, holes are still updated, but no agent walks.
    if (clock.step > 0)
        agents_.ForEach([&](NavigationAgent& agent) { agent.Walk(*this, static_cast<float>(clock.step)); });
}

}  // namespace engine
