// Effects on the picture of a camera, and what they ask the painter to draw.
#include "core/GameSwitches.h"
#include "engine/device/Device.h"
#include "engine/physics/Layers.h"
#include "engine/render/Camera.h"
#include "engine/render/DirectPainter.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/Canvas.h"
#include "fx/DepthEffect.h"
#include "fx/DistortEffect.h"
#include "fx/DuskoRadialBlurControl.h"
#include "fx/FadeEffect.h"
#include "fx/MobileBlur.h"
#include "fx/MotionBlur.h"
#include "fx/UIBlur.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Camera, engine::Material, engine::Ptr, engine::RenderTexture, engine::Vec4;
using testing::ElementsAre;

// A painter that notes what it is asked to draw.
struct RecordingPainter : engine::DirectPainter {
    // One request to copy or filter a texture. When onto is empty the step has no texture as its
    // target, which the tests below expect of the last step of an effect.
    struct Step {
        Ptr<RenderTexture> from, onto;
        std::string shader;
        int32_t pass;
    };
    // Makes itself the painter in use for as long as it lives. The destructor takes it out again,
    // so that no pointer to a dead painter is left for the next test.
    RecordingPainter() { Set(this); }
    ~RecordingPainter() override { Set(nullptr); }
    void Draw(const Camera& camera) override { onCamera(camera); }
    void Draw(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto, const Material* material,
              int32_t pass) override {
        steps.push_back({from, onto, material ? material->ShaderName() : "", pass});
        // A copy keeps the values of this moment, whatever the effect does to its material
        // afterwards. A step without a material leaves the former copy in place.
        if (material) last = material->Copy();
    }
    std::vector<Step> steps;
    Ptr<Material> last;
    // Does nothing until a test puts in its own function, so that cameras can be drawn in tests
    // that don't count them.
    std::function<void(const Camera&)> onCamera = [](const Camera&) {};
};

// Gives each test one main camera and a picture as large as the screen, 1136 x 640. The sizes
// expected below are multiples or fractions of it.
class ImageEffects : public PackedContent {
protected:
    ImageEffects() {
        AddGameTypes(runtime.Types());
        // Bare shaders and materials are enough, because the painter just notes names, passes and
        // values and computes no pixels.
        Pack({{"Shaders.shader", "{}"},
              {"AutoMaterial/simple depth effect.material", R"({"shader": "Unlit"})"},
              {"AutoMaterial/depth effect.material", R"({"shader": "Unlit"})"}});
        Write(BundleFilePath("shaders.content"), {{"Custom-BlendColor.shader", R"({"name": "Custom/BlendColor"})"},
                                                  {"Custom-GenDepthTex.shader", R"({"name": "Custom/GenDepthTex"})"}});
        runtime.Shared<engine::Device>().screenWidth = 1136;
        runtime.Shared<engine::Device>().screenHeight = 640;
        camera = runtime.Create("Camera")->AddComponent<Camera>();
        camera->Owner().SetTag("MainCamera");
    }
    template <class T>
    T* Add() {
        return camera->Owner().AddComponent<T>();
    }
    // Draws a frame of the camera as the window does.
    void Draw() {
        // The step comes first, so that components start and take up changed fields. What it draws
        // is dropped, and steps then holds this frame alone. Counters that a test keeps through
        // onCamera are not reset here.
        runtime.Step(0.1);
        painter.steps.clear();
        // Effects prepare in a round of their own, before the first of them gets the picture.
        for (auto* effect : camera->Owner().GetComponents<engine::ImageEffect>()) {
            if (effect->Running()) effect->OnBeforeDrawing();
        }
        for (auto* effect : camera->Owner().GetComponents<engine::ImageEffect>()) {
            // The same picture goes to each effect and no result is handed on, so a test should
            // keep just one of them running.
            if (effect->Running() && effect->ChangesPicture()) effect->OnImagePass(picture);
        }
    }

    RecordingPainter painter;
    Camera* camera;
    Ptr<RenderTexture> picture = engine::New<RenderTexture>(1136, 640);
};

// A fade with its first color costs no draw at all. One that tints takes a single step, and its
// material has to be made anew after the effect was disabled.
TEST_F(ImageEffects, FadeTintsPictureWithBlendColor) {
    auto* fade = camera->Owner().AddComponent<FadeEffect>();
    Draw();
    EXPECT_TRUE(painter.steps.empty());
    fade->blendColor = {0.5f, 0, 0, 1};
    Draw();
    ASSERT_EQ(painter.steps.size(), 1u);
    EXPECT_FALSE(painter.steps[0].onto);
    EXPECT_EQ(painter.last->GetVector("_BlendColor"), (Vec4{0.5f, 0, 0, 1}));
    // This pointer does not keep the material alive: it turns empty when the effect destroys it,
    // which is what the check after SetEnabled relies on.
    Ptr<Material> material = fade->material();
    fade->SetEnabled(false);
    EXPECT_FALSE(material) << "it ends with the effect";
    fade->SetEnabled(true);
    Draw();
    EXPECT_EQ(painter.steps.size(), 1u);
}

TEST_F(ImageEffects, RadialBlurDrawsOncePerIteration) {
    auto* blur = camera->Owner().AddComponent<DuskoRadialBlur>();
    Draw();
    EXPECT_TRUE(painter.steps.empty()) << "without a shader";
    blur->shader = engine::New<engine::Shader>();
    blur->iteration = 3;
    Draw();
    // The passes go to and fro between textures. With 3 iterations the second writes back into the
    // picture, and the third goes out without a target texture.
    ASSERT_EQ(painter.steps.size(), 3u);
    EXPECT_EQ(painter.steps[1].onto, picture);
    EXPECT_FALSE(painter.steps[2].onto);
}

// The control switches a blur on the main camera on and off by its own clock, drives its width by
// a curve, and has to leave the blur as others want it.
TEST_F(ImageEffects, RadialBlurStartsAndEndsWithEffect) {
    auto* blur = Add<DuskoRadialBlur>();
    blur->SetEnabled(false);
    engine::SceneObject* effect = runtime.Create("effect");
    effect->GetTransform().SetPosition({0, 0, 10});
    // The object sleeps while its fields are set, so that the control begins with all of them when
    // it is activated.
    effect->SetActive(false);
    auto* control = effect->AddComponent<DuskoRadialBlurControl>();
    control->timeStart = 0.25f;
    control->duration = 0.5f;
    // A straight line from 0 at 0 s to 1 at 1 s, so the width equals the seconds since the blur
    // began.
    control->blurWidthCurve = engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, 0, 1, 1}, {1, 1, 1, 1}});
    effect->SetActive(true);
    std::vector<float> widths;
    for (int i = 0; i < 10; ++i) {
        runtime.Step(0.1);
        // The -1 marks a step in which the blur is off.
        widths.push_back(blur->Enabled() ? blur->blurWidth : -1);
    }
    // The third step, at 0.3 s, is the first one past the start time of 0.25 s, and the blur's own
    // time begins there at 0. It reaches 0.4, and the next step would make it 0.5, the whole
    // duration, so the blur goes off.
    EXPECT_THAT(widths, testing::Pointwise(testing::FloatNear(0.001f),
                                           {-1.f, -1.f, 0.f, 0.1f, 0.2f, 0.3f, 0.4f, -1.f, -1.f, -1.f}));
    // The effect lies straight ahead of the camera, hence in the middle of the picture.
    EXPECT_EQ(blur->center, (engine::Vec2{0.5f, 0.5f}));

    // Another activation starts the clock from the beginning. After four steps the blur is on
    // again, and deactivation must end it at once, without a further step.
    effect->SetActive(false);
    effect->SetActive(true);
    for (int i = 0; i < 4; ++i) runtime.Step(0.1);
    EXPECT_TRUE(blur->Enabled());
    effect->SetActive(false);
    EXPECT_FALSE(blur->Enabled()) << "back in its pool it leaves no blur behind";

    // A skill wants the blur, too: it stays on when the effect ends, and has its usual width.
    blur->SetRequestedBy(*camera, true);
    effect->SetActive(true);
    for (int i = 0; i < 5; ++i) runtime.Step(0.1);
    // The curve still drives the width while somebody else wants the blur, so it is not yet the
    // usual 1.
    EXPECT_NE(blur->blurWidth, 1);
    effect->SetActive(false);
    EXPECT_TRUE(blur->Enabled());
    EXPECT_EQ(blur->blurWidth, 1);
}

// The effect takes the players out of the main camera's layers and gives them to a second camera
// below it. Both kinds must undo this when they are disabled or destroyed.
TEST_F(ImageEffects, DepthEffectDrawsPlayersSeparately) {
    const int32_t players = engine::LayerMask({"player"});
    for (bool simple : {true, false}) {
        SCOPED_TRACE(simple);
        // The camera is inactive while Simple is set, so that the effect starts as the right kind.
        camera->Owner().SetActive(false);
        auto* effect = Add<DepthEffect>();
        effect->Simple = simple;
        camera->Owner().SetActive(true);
        for (int round = 0; round < 2; ++round) {
            runtime.Step(0.1);
            // Looked up again in each round, because the effect was disabled and enabled in
            // between.
            auto* secondCamera = camera->Owner().Children().back()->GetComponent<Camera>();
            // 30 in the first round and 31 in the second, so the second camera has to follow a
            // change and not just copy the value once.
            camera->fieldOfView = 30 + round;
            runtime.Step(0.1);
            EXPECT_EQ(secondCamera->fieldOfView, camera->fieldOfView);
            EXPECT_EQ(camera->layers, ~players);
            EXPECT_EQ(secondCamera->layers, players);
            // The simple kind works at screen size, the other at twice the width and height: 2 x
            // 1136 = 2272 and 2 x 640 = 1280.
            EXPECT_EQ(secondCamera->SizeInPixels(), (simple ? engine::Vec2{1136, 640} : engine::Vec2{2272, 1280}));
            EXPECT_EQ(secondCamera->Enabled(), simple) << "the other kind draws it in the middle of its work";
            int drawCount = 0;
            // The comparison adds 1 for the second camera and 0 for others.
            painter.onCamera = [&](const Camera& drawn) { drawCount += &drawn == secondCamera; };
            Draw();
            EXPECT_EQ(drawCount, simple ? 0 : 1);
            EXPECT_EQ(painter.steps.size(), simple ? 1u : 2u);
            EXPECT_FALSE(painter.steps.back().onto);
            effect->SetEnabled(false);
            EXPECT_EQ(camera->layers, -1) << "players are not left invisible";
            EXPECT_FALSE(secondCamera->Enabled());
            effect->SetEnabled(true);
        }
        runtime.DestroyNow(effect);
        // The second camera's object is gone only after a step, even though the effect itself is
        // destroyed at once.
        runtime.Step(0.1);
        EXPECT_TRUE(camera->Owner().Children().empty());
        EXPECT_EQ(camera->layers, -1);
    }
}

TEST_F(ImageEffects, DistortionRunsOnlyWithItsSwitch) {
    // A reference into the shared switches, so that assigning to it below takes effect for the
    // running components.
    bool& isOn = runtime.Shared<GameSwitches>().m_bUseDistort;
    auto* heat = runtime.Create("heat")->AddComponent<engine::MeshRenderer>();
    heat->SetBuiltInShape(engine::Mesh::Shape::Box);
    heat->GetTransform().SetPosition({0, 0, 10});
    heat->Owner().SetLayer(engine::LayerNumber("Distort"));
    std::vector<engine::Vec2> sizes;
    // Whichever camera is drawn in this test may see nothing but the distorting layer, on a
    // background with alpha 0.
    painter.onCamera = [&](const Camera& drawn) {
        EXPECT_EQ(drawn.layers, engine::LayerMask({"Distort"}));
        EXPECT_EQ(drawn.background.a, 0);
        sizes.push_back(drawn.SizeInPixels());
    };

    auto* preview = Add<DistortEffectPreview>();
    preview->compositeShader = engine::New<engine::Shader>();
    Draw();
    EXPECT_TRUE(sizes.empty() && painter.steps.empty());
    isOn = true;
    Draw();
    EXPECT_THAT(sizes, ElementsAre(engine::Vec2{1136, 640}));
    EXPECT_EQ(painter.steps.size(), 1u);
    heat->GetTransform().SetPosition({0, 0, -10});
    Draw();
    EXPECT_TRUE(painter.steps.empty()) << "nothing in sight is distorted";
    // From here on the other two effects are tested, and steps of the preview would be counted
    // with theirs.
    preview->SetEnabled(false);

    auto* first = Add<DistortEffect>();
    runtime.Step(0.1);
    EXPECT_FALSE(first->Enabled()) << "without a shader";
    EXPECT_FALSE(camera->target);
    first->compositeShader = preview->compositeShader;
    first->SetEnabled(true);
    // The first effect lets its camera draw into a texture, and the final one, on a later camera,
    // brings that texture out. Draw serves only the effects of the first camera, so the final one
    // is called by hand.
    Camera* later = runtime.Create("later")->AddComponent<Camera>();
    auto* last = later->Owner().AddComponent<DistortEffectFinal>();
    sizes.clear();
    Draw();
    EXPECT_TRUE(camera->target);
    // A quarter of the screen each way: 1136 / 4 = 284 and 640 / 4 = 160.
    EXPECT_THAT(sizes, ElementsAre(engine::Vec2{284, 160}));
    last->OnBeforeDrawing();
    ASSERT_EQ(painter.steps.size(), 1u);
    EXPECT_EQ(painter.steps[0].from, camera->target);
    isOn = false;
    runtime.Step(0.1);
    EXPECT_FALSE(camera->target) << "it draws to the window again";
}

TEST_F(ImageEffects, MotionBlurAccumulatesInOwnTexture) {
    auto* blur = Add<MotionBlur>();
    blur->shader = engine::New<engine::Shader>();
    blur->blurAmount = 2;
    Draw();
    // The 2 set above is out of range and was cut down to the largest amount allowed.
    EXPECT_EQ(blur->blurAmount, 0.92f);
    ASSERT_EQ(painter.steps.size(), 3u) << "begins with the whole picture";
    Ptr<RenderTexture> trail = painter.steps[0].onto;
    Draw();
    ASSERT_EQ(painter.steps.size(), 2u);
    EXPECT_EQ(painter.steps[0].onto, trail);
    // The share of the old trail that survives one frame of 0.1 s.
    const float keptShare = 1 - painter.last->GetFloat("_AccumOrig");
    runtime.Step(0.05);
    // Called directly, because Draw would add its own step of 0.1 s. Two frames of 0.05 s must
    // keep as much as one of 0.1 s, so the share is squared: a kept share of 0.81 would need 0.9
    // per short frame.
    blur->OnImagePass(picture);
    EXPECT_NEAR(std::pow(1 - painter.last->GetFloat("_AccumOrig"), 2), keptShare, 0.001f)
        << "as long at each frame rate";
    picture = engine::New<RenderTexture>(640, 480);
    Draw();
    EXPECT_FALSE(trail) << "made anew for another size";
    blur->SetEnabled(false);
}

TEST_F(ImageEffects, MobileBlurCapturesPictureOnRequest) {
    auto* blur = Add<MobileBlur>();
    blur->blurShader = engine::New<engine::Shader>();
    blur->blurIterations = 2;
    blur->blurSize = 32;
    blur->blurType = MobileBlur::BlurType::Sgx;
    std::vector<engine::Vec2> sizes;
    painter.onCamera = [&](const Camera& drawn) { sizes.push_back(drawn.SizeInPixels()); };
    runtime.Step(0.1);
    // Without a request nothing is captured. BlurImp makes the request, and OnDo then draws the
    // camera and blurs the result.
    blur->OnDo();
    EXPECT_TRUE(sizes.empty());
    blur->BlurImp(true);
    blur->OnDo();
    // A sixteenth of the screen each way: 1136 / 16 = 71 and 640 / 16 = 40.
    EXPECT_THAT(sizes, ElementsAre(engine::Vec2{71, 40}));
    std::vector<int32_t> passes;
    for (const auto& step : painter.steps) passes.push_back(step.pass);
    // Two iterations of two passes each; Sgx has its own pair, 3 and 4.
    EXPECT_THAT(passes, ElementsAre(3, 4, 3, 4));
    EXPECT_EQ(painter.last->GetVector("_Parameter"), (Vec4{3, -3, 0, 0}));
    // The result is published to all shaders by this name, so disabling the effect has to take it
    // back.
    EXPECT_EQ(engine::Shader::GlobalMaterial().GetTexture("_blurTexture"), painter.steps.back().onto);
    blur->SetEnabled(false);
    EXPECT_FALSE(engine::Shader::GlobalMaterial().GetTexture("_blurTexture"));
    runtime.Step(0.1);
    EXPECT_EQ(runtime.Find("ShaderCamera"), nullptr);
}

TEST_F(ImageEffects, PanelCapturesBlurredUiOncePerOpening) {
    auto* canvas = runtime.Create("Panel", engine::TypeOf<engine::RectTransform>())->AddComponent<engine::Canvas>();
    canvas->SetCamera(camera);
    // Inactive until the first opening, so that adding the components does not count as one.
    canvas->Owner().SetActive(false);
    auto* image = canvas->Owner().AddComponent<engine::RawImage>();
    canvas->Owner().AddComponent<SendUIBlur>()->tex = image;
    int captureCount = 0;
    painter.onCamera = [&](const Camera&) { ++captureCount; };
    for (int openingCount = 1; openingCount < 3; ++openingCount) {
        canvas->Owner().SetActive(true);
        // Three frames per opening show that the capture is not repeated while the panel stays
        // open.
        for (int i = 0; i < 3; ++i) Draw();
        EXPECT_EQ(captureCount, openingCount);
        EXPECT_TRUE(image->GetTexture());
        canvas->Owner().SetActive(false);
        EXPECT_FALSE(image->GetTexture()) << "it is somebody else's now";
    }
    runtime.Destroy(&canvas->Owner());
    runtime.Step(0.1);
    EXPECT_TRUE(camera->Owner().Children().empty());
}

}  // namespace
}  // namespace QEND
