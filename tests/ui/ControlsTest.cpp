// The small controls of panels, and the models that panels show.
#include "PanelWorld.h"
#include "core/BaseUITransformShow.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Raycaster.h"
#include "res/ResourceLoader.h"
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

TEST_F(Controls, BarGrowsSmoothlyAndShrinksAtOnce) {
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

TEST_F(Controls, StarIconsShowValueAndTier) {
    Begin("", {{"A.png", engine::files::ReadText("sample/content/Resources/UI/Panels.png")},
               {"A.atlas", R"({"texture": "A.png", "sprites": {"a": [0, 0, 1, 1], "b": [0, 0, 1, 1]}})", {"A.png"}},
               {"UI/Atlas/A.template",
                R"({"components": [{"class": "AtlasHolder", "Sprites": ["A.atlas:a", "A.atlas:b"]}]})",
                {"A.atlas"}}});
    auto* row = runtime.Create("row")->AddComponent<UIEquipStar>();
    row->mStartArr = Stars(5);
    row->IconList = {"A:a", "A:b"};
    const std::pair<int32_t, const char*> cases[] = {{0, "-----"}, {3, "aaa--"}, {7, "bbaaa"}, {11, "bbaaa"}};
    for (auto [value, icons] : cases) {
        row->SetCurValue(value);
        EXPECT_EQ(row->CurValue(), value);
        std::string shown;
        for (const auto& star : row->mStartArr) shown += star->Enabled() ? star->GetSprite()->Name() : "-";
        EXPECT_EQ(shown, icons) << value;
    }
}

// The guild's news stay open at a touch on their banner, and close at a touch beside it.
TEST_F(Controls, GuildNewsCloseOnTouchBesideBanner) {
    Begin("");
    auto* canvas = runtime.Create("canvas");
    canvas->AddComponent<engine::Canvas>();
    canvas->AddComponent<engine::Raycaster>();
    auto* banner = engine::Image::Make(&canvas->GetTransform(), "banner");
    banner->Owner().SetTag("levelupGuild");
    engine::Ref<engine::SceneObject> news = runtime.Create("news");
    news->AddComponent<LevelUpGuildTouch>();
    const engine::Vec2 bannerCenter = engine::RectTransform::GetOrConvert(banner->Owner()).MiddleOnScreen();
    auto touch = [&](engine::TouchPhase phase, engine::Vec2 position) {
        engine::Shared<engine::Input>().ReportTouch(0, phase, position);
        for (int frame = 0; frame < 3; ++frame) Step(0.02);
    };
    touch(engine::TouchPhase::Began, bannerCenter);
    touch(engine::TouchPhase::Ended, bannerCenter);
    EXPECT_TRUE(news);
    touch(engine::TouchPhase::Began, bannerCenter + engine::Vec2{90, 0});
    EXPECT_FALSE(news) << "beside it";
}

TEST_F(Controls, MagicKeyShowsLastRequestedModel) {
    Begin(R"(
        local row = {san_idle = "stand", posX = 0.0, posY = 2.0, posZ = 0.0, rotateX = 0.0, rotateY = 90.0, rotateZ = 0.0, showpower = 0}
        local function model(id, path)
            local copy = {id = id, skl = path}
            for name, value in pairs(row) do copy[name] = value end
            return copy
        end
        ConfigData = {NpcConfig = {Model = {model(1, "Key"), model(2, "Missing"), model(3, "Lamp"), model(4, "Bell")}}}
    )",
          {{"Key.template", "{}"},
           {"Lamp.template", "{}"},
           {"Bell.template", "{}"},
           {"Rig.template", R"({"children": [{"name": "Camera", "components": [{"class": "Camera"}]},
                                             {"name": "modelParent"}]})"}});
    auto makeDrag = [&] {
        auto* drag = runtime.Create("image")->AddComponent<MagicKeyDrag>();
        drag->modelParentPath = "Rig";
        return drag;
    };
    std::string finishedModels;
    auto requestModel = [&](MagicKeyDrag* drag, int32_t id) {
        drag->SetModel(id, 1, [&finishedModels, id] { finishedModels += std::to_string(id); });
    };
    auto modelsOf = [](const MagicKeyDrag* drag) {
        std::string names;
        for (const engine::SceneObject* child : drag->modelParent->Children()) names += child->Name() + " ";
        return names;
    };

    // Only the model that was asked for last appears, as the rig was still loading before.
    MagicKeyDrag* drag = makeDrag();
    for (int32_t id : {3, 1}) requestModel(drag, id);
    Settle();
    EXPECT_EQ(finishedModels, "1");
    EXPECT_EQ(modelsOf(drag), "Key(Clone) ");
    EXPECT_FLOAT_EQ(drag->modelParent->GetTransform().LocalPosition().y, 2);

    // A model that can't be loaded changes nothing, however often it is asked for. A request also replaces one whose
    // model is still loading.
    for (int32_t id : {2, 2}) {
        requestModel(drag, id);
        Settle();
        EXPECT_EQ(drag->preCreatureDisplayId, 1);
        EXPECT_EQ(modelsOf(drag), "Key(Clone) ");
    }
    for (int32_t id : {3, 1, 4}) requestModel(drag, id);
    Settle();
    EXPECT_EQ(finishedModels, "114");
    EXPECT_EQ(modelsOf(drag), "Bell(Clone) ");

    // An effect that is removed while it loads doesn't appear any more.
    CoreEntry::gResLoader()->ClearPrefabs();
    loads->Clear();
    drag->AddPfxAsync("Lamp");
    drag->DestroyPfx();
    drag->AddPfxAsync("Key");
    Settle();
    ASSERT_TRUE(drag->mObjPfx);
    EXPECT_EQ(drag->mObjPfx->Name(), "Key");
    EXPECT_EQ(drag->mObjPfx->Parent()->Children().size(), 1u);

    MagicKeyDrag* other = makeDrag();
    requestModel(other, 1);
    Settle();
    const float height = drag->CameraObj->GetTransform().LocalPosition().y;
    EXPECT_NE(other->CameraObj->GetTransform().LocalPosition().y, height);

    // The camera stays on for a moment, as another model may follow. A model that is still loading doesn't appear any
    // more.
    requestModel(drag, 3);
    drag->RemoveModel();
    EXPECT_TRUE(drag->CameraObj->ActiveSelf());
    Settle();
    EXPECT_EQ(modelsOf(drag), "");
    EXPECT_FALSE(drag->CameraObj->ActiveSelf());

    // A closed panel leaves nothing behind, and its place is free for the next one.
    CoreEntry::gResLoader()->ClearPrefabs();
    const size_t objects = runtime.ObjectCount();
    MagicKeyDrag* closed = makeDrag();
    requestModel(closed, 3);
    runtime.DestroyNow(&closed->Owner());
    Settle();
    EXPECT_EQ(runtime.ObjectCount(), objects);
    runtime.DestroyNow(&drag->Owner());
    MagicKeyDrag* next = makeDrag();
    requestModel(next, 1);
    Settle();
    EXPECT_FLOAT_EQ(next->CameraObj->GetTransform().LocalPosition().y, height);
}

TEST_F(Controls, GraphicsAreOffWhileTheirPartIsHidden) {
    Begin("");
    // The object, its child, and below that a canvas with an image.
    auto* part = runtime.Create("part")->AddComponent<BaseUITransformShow>();
    engine::SceneObject* innermost = &part->Owner();
    for (const char* name : {"child", "canvas", "image"}) {
        engine::SceneObject* child = runtime.Create(name);
        child->GetTransform().SetParent(&innermost->GetTransform(), false);
        innermost = child;
    }
    auto* canvas = innermost->Parent()->AddComponent<engine::Canvas>();
    auto* image = innermost->AddComponent<engine::Image>();
    auto disabled = [&] { return std::pair(!canvas->Enabled(), !image->Enabled()); };
    part->SetRendereActive(false);
    EXPECT_FALSE(part->IsSetRender(false));
    EXPECT_LT(part->GetTransform().LocalPosition().z, -1000);
    for (int i = 0; i < 6; ++i) Step(0.01);
    EXPECT_EQ(disabled(), std::pair(true, true));
    part->SetRendereActive(true);
    Step(0.01);
    EXPECT_EQ(disabled(), std::pair(false, false));
    EXPECT_FLOAT_EQ(part->GetTransform().LocalPosition().z, 0);
    // A component that was switched off by something else stays off.
    image->SetEnabled(false);
    for (bool visible : {false, true}) {
        part->SetRendereActive(visible);
        for (int i = 0; i < 6; ++i) Step(0.01);
    }
    EXPECT_EQ(disabled(), std::pair(false, true));
    image->SetEnabled(true);

    // The object is hidden again while it is still looking for the components below it.
    auto* hasty = runtime.Create("hasty")->AddComponent<BaseUITransformShow>();
    part->Owner().Children()[0]->GetTransform().SetParent(&hasty->GetTransform(), false);
    for (bool visible : {false, true, false}) {
        hasty->SetRendereActive(visible);
        Step(0.01);
    }
    for (int i = 0; i < 6; ++i) Step(0.01);
    EXPECT_EQ(disabled(), std::pair(true, true));
}

}  // namespace
}  // namespace QEND
