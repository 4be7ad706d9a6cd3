/*
 * Measures a frame of a user interface, that is a step of the runtime followed by painting, in
 * three situations: nothing changes, one graphic moves, or 100 texts change. The fixture builds
 * ten panels with 2,000 graphics and runs a few frames, so that the tests start from a settled
 * state. Each test sets the frame against a cheaper piece of work on the same objects.
 */
#include "Compare.h"
#include "engine/object/Runtime.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"

namespace engine {
namespace {

// A panel of 100 items, each a picture with a name, and nine more panels that hide on another layer.
class Panels : public testing::Test {
protected:
    Panels() {
        auto* camera = runtime.Create("camera")->AddComponent<Camera>();
        camera->orthographic = true;
        camera->size = 360;
        camera->farPlane = 10000;
        // A mask with only the lowest bit set, so the camera shows layer 0.
        camera->layers = 1;
        for (int panel = 0; panel < 10; ++panel) {
            SceneObject* root = runtime.Create("panel", TypeOf<RectTransform>());
            root->AddComponent<Canvas>()->SetCamera(camera);
            for (int i = 0; i < 100; ++i) {
                Image* image = Image::Make(&root->GetTransform());
                // Ten columns and ten rows: item 0 sits at -500, -300 and item 99 at 400, 240. The
                // row relies on integer division.
                image->Rectangle().SetAnchoredPosition({float(i % 10) * 100 - 500, float(i / 10) * 60 - 300});
                SceneObject* label = runtime.Create("label", TypeOf<RectTransform>());
                label->GetTransform().SetParent(&image->GetTransform(), false);
                texts.push_back(label->AddComponent<Text>());
                texts.back()->SetText("物品 item " + std::to_string(i));
                // The comparison yields layer 0 for the first panel and 1 for the other nine. The
                // first 100 entries of texts are therefore the visible ones, on which the tests
                // below rely.
                for (SceneObject* part : {&image->Owner(), label}) part->SetLayer(panel > 0);
            }
        }
        // Gets the work of the first frames done, so that it does not count as a cost of unchanged
        // graphics.
        for (int i = 0; i < 3; ++i) Frame();
    }
    void Frame() {
        runtime.Step(0.016);
        runtime.Shared<Ui>().PaintPictures();
    }

    Runtime runtime;
    std::vector<Text*> texts;
};

TEST_F(Panels, UnchangedGraphicsCostLittle) {
    auto plain = [&] {
        for (Text* text : texts) benchmark::DoNotOptimize(text->GetTransform().Position());
    };
    EXPECT_LE(MeasureRatio("a frame of 2000 unchanged graphics, against asking where half of them are", plain,
                           [&] { Frame(); }),
              8);
    EXPECT_EQ(CountAllocations([&] { Frame(); }), 0);
}

TEST_F(Panels, MovingGraphicLeavesOthersUnchanged) {
    float offset = 0;
    auto moving = [&] {
        // Switches between 1 and 0, so that each call really moves the label.
        texts.front()->Rectangle().SetAnchoredPosition({offset = 1 - offset, 0});
        Frame();
    };
    EXPECT_LE(MeasureRatio(
                  "a frame in which one of them moves, against one without", [&] { Frame(); }, moving),
              2);
    EXPECT_EQ(CountAllocations(moving), 0);
}

TEST_F(Panels, ChangedTextsCostLittleMoreThanTheirMeshes) {
    int count = 0;
    auto change = [&] {
        // Raising the count gives each label a new number in every call: label 5 shows 6, then 7.
        // No text is set to what it already says.
        ++count;
        for (int i = 0; i < 100; ++i) texts[i]->SetText(std::to_string(count + i));
    };
    // Changes the texts too, so that both sides pay for it and the ratio shows what the frame adds
    // to rebuilding the meshes.
    auto plain = [&] {
        change();
        for (int i = 0; i < 100; ++i) texts[i]->Rebuild();
    };
    auto frame = [&] {
        change();
        Frame();
    };
    EXPECT_LE(MeasureRatio("a frame with 100 changed texts, against their meshes alone", plain, frame), 5);
}

}  // namespace
}  // namespace engine
