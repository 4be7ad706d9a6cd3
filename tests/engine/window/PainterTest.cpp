// The window's picture of the world and of canvases.
#include <gmock/gmock.h>

#include "engine/render/ImageEffect.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Projector.h"
#include "engine/render/SceneLight.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/render/WorldQuality.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "engine/window/DrawList.h"
#include "engine/window/WindowScene.h"

namespace engine {
namespace {

constexpr Color grey{0.5f, 0.5f, 0.5f, 1};

// Adds canvases and graphics to the scene, camera and capture that WindowScene provides. ColorAt
// runs from -1 to 1 on both axes, so one canvas unit is 0.01 there: a graphic at {50, 50} with a
// size of {20, 20} covers 0.4 to 0.6.
class Pictures : public WindowScene {
protected:
    // Adds a graphic to a canvas of 200 by 200 that covers the picture. `position` is measured from its middle.
    template <class T>
    T* AddGraphic(Canvas& canvas, Vec2 position, Vec2 size, Transform* parent = nullptr) {
        SceneObject* object = runtime.Create("Graphic", TypeOf<RectTransform>());
        auto& rectangle = RectTransform::GetOrConvert(*object);
        // With a `parent`, the position counts from the parent's middle instead of the canvas's.
        // An image at {0, 0} in a clip area at {-50, -50} therefore lies around (-0.5, -0.5) in
        // the picture.
        rectangle.SetParent(parent ? parent : &canvas.GetTransform(), false);
        rectangle.SetSizeDelta(size);
        rectangle.SetAnchoredPosition(position);
        return object->AddComponent<T>();
    }
    // With a null camera the canvas lies over what the cameras drew, even if its order is lower
    // than that of their canvases. Among canvases of one camera the higher order is on top.
    Canvas& AddCanvas(Camera* on, int32_t order = 0) {
        auto* canvas = runtime.Create("Canvas", TypeOf<RectTransform>())->AddComponent<Canvas>();
        canvas->SetCamera(on);
        canvas->SetPlaneDistance(5);
        canvas->sortingOrder = order;
        return *canvas;
    }
};

TEST_F(Pictures, DepthTransparencyAndLayersAreRespected) {
    // Three quarters of the picture hold a large far box behind a small near one. The large one
    // spans 0.8 and the small one 0.4, so 0.8 from the middle reads the far box alone and 0.5
    // reads both.
    AddShape(Mesh::Shape::Box, {-0.5f, 0.5f, 5}, {0.8f, 0.8f, 1}, color::Red);
    AddShape(Mesh::Shape::Box, {-0.5f, 0.5f, 2}, {0.4f, 0.4f, 1}, color::Green);
    // The other two are transparent. The far one was made last.
    AddShape(Mesh::Shape::Box, {0.5f, 0.5f, 1}, {0.4f, 0.4f, 0.1f}, {1, 0, 0, 0.5f}, "Unlit/Transparent");
    AddShape(Mesh::Shape::Box, {0.5f, 0.5f, 3}, {0.8f, 0.8f, 0.1f}, color::Blue, "Unlit/Transparent");
    AddShape(Mesh::Shape::Box, {-0.5f, -0.5f, 5}, {0.8f, 0.8f, 1}, grey);
    AddShape(Mesh::Shape::Box, {-0.5f, -0.5f, 2}, {0.4f, 0.4f, 1}, {0.25f, 0, 0, 1}, "Unlit/Additive");
    AddShape(Mesh::Shape::Box, {0.5f, -0.5f, 2}, {0.8f, 0.8f, 1}, color::White).Owner().SetLayer(3);
    AddShape(Mesh::Shape::Box, {0, 0, 2}, {-0.1f, 0.1f, 0.1f}, color::White);  // mirrored, yet not inside out
    camera->layers = ~(1 << 3);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.8f, 0.5f), color::Red));
    EXPECT_TRUE(Near(ColorAt(-0.5f, 0.5f), color::Green));
    EXPECT_TRUE(Near(ColorAt(0.8f, 0.5f), color::Blue));
    // Red at half alpha over blue gives 0.5 * {1, 0, 0} + 0.5 * {0, 0, 1}. This needs the far box
    // to be drawn first although it was made last.
    EXPECT_TRUE(Near(ColorAt(0.5f, 0.5f), {0.5f, 0, 0.5f, 1}));
    // The additive box leaves the grey and adds its own red: 0.5 + 0.25 = 0.75.
    EXPECT_TRUE(Near(ColorAt(-0.5f, -0.5f), {0.75f, 0.5f, 0.5f, 1}));
    EXPECT_TRUE(Near(ColorAt(0.5f, -0.5f), color::Black)) << "on a layer that the camera does not draw";
    EXPECT_TRUE(Near(ColorAt(0, 0), color::White));
}

TEST_F(Pictures, NewSceneIsDrawnAfterItsFirstFrame) {
    // The camera has to outlive the switch because it draws the frames after it too, while the red
    // box stays behind with the old scene.
    camera->Owner().SurviveSceneLoads();
    AddShape(Mesh::Shape::Box, {0, 0, 2}, {1, 1, 1}, color::Red);
    CaptureFrame();
    // The next scene is empty, so black can only mean that the old box is gone. One more frame may
    // show the old scene; the one after that must not.
    runtime.SwitchScene("next", [] { return std::vector<SceneObject*>(); });
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0), color::Red)) << "the camera still shows what belongs to the last scene";
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0), color::Black));
}

TEST_F(Pictures, SunlightDirectionIgnoresBodyRotation) {
    auto* light = runtime.Create()->AddComponent<SceneLight>();
    // Where ambient light and sun add up, a white face towards the sun comes to about 0.2 + 0.5 =
    // 0.7, and one turned away keeps the ambient 0.2. The limits of 0.6 and 0.21 below follow from
    // this.
    light->ambient = {0.2f, 0.2f, 0.2f, 1};
    light->sun = grey;
    light->sunAngles = {0, 0, 0};  // from behind the camera
    AddShape(Mesh::Shape::Box, {-0.5f, 0, 0}, {0.5f, 0.5f, 0.5f}, color::White, "Diffuse");
    // The quarter turns bring another face of the box to the front, still square to the camera.
    // Both boxes match only if the normals turn with the body; otherwise this face would be lit
    // like a side.
    AddShape(Mesh::Shape::Box, {0.5f, 0, 0}, {0.5f, 0.7f, 0.5f}, color::White, "Diffuse")
        .GetTransform()
        .SetAngles({0, 90, 90});
    CaptureFrame();
    Color lit = ColorAt(-0.5f, 0);
    EXPECT_GT(lit.r, 0.6f);
    EXPECT_TRUE(Near(ColorAt(0.5f, 0), lit));
    light->sunAngles = {0, 180, 0};
    CaptureFrame();
    EXPECT_LT(ColorAt(-0.5f, 0).r, 0.21f);
    EXPECT_TRUE(Near(ColorAt(0.5f, 0), ColorAt(-0.5f, 0)));
}

TEST_F(Pictures, ObjectsOutOfViewStillCastShadows) {
    runtime.Create()->AddComponent<SceneLight>()->sunAngles = {0, 90, 0};  // towards the right
    // Turned by 45 degrees, the front of the wall faces both the camera and the light that comes
    // from the left.
    AddShape(Mesh::Shape::Box, {0, 0, 2}, {3, 3, 1}, color::White, "Diffuse").GetTransform().SetAngles({0, 45, 0});
    CaptureFrame();
    Color open = ColorAt(0, 0.5f);
    // This box spans x from -4.25 to -3.75, while the camera sees -1 to 1. Its shadow runs to the
    // right at heights from -0.25 to 0.25, so it darkens the wall at 0 and misses 0.5. Choosing
    // casters by the camera's view alone would lose it.
    AddShape(Mesh::Shape::Box, {-4, 0, 1.5f}, {0.5f, 0.5f, 3}, color::White, "Diffuse");
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0.5f), open));
    EXPECT_LT(ColorAt(0, 0).r, open.r * 0.8f);
}

TEST_F(Pictures, FogColorDependsOnDistanceAndHeight) {
    camera->orthographic = false;
    camera->fieldOfView = 90;
    Material& globalMaterial = Shader::GlobalMaterial();
    globalMaterial.SetKeyword("_FOG_ON", true);
    globalMaterial.SetColor("_HeightFogColor", color::Red);
    globalMaterial.SetColor("_DistanceFogColor", color::Blue);
    globalMaterial.SetVector("_FogParam", {2, -2, 10, 30});
    AddShape(Mesh::Shape::Box, {0, 0, 25}, {60, 60, 10}, color::Black);  // its front is 30 away
    // With its front 4.5 away, this box reaches about 0.11 from the middle of the picture and
    // leaves the points at 0.5 and -0.5 to the far box.
    AddShape(Mesh::Shape::Box, {0, 0, -5}, {1, 1, 1}, color::White);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0), color::White)) << "near things are clear";
    // At a distance of 30 and a field of view of 90 degrees, half the picture is 30 high. So 0.5
    // looks at height 15, where the distance colors the box, and -0.5 looks at height -15, where
    // the height does.
    EXPECT_TRUE(Near(ColorAt(0, 0.5f), color::Blue));
    EXPECT_TRUE(Near(ColorAt(0, -0.5f), color::Red));
    // The box's own black has to return, which shows that the blue and the red came from the fog
    // alone.
    globalMaterial.SetKeyword("_FOG_ON", false);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0.5f), color::Black));
}

// An effect on the picture that uses a program of the window.
struct Effect : ImageEffect {
    static void Describe(Type<Effect>& type) { type.Base<ImageEffect>(); }
    bool ChangesPicture() const override { return true; }
    void OnImagePass(const Ptr<RenderTexture>& source) override { DrawTexture(source, nullptr, material.Get(), pass); }

    // Makes a shader with two passes: 0 copies the picture and 1 runs `program`. The default
    // `pass` of -1 must show the program's effect as well. Each call builds a new material, so one
    // kept from an earlier call goes on using its own program.
    void SetProgram(const char* program, Shader::Blend blend = Shader::Blend::Opaque) {
        auto shader = New<Shader>();
        shader->program = program;
        shader->passes = {"copy", program};
        shader->blend = blend;
        // These values hold until a test sets others on the material. The blend color {0.5, 1, 1,
        // 1} is what makes "tint" halve the red and leave green and blue.
        shader->properties = {{"_Center", Shader::Property::Kind::Vector, {0.25f, 0.5f, 0, 0}},
                              {"_BlendColor", Shader::Property::Kind::Vector, {0.5f, 1, 1, 1}},
                              {"_ColorTex", Shader::Property::Kind::Texture, {}},
                              {"_MainDepthTex", Shader::Property::Kind::Texture, {}}};
        material = New<Material>(shader);
    }
    // Null until SetProgram has run, so call that before the first frame with the effect.
    Ptr<Material> material;
    int32_t pass = -1;
};

TEST_F(Pictures, ImageEffectsChangeWorldButNotPanels) {
    // The box spans x from -10 to 0, which puts its right edge exactly in the middle of the
    // picture: white on the left, black on the right.
    AddShape(Mesh::Shape::Box, {-5, 0, 1}, {10, 30, 2}, color::White);
    auto* panel = AddGraphic<Image>(AddCanvas(nullptr), {50, 50}, {20, 20});
    panel->SetColor(color::Green);
    auto* blur = camera->Owner().AddComponent<Effect>();
    blur->SetProgram("radial blur");
    constexpr float besideEdge = 0.02f;
    for (float resolutionScale : {1.0f, 0.5f}) {
        runtime.Shared<WorldQuality>().resolutionScale = resolutionScale;
        for (int32_t pass : {-1, 0, 1}) {
            SCOPED_TRACE(std::to_string(resolutionScale) + " of the pixels, pass " + std::to_string(pass));
            blur->pass = pass;
            CaptureFrame();
            EXPECT_TRUE(Near(ColorAt(-0.5f, 0.2f), color::White));
            // Just right of the edge the picture is black unless the blur carries white over it.
            // Pass 0 merely copies, so there it must stay dark.
            EXPECT_EQ(ColorAt(besideEdge, 0).r > 0.1f, pass != 0) << "the edge runs away from the point";
            EXPECT_TRUE(Near(ColorAt(0.5f, 0.5f), color::Green)) << "panels lie over it";
        }
        // Without the effect the dark side stays dark at either resolution, so the smear above
        // comes from the blur and not from enlarging a smaller picture. The effect is turned on
        // again for the next resolution.
        blur->SetEnabled(false);
        CaptureFrame();
        EXPECT_LT(ColorAt(besideEdge, 0).r, 0.1f);
        blur->SetEnabled(true);
    }
}

TEST_F(Pictures, ImageEffectsRunInOrder) {
    AddShape(Mesh::Shape::Box, {0, 0, 50}, {1, 1, 1}, color::White);
    auto* other = runtime.Create()->AddComponent<Camera>();
    // This camera stands right before the distant box, and its picture reaches the window as the
    // texture of the left box. The two cameras can thus have their effects in opposite orders
    // within one frame.
    other->GetTransform().SetPosition({0, 0, 48});
    other->CopySettings(*camera);
    other->target = New<RenderTexture>(64, 64, 24);
    AddShape(Mesh::Shape::Box, {-0.5f, 0, 1}, {1, 1, 1}, color::White).SharedMaterial()->SetMainTexture(other->target);
    AddShape(Mesh::Shape::Box, {0.5f, 0, 1}, {1, 1, 1}, color::White);
    // Effects run in the order in which they were added, and only the programs are swapped.
    // Doubling first takes white to 2, which is cut to 1, and halving then leaves a red of 0.5.
    // Halving first gives 0.5, which doubles back to 1.
    auto add = [](Camera* onto, bool doublesFirst) {
        auto *first = onto->Owner().AddComponent<Effect>(), *second = onto->Owner().AddComponent<Effect>();
        (doublesFirst ? first : second)->SetProgram("copy", Shader::Blend::Additive);
        (doublesFirst ? second : first)->SetProgram("tint");
    };
    add(other, true);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.5f, 0), {0.5f, 1, 1, 1})) << "there is nothing above white to halve";
    EXPECT_TRUE(Near(ColorAt(0.5f, 0), color::White));
    add(camera, false);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0.5f, 0), color::White)) << "halved, then doubled";
}

TEST_F(Pictures, ImageEffectsCanReadDepth) {
    camera->nearPlane = 5;
    camera->farPlane = 15;
    camera->depthMode = Camera::DepthMode::Depth;
    // The front of the box is at z -0.01 and the camera at z -10, so the distance is 9.99. Between
    // the planes at 5 and 15 that is (9.99 - 5) / 10, or about 0.5.
    AddShape(Mesh::Shape::Box, {-0.5f, 0, 0}, {0.5f, 0.5f, 0.02f}, color::White);
    camera->Owner().AddComponent<Effect>()->SetProgram("depth");
    CaptureFrame();
    EXPECT_NEAR(ColorAt(-0.5f, 0).r, 0.5f, 0.01f);
    EXPECT_GT(ColorAt(0.5f, 0).r, 0.99f) << "nothing is there";
}

// Draws some things with a camera of its own, finer than the rest, and joins both pictures by their depths.
struct Behind : Effect {
    static void Describe(Type<Behind>& type) { type.Base<Effect>(); }
    // Saves the depths of the main camera's picture in a borrowed texture before `eye` renders,
    // then gives both pictures to `material` to join. The borrowed texture goes back after the
    // last draw that reads it, and both textures are set anew in each pass because the borrowed
    // one may differ.
    void OnImagePass(const Ptr<RenderTexture>& source) override {
        auto before = RenderTexture::Borrow(source->Width(), source->Height());
        DrawTexture(source, before, depths.Get(), pass);
        eye->Render();
        material->SetTexture("_MainDepthTex", before);
        material->SetTexture("_ColorTex", eye->target);
        DrawTexture(source, nullptr, material.Get(), pass);
        RenderTexture::GiveBack(before);
    }
    // Turns a picture into its depths, while the inherited `material` joins the pictures. Both
    // must be set before the first frame.
    Ptr<Material> depths;
    // Needs a target of its own before the first frame. It is kept disabled, so that it draws only
    // when OnImagePass calls it.
    Camera* eye = nullptr;
};

TEST_F(Pictures, HiddenBodiesShowAsSilhouettes) {
    camera->nearPlane = 1;
    camera->farPlane = 20;
    camera->depthMode = Camera::DepthMode::Depth;
    auto* effect = camera->Owner().AddComponent<Behind>();
    // The order of these calls matters: the material of the first is kept as `depths`, and the
    // second call replaces `material` with the one that joins the pictures.
    effect->SetProgram("depth");
    effect->depths = effect->material;
    effect->SetProgram("show behind");
    effect->material->SetColor("_BlendColor", color::Blue);
    effect->eye = runtime.Create()->AddComponent<Camera>();
    effect->eye->CopySettings(*camera);
    effect->eye->GetTransform().SetPosition({0, 0, -10});
    effect->eye->SetEnabled(false);
    effect->eye->target = New<RenderTexture>(400, 400);
    effect->eye->background = {0, 0, 0, 0};
    // The eye draws layer 8 alone and the main camera layer 0 alone, so the red body can reach the
    // window only through the effect.
    effect->eye->layers = 1 << 8;
    camera->layers = 1;
    // The front of the body is at z -0.05. The left green box stands 5 before it and turns it blue
    // where they overlap. The right one stands only 0.1 before it, which is too close to count as
    // hiding it.
    AddShape(Mesh::Shape::Box, {0, 0, 0}, {1.2f, 1, 0.1f}, color::Red).Owner().SetLayer(8);
    AddShape(Mesh::Shape::Box, {-0.5f, 0, -5}, {1, 2, 0.1f}, color::Green);
    AddShape(Mesh::Shape::Box, {0.5f, -0.5f, -0.1f}, {1, 1, 0.1f}, color::Green);
    // The second frame runs after the borrowed texture has been given back once, and must look the
    // same.
    for (int frame = 0; frame < 2; ++frame) {
        CaptureFrame();
        EXPECT_TRUE(Near(ColorAt(0.3f, 0.3f), color::Red));
        EXPECT_TRUE(Near(ColorAt(-0.3f, 0.3f), color::Blue));
        EXPECT_TRUE(Near(ColorAt(-0.8f, 0.3f), color::Green));
        EXPECT_TRUE(Near(ColorAt(0.3f, -0.3f), color::Red)) << "what is close to him hides nothing";
        EXPECT_TRUE(Near(ColorAt(0.8f, 0.3f), color::Black));
    }
}

TEST_F(Pictures, CameraWithCopiedSettingsShowsSameCanvases) {
    Canvas& canvas = AddCanvas(camera);
    canvas.Owner().SetLayer(5);
    AddGraphic<Image>(canvas, {0, 0}, {100, 100})->SetColor(color::Green);
    auto* other = runtime.Create()->AddComponent<Camera>();
    other->SetEnabled(false);
    other->GetTransform().SetPosition({0, 0, -10});
    CaptureFrame();
    for (int32_t layers : {1 << 5, 1 << 6}) {
        // The canvas knows only `camera`; copying the settings is what makes `other` show it too.
        // The layers still decide: the canvas is on layer 5, so the mask 1 << 5 gives green and 1
        // << 6 gives black.
        other->CopySettings(*camera);
        other->layers = layers;
        other->target = New<RenderTexture>(64, 64, 24);
        other->Render();
        // Covers the whole window, so that the check reads the texture and not the green image
        // that `camera` draws below. It is destroyed after the check to leave the next round a
        // picture of its own.
        auto* image = AddGraphic<RawImage>(AddCanvas(nullptr), {0, 0}, {200, 200});
        image->SetTexture(other->target);
        CaptureFrame();
        EXPECT_TRUE(Near(ColorAt(0, 0), layers == 1 << 5 ? color::Green : color::Black));
        runtime.Destroy(&image->Owner());
    }
}

// Before each frame, lets one camera, which draws nothing by itself, fill all textures.
struct Rig : ImageEffect {
    static void Describe(Type<Rig>& type) { type.Base<ImageEffect>(); }
    void OnBeforeDrawing() override {
        for (size_t i = 0; i < textures.size(); ++i) {
            // Texture i gets what is on layer 8 + i. The next round overwrites both the layers and
            // the target, so each Render has to work with the values of its own moment, even if
            // the drawing is done later.
            eye->layers = 1 << (8 + i);
            eye->target = textures[i];
            eye->Render();
        }
    }
    Camera* eye = nullptr;
    std::vector<Ptr<RenderTexture>> textures;
};

TEST_F(Pictures, SingleCameraRendersSeveralTexturesPerFrame) {
    auto* rig = camera->Owner().AddComponent<Rig>();
    rig->eye = runtime.Create()->AddComponent<Camera>();
    rig->eye->GetTransform().SetPosition({0, 0, -10});
    rig->eye->CopySettings(*camera);
    rig->eye->SetEnabled(false);
    // The three models overlap and would fill the window. Limited to layer 0, the main camera
    // shows just the small boxes that carry the textures.
    camera->layers = 1;
    const std::array colors = {color::Red, color::Green, color::Blue};
    std::vector<MeshRenderer*> models;
    for (int32_t i = 0; i < 3; ++i) {
        models.push_back(&AddShape(Mesh::Shape::Box, {0, 0, 0}, {3, 3, 1}, colors[size_t(i)]));
        models.back()->Owner().SetLayer(8 + i);
        rig->textures.push_back(New<RenderTexture>(32, 32, 24));
        AddShape(Mesh::Shape::Box, {float(i - 1) * 0.6f, 0, 0}, {0.5f, 0.5f, 0.5f}, color::White)
            .SharedMaterial()
            ->SetMainTexture(rig->textures.back());
    }
    for (int frame = 0; frame < 3; ++frame) {
        CaptureFrame();
        for (int32_t i = 0; i < 3; ++i) {
            // Colors move on by one after each frame. Model 2 starts blue and is painted colors[(2
            // + 0 + 1) % 3], red, for frame 1, where the check expects colors[(2 + 1) % 3], red as
            // well. A texture that is a frame late or was swapped with another shows the wrong
            // color.
            EXPECT_TRUE(Near(ColorAt(float(i - 1) * 0.6f, 0), colors[size_t(i + frame) % 3])) << frame << " " << i;
            models[size_t(i)]->SharedMaterial()->SetMainColor(colors[size_t(i + frame + 1) % 3]);
        }
    }
    // After the last round model 1 has been painted green again, but its texture was filled while
    // it was red. Red in the middle therefore means that nothing was drawn anew.
    rig->SetEnabled(false);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0), color::Red)) << "the last picture stays";
}

// Counts its living objects, so that a test can tell when the last reference to a texture has
// gone.
struct CountedTexture : RenderTexture {
    static void Describe(Type<CountedTexture>& type) { type.Base<RenderTexture>(); }
    CountedTexture() : RenderTexture(64, 64) { ++count; }
    ~CountedTexture() override { --count; }
    static inline int count = 0;
};

TEST_F(Pictures, CameraWithReleasedTextureDrawsNothing) {
    AddShape(Mesh::Shape::Box, {0, 0, 0}, {1, 1, 1}, color::Red);
    auto* other = runtime.Create()->AddComponent<Camera>();
    // Since this camera clears to a color, it would wipe out the red box if it ever drew to the
    // window.
    other->clear = Camera::Clear::Color;
    other->order = 5;
    other->target = New<CountedTexture>();
    CaptureFrame();
    ASSERT_EQ(CountedTexture::count, 1);
    // The texture is released while `target` is left as it is, which is not the same as having no
    // target. Both the direct Render and the camera's turn in the next frame have to draw nothing.
    other->target->Release();
    other->Render();
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0), color::Red)) << "it does not turn to the window";
    runtime.Destroy(&other->Owner());
    // The texture may outlive its camera by one frame, but after two nobody may hold it any more.
    CaptureFrame();
    CaptureFrame();
    EXPECT_EQ(CountedTexture::count, 0);
}

TEST_F(Pictures, ReducedWorldResolutionKeepsPanelsSharp) {
    camera->orthographic = false;
    camera->fieldOfView = 90;
    AddShape(Mesh::Shape::Box, {-5, 0, 1}, {10, 30, 2}, color::White);
    auto* panel = AddGraphic<Image>(AddCanvas(nullptr), {50, 50}, {20, 20});
    panel->SetColor(color::Green);
    // The picture is 200 pixels wide and ColorAt spans 2, so half a pixel to either side of an
    // edge is the middle of the pixel next to it.
    constexpr float pixel = 0.01f;
    for (float resolutionScale : {1.0f, 0.4f}) {
        runtime.Shared<WorldQuality>().resolutionScale = resolutionScale;
        CaptureFrame();
        EXPECT_TRUE(Near(ColorAt(-0.5f, 0.2f), color::White)) << resolutionScale;
        EXPECT_TRUE(Near(ColorAt(0.5f, 0.2f), color::Black)) << resolutionScale;
        // The edge of the box lies between two pixels. At full resolution one is white and the
        // other black; a smaller world picture, once enlarged, blends them.
        bool sharp = ColorAt(-pixel / 2, 0.2f).r > 0.99f && ColorAt(pixel / 2, 0.2f).r < 0.01f;
        EXPECT_EQ(sharp, resolutionScale == 1);
        // The panel begins at (50 - 10) / 100 = 0.4 and must switch from black to green between
        // two pixels at both resolutions.
        EXPECT_TRUE(Near(ColorAt(0.4f + pixel / 2, 0.5f), color::Green)) << resolutionScale;
        EXPECT_TRUE(Near(ColorAt(0.4f - pixel / 2, 0.5f), color::Black)) << resolutionScale;
    }
}

TEST_F(Pictures, BodiesFollowTheirBones) {
    auto mesh = New<Mesh>();
    mesh->bones = {{"Left", {}}, {"Right", {}}};
    // The last argument is the index of the bone that carries the part: 0 for the red box, 1 for
    // the green one.
    mesh->Add(Mesh::Shape::Box, FromPose({-0.5f, 0, 0}, {}, {0.2f, 0.2f, 0.2f}), color::Red, 0);
    mesh->Add(Mesh::Shape::Box, FromPose({0.5f, 0, 0}, {}, {0.2f, 0.2f, 0.2f}), color::Green, 1);
    mesh->Changed();
    SceneObject* bone = runtime.Create("Right");
    for (float height : {0.0f, 0.5f}) {
        auto* body = runtime.Create("Body")->AddComponent<SkinnedMeshRenderer>();
        body->GetTransform().SetPosition({0, height, 0});
        body->SetMesh(mesh);
        // A missing bone leaves its part with the body, hence red at heights 0 and 0.5. Both
        // bodies share the right bone, which belongs to neither of them, so both green boxes
        // follow it wherever the bodies stand.
        body->SetBones({nullptr, &bone->GetTransform()});
        body->SetSharedMaterial(New<Material>(Shader::Find("Unlit")));
    }
    // Moved after SetBones, so the pose has to be read when the frame is drawn. The green boxes go
    // from {0.5, 0, 0} to {0.5, -0.5, 0}.
    bone->GetTransform().SetPosition({0, -0.5f, 0});
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.5f, 0), color::Red));
    EXPECT_TRUE(Near(ColorAt(-0.5f, 0.5f), color::Red)) << "each body has its own pose";
    EXPECT_TRUE(Near(ColorAt(0.5f, -0.5f), color::Green));
    EXPECT_TRUE(Near(ColorAt(0.5f, 0), color::Black));
}

TEST_F(Pictures, ChangedMeshesAreRedrawnUntilReleased) {
    auto mesh = New<Mesh>();
    mesh->positions = {{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}};
    // Two triangles form the square, with their corners clockwise as the camera sees them.
    mesh->triangles = {0, 1, 2, 0, 2, 3};
    auto* renderer = runtime.Create()->AddComponent<MeshRenderer>();
    renderer->SetMesh(mesh);
    renderer->SetSharedMaterial(New<Material>(Shader::Find("VertexColor")));
    for (const Color& color : {color::Red, color::Green}) {
        mesh->colors.assign(4, color);
        // The mesh object and its size stay the same, so this call is what announces the new
        // colors. The second round would otherwise be free to show red again.
        mesh->Changed();
        CaptureFrame();
        EXPECT_TRUE(Near(ColorAt(0.3f, 0.3f), color));
    }
    // The renderer still refers to the mesh, yet what was drawn from it before must not appear
    // again.
    mesh->Release();
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0.3f, 0.3f), color::Black));
}

TEST_F(Pictures, RenderCapturesCurrentSceneInTexture) {
    auto& shape = AddShape(Mesh::Shape::Box, {0, 0, 50}, {1, 1, 1}, color::Red);
    auto* other = runtime.Create()->AddComponent<Camera>();
    other->GetTransform().SetPosition({0, 0, 48});
    other->CopySettings(*camera);
    other->target = New<RenderTexture>(64, 64, 24);
    other->SetEnabled(false);
    // Takes the picture at once. The box then turns green and moves away, and as the camera is
    // disabled, nothing takes another one.
    other->Render();
    shape.SharedMaterial()->SetMainColor(color::Green);
    shape.GetTransform().SetPosition({5, 0, 50});
    auto& wall = AddShape(Mesh::Shape::Box, {0, 0, 1}, {1, 1, 1}, color::White);
    wall.SharedMaterial()->SetMainTexture(other->target);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0), color::Red)) << "as it was then";
    wall.SetEnabled(false);
    // The wall is hidden, so the texture goes unused for 1300 frames. Its picture exists nowhere
    // else and could not be made again, so it must not be dropped for lack of use.
    for (int frame = 0; frame < 1300; ++frame) window->Update();
    wall.SetEnabled(true);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0), color::Red)) << "however long nobody has looked";
}

TEST_F(Pictures, TexturesShowOffsetAndAppliedChanges) {
    auto texture = New<Texture>(2, 2);
    // Pixels go from left to right, starting with the bottom row: red and green below, blue and an
    // empty one above. The texture has not been drawn yet, so this first Write shows without
    // Apply.
    texture->Write(0, 0, 2, 2, std::vector<Pixel>{{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}, {}});
    texture->SetFilter(Texture::Filter::Point);
    auto& plain = AddShape(Mesh::Shape::Box, {-0.5f, 0, 0}, {0.8f, 0.8f, 0.8f}, color::White);
    plain.SharedMaterial()->SetMainTexture(texture);
    auto& moved = AddShape(Mesh::Shape::Box, {0.5f, 0, 0}, {0.8f, 0.8f, 0.8f}, color::White);
    moved.SharedMaterial()->SetMainTexture(texture);
    // Shifts the lookup by half the width. The left half of the box reads 0.25 + 0.5 = 0.75, which
    // is green, and the right half reads 1.25, which wraps to 0.25, red.
    moved.SharedMaterial()->SetTextureOffset("_MainTex", {0.5f, 0});
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.7f, -0.2f), color::Red));
    EXPECT_TRUE(Near(ColorAt(-0.3f, -0.2f), color::Green));
    EXPECT_TRUE(Near(ColorAt(-0.7f, 0.2f), color::Blue));
    EXPECT_TRUE(Near(ColorAt(0.3f, -0.2f), color::Green));
    EXPECT_TRUE(Near(ColorAt(0.7f, -0.2f), color::Red)) << "it begins again at its edge";

    texture->Write(0, 0, 1, 1, std::vector<Pixel>{{255, 255, 255, 255}});
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.7f, -0.2f), color::Red)) << "until it is told of the change";
    texture->Apply();
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.7f, -0.2f), color::White));
}

TEST_F(Pictures, MipmapsBlendFinePatterns) {
    auto& box = AddShape(Mesh::Shape::Box, {0, 0, 1}, {2, 2, 2}, color::White);
    // Odd sizes do not halve evenly, as 5 goes to 2 and 3 to 1, and a width of 1 cannot shrink
    // further. The smaller levels still have to keep the mean brightness.
    for (auto [width, height] : {std::pair{4, 4}, {6, 2}, {5, 3}, {1, 8}}) {
        SCOPED_TRACE(std::to_string(width) + "x" + std::to_string(height));
        auto pattern = New<Texture>(width, height);
        std::vector<Pixel> pixels;
        for (int i = 0; i < width * height; ++i) {
            // Makes a checkerboard from row plus column. With 5 by 3 pixels 7 of 15 are light, a
            // mean of 0.47, so grey is not met exactly there.
            const uint8_t light = (i / width + i % width) % 2 * 255;
            pixels.push_back({light, light, light, 255});
        }
        pattern->Write(0, 0, width, height, pixels);
        pattern->SetFilter(Texture::Filter::Mipmaps);
        box.OwnMaterial()->SetMainTexture(pattern);
        // The front of the box is 200 pixels wide and repeats the pattern 500 times, 2.5 times per
        // pixel. Without smaller levels a pixel would pick out single light or dark spots.
        box.OwnMaterial()->SetTextureScale("_MainTex", {500, 500});
        CaptureFrame();
        EXPECT_TRUE(Near(ColorAt(0.3f, 0.2f), grey));
    }
}

TEST_F(Pictures, ProjectorsMarkSurfacesExceptIgnoredLayers) {
    AddShape(Mesh::Shape::Box, {0, 0, 2}, {3, 3, 1}, grey);
    AddShape(Mesh::Shape::Box, {0.2f, 0, 1}, {0.2f, 2, 0.2f}, color::Blue).Owner().SetLayer(3);
    SceneObject* lamp = runtime.Create();
    lamp->GetTransform().SetPosition({0, 0, -3});
    auto* projector = lamp->AddComponent<Projector>();
    // The projection reaches 0.4 from its middle to each side, so -0.2 is marked and -0.5 is not.
    projector->size = 0.4f;
    projector->ignoredLayers = 1 << 3;
    projector->material = New<Material>(Shader::Find("Unlit/Transparent"));
    projector->material->SetMainColor(color::Red);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.2f, 0.3f), color::Red));
    // The blue box stands between the lamp and the wall and within the projection, but its layer
    // is ignored, so it keeps its color.
    EXPECT_TRUE(Near(ColorAt(0.2f, 0.3f), color::Blue));
    EXPECT_TRUE(Near(ColorAt(-0.5f, 0), grey));
}

TEST_F(Pictures, ParticlesAppearAtTheirSystem) {
    SceneObject* fire = runtime.Create();
    fire->GetTransform().SetPosition({0.5f, 0, 0});
    auto* system = fire->AddComponent<ParticleSystem>();
    system->rate = 200;
    // Without speed the particles stay where they appear, so the place checked below is that of
    // the system itself.
    system->speed = 0;
    // Ten steps make half a second, enough for about 100 particles at this rate.
    for (int i = 0; i < 10; ++i) runtime.Step(0.05);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0.5f, 0), color::White));
    EXPECT_TRUE(Near(ColorAt(-0.5f, 0), color::Black));
}

TEST_F(Pictures, CameraTextureIsShownInSameFrame) {
    // Far to the side, where the main camera cannot see it. For the other camera it fills heights
    // 0 to 1, the upper half of the picture, so a texture drawn upside down would be noticed.
    auto& model = AddShape(Mesh::Shape::Box, {50, 0.5f, 0}, {2, 1, 1}, color::Green);
    auto* other = runtime.Create()->AddComponent<Camera>();
    other->GetTransform().SetPosition({50, 0, -5});
    other->orthographic = true;
    other->size = 1;
    other->clear = Camera::Clear::Color;
    // Blue with an alpha of 0: if the image ignored alpha, the lower half would show blue instead
    // of the black behind it.
    other->background = {0, 0, 1, 0};
    other->order = 7;  // its picture is ready in the same frame all the same
    other->target = New<RenderTexture>(64, 64);
    auto* image = AddGraphic<RawImage>(AddCanvas(camera), {0, 0}, {100, 100});
    image->SetTexture(other->target);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0.3f), color::Green)) << "upright";
    EXPECT_TRUE(Near(ColorAt(0, -0.3f), color::Black)) << "clear where nothing was drawn";
    model.SharedMaterial()->SetMainColor(color::Red);
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(0, 0.3f), color::Red));
}

TEST_F(Pictures, CanvasOrderFillsClipsAndFadesAreDrawn) {
    // The canvas with the higher order is made first and the one without a camera has the lowest
    // order, so neither the order of creation nor the number alone gives the expected picture.
    Canvas &over = AddCanvas(camera, 2), &under = AddCanvas(camera, 1), &screen = AddCanvas(nullptr, -5);
    AddGraphic<Image>(under, {-50, 50}, {80, 80})->SetColor(color::Red);
    AddGraphic<Image>(over, {-50, 50}, {40, 40})->SetColor(color::Green);
    AddGraphic<Image>(screen, {-50, 50}, {10, 10})->SetColor(color::White);

    auto* bar = AddGraphic<Image>(over, {50, 50}, {80, 80});
    bar->SetFillDirection(Image::Fill::FromLeft);
    // The bar spans 0.1 to 0.9, and half of it from the left ends at 0.5. So 0.3 is filled and 0.7
    // is empty.
    bar->SetFillAmount(0.5f);

    auto* window = AddGraphic<ClipArea>(over, {-50, -50}, {40, 40});
    // The strip would reach from -0.95 to -0.05, but the clip area ends at -0.3. That is why -0.35
    // shows it and -0.25 does not.
    AddGraphic<Image>(over, {0, 0}, {90, 10}, &window->GetTransform())->SetColor(color::Blue);

    auto* group = AddGraphic<CanvasGroup>(over, {50, -50}, {80, 80});
    group->alpha = 0.5f;
    // The image is white and opaque, so the grey below comes from the alpha of its group: half
    // white over black.
    AddGraphic<Image>(over, {0, 0}, {80, 80}, &group->GetTransform());
    CaptureFrame();
    EXPECT_TRUE(Near(ColorAt(-0.8f, 0.5f), color::Red));
    EXPECT_TRUE(Near(ColorAt(-0.6f, 0.5f), color::Green));
    EXPECT_TRUE(Near(ColorAt(-0.5f, 0.5f), color::White)) << "over all cameras";
    EXPECT_TRUE(Near(ColorAt(0.3f, 0.5f), color::White));
    EXPECT_TRUE(Near(ColorAt(0.7f, 0.5f), color::Black));
    EXPECT_TRUE(Near(ColorAt(-0.35f, -0.5f), color::Blue));
    EXPECT_TRUE(Near(ColorAt(-0.25f, -0.5f), color::Black)) << "beyond the clip area";
    EXPECT_TRUE(Near(ColorAt(0.5f, -0.5f), grey));
}

TEST_F(Pictures, TextsAreSharpAndFollowTheirChanges) {
    auto* text = AddGraphic<Text>(AddCanvas(camera), {0, 0}, {200, 100});
    text->SetAlignment(Text::Alignment::Center);
    text->SetFontSize(60);
    // These characters consist of horizontal and vertical strokes. Placed on whole pixels they
    // leave few half-covered ones, while a shift by part of a pixel would blur their long edges.
    text->SetText("口口");
    auto count = [&](auto matches) {
        const auto& pixels = picture.Pixels();
        return std::ranges::count_if(pixels, matches);
    };
    CaptureFrame();
    auto inked = count([](const Pixel& pixel) { return pixel.r > 250; });
    auto blurred = count([](const Pixel& pixel) { return pixel.r > 20 && pixel.r < 235; });
    EXPECT_GT(inked, 300);
    EXPECT_LT(blurred, inked) << "straight strokes meet the pixels of the screen";
    // An empty text has to remove the characters drawn before, not keep the last ones.
    text->SetText("");
    CaptureFrame();
    EXPECT_EQ(count([](const Pixel& pixel) { return pixel.r > 20; }), 0);
}

TEST_F(Pictures, EqualMeshesAndMaterialsAreBatched) {
    auto material = New<Material>(Shader::Find("Diffuse")), other = New<Material>(Shader::Find("Diffuse"));
    for (int i = 0; i < 100; ++i) {
        // Odd numbers are boxes and even ones spheres, and every tenth takes the other material.
        // That makes 50 boxes, 40 spheres with `material` and 10 with `other`, hence three draws.
        // Depths alternate between the shapes, so batches cannot rely on neighbors being equal.
        AddShape(i % 2 ? Mesh::Shape::Box : Mesh::Shape::Sphere, {0, 0, float(i) / 100}, {1, 1, 1}, color::White)
            .SetSharedMaterial(i % 10 == 0 ? other : material);
    }
    DrawList list;
    Frustum everywhere = camera->ViewedSpace();
    list.Collect(*camera, {}, &everywhere);
    ASSERT_EQ(list.Solid().size(), 3u);  // no box has the other material
    // Batching must not lose or repeat a body: 50 + 40 + 10 instances.
    uint32_t instances = 0;
    for (const auto& draw : list.Solid()) instances += draw.instances;
    EXPECT_EQ(instances, 100u);
    EXPECT_EQ(list.ShadowCasters().size(), 2u) << "shadows do not care for materials";
}

TEST_F(Pictures, DistantMeshesAndShadowsUseLessDetail) {
    auto ball = New<Mesh>();
    ball->Add(Mesh::Shape::Sphere);
    ball->Changed();
    // Each mesh points to its next coarser one, with a tolerance that doubles from the second to
    // the third. The coarser ones are boxes but separate objects, so the checks can tell them
    // apart by address.
    ball->coarser = New<Mesh>();
    ball->coarser->Add(Mesh::Shape::Box);
    ball->coarser->shapeTolerance = Mesh::coarseTolerance;
    auto coarsest = ball->coarser->coarser = New<Mesh>();
    coarsest->Add(Mesh::Shape::Box);
    coarsest->shapeTolerance = 2 * Mesh::coarseTolerance;
    // The camera is at z -10, so one ball is 2 away and the other 60.
    for (float z : {-8.0f, 50.0f})
        AddShape(Mesh::Shape::Box, {0, 0, z}, {1, 1, 1}, color::White, "Diffuse").SetMesh(ball);
    DrawList list;
    auto collect = [&](bool orthographic) {
        camera->orthographic = orthographic;
        // Taken after the kind of camera has been set, since the viewed space depends on it.
        Frustum everywhere = camera->ViewedSpace();
        list.Collect(*camera, {}, &everywhere);
        std::vector<const Mesh*> meshes;
        for (const auto& draw : list.Solid()) meshes.push_back(draw.mesh);
        // Shadows use the second mesh in all three calls: at either distance, with either kind of
        // camera, and in the cheap picture too.
        for (const auto& draw : list.ShadowCasters()) EXPECT_EQ(draw.mesh, ball->coarser.Get());
        return meshes;
    };
    EXPECT_THAT(collect(false), testing::UnorderedElementsAre(ball.Get(), ball->coarser.Get()));
    EXPECT_THAT(collect(true), testing::Each(ball.Get())) << "nothing is far from such a camera";
    // Comes last because it is a setting of all shaders and not of this list, and the two checks
    // above rely on the detail as it was before.
    Shader::SetGreatestDetail(500);
    EXPECT_THAT(collect(false), testing::Contains(coarsest.Get())) << "only in a cheap picture";
}

}  // namespace
}  // namespace engine
