// Components for makers of maps: they draw lines and boxes over the scene while it is edited, never in the running game
// (engine/diagnostics/Guides.h). The editing tools set their fields.
#pragma once

#include <map>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace QEND {

// Draws a line from each point to the object.
class PointMapArea : public engine::Component {
public:
    static void Describe(engine::Type<PointMapArea>& type);

    std::map<int32_t, engine::Vec3> points;

    void SetArea(int32_t index, const engine::Vec3& point) { points[index] = point; }
    void ClearAll() { points.clear(); }
    void OnDrawGuides(engine::Guides& guides) override;
};

// Draws the outline of an area: the points in `points2[1]`.
class MonsterMapArea : public engine::Component {
public:
    static void Describe(engine::Type<MonsterMapArea>& type);

    std::map<int32_t, engine::Vec3> points;
    std::map<int32_t, std::vector<engine::Vec3>> points2;

    // Sets the point to the middle between two places, 1 higher.
    void SetArea(int32_t index, const engine::Vec3& pointOne, const engine::Vec3& pointTwo);
    // Adds a point to the outline, unless it has this point.
    void SetArea(int32_t index, const engine::Vec3& point);
    void CleadLastPoint(int32_t index);
    void ClearList(int32_t index);
    void OnDrawGuides(engine::Guides& guides) override;
};

// Draws the map's box, and a cross in each cell where nobody can walk.
class MapObstacleGizmos : public engine::Component {
public:
    static void Describe(engine::Type<MapObstacleGizmos>& type);

    std::vector<uint8_t> MapPoints;      // one value for each cell, row by row along x; 0 where nobody can walk
    int32_t MapSizeX = 0, MapSizeZ = 0;  // in units
    int32_t X = 0, Z = 0;                // the size of the box
    float Size = 0;                      // the size of a cell

    void OnDrawGuides(engine::Guides& guides) override;
};

// Marks an object for the tools.
class MapMeshMono : public engine::Component {
public:
    static void Describe(engine::Type<MapMeshMono>& type) { type.Base<engine::Component>(); }
};

class DBTest : public engine::Component {
public:
    static void Describe(engine::Type<DBTest>& type) { type.Base<engine::Component>(); }
};

class EditPrefabPath : public engine::Component {
public:
    static void Describe(engine::Type<EditPrefabPath>& type) {
        type.Base<engine::Component>().Fields<&EditPrefabPath::prefabPath, &EditPrefabPath::npcName>();
    }
    std::string prefabPath, npcName;
};

// A node of a search over a grid, with the cost of the path to it and of the path on to the goal.
struct MapNode {
    enum PointType : int32_t { pass = 0, barrier = 1, none = 2 };

    MapNode(float x, float y) : mX(x), mY(y) {}
    int32_t allCost() const { return sCost + eCost; }

    float mX, mY;
    int32_t sCost = 0, eCost = 0;
    PointType Type = pass;
};

struct ArrayIndexes {
    std::vector<int32_t> indexes;
};

}  // namespace QEND
