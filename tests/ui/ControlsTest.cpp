// The small controls of panels, and the models that panels show.
#include "PanelWorld.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "ui/MagicKeyDrag.h"
#include "ui/SmallControls.h"

namespace QEND {
namespace {

class Controls : public PanelWorld {
protected:
    std::vector<engine::Ref<engine::Image>> Stars(int count) {
        std::vector<engine::Ref<engine::Image>> stars;
        for (int i = 0; i < count; ++i) stars.push_back(runtime.Create("star")->AddComponent<engine::Image>());
        return stars;
    }
};

TEST_F(Controls, BarsMoveUpAndJumpDown) {
    Begin("");
    auto* slider = runtime.Create("bar")->AddComponent<CommonProgressSlider>();
    slider->Image = runtime.Create("fill")->AddComponent<engine::Image>();
    slider->SetValue(0.2f, 0.8f);
    for (int i = 0; i < 10; ++i) Step(0.1);
    EXPECT_NEAR(slider->Image->FillAmount(), 0.5f, 0.04f);
    for (int i = 0; i < 15; ++i) Step(0.1);
    EXPECT_FLOAT_EQ(slider->Image->FillAmount(), 0.8f);
    slider->SetValue(0.8f, 0.2f);
    Step(0.1);
    EXPECT_FLOAT_EQ(slider->Image->FillAmount(), 0.2f);
}

TEST_F(Controls, TiersOfStars) {
    Begin("");
    auto* row = runtime.Create("row")->AddComponent<UIEquipStar>();
    row->mStartArr = Stars(5);
    row->IconList = {"A:a", "A:b", "A:c"};
    auto lit = [&] { return std::ranges::count_if(row->mStartArr, [](const auto& star) { return star->Enabled(); }); };
    const std::pair<int32_t, int> cases[] = {{0, 0}, {3, 3}, {7, 5}, {16, 5}};
    for (auto [value, count] : cases) {
        row->SetCurValue(value);
        EXPECT_EQ(row->CurValue(), value);
        EXPECT_EQ(lit(), count) << value;
    }
}

TEST_F(Controls, AModelStandsUntilTheNextOneIsThere) {
    Begin(R"(
        ConfigData = {NpcConfig = {Model = {
            [1] = {id = 1, skl = "Key", san_idle = "stand", posY = 2.0, posX = 0.0, posZ = 0.0,
                   rotateX = 0.0, rotateY = 90.0, rotateZ = 0.0, showpower = 0},
            [2] = {id = 2, skl = "Missing", san_idle = "stand", showpower = 0}}}}
    )",
          {{"Key.template", "{}"},
           {"Rig.template", R"({"children": [{"name": "Camera", "components": [{"class": "Camera"}]},
                                             {"name": "modelParent"}]})"}});
    auto* drag = runtime.Create("image")->AddComponent<MagicKeyDrag>();
    drag->modelParentPath = "Rig";
    int done = 0;
    drag->SetModel(1, 1, [&] { ++done; });
    ASSERT_TRUE(drag->modelParent);
    EXPECT_EQ(drag->modelParent->GetTransform().ChildCount(), 1);
    EXPECT_FLOAT_EQ(drag->modelParent->GetTransform().LocalPosition().y, 2);
    drag->SetModel(2, 1, [&] { ++done; });
    EXPECT_EQ(drag->preCreatureDisplayId, 1);  // what cannot be had changes nothing
    EXPECT_EQ(drag->modelParent->GetTransform().ChildCount(), 1);
    EXPECT_EQ(done, 1);

    auto* other = runtime.Create("another")->AddComponent<MagicKeyDrag>();
    other->modelParentPath = "Rig";
    other->SetModel(1, 1, nullptr);
    EXPECT_NE(other->CameraObj->GetTransform().LocalPosition().y, drag->CameraObj->GetTransform().LocalPosition().y);

    drag->RemoveModel();
    EXPECT_TRUE(drag->CameraObj->ActiveSelf());
    for (int i = 0; i < 4; ++i) Step(0.05);
    EXPECT_FALSE(drag->CameraObj->ActiveSelf());
}

}  // namespace
}  // namespace QEND
