// Components that animate the materials of effects, the speed of the game, and groups of the UI.
#include <gmock/gmock.h>

#include "core/CoreEntry.h"
#include "core/TimeMgr.h"
#include "engine/object/Runtime.h"
#include "engine/render/MeshRenderer.h"
#include "fx/CopyFBCamera.h"
#include "fx/EffectMaterialScript.h"
#include "fx/EffectsInUi.h"
#include "fx/TextureAnimators.h"
#include "fx/TimeSpeedAnimation.h"
#include "fx/Torchlight.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Material, engine::Shader, engine::Vec2, engine::Vec4;
using testing::ElementsAre;

// Runs animating components in a bare runtime, without a window, and reads back what they have
// written to materials, cameras, the time scale or a canvas group. The usual path is to add a
// component to a hidden object, set its fields, switch the object on so that its hooks see those
// fields, and step the clock by a fixed time. Switching off, on again or destroying then shows
// whether a component restores what it has changed.
class Animators : public testing::Test {
protected:
    Animators() { AddGameTypes(runtime.Types()); }

    // Adds the component to a hidden object: its hooks run once a test shows that.
    template <class T>
    T* AddHidden() {
        engine::SceneObject* object = runtime.Create("effect");
        object->SetActive(false);
        auto* renderer = object->AddComponent<engine::MeshRenderer>();
        // The renderer and its material come before the tested component, which works on them. A
        // fresh material for each call keeps objects from changing one another.
        renderer->SetSharedMaterial(engine::New<Material>(Shader::Find("Unlit")));
        return object->AddComponent<T>();
    }

    engine::Runtime runtime;
};

TEST_F(Animators, SpriteSheetPlaysOnceFromTopLeft) {
    using E = EffectMaterialScript;
    auto* effect = AddHidden<E>();
    effect->AlphaBlendShader = Shader::Find("Unlit/Transparent");
    effect->maskTex = engine::New<engine::Texture>(1, 1);
    effect->color.a = 0.5f;
    effect->layer = E::LayerMode::Back;
    effect->tileCol = 4;
    effect->tileRow = 2;
    // A little less than the step of 0.1, so that each step after the first shows the next of the
    // 4 * 2 = 8 tiles.
    effect->seqValue = 0.09f;
    effect->once = true;
    effect->Owner().SetActive(true);
    EXPECT_EQ(effect->material->Queue(), 3001);
    EXPECT_THAT(effect->material->Keywords(), ElementsAre("MASK_ON"));
    std::vector<float> shownTiles;
    for (int i = 0; i < 10; ++i) {
        runtime.Step(0.1);
        Vec4 tile = effect->material->GetVector("_UVTile");
        // Turns the offset back into a tile number, counted from the top left, though y grows
        // upwards. Tile 5 has x 0.25 and y 0: 0.25 * 4 + (1 - 0) * 4 = 5. An alpha of 0 means
        // hidden, noted as -1.
        shownTiles.push_back(effect->material->MainColor().a == 0 ? -1 : tile.x * 4 + (1 - tile.y * 2) * 4);
    }
    EXPECT_THAT(shownTiles, ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, -1, -1));
    effect->Owner().SetActive(false);
    effect->Owner().SetActive(true);
    runtime.Step(0.01);
    EXPECT_EQ(effect->material->MainColor().a, 0.5f) << "a pool has given it out again";
    // The component owns the material it has made: once its object is destroyed, this pointer must
    // test as empty.
    engine::Ptr<Material> material = effect->material;
    runtime.DestroyNow(&effect->Owner());
    EXPECT_FALSE(material);
}

TEST_F(Animators, SpriteSheetShowsFixedFrameAfterDelay) {
    using E = EffectMaterialScript;
    auto* effect = AddHidden<E>();
    effect->seqType = E::SeqType::FixedFrame;
    effect->tileCol = 4;
    effect->tileRow = 2;
    // Beyond the 8 tiles, so it wraps around: 9.7 counts as 9, and 9 - 8 = 1 is the second tile of
    // the top row, at x 0.25 and y 0.5.
    effect->seqValue = 9.7f;
    effect->delay = 0.25f;
    effect->Owner().SetActive(true);
    EXPECT_EQ(effect->material->MainColor().a, 0) << "not even in the picture of this frame";
    // Game time now stands still. The sprite can appear only because the delay counts the unscaled
    // length of the steps.
    runtime.SetTimeScale(0);
    std::vector<float> alphas;
    for (int i = 0; i < 6; ++i) {
        runtime.Step(0.1);
        alphas.push_back(effect->material->MainColor().a);
    }
    EXPECT_THAT(alphas, ElementsAre(0, 0, 0, 0, 1, 1)) << "by real time";
    EXPECT_EQ(effect->material->GetVector("_UVTile"), (Vec4{0.25f, 0.5f, 0.25f, 0.5f}));

    // Counts below 1 are taken as one column, so the tile keeps the full width of 1 and nothing is
    // divided by zero.
    for (int32_t count : {0, -3}) {
        effect->tileCol = count;
        runtime.Step(0.1);
        EXPECT_EQ(effect->material->GetVector("_UVTile").z, 1);
    }
    std::string key = effect->EncodePropertyLess();
    effect->mainTex = engine::New<engine::Texture>(1, 1);
    effect->mainTex->SetName(std::string(1000, 'x'));
    EXPECT_EQ(key.size(), 32u);
    EXPECT_NE(effect->EncodePropertyLess(), key);
}

TEST_F(Animators, TextureOffsetFollowsLoopCount) {
    struct Case {
        float loops, bSpeed;
        std::vector<float> offsets;  // after each half second
    };
    // With a LoopCount of 0 the offset starts over after reaching 1; with 1 it stays there. With 2
    // and a BYSpeed of -1 the second pass goes back down by 0.5 each half second. Halves are exact
    // as floats, so the lists can be compared directly.
    for (const Case& c :
         {Case{0, 0, {-0.5f, 0, 0.5f, 1, -0.5f, 0, 0.5f, 1}}, Case{1, 0, {-0.5f, 0, 0.5f, 1, 1, 1, 1, 1}},
          Case{2, -1, {-0.5f, 0, 0.5f, 1, 1, 0.5f, 0, -0.5f}}}) {
        SCOPED_TRACE(c.loops);
        auto* flow = AddHidden<OffsetChange>();
        flow->LoopCount = c.loops;
        flow->BYSpeed = c.bSpeed;
        flow->Owner().SetActive(true);
        const auto* renderer = flow->Owner().GetComponent<engine::MeshRenderer>();
        std::vector<float> offsets;
        for (size_t i = 0; i < c.offsets.size(); ++i) {
            runtime.Step(0.5);
            offsets.push_back(renderer->SharedMaterial()->TextureOffset("_MainTex").y);
        }
        EXPECT_EQ(offsets, c.offsets);
        flow->Owner().SetActive(false);
        flow->Owner().SetActive(true);
        EXPECT_EQ(renderer->SharedMaterial()->TextureOffset("_MainTex"), Vec2());
    }
}

// Two animators on one object move the same material, also when the renderer has got another one, as after the camera
// has looked through it.
TEST_F(Animators, TwoAnimatorsChangeTheSameMaterial) {
    auto* flow = AddHidden<OffsetChange>();
    flow->LoopCount = 0;
    auto* sheet = flow->Owner().AddComponent<EffectMaterialScript>();
    sheet->AlphaBlendShader = Shader::Find("Unlit/Transparent");
    sheet->seqType = EffectMaterialScript::SeqType::FixedFrame;
    sheet->tileCol = 4;
    flow->Owner().SetActive(true);
    auto* renderer = flow->Owner().GetComponent<engine::MeshRenderer>();
    for (float picture : {1.0f, 2.0f}) {
        sheet->seqValue = picture;
        const float before = renderer->SharedMaterial()->TextureOffset("_MainTex").y;
        runtime.Step(0.25);
        EXPECT_NE(renderer->SharedMaterial()->TextureOffset("_MainTex").y, before);
        EXPECT_EQ(renderer->SharedMaterial()->GetVector("_UVTile").x, picture / 4);
        // The second round runs on this copy. An animator that had kept a pointer to the earlier
        // material would change one that is no longer shown, and the checks would fail.
        renderer->SetSharedMaterial(renderer->SharedMaterial()->Copy());
    }
}

TEST_F(Animators, TimeScaleIsRestoredWhenEffectEnds) {
    auto* speed = AddHidden<TimeSpeedAnimation>();
    auto scale = [&] { return CoreEntry::gTimeMgr()->TimeScale(); };
    speed->Owner().SetActive(true);
    speed->IsTakeEffect = true;
    // A speed of 0 is not applied: the scale stays at 1.
    speed->Speed = 0;
    runtime.Step(0.1);
    EXPECT_EQ(scale(), 1);
    speed->Speed = 0.25f;
    runtime.Step(0.1);
    EXPECT_EQ(scale(), 0.25f);
    speed->Owner().SetActive(false);
    EXPECT_EQ(scale(), 1);
    speed->Owner().SetActive(true);
    runtime.Step(0.1);
    EXPECT_EQ(scale(), 0.25f);
    speed->IsTakeEffect = false;
    runtime.Step(0.1);
    EXPECT_EQ(scale(), 1);
    // The effect no longer holds the scale, so switching it off must not put back 1. It may
    // restore only what it has changed itself.
    CoreEntry::gTimeMgr()->SetTimeScale(0.5f);
    runtime.Step(0.1);
    speed->Owner().SetActive(false);
    EXPECT_EQ(scale(), 0.5f) << "what others have set stays";
    speed->Speed = 0.25f;
    speed->Owner().SetActive(true);
    runtime.Step(0.1);
    EXPECT_EQ(scale(), 0.5f) << "it has not begun";
}

TEST_F(Animators, CanvasGroupPulsesUntilStopped) {
    auto* pulse = AddHidden<ScintigramAnim>();
    auto* group = pulse->Owner().AddComponent<engine::CanvasGroup>();
    pulse->Owner().SetActive(true);
    float lowestAlpha = 1;
    for (int i = 0; i < 40; ++i) {
        runtime.Step(0.05);
        lowestAlpha = std::min(lowestAlpha, group->alpha);
    }
    // Exactly equal, so the alpha is held at 0.2 and does not overshoot. That it is higher after
    // the 2 seconds shows it rising again.
    EXPECT_EQ(lowestAlpha, 0.2f);
    EXPECT_GT(group->alpha, lowestAlpha);
    pulse->HideAnim();
    float before = group->alpha;
    runtime.Step(0.05);
    EXPECT_EQ(group->alpha, before);
}

TEST_F(Animators, EffectsAreClippedAtListEdges) {
    auto* clip = AddHidden<UI::EffectClip>();
    auto createRectangle = [&](Vec2 size) {
        auto& rectangle =
            engine::RectTransform::GetOrConvert(*runtime.Create("list", engine::TypeOf<engine::RectTransform>()));
        rectangle.SetSizeDelta(size);
        return &rectangle;
    };
    auto *list = createRectangle({200, 100}), *canvas = createRectangle({});
    list->SetPosition({10, 20, 0});
    canvas->SetLocalScale({0.5f, 0.5f, 0.5f});
    clip->SetCom(list, canvas);
    clip->Owner().SetActive(true);
    runtime.Step(0.1);
    auto material = clip->Owner().GetComponent<engine::MeshRenderer>()->SharedMaterial();
    // Left, bottom, right and top. The list's 200 by 100 shrink to 100 by 50 with the canvas's
    // scale of 0.5, while its position is taken as it is: 10 - 50 = -40, 20 - 25 = -5, 10 + 50 =
    // 60, 20 + 25 = 45.
    EXPECT_EQ(material->GetVector("_Area"), (Vec4{-40, -5, 60, 45}));
    list->SetPosition({110, 20, 0});  // the list moves with the window's edge
    runtime.Step(0.1);
    EXPECT_EQ(material->GetVector("_Area"), (Vec4{60, -5, 160, 45}));
}

TEST_F(Animators, ChildCameraTakesOverLayersOfParent) {
    auto* parent = runtime.Create("parent")->AddComponent<engine::Camera>();
    parent->fieldOfView = 33;
    auto* child = runtime.Create("child")->AddComponent<engine::Camera>();
    child->layers = 1 << 4;
    child->GetTransform().SetParent(&parent->GetTransform());
    auto* copy = child->Owner().AddComponent<CopyFBCamera>();
    copy->SetEnabled(false);
    EXPECT_EQ(parent->layers, -1) << "switched off before it began";
    for (int i = 0; i < 2; ++i) {
        copy->SetEnabled(true);
        for (int frame = 0; frame < 3; ++frame) runtime.Step(0.02);
        EXPECT_EQ(parent->layers, ~(1 << 4));
        parent->fieldOfView = 25 + i;
        runtime.Step(0.02);
        EXPECT_EQ(child->fieldOfView, parent->fieldOfView);
        // Layer 7 is taken away while the copy is on. Switching it off must give back layer 4
        // alone; restoring a saved mask would bring layer 7 back too.
        parent->layers &= ~(1 << 7);
        copy->SetEnabled(false);
        EXPECT_EQ(parent->layers, ~(1 << 7)) << "what another effect has taken meanwhile";
        parent->layers = -1;
    }
    // Without a parent there is nothing to take over; the step only has to get through.
    child->GetTransform().SetParent(nullptr);
    copy->SetEnabled(true);
    runtime.Step(0.1);
}

TEST_F(Animators, TorchlightIsProjectedOnlyWhileEnabled) {
    auto* camera = runtime.Create("above")->AddComponent<engine::Camera>();
    camera->GetTransform().SetPosition({10, 50, 10});
    camera->GetTransform().SetAngles({90, 0, 0});
    auto* light = camera->Owner().AddComponent<Torchlight>();
    runtime.Step(0.1);
    const Material& globalProperties = Shader::GlobalMaterial();
    EXPECT_TRUE(globalProperties.HasKeyword("_TORCHLIGHT_ON"));
    EXPECT_EQ(globalProperties.GetTexture("projTex"), camera->target);
    // The point below the camera falls on the middle of a picture 512 pixels wide, and one 20
    // units to the side on its right edge, so the light reaches 20 units each way.
    engine::Vec3 middle = camera->WorldToScreen({10, 0, 10}), edge = camera->WorldToScreen({30, 0, 10});
    EXPECT_NEAR(middle.x, 256, 0.01f);
    EXPECT_NEAR(edge.x, 512, 0.01f);
    light->SetEnabled(false);
    EXPECT_FALSE(globalProperties.HasKeyword("_TORCHLIGHT_ON"));
}

}  // namespace
}  // namespace QEND
