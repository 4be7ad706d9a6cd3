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

Navigation::~Navigation() = default;

void Navigation::SetMesh(const Ptr<NavigationMesh>& mesh) {
    world_ = mesh ? mesh->TakePathfindingData() : nullptr;
    ++version_;
    obstacles_.ForEach([](NavigationObstacle& obstacle) { obstacle.hole_ = 0; });
}

Navigation::Path Navigation::FindPath(const Vec3& from, const Vec3& to) {
    Path path;
    if (!world_) return path;
    ApplyHoleChanges();
    auto start = world_->Find(from), end = world_->Find(to);
    if (!start.polygon || !end.polygon) return path;
    std::array<dtPolyRef, 1024> polygons;
    int count = 0;
    world_->query.findPath(start.polygon, end.polygon, &start.point.x, &end.point.x, &world_->filter, polygons.data(),
                           &count, static_cast<int>(polygons.size()));
    if (count == 0) return path;
    path.complete = polygons[count - 1] == end.polygon;
    if (!path.complete) world_->query.closestPointOnPoly(polygons[count - 1], &end.point.x, &end.point.x, nullptr);
    std::array<Vec3, 256> corners;
    int found = 0;
    world_->query.findStraightPath(&start.point.x, &end.point.x, polygons.data(), count, &corners[0].x, nullptr,
                                   nullptr, &found, static_cast<int>(corners.size()));
    path.corners.assign(corners.begin(), corners.begin() + found);
    return path;
}

std::optional<Vec3> Navigation::Obstruction(const Vec3& from, const Vec3& to) {
    if (!world_) return std::nullopt;
    ApplyHoleChanges();
    auto start = world_->Find(from);
    if (!start.polygon) return from;
    std::array<dtPolyRef, 256> polygons;
    float share = 0;
    Vec3 normal;
    int count = 0;
    world_->query.raycast(start.polygon, &start.point.x, &to.x, &world_->filter, &share, &normal.x, polygons.data(),
                          &count, static_cast<int>(polygons.size()));
    if (share >= 1) return std::nullopt;
    return start.point + (to - start.point) * share;
}

// --- The step of a frame

void Navigation::FillHole(NavigationObstacle& obstacle) {
    if (obstacle.hole_ && world_) {
        // The library queues only a few changes. When its queue is full, `ApplyHoleChanges` carries them out.
        while (world_->cutter.removeObstacle(obstacle.hole_) & DT_BUFFER_TOO_SMALL) ApplyHoleChanges();
        changed_ = true;
    }
    obstacle.hole_ = 0;
}

void Navigation::UpdateHole(NavigationObstacle& obstacle, double now) {
    Vec3 place = obstacle.GetTransform().Position();
    if (Distance(place, obstacle.place_) > 0.1f) {
        obstacle.place_ = place;
        obstacle.stillFrom_ = obstacle.seen_ ? now + NavigationObstacle::standStillSeconds : now;
        FillHole(obstacle);
    }
    obstacle.seen_ = true;
    if (!obstacle.carving || obstacle.radius != obstacle.cutRadius_) FillHole(obstacle);
    if (obstacle.hole_ || !obstacle.carving || !world_ || now < obstacle.stillFrom_) return;
    // Paths are those of an actor's middle, so the hole is wider than the obstacle by the actor's radius.
    float radius = std::min(500.0f, obstacle.radius) + NavigationMesh::actorRadius;
    Vec3 foot = place - Vec3{0, 0.5f, 0};
    while (world_->cutter.addObstacle(&foot.x, radius, NavigationMesh::actorHeight + 0.5f, &obstacle.hole_) &
           DT_BUFFER_TOO_SMALL)
        ApplyHoleChanges();
    obstacle.cutRadius_ = obstacle.radius;
    changed_ = true;
}

void Navigation::ApplyHoleChanges() {
    if (!world_ || !changed_) return;
    for (bool done = false; !done;) {
        if (dtStatusFailed(world_->cutter.update(0, &world_->mesh, &done))) break;
    }
    changed_ = false;
    ++version_;
}

void Navigation::Step() {
    const Clock& clock = Runtime::Current().Time();
    obstacles_.ForEach([&](NavigationObstacle& obstacle) { UpdateHole(obstacle, clock.time); });
    ApplyHoleChanges();
    if (clock.step > 0)
        agents_.ForEach([&](NavigationAgent& agent) { agent.Walk(*this, static_cast<float>(clock.step)); });
}

}  // namespace engine
