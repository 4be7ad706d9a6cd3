/*
 * Collects the debug lines that two scene components draw, one for map areas and one for an
 * obstacle grid, and checks their number and place. Both sit on one object, so the area's outline
 * is cleared before the grid's lines are counted.
 */
#include "scene/MapGuides.h"

#include <gtest/gtest.h>

#include "engine/diagnostics/Guides.h"
#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"

namespace QEND {

TEST(MapGuides, DrawAreaOutlinesAndMarkedCells) {
    engine::Runtime runtime;
    auto* object = runtime.Create("map");
    auto* area = object->AddComponent<MonsterMapArea>();
    area->SetArea(3, {0, 0, 0}, {2, 4, 6});
    EXPECT_EQ(area->points[3], (engine::Vec3{1, 3, 3}));
    area->SetArea(2, {1, 0, 0});
    EXPECT_TRUE(engine::Guides::CollectAll().Lines().empty());  // only list 1 is an outline
    for (engine::Vec3 corner : {engine::Vec3{1, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 0, 2}}) area->SetArea(1, corner);
    EXPECT_EQ(engine::Guides::CollectAll().Lines().size(), 4);
    area->ClearList(1);

    auto* grid = object->AddComponent<MapObstacleGizmos>();
    grid->MapSizeX = 10;
    grid->MapSizeZ = 4;
    grid->Size = 2;
    // A width of 10 with cells of 2 makes rows of five: index 7 is column 2, row 1, so its lines
    // centre on (4, 0, 2).
    grid->MapPoints.assign(10, 1);
    grid->MapPoints[7] = 0;
    const auto guides = engine::Guides::CollectAll();
    ASSERT_EQ(guides.Lines().size(), 2);
    EXPECT_EQ((guides.Lines()[0].from + guides.Lines()[0].to) * 0.5f, (engine::Vec3{4, 0, 2}));
    EXPECT_TRUE(guides.Boxes().empty());
}

}  // namespace QEND
