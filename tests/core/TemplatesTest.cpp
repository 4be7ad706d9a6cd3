// Copies of packed templates by their paths.
#include "core/CommonTools.h"
#include "core/sgUtils.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

class Templates : public PackedContent {};

TEST_F(Templates, CopiesStandInTheirParent) {
    Pack({{"UI/Prefabs/Hero/Hero.template", R"({"name": "Hero", "active": false, "position": [1, 2, 3]})"},
          {"Prefabs/Box.template", R"({"name": "Box", "position": [1, 2, 3]})"}});
    engine::SceneObject* parent = runtime.Create("parent");
    parent->GetTransform().SetPosition({5, 0, 0});
    engine::SceneObject* hero = CommonTools::AddSubChild(parent, "UI/Prefabs/Hero/Hero");
    ASSERT_NE(hero, nullptr);
    EXPECT_EQ(hero->Name(), "Hero");
    EXPECT_TRUE(hero->ActiveInHierarchy());
    EXPECT_EQ(hero->GetTransform().Position(), (engine::Vec3{5, 0, 0}));
    EXPECT_EQ(CommonTools::AddSubChild(parent, "UI/Prefabs/Hero/None"), nullptr);

    sgUtils::CreatePrefabAndAttachParent(nullptr, "None");
    sgUtils::CreatePrefabAndAttachParent(parent, "Box");
    ASSERT_EQ(parent->Children().size(), 2u);
    EXPECT_EQ(parent->Children()[1]->GetTransform().LocalPosition(), engine::Vec3());
    EXPECT_THROW(sgUtils::GetInstance("None"), engine::ObjectDestroyed);
}

}  // namespace
}  // namespace QEND
