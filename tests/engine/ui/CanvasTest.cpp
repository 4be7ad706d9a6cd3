// Canvases: how they fill the view, sort, hide, fade and clip, and the picture that a window gets from them.
#include "engine/ui/Canvas.h"

#include "engine/math/Color.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/HitFilter.h"
#include "engine/ui/UiScene.h"

namespace engine {
namespace {

class Canvases : public UiScene {
protected:
    // Returns the red part of each image's colour, from back to front: it tells the images apart.
    std::vector<float> Reds() {
        std::vector<float> reds;
        for (const UiPicture* picture : runtime.Shared<Ui>().PaintPictures()) {
            // Each image takes six corners in a row, all in one colour here, so the first of every
            // six is enough.
            for (size_t i = 0; i < picture->corners.size(); i += 6) reds.push_back(picture->corners[i].color[0]);
        }
        return reds;
    }
    // Names the image by its number and stores the same number as red. Colours are painted in the
    // range 0 to 255, so Reds gives it back unchanged. The images are 100 × 100 and lie at the
    // centre by default, where they all overlap.
    Image* AddRed(int red, Transform* parent = nullptr, Vec2 position = {}) {
        Image* image = AddImage(std::to_string(red).c_str(), position, {100, 100}, parent);
        image->SetColor({red / 255.0f, 0, 0, 1});
        return image;
    }
};

using Names = std::vector<std::string>;

TEST_F(Canvases, RootCanvasAlwaysFillsView) {
    struct Case {
        int32_t width, height;
        float match;
        Vec2 size;
    };
    // With match 1 the height stays at 720, and the width follows: 2340 / 1080 × 720 = 1560. With
    // match 0 the width stays at 1280, and the height is 1080 / 2340 × 1280 = 590.77. At 1280 ×
    // 720 both agree, so the match makes no difference.
    for (const Case& c :
         {Case{2340, 1080, 1, {1560, 720}}, {2340, 1080, 0, {1280, 590.7692f}}, {1280, 720, 0.5f, {1280, 720}}}) {
        SetScreen(c.width, c.height);
        canvas->GetComponent<CanvasScaler>()->SetMatchWidthOrHeight(c.match);
        EXPECT_TRUE(Near(root->Size(), c.size, 0.1f));
        EXPECT_TRUE(Near(root->SizeDelta(), c.size, 0.1f));
        EXPECT_EQ(canvas->PixelRect(), (Rect{0, 0, float(c.width), float(c.height)}));
        // The scale factor leads from canvas units to pixels. In the first case it is 1080 / 720 =
        // 1.5.
        EXPECT_NEAR(canvas->PixelRect().height / canvas->ScaleFactor(), c.size.y, 0.1f);
        // This corner must land on the far corner of the screen, at the depth of the canvas plane.
        // That shows that the canvas fills the view in the world too, not just in its own numbers.
        Vec3 corner = camera->WorldToScreen(root->Corners()[2]);
        EXPECT_TRUE(Near({corner.x, corner.y}, Vec2{float(c.width), float(c.height)}, 0.5f));
        EXPECT_NEAR(corner.z, canvas->PlaneDistance(), 0.01f);
    }
    // The scaler now picks the match itself, whatever the loop above left. A screen wider than the
    // reference gets 1, and a narrower one gets 0: 960 × 720 keeps the width of 1280 and grows to
    // a height of 960.
    canvas->GetComponent<CanvasScaler>()->SetShowsWholeReference(true);
    for (const Case& c : {Case{2340, 1080, 1, {1560, 720}}, {960, 720, 0, {1280, 960}}, {1280, 720, 1, {1280, 720}}}) {
        SetScreen(c.width, c.height);
        EXPECT_TRUE(Near(root->Size(), c.size, 0.1f));
        EXPECT_EQ(canvas->GetComponent<CanvasScaler>()->MatchWidthOrHeight(), c.match);
    }
    // This screen is slightly wider than 16:9, so the height is the side that is kept. It is
    // compared without tolerance because rounding must not creep into it.
    SetScreen(1366, 768);
    EXPECT_EQ(root->Size().y, 720) << "exactly";
    SetScreen(1280, 720);
    Vec3 scale = root->LocalScale();
    // The canvas governs its root rectangle. Scale, size and position written from outside have no
    // lasting effect.
    root->SetLocalScale({7, 7, 7});
    root->SetSizeDelta({});
    root->SetLocalPosition({1, 2, 3});
    EXPECT_EQ(root->LocalScale(), scale);
    EXPECT_TRUE(Near(root->Size(), {1280, 720}));
    // The plane lies this far in front of the camera and follows it when it moves, without a step
    // in between.
    canvas->SetPlaneDistance(600);
    EXPECT_TRUE(Near(root->Position(), {0, 0, 600}));
    camera->GetTransform().SetPosition({50, 0, 0});
    EXPECT_TRUE(Near(root->Position(), {50, 0, 600}));
}

TEST_F(Canvases, OnlyNestedCopiesKeepTheirSize) {
    // The template stands outside the scene with a size of its own. The two copies differ only in
    // having a parent: the lone one becomes a root canvas and fills the screen, and the nested one
    // keeps 300 × 200.
    SceneObject* source = runtime.CreateDetached("template", TypeOf<RectTransform>());
    source->AddComponent<Canvas>();
    RectTransform::GetOrConvert(*source).SetSizeDelta({300, 200});
    SceneObject* alone = runtime.Copy(source);
    EXPECT_TRUE(Near(RectTransform::GetOrConvert(*alone).Size(), {1280, 720})) << "without a camera: the screen";
    SceneObject* nested = runtime.Copy(source, root);
    EXPECT_EQ(RectTransform::GetOrConvert(*nested).Size(), (Vec2{300, 200}));
    // A nested canvas has been given no camera; it answers with that of the canvas around it.
    EXPECT_EQ(nested->GetComponent<Canvas>()->GetCamera(), camera);
    // Centred on a 1280 × 720 screen, the rectangle begins at 640 - 150 = 490 and 360 - 100 = 260.
    EXPECT_EQ(nested->GetComponent<Canvas>()->PixelRect(), (Rect{490, 260, 300, 200}));
}

TEST_F(Canvases, SortByOrderThenByDepth) {
    AddRed(1);
    Image* nested = AddRed(2);
    AddRed(3);
    Canvas* front = MakeCanvas("front", 5);
    AddRed(5, &front->GetTransform());
    Canvas* far = MakeCanvas("far", 0);
    // The greater distance puts image 4 behind images 1 to 3. Image 5 is on top through its
    // sorting order.
    far->SetPlaneDistance(500);
    AddRed(4, &far->GetTransform());
    runtime.Step(0);
    EXPECT_EQ(Reds(), (std::vector<float>{4, 1, 2, 3, 5}));

    // The order of 9 counts only once overrideSorting is set. Until then image 2 stays between its
    // siblings 1 and 3; afterwards it goes above image 5, whose canvas has order 5.
    auto* nestedCanvas = nested->Owner().AddComponent<Canvas>();
    nestedCanvas->sortingOrder = 9;
    EXPECT_EQ(Reds(), (std::vector<float>{4, 1, 2, 3, 5})) << "a nested canvas lies where it hangs";
    nestedCanvas->overrideSorting = true;
    EXPECT_EQ(Reds(), (std::vector<float>{4, 1, 3, 5, 2}));
    EXPECT_EQ(HitAt({}), (Names{"2", "5", "3", "1", "4"})) << "hits come in the opposite order";
    // Moving image 1 behind its siblings in the list draws it over image 3, but the other canvases
    // keep their places.
    root->FindChild("1")->MakeLast();
    EXPECT_EQ(Reds(), (std::vector<float>{4, 3, 1, 5, 2}));
}

TEST_F(Canvases, HiddenThingsAreNeitherDrawnNorHit) {
    Image* image = AddRed(1);
    runtime.Step(0);
    // Checks on each call that drawing and hit testing agree, so one returned answer stands for
    // both.
    auto shown = [&] {
        bool drawn = Reds().size() == 1, hit = HitAt({}).size() == 1;
        EXPECT_EQ(drawn, hit);
        return drawn;
    };
    EXPECT_TRUE(shown());
    image->Owner().SetLayer(7);
    // Takes only the bit of layer 7 out of the camera's mask. Setting -1 further down sets every
    // bit again.
    camera->layers = ~(1 << 7);
    EXPECT_FALSE(shown());
    camera->layers = -1;
    image->GetTransform().SetLocalPosition({0, 0, -100000});
    EXPECT_FALSE(shown()) << "behind the camera";
    // Each cause of hiding is undone before the next one is tried, so that each check tests one
    // cause alone. The last check shows that nothing stayed hidden.
    image->GetTransform().SetLocalPosition({});
    image->SetEnabled(false);
    EXPECT_FALSE(shown());
    image->SetEnabled(true);
    canvas->SetEnabled(false);
    EXPECT_FALSE(shown());
    canvas->SetEnabled(true);
    camera->SetEnabled(false);
    EXPECT_FALSE(shown());
    camera->SetEnabled(true);
    EXPECT_TRUE(shown());
}

TEST_F(Canvases, ChangingImageKeepsOtherImagesInPlace) {
    using Places = std::vector<float>;
    // Returns the x of every corner in the first picture. It also checks that the last batch ends
    // exactly at the last corner, since a patched picture could keep a stale count.
    auto cornerXs = [&] {
        runtime.Step(0);
        Places xs;
        for (const auto& corner : runtime.Shared<Ui>().PaintPictures()[0]->corners) xs.push_back(corner.position.x);
        const auto& batches = runtime.Shared<Ui>().PaintPictures()[0]->batches;
        EXPECT_EQ(batches.back().first + batches.back().count, xs.size());
        return xs;
    };
    // Cuts out the six corners of one image, counted from back to front. The index must lie within
    // the picture.
    auto cornersOfImage = [](const Places& xs, size_t image) {
        return Places(xs.begin() + ptrdiff_t(image) * 6, xs.begin() + ptrdiff_t(image) * 6 + 6);
    };
    AddImage("first", {-100, 0}, {10, 10});
    Image* middle = AddImage("middle", {0, 0}, {10, 10});
    AddImage("last", {100, 0}, {10, 10});
    const Places before = cornerXs();
    // Only the middle image moves, so its six corners change while those before and after it must
    // stay as they were.
    middle->Rectangle().SetAnchoredPosition({50, 0});
    const Places moved = cornerXs();
    EXPECT_EQ(cornersOfImage(moved, 0), cornersOfImage(before, 0));
    EXPECT_NE(cornersOfImage(moved, 1), cornersOfImage(before, 1));
    EXPECT_EQ(cornersOfImage(moved, 2), cornersOfImage(before, 2));
    middle->SetColor({0, 0, 0, 0});  // nothing to see: those behind it move up
    const Places afterHiding = cornerXs();
    // Two images of six corners are left. The assertion stops the test here if there are fewer,
    // because the comparison below would read past the end.
    ASSERT_EQ(afterHiding.size(), 12u);
    EXPECT_EQ(cornersOfImage(afterHiding, 1), cornersOfImage(before, 2));
    // Visible again, the image gets its place back between the others, at the position it was
    // moved to.
    middle->SetColor(color::White);
    EXPECT_EQ(cornerXs(), moved);
}

TEST_F(Canvases, MaterialAndClipAreaSplitBatches) {
    AddImage("first", {-100, 0}, {10, 10});
    Image* middle = AddImage("middle", {}, {10, 10});
    AddImage("last", {100, 0}, {10, 10});
    auto* clip = middle->Owner().AddComponent<ClipArea>();
    // Sets both properties of the middle image, then returns the corner at which each batch
    // starts. Three images in one batch give just 0.
    auto firstCorners = [&](const Ptr<Material>& material, bool clipEnabled) {
        middle->material = material;
        clip->SetEnabled(clipEnabled);
        runtime.Step(0);
        std::vector<uint32_t> firsts;
        for (const auto& batch : runtime.Shared<Ui>().PaintPictures()[0]->batches) firsts.push_back(batch.first);
        return firsts;
    };
    using Firsts = std::vector<uint32_t>;
    EXPECT_EQ(firstCorners(nullptr, false), Firsts{0});
    // A material of its own sets the middle image apart: corners 0 to 5, 6 to 11 and 12 to 17 are
    // drawn separately. The first and last can't share a batch across it, since the order from
    // back to front must hold. An enabled clip area splits them in the same way.
    EXPECT_EQ(firstCorners(New<Material>(), false), (Firsts{0, 6, 12}));
    EXPECT_EQ(firstCorners(nullptr, false), Firsts{0});
    EXPECT_EQ(firstCorners(nullptr, true), (Firsts{0, 6, 12}));
}

TEST_F(Canvases, GroupAlphasMultiply) {
    RectTransform& outer = Add("outer", {}, {});
    outer.Owner().AddComponent<CanvasGroup>()->alpha = 0.5f;
    RectTransform& inner = Add("inner", {}, {}, &outer);
    auto* group = inner.Owner().AddComponent<CanvasGroup>();
    group->alpha = 0.5f;
    AddRed(1, &inner);
    runtime.Step(0);
    auto alpha = [&] {
        auto pictures = runtime.Shared<Ui>().PaintPictures();
        // An image that can't be seen may leave no corners at all, which counts as alpha 0 here.
        return pictures[0]->corners.empty() ? 0 : pictures[0]->corners[0].color[3];
    };
    // Both groups apply: 0.5 × 0.5 × 255 = 63.75, rounded to 64. With the inner group disabled,
    // 127.5 is rounded to 128.
    EXPECT_EQ(alpha(), 64);
    group->SetEnabled(false);
    EXPECT_EQ(alpha(), 128);
    inner.Owner().AddComponent<Button>()->Rest(1);
    EXPECT_EQ(alpha(), 57) << "a button that hears nothing is dim";
    // The rest lasted one second, so after this step the button no longer dims its image.
    runtime.Step(1);
    EXPECT_EQ(alpha(), 128);
    outer.GetComponent<CanvasGroup>()->alpha = 0;
    EXPECT_EQ(alpha(), 0);
}

TEST_F(Canvases, GroupAddedBeforeCanvasAppliesAlpha) {
    SceneObject* panel = runtime.Create("panel", TypeOf<RectTransform>());
    // The group comes first and the canvas second, on the same object. The canvas must still take
    // up an alpha that was set before it existed.
    panel->AddComponent<CanvasGroup>()->alpha = 0.5f;
    auto* behind = panel->AddComponent<Canvas>();
    behind->SetCamera(camera);
    // Puts the panel behind the fixture's canvas, so its picture is the first in the list, which
    // the check of alpha below relies on.
    behind->sortingOrder = -1;
    AddRed(1, &panel->GetTransform());
    AddRed(2);
    runtime.Step(0);
    // The pictures are fetched repeatedly without a step. Neither the order nor the alpha may
    // change, so the alpha must not be multiplied in again each time.
    for (int frame = 0; frame < 3; ++frame) {
        EXPECT_EQ(Reds(), (std::vector<float>{1, 2}));
        EXPECT_EQ(runtime.Shared<Ui>().PaintPictures()[0]->corners.at(0).color[3], 128);
    }
}

TEST_F(Canvases, ClipAreasLimitDrawingAndHits) {
    // Relative to the centre of the screen, the window covers x from 0 to 200 and y from -50 to
    // 50.
    RectTransform& window = Add("window", {100, 0}, {200, 100});
    window.Owner().AddComponent<ClipArea>();
    // The position counts from the window's centre, so this area covers x from 50 to 250 and y
    // from -150 to 150.
    RectTransform& inner = Add("inner", {50, 0}, {200, 300}, &window);
    inner.Owner().AddComponent<ClipArea>();
    AddImage("wide", {}, {1000, 1000}, &inner);
    AddImage("free", {}, {10, 10});
    runtime.Step(0);
    auto pictures = runtime.Shared<Ui>().PaintPictures();
    ASSERT_EQ(pictures[0]->batches.size(), 2u);
    // Nested areas clip to what they have in common: x from 50 to 200 and y from -50 to 50. From
    // the screen's centre at 640, 360, that begins at 690, 310 and measures 150 × 100. The image
    // outside both areas has no clip.
    EXPECT_EQ(pictures[0]->batches[0].clip, (Rect{690, 310, 150, 100}));
    EXPECT_FALSE(pictures[0]->batches[1].clip);
    // Lies around x = 150 + 400 = 550, far outside the common area. The twelve corners counted are
    // those of the two other images.
    Image* out = AddImage("out", {400, 0}, {10, 10}, &inner);
    EXPECT_EQ(runtime.Shared<Ui>().PaintPictures()[0]->corners.size(), 12u)
        << "what is clipped away whole is not drawn at all";
    out->Owner().SetActive(false);
    EXPECT_EQ(HitAt({60, 0}), Names{"wide"});
    EXPECT_EQ(HitAt({40, 0}), Names{}) << "in the outer area only";
    EXPECT_EQ(HitAt({60, 60}), Names{}) << "in the inner area only";
}

// Accepts hits in the left half of the 1280 pixel wide screen and remembers the camera it was
// asked with.
class LeftHalfFilter : public Component, public HitFilter {
public:
    static void Describe(Type<LeftHalfFilter>& type) { type.Base<Component>(); }
    bool IsRaycastLocationValid(Vec2 screen, Camera* camera) override {
        lastCamera = camera;
        return screen.x < 640;
    }
    Ref<Camera> lastCamera;
};

TEST_F(Canvases, RaycastersAndFiltersControlHits) {
    AddImage("back", {}, {100, 100});
    Image* front = AddImage("front", {}, {100, 100});
    auto* filter = front->Owner().AddComponent<LeftHalfFilter>();
    // HitAt counts from the centre, while the filter gets screen pixels: -10 becomes 630 and
    // passes, and 10 becomes 650 and is refused. A refusal affects only the image with the filter,
    // so the one behind is still hit.
    EXPECT_EQ(HitAt({-10, 0}), (Names{"front", "back"}));
    EXPECT_EQ(HitAt({10, 0}), (Names{"back"}));
    EXPECT_EQ(filter->lastCamera, camera);
    front->takesHits = false;
    EXPECT_EQ(HitAt({-10, 0}), (Names{"back"}));
    front->takesHits = true;
    // A raycaster inside the panel decides for its own part.
    auto* raycaster = front->Owner().AddComponent<Raycaster>();
    // With its own raycaster disabled, the front image can't be hit, although the canvas around it
    // still has an enabled one. With the two swapped below, only the front image can be hit.
    raycaster->SetEnabled(false);
    EXPECT_EQ(HitAt({-10, 0}), (Names{"back"}));
    raycaster->SetEnabled(true);
    canvas->GetComponent<Raycaster>()->SetEnabled(false);
    EXPECT_EQ(HitAt({-10, 0}), (Names{"front"}));
}

TEST_F(Canvases, OnlyChangedCanvasIsRepainted) {
    Image* image = AddRed(1);
    Canvas* other = MakeCanvas("other", 1);
    AddRed(2, &other->GetTransform());
    // Steps once, then reads the version of each picture from back to front. Without a change the
    // numbers must stay the same in spite of the step.
    auto versions = [&] {
        runtime.Step(0.02);
        std::vector<uint32_t> found;
        for (const UiPicture* picture : runtime.Shared<Ui>().PaintPictures()) found.push_back(picture->version);
        return found;
    };
    auto before = versions();
    EXPECT_EQ(versions(), before);
    image->SetColor(color::Red);
    // Each change raises the version of the changed canvas by one, and the other canvas keeps its
    // own.
    EXPECT_EQ(versions(), (std::vector<uint32_t>{before[0] + 1, before[1]}));
    image->Rectangle().SetAnchoredPosition({1, 1});
    EXPECT_EQ(versions(), (std::vector<uint32_t>{before[0] + 2, before[1]}));
    runtime.DestroyNow(&image->Owner());
    // A canvas without anything to draw gives no picture, so only the other one is left.
    EXPECT_EQ(versions().size(), 1u);
}

// A new image may lie in memory where the last one did, and have changed as often. It is drawn all the same.
TEST_F(Canvases, ReplacedImageIsAlwaysRepainted) {
    for (int red = 1; red <= 20; ++red) {
        Image* image = AddRed(red);
        runtime.Step(0.02);
        // The red differs in each round, so a picture kept from the round before would show up as
        // the previous number.
        EXPECT_EQ(Reds(), std::vector<float>{float(red)});
        runtime.DestroyNow(&image->Owner());
    }
}

TEST_F(Canvases, ImagesWithoutCanvasAreDrawnInWorld) {
    SceneObject* object = runtime.Create("drop");
    // The picture of a lone image takes its layer from the object.
    object->SetLayer(3);
    object->GetTransform().SetPosition({1, 2, 3});
    auto* image = object->AddComponent<Image>();
    image->Rectangle().SetSizeDelta({2, 2});
    runtime.Step(0);
    auto pictures = runtime.Shared<Ui>().PaintPictures();
    ASSERT_EQ(pictures.size(), 1u);
    EXPECT_TRUE(pictures[0]->inWorld);
    EXPECT_EQ(pictures[0]->layer, 3);
    // A 2 × 2 image around (1, 2) has its first corner at (0, 1), in world units and at the
    // object's own depth.
    EXPECT_EQ(pictures[0]->corners[0].position, (Vec3{0, 1, 3}));
    // Below a canvas the same image joins the canvas picture, and it must leave its own picture in
    // the world.
    object->GetTransform().SetParent(root);
    runtime.Step(0);
    EXPECT_FALSE(runtime.Shared<Ui>().PaintPictures()[0]->inWorld);

    SceneObject* holder = runtime.Create("holder");
    auto* group = holder->AddComponent<CanvasGroup>();
    // The new parent has a group but no canvas. The image returns to the world, and the group's
    // alpha still applies: 0.2 gives 51, and a later change to 0.6 gives 153.
    object->GetTransform().SetParent(&holder->GetTransform());
    for (float alpha : {0.2f, 0.6f}) {
        group->alpha = alpha;
        runtime.Step(0);
        pictures = runtime.Shared<Ui>().PaintPictures();
        ASSERT_EQ(pictures.size(), 1u) << "it has left the canvas";
        EXPECT_TRUE(pictures[0]->inWorld);
        EXPECT_EQ(pictures[0]->corners.at(0).color[3], std::lround(alpha * 255));
    }
}

}  // namespace
}  // namespace engine
