// Finds paths through the present scene, moves the agents, and cuts obstacles out of the navigation mesh. Use
// `Shared<Navigation>()`.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/navigation/NavigationMesh.h"
#include "engine/object/ComponentList.h"

namespace engine {

class NavigationAgent;
class NavigationObstacle;

class Navigation {
public:
    Navigation();
    ~Navigation();

    // Replaces the mesh; none removes it.
    void SetMesh(const Ptr<NavigationMesh>& mesh);
    bool HasMesh() const { return pathfinding_ != nullptr; }
    // Grows with every change of the mesh or its holes, after which paths may be others.
    uint32_t Version() const { return version_; }

    struct Path {
        std::vector<Vec3> corners;  // from the start to the end
        bool complete = false;      // it leads to the place itself, not just to the nearest point that can be reached
    };
    // An obstacle that was disabled in this frame no longer blocks the path. There are no corners when the start or the
    // end lies beside the mesh: more than 2 units to the side, or 4 up or down.
    Path FindPath(const Vec3& from, const Vec3& to);
    // Returns where the straight way between two points is blocked; none if it is free. `from` if that lies beside the
    // mesh.
    std::optional<Vec3> Obstruction(const Vec3& from, const Vec3& to);

private:
    friend class NavigationAgent;
    friend class NavigationObstacle;

    void Step();
    // UpdateHole makes the hole for an obstacle in the mesh, and FillHole closes it. ApplyHoleChanges carries out all
    // such changes.
    void UpdateHole(NavigationObstacle& obstacle, double now);
    void FillHole(NavigationObstacle& obstacle);
    void ApplyHoleChanges();

    std::unique_ptr<PathfindingData> pathfinding_;
    uint32_t version_ = 0;
    bool holesChanged_ = false;  // holes wait to be cut or filled
    ComponentList<NavigationAgent> agents_;
    ComponentList<NavigationObstacle> obstacles_;
};

}  // namespace engine
