// The ways through the present scene: `Shared<Navigation>()` answers questions about them, moves the agents and cuts
// the obstacles out.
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

    // Takes the place of the mesh that was there; none takes it away.
    void SetMesh(const Ptr<NavigationMesh>& mesh);
    bool HasMesh() const { return world_ != nullptr; }
    // Grows with every change of the ways.
    uint32_t Version() const { return version_; }

    struct Path {
        std::vector<Vec3> corners;  // from the start to the end
        bool complete = false;      // it leads to the very place, not just as near as one can get
    };
    // Questions see the ways without the obstacles that have gone. No corners where there is no ground at one of the
    // ends.
    Path FindPath(const Vec3& from, const Vec3& to);
    // Where the straight way between two points ends early; none when it is free.
    std::optional<Vec3> Obstruction(const Vec3& from, const Vec3& to);

private:
    friend class NavigationAgent;
    friend class NavigationObstacle;

    void Step();
    // Obstacles and their holes in the mesh.
    void Cut(NavigationObstacle& obstacle, double now);
    void Fill(NavigationObstacle& obstacle);
    void Update();

    std::unique_ptr<NavigationWorld> world_;
    uint32_t version_ = 0;
    bool changed_ = false;  // holes wait to be cut or filled
    ComponentList<NavigationAgent> agents_;
    ComponentList<NavigationObstacle> obstacles_;
};

}  // namespace engine
