// Where things are: skill areas, rays to ground, walls and monsters, the server's units, and trees of objects.
#include <gmock/gmock.h>

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventParameter.h"
#include "engine/host/HostError.h"
#include "engine/host/ScriptedHost.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/ui/CanvasGroup.h"
#include "motion/BaseTool.h"

namespace QEND {
namespace {

using namespace std::string_literals;
using engine::SceneObject;
using engine::Transform;
using engine::Vec3;
using testing::ElementsAre;

// Offers a runtime with the hub's tool object, and helpers that build small scenes of named
// objects and boxes.
class ToolFunctions : public testing::Test {
protected:
    SceneObject* CreateObject(const char* name, SceneObject* parent = nullptr) {
        SceneObject* made = runtime.Create(name);
        if (parent) made->GetTransform().SetParent(&parent->GetTransform(), false);
        return made;
    }
    // The position is the middle of the box and the size its full extent: a middle at y = 1 with a
    // height of 2 spans 0 to 2. The object is named after its layer.
    SceneObject* CreateBox(const char* layer, const Vec3& middle, const Vec3& size) {
        SceneObject* box = CreateObject(layer);
        box->SetLayer(engine::LayerNumber(layer));
        box->GetTransform().SetPosition(middle);
        box->AddComponent<engine::BoxCollider>()->SetSize(size);
        return box;
    }

    engine::Runtime runtime;
    // Has to follow the runtime, because members are initialized in the order of their declaration
    // and the hub is asked for the tool here.
    BaseTool& tool = *CoreEntry::gBaseTool();
};

TEST_F(ToolFunctions, SectorHitsDependOnAngleAndReach) {
    struct Row {
        const char* what;
        float facing, angle, radius;
        Vec3 target;
        float body;
        bool hit;
    };
    // The angle is the full opening, so 60 reaches 30 degrees to either side, and height is
    // ignored. The target at (3, 3) lies at 45 degrees, about 4.24 away and 1.1 beside the edge: a
    // body of 0.1 misses, one of 1.2 reaches in. At a distance of 5.5 a body of 0.5 merely touches
    // the radius of 5, which is no hit.
    const Row rows[] = {
        {"ahead", 0, 60, 5, {0, 9, 4}, 0.5f, true},
        {"behind", 0, 60, 5, {0, 0, -4}, 0.5f, false},
        {"the turn counts", 90, 60, 5, {4, 0, 0}, 0.5f, true},
        {"just too far", 0, 60, 5, {0, 0, 5.5f}, 0.5f, false},
        {"its body reaches in", 0, 60, 5, {0, 0, 5.4f}, 0.5f, true},
        {"beside the sector", 0, 60, 5, {3, 0, 3}, 0.1f, false},
        {"beside, but wide", 0, 60, 5, {3, 0, 3}, 1.2f, true},
        {"around the source", 0, 10, 5, {0, 0, -0.5f}, 1, true},
        {"nearly all around", 0, 350, 5, {0.1f, 0, -4}, 0.5f, true},
    };
    for (const Row& row : rows) {
        EXPECT_EQ(tool.PointInFunXZ({}, {0, row.facing, 0}, row.angle, row.radius, row.target, row.body), row.hit)
            << row.what;
    }
    // Circles that just touch don't overlap: the distance 3 equals 2 + 1. The height of 5 plays no
    // part.
    EXPECT_FALSE(tool.IsPointInCircleXZ({}, {3, 5, 0}, 2, 1));
    EXPECT_TRUE(tool.IsPointInCircleXZ({}, {2.9f, 5, 0}, 2, 1));
}

TEST_F(ToolFunctions, RectanglesDetectPointsAndCircles) {
    struct Row {
        Vec3 target;
        bool point, circle;  // the circle has radius 1
    };
    // The rectangle is 10 long and 4 wide, and points towards positive x.
    for (const Row& row : {Row{{5, 3, 0}, true, true}, Row{{-0.5f, 0, 0}, false, false}, Row{{9, 0, 1.9f}, true, true},
                           Row{{10.5f, 0, 0}, false, true}, Row{{5, 0, 2.5f}, false, true},
                           Row{{5, 0, -3.1f}, false, false}, Row{{11.5f, 0, 0}, false, false}}) {
        // The second origin shows that the target is taken relative to the source and not to the
        // world.
        for (const Vec3& from : {Vec3(), Vec3{900, 0, -700}}) {
            EXPECT_EQ(tool.IsPointInRectangleXZ(from, {0, 90, 0}, 10, 4, from + row.target), row.point)
                << row.target.x << " from " << from.x;
        }
        // This function takes a direction instead of angles; (1, 0, 0) is the same as a turn by
        // 90. The half width is 2, so a circle at z = 2.5 overlaps by its radius of 1 and one at
        // -3.1 doesn't. The start of the rectangle isn't widened this way: a middle at x = -0.5 is
        // no hit.
        EXPECT_EQ(tool.IsCircleInRectangleXZ({}, {1, 0, 0}, 10, 4, row.target, 1), row.circle) << row.target.x;
    }
    // A point on an edge is inside. The second point fails because x + z is 2.1, beyond the
    // slanted edge at 2.
    EXPECT_TRUE(tool.IsInTriangle({1.001f, 0, 0}, {0, 0, 0}, {2, 0, 0}, {0, 0, 2}));
    EXPECT_FALSE(tool.IsInTriangle({1, 0, 1.1f}, {0, 0, 0}, {2, 0, 0}, {0, 0, 2}));
}

TEST_F(ToolFunctions, RaysFindGroundWallsAndMonsters) {
    // The ground's top is at y = 2 and it ends at 10 in x and z. The wall's near face is at z =
    // 5.5, and the monster's box stands before it from 2.5 to 3.5.
    CreateBox("ground", {0, 1, 0}, {20, 2, 20});
    CreateBox("wall", {0, 3, 6}, {20, 10, 1});
    SceneObject* part = CreateBox("monster", {0, 3, 3}, {1, 4, 1});
    SceneObject* monster = CreateObject("body");
    monster->GetTransform().SetPosition({0.25f, 2, 3});
    part->GetTransform().SetParent(&monster->GetTransform());

    EXPECT_NEAR(tool.GetGroundPoint({1, 5, 1}).y, 2, 1e-3);
    // Beyond the ground there is no hit, and the result is the zero vector.
    EXPECT_EQ(tool.GetGroundPoint({50, 5, 1}), Vec3());
    // The height given in the point doesn't matter, even when it is below the ground.
    EXPECT_NEAR(CommonTools::GetTerrainHeight(Vec3{1, -50, 1}), 2, 1e-2);
    EXPECT_EQ(CommonTools::GetTerrainHeight(engine::Vec2{0, 30}), 0);
    EXPECT_TRUE(tool.IsGroundDown({0, 1.9f, 0}));
    EXPECT_FALSE(tool.IsGroundDown({0, 4, 0}));
    EXPECT_TRUE(tool.IsAboveTheGround({0, 20, 0}));
    EXPECT_FALSE(tool.IsAboveTheGround({0, 28, 0}));
    // The first vector is a direction whose length doesn't count, and the last number is the
    // reach: 6 gets to the face at 5.5, 5 doesn't. The monster's box in between is no wall and is
    // passed over.
    EXPECT_TRUE(tool.IsWallPoint({0, 0, 9}, {0, 4, 0}, 6));
    EXPECT_FALSE(tool.IsWallPoint({0, 0, 9}, {0, 4, 0}, 5));

    // The result is the position of the monster's body, not the spot where the ray meets its part.
    // Without a monster on the way, the target point comes back.
    EXPECT_EQ(tool.GetMonsterHitPoint({0, 3, 0}, {0, 3, 5}), (Vec3{0.25f, 2, 3}));
    EXPECT_EQ(tool.GetMonsterHitPoint({5, 3, 0}, {5, 3, 5}), (Vec3{5, 3, 5}));
    // Here the struck part itself is returned, not the body above it.
    EXPECT_EQ(tool.GetActorRaycast({0, 3, 0}, {0, 3, 5}, AT_MECHANICS), part);
    EXPECT_EQ(tool.GetActorRaycast({0, 3, 0}, {0, 3, 5}, AT_BOSS), nullptr);
    EXPECT_EQ(tool.GetActorRaycast({0, 3, 0}, {0, 3, 5}, AT_NPC), nullptr);
}

TEST_F(ToolFunctions, ParsesColorsChecksRangesAndCountsIds) {
    EXPECT_EQ(BaseTool::FormatColor("255,0,128"), (engine::Color{1, 0, 128 / 255.0f, 1}));
    EXPECT_EQ(BaseTool::FormatColor("x"), (engine::Color{1, 1, 1, 1}));
    EXPECT_FALSE(BaseTool::CheckValid(std::nanf(""), 0, 1));
    EXPECT_TRUE(BaseTool::CheckValid(1, 1, 1));
    EXPECT_EQ(tool.GetIntQueueValue(), 1);
    // The static instance and the hub's tool share one counter, so the ids continue.
    EXPECT_EQ(BaseTool::instance()->GetIntQueueValue(), 2);
}

TEST_F(ToolFunctions, ServerUnitsAndTextsAreConverted) {
    // Written as a product because the comparison is exact: in float, 1500 * 0.001f isn't quite
    // 1.5.
    EXPECT_EQ(CommonTools::ServerPosToClient(1500, -2500), (Vec3{1500 * 0.001f, 0, -2.5f}));
    // The server sends thousandths of a radian: 1.571 * 57.29578 is 90.01167 degrees.
    EXPECT_NEAR(CommonTools::ServerDirToClient(1571).y, 90.01167f, 1e-4);
    // The s suffix keeps the zero byte and what follows it in the text; the conversion stops at
    // that byte.
    EXPECT_EQ(CommonTools::BytesToString("AB\0C"s), "AB");
    EXPECT_EQ(CommonTools::BytesToString2("xAB\0C"s, 1, 4), "AB");
    EXPECT_EQ(CommonTools::BytesToString2("ABCD", 1, 2), "BC");
    EXPECT_EQ(CommonTools::BytesToString2("\0A"s, 0, 2), "");
    // Bytes 2 to 4 are asked for, but the text ends with byte 3.
    EXPECT_THROW(CommonTools::BytesToString2("ABCD", 2, 3), std::out_of_range);
    EXPECT_TRUE(CommonTools::IsEventMsgNull(nullptr));
    EXPECT_TRUE(CommonTools::IsEventMsgNull(EventParameter::Get().Get()));
}

TEST_F(ToolFunctions, ObjectsAreFoundByNameInTree) {
    SceneObject *root = CreateObject("root"), *first = CreateObject("first", root), *deep = CreateObject("same", first);
    SceneObject* near = CreateObject("same", root);
    const Transform& top = root->GetTransform();
    EXPECT_EQ(CommonTools::DeepFindChild(top, "same"), &deep->GetTransform()) << "depth first";
    // The search covers descendants only, whereas FindChildTransform below also accepts the
    // starting object.
    EXPECT_EQ(CommonTools::DeepFindChild(top, "root"), nullptr);
    EXPECT_EQ(CommonTools::FindComponentInParentDeepSearch(deep->GetTransform(), "root"), &top);
    EXPECT_EQ(CommonTools::FindComponentInParentDeepSearch(top, "root"), nullptr);
    auto* box = near->AddComponent<engine::BoxCollider>();
    EXPECT_EQ(CommonTools::FindComponent<engine::BoxCollider>(top, "same"), box);
    EXPECT_EQ(CommonTools::FindComponent<engine::BoxCollider>(top, "first/same"), nullptr);
    // The deeper object of this name has no collider, and the search goes on to the one that has.
    EXPECT_EQ(CommonTools::FindComponentDeepSearch<engine::BoxCollider>(top, "same"), box);
    EXPECT_EQ(tool.FindChildTransform(*root, "root"), &top);
    near->SetActive(false);
    // The deep search skips inactive objects, while GetARequiredComponent still finds the collider
    // on one.
    EXPECT_EQ(CommonTools::FindComponentDeepSearch<engine::BoxCollider>(top, "same"), nullptr);
    EXPECT_EQ(CommonTools::GetARequiredComponent<engine::BoxCollider>(near), box);
    EXPECT_EQ(CommonTools::GetARequiredComponent<engine::BoxCollider>(nullptr), nullptr);
}

TEST_F(ToolFunctions, ReshownObjectReturnsToItsPlace) {
    Transform& transform = CreateObject("panel")->GetTransform();
    auto* group = transform.Owner().AddComponent<engine::CanvasGroup>();
    transform.SetLocalPosition({1, 2, 3});
    CommonTools::SetSubRenderActive(transform, false);
    EXPECT_FALSE(CommonTools::IsRenderActive(transform));
    EXPECT_EQ(group->alpha, 0);
    CommonTools::SetSubRenderActive(transform, true);
    EXPECT_TRUE(CommonTools::IsRenderActive(transform));
    // Showing it again restores x and y but sets z to 0.
    EXPECT_EQ(transform.LocalPosition(), (Vec3{1, 2, 0}));
}

TEST_F(ToolFunctions, LayersChangeForNamedObjects) {
    SceneObject *hero = CreateObject("Hero"), *body = CreateObject("Body", hero),
                *effect = CreateObject("Effect_Glow", body);
    auto layers = [&] { return std::vector{hero->Layer(), body->Layer(), effect->Layer()}; };
    const int32_t main = engine::LayerNumber("mainplayer"), effects = engine::LayerNumber("effect");
    CommonTools::SetLayer(hero, main, {});
    EXPECT_THAT(layers(), ElementsAre(0, 0, 0));
    CommonTools::SetLayer(hero, main, {"Body"});
    // Hero isn't in the list and keeps its layer. The effect isn't either, but as a child of Body
    // it gets the effect layer instead of the given one.
    EXPECT_THAT(layers(), ElementsAre(0, main, effects));
    CommonTools::SetlayerUI(hero->GetTransform(), false);
    EXPECT_FALSE(CommonTools::IsUIActive(effect->GetTransform()));
    CommonTools::HideChild(hero->GetTransform());
    EXPECT_FALSE(body->ActiveSelf());
    CommonTools::CleanUpChild(hero->GetTransform());
    // The children are gone after a step, so the count is taken only then.
    runtime.Step(0.1);
    EXPECT_EQ(hero->GetTransform().ChildCount(), 0);
}

TEST_F(ToolFunctions, VersionCodeComesFromPackageInfo) {
    // Without a host to ask, the call throws instead of returning a default.
    EXPECT_THROW(CommonTools::GetVersionCode(), engine::HostError);
    auto host = engine::ScriptedHost::Start(engine::Shared<engine::Host>(), R"({
        "activity": "Main",
        "classes": {
            "Main": {"getApplicationContext": {"object": "Context"}},
            "Context": {"getPackageManager": {"object": "Packages"}, "getPackageName": {"result": "our.game"}},
            "Packages": {"getPackageInfo": {"object": "Info"}},
            "Info": {"versionCode": {"result": 42}}
        }
    })");
    // The answer comes through a chain: activity, context, package manager, package info, version
    // code. A link missing from the script above would break it.
    EXPECT_EQ(CommonTools::GetVersionCode(), 42);
    auto asked = std::ranges::find(host->Calls(), "getPackageInfo", &engine::ScriptedHost::Call::method);
    ASSERT_NE(asked, host->Calls().end());
    EXPECT_THAT(asked->arguments, ElementsAre("our.game", 0));
}

TEST_F(ToolFunctions, AppendedFilesStayInGameFolder) {
    engine::TempFolder folder;
    // The game folder lies one level below the temporary one, so even a file written by way of
    // "../" would be removed with the test's folder.
    engine::Shared<engine::Folders>().persistent = folder / "mine";
    engine::files::CreateFolder(folder / "mine");
    CommonTools::Append2File("notes.txt", "one");
    CommonTools::Append2File("notes.txt", "two");
    EXPECT_EQ(engine::files::ReadText(folder / "mine/notes.txt"), "one\ntwo\n");
    EXPECT_THROW(CommonTools::Append2File("../notes.txt", "three"), engine::FileError);
}

}  // namespace
}  // namespace QEND
