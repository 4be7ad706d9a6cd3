// Effects on the picture of a camera, as they talk to whoever draws.
#include "engine/render/Camera.h"
#include "engine/render/DirectPainter.h"
#include "fx/DuskoRadialBlur.h"
#include "fx/FadeEffect.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Camera, engine::Material, engine::Ptr, engine::RenderTexture, engine::Vec4;
using testing::ElementsAre;

// Notes what it is asked to draw.
struct Notes : engine::DirectPainter {
    struct Step {
        Ptr<RenderTexture> from, onto;
        std::string shader;
        int32_t pass;
    };
    Notes() { Set(this); }
    ~Notes() override { Set(nullptr); }
    void Draw(const Camera& camera) override { onCamera(camera); }
    void Draw(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto, const Material* material,
              int32_t pass) override {
        steps.push_back({from, onto, material ? material->ShaderName() : "", pass});
        if (material) last = material->Copy();
    }
    std::vector<Step> steps;
    Ptr<Material> last;
    std::function<void(const Camera&)> onCamera = [](const Camera&) {};
};

class ImageEffects : public PackedContent {
protected:
    ImageEffects() {
        AddGameTypes(runtime.Types());
        Pack({{"Shaders.shader", "{}"}});
        Write(FileOf("shaders.content"), {{"Custom-BlendColor.shader", R"({"name": "Custom/BlendColor"})"}});
        camera = runtime.Create("Camera")->AddComponent<Camera>();
        camera->Owner().SetTag("MainCamera");
    }
    // As the window does it.
    void Draw() {
        runtime.Step(0.1);
        painter.steps.clear();
        for (auto* effect : camera->Owner().GetComponents<engine::ImageEffect>()) {
            if (effect->Running()) effect->OnBeforeDrawing();
        }
        for (auto* effect : camera->Owner().GetComponents<engine::ImageEffect>()) {
            if (effect->Running() && effect->WorksOnPicture()) effect->OnImagePass(picture);
        }
    }

    Notes painter;
    Camera* camera;
    Ptr<RenderTexture> picture = engine::New<RenderTexture>(1136, 640);
};

TEST_F(ImageEffects, AFadeColoursThePictureUntilItIsWhiteAgain) {
    auto* fade = camera->Owner().AddComponent<FadeEffect>();
    Draw();
    EXPECT_TRUE(painter.steps.empty());
    fade->blendColor = {0.5f, 0, 0, 1};
    Draw();
    ASSERT_EQ(painter.steps.size(), 1u);
    EXPECT_FALSE(painter.steps[0].onto);
    EXPECT_EQ(painter.last->GetVector("_BlendColor"), (Vec4{0.5f, 0, 0, 1}));
    Ptr<Material> material = fade->material();
    fade->SetEnabled(false);
    EXPECT_FALSE(material) << "it ends with the effect";
    fade->SetEnabled(true);
    Draw();
    EXPECT_EQ(painter.steps.size(), 1u);
}

TEST_F(ImageEffects, TheRadialBlurIsAppliedAsOftenAsAsked) {
    auto* blur = camera->Owner().AddComponent<DuskoRadialBlur>();
    Draw();
    EXPECT_TRUE(painter.steps.empty()) << "without a shader";
    blur->shader = engine::New<engine::Shader>();
    blur->iteration = 3;
    Draw();
    ASSERT_EQ(painter.steps.size(), 3u);
    EXPECT_EQ(painter.steps[1].onto, picture);
    EXPECT_FALSE(painter.steps[2].onto);
}

}  // namespace
}  // namespace QEND
