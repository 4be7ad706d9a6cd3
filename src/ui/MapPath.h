// Draws a path as dots, by repeating the picture of the graphic on its object along a list of points, for scripts.
#pragma once

#include "engine/ui/MeshEffect.h"

namespace QEND {

class MapPath : public engine::MeshEffect {
public:
    static void Describe(engine::Type<MapPath>& type);

    float PointSize = 20;      // size of the dots at the points
    float MiddleRatio = 0.8f;  // size of the dots in between, as a share of PointSize
    float MaxGap = 30;         // largest distance between two dots
    std::vector<engine::Vec2> PointList;

    void SetPath(const std::vector<engine::Vec2>& path);
    void ClearPath() { SetPath({}); }
    void ModifyMesh(engine::UiMesh& mesh) override;
    // Appends a dot with its centre at `center` to `allv`, drawn like `pointv`.
    static void AddPointVertex(const engine::Vec2& center, float halfSize, const engine::UiMesh& pointv,
                               engine::UiMesh& allv);
};

}  // namespace QEND
