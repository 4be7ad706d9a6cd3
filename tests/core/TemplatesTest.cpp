// Copies of packed templates by their paths.
#include "core/CommonTools.h"
#include "engine/physics/Layers.h"
#include "res/PackedContent.h"
#include "res/sgUtils.h"

namespace QEND {
namespace {

class Templates : public PackedContent {};

TEST_F(Templates, CopiesAreAttachedToTheirParent) {
    Pack({{"UI/Prefabs/Hero/Hero.template",
           R"({"name": "Hero", "active": false, "position": [1, 2, 3], "rotation": [0, 30, 0]})"},
          {"Prefabs/Box.template", R"({"name": "Box", "position": [1, 2, 3]})"}});
    engine::SceneObject* parent = runtime.Create("parent");
    parent->GetTransform().SetPosition({5, 0, 0});
    parent->GetTransform().SetAngles({0, 90, 0});
    engine::SceneObject* hero = CommonTools::AddSubChild(parent, "UI/Prefabs/Hero/Hero");
    ASSERT_NE(hero, nullptr);
    EXPECT_EQ(hero->Name(), "Hero");
    // The copy is active although its template isn't.
    EXPECT_TRUE(hero->ActiveInHierarchy());
    // The template's position is dropped, so the copy sits at its parent, but its rotation is
    // kept: 90 + 30 is 120.
    EXPECT_EQ(hero->GetTransform().Position(), (engine::Vec3{5, 0, 0}));
    EXPECT_NEAR(hero->GetTransform().Angles().y, 120, 0.01f);
    EXPECT_EQ(CommonTools::AddSubChild(parent, "UI/Prefabs/Hero/None"), nullptr);

    // Neither the null parent nor the unknown name may throw. The count of two below is made up of
    // Hero and Box.
    sgUtils::CreatePrefabAndAttachParent(nullptr, "None");
    sgUtils::CreatePrefabAndAttachParent(parent, "Box");
    ASSERT_EQ(parent->Children().size(), 2u);
    EXPECT_EQ(parent->Children()[1]->GetTransform().LocalPosition(), engine::Vec3());
    // Asking for an unknown template directly throws, unlike AddSubChild, which returns null.
    EXPECT_THROW(sgUtils::GetInstance("None"), engine::ObjectDestroyed);
}

TEST_F(Templates, ShadowCastingPartsGetPlayerLayer) {
    // Model 7 names two parts, separated by #, of which only Head exists in this tree. Model 8 has
    // an entry without castShadow, and 9 has no entry; both must leave the layers alone.
    Pack({{"Lua/main.lua", "ConfigData = {NpcConfig = {Model = {[7] = {castShadow = 'Body#Head'}, [8] = {}}}}"}});
    engine::SceneObject* hero = runtime.Create("Hero");
    engine::SceneObject* head = runtime.Create("Head");
    head->GetTransform().SetParent(&hero->GetTransform());
    for (int32_t model : {8, 9}) CommonTools::SetMainLayer(hero, model);
    EXPECT_EQ(head->Layer(), 0);
    CommonTools::SetMainLayer(hero, 7);
    EXPECT_EQ(head->Layer(), engine::LayerNumber("mainplayer"));
    // The root isn't named in castShadow, so it keeps its layer.
    EXPECT_EQ(hero->Layer(), 0);
}

}  // namespace
}  // namespace QEND
