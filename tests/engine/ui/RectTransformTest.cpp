// Rectangles tied to their parents: every change shows in the next read.
#include "engine/ui/RectTransform.h"

#include "engine/ui/UiScene.h"

namespace engine {
namespace {

using RectTransforms = UiScene;

// Checks how a rectangle's anchors, pivot, offsets and size turn into positions. The tests build
// small trees below the canvas of UiScene, change one value and read others back, mostly without
// running a frame between, so a read has to see the change at once. Later tests cover a plain
// transform turned into a rectangle, copying, and the way from a screen pixel to a point of a
// rectangle.
TEST_F(RectTransforms, LocalPositionIsMeasuredBetweenPivots) {
    RectTransform& parent = Add("parent", {}, {400, 200});
    RectTransform& child = Add("child", {10, 20}, {100, 50}, &parent);
    EXPECT_EQ(child.LocalPosition(), (Vec3{10, 20, 0}));

    child.SetAnchors({0, 0}, {0, 0});
    // The anchor is now the parent's lower left corner, (-200, -100) from its pivot; adding the
    // anchored (10, 20) gives (-190, -80).
    EXPECT_EQ(child.LocalPosition(), (Vec3{-190, -80, 0}));
    child.SetPivot({0, 1});
    EXPECT_EQ(child.AnchoredPosition(), (Vec2{10, 20})) << "the pivot keeps its place, the rectangle moves";
    EXPECT_EQ(child.Area(), (Rect{0, -50, 100, 50}));
    parent.SetPivot({0, 0});
    EXPECT_EQ(child.LocalPosition(), (Vec3{10, 20, 0}));

    child.SetLocalPosition({30, 40, 5});
    EXPECT_EQ(child.AnchoredPosition3D(), (Vec3{30, 40, 5}));
    EXPECT_EQ(child.LocalPosition(), (Vec3{30, 40, 5}));
}

TEST_F(RectTransforms, StretchesWithItsParent) {
    RectTransform& parent = Add("parent", {}, {400, 200});
    RectTransform& child = Add("child", {}, {}, &parent);
    RectTransform& grandchild = Add("grandchild", {}, {}, &child);
    child.SetAnchors({0, 0}, {1, 1});
    child.SetOffsetMin({10, 20});
    child.SetOffsetMax({-30, -40});
    grandchild.SetAnchors({0.5f, 0}, {1, 1});
    // Between stretched anchors the offsets are insets: 400 - 10 - 30 = 360 and 200 - 20 - 40 =
    // 140. The grandchild spans the right half of that, hence 180.
    EXPECT_EQ(child.Size(), (Vec2{360, 140}));
    EXPECT_EQ(child.OffsetMin(), (Vec2{10, 20}));
    EXPECT_EQ(grandchild.Size(), (Vec2{180, 140}));
    parent.SetSize({500, 300});
    EXPECT_EQ(child.Size(), (Vec2{460, 240}));
    EXPECT_EQ(grandchild.Size(), (Vec2{230, 240}));
    // The middle of the right half lies at three quarters of 460, which is 345 from the left edge
    // and 115 from the child's pivot.
    EXPECT_EQ(grandchild.LocalPosition(), (Vec3{115, 0, 0}));
    child.SetSize({100, 100});
    // A set size is stored as the difference to the span of the anchors: 100 - 500 and 100 - 300.
    EXPECT_EQ(child.SizeDelta(), (Vec2{-400, -200}));
}

TEST_F(RectTransforms, FollowsItsParentAfterItsPositionWasRead) {
    RectTransform& parent = Add("parent", {}, {100, 100});
    RectTransform& child = Add("child", {}, {10, 10}, &parent);
    child.SetAnchors({1, 1}, {1, 1});
    // Each round reads the position before the next one resizes the parent, so a value kept from
    // the last read would show up as a wrong x.
    for (float width : {100.0f, 200.0f, 300.0f}) {
        parent.SetSize({width, 100});
        EXPECT_EQ(child.LocalPosition().x, width / 2);
        EXPECT_TRUE(Near(child.Position(), parent.PointToWorld({width / 2, 50, 0})));
    }
}

TEST_F(RectTransforms, ReparentingKeepsWorldOrAnchoredPosition) {
    RectTransform& left = Add("left", {-200, 0}, {100, 100});
    RectTransform& right = Add("right", {200, 0}, {100, 100});
    RectTransform& child = Add("child", {5, 0}, {10, 10}, &left);
    Vec3 worldPosition = child.Position();
    // The child stands at -200 + 5 = -195, which seen from the new parent at 200 is -395. The
    // later call with false keeps that number and lets the world position change instead.
    child.SetParent(&right);
    EXPECT_TRUE(Near(child.Position(), worldPosition));
    EXPECT_TRUE(Near(child.AnchoredPosition(), {-395, 0}));
    child.SetParent(&left, false);
    EXPECT_TRUE(Near(child.AnchoredPosition(), {-395, 0}));
}

TEST_F(RectTransforms, ConvertedTransformKeepsReferences) {
    SceneObject* object = runtime.Create("plain");
    SceneObject* below = runtime.Create("below");
    below->GetTransform().SetParent(&object->GetTransform());
    object->GetTransform().SetParent(root);
    object->GetTransform().SetLocalPosition({7, 8, 9});
    Ref<Transform> reference = &object->GetTransform();
    RectTransform& rectangle = RectTransform::GetOrConvert(*object);
    EXPECT_EQ(reference.Get(), &rectangle);
    EXPECT_EQ(rectangle.LocalPosition(), (Vec3{7, 8, 9}));
    EXPECT_EQ(below->GetTransform().Parent(), &rectangle);
    EXPECT_EQ(root->FindChild("plain/below"), &below->GetTransform());
    EXPECT_EQ(&RectTransform::GetOrConvert(*object), &rectangle);
    runtime.Step(0);
    EXPECT_TRUE(reference.Alive());
    runtime.DestroyNow(object);
    EXPECT_FALSE(reference.Alive());
}

TEST_F(RectTransforms, CopiesKeepAnchorsAndPivot) {
    RectTransform& source = Add("source", {11, 12}, {30, 40});
    source.SetAnchors({0, 1}, {1, 1});
    source.SetPivot({0.25f, 0.75f});
    // The copy gets the same parent as its source, because with stretched anchors its size and
    // position depend on the parent's width.
    SceneObject* copy = runtime.Copy(&source.Owner(), root);
    auto& copied = RectTransform::GetOrConvert(*copy);
    EXPECT_EQ(copied.AnchorMax(), (Vec2{1, 1}));
    EXPECT_EQ(copied.Pivot(), source.Pivot());
    EXPECT_EQ(copied.Size(), source.Size());
    EXPECT_EQ(copied.LocalPosition(), source.LocalPosition());
}

TEST_F(RectTransforms, ScreenPointsConvertToLocalPoints) {
    RectTransform& rectangle = Add("rectangle", {100, 50}, {200, 100});
    EXPECT_TRUE(Near(*rectangle.ScreenToLocal(Pixel({130, 60}), camera), {30, 10}));
    EXPECT_TRUE(rectangle.ContainsScreenPoint(Pixel({199, 99}), camera));
    EXPECT_FALSE(rectangle.ContainsScreenPoint(Pixel({201, 99}), camera));
    rectangle.SetLocalAngles({0, 0, 90});
    // Turned by 90 degrees, the rectangle's own x axis points up the screen, so 30 above its
    // middle reads as (30, 0).
    EXPECT_TRUE(Near(*rectangle.ScreenToLocal(Pixel({100, 80}), camera), {30, 0}));
    rectangle.SetLocalAngles({0, 90, 0});
    EXPECT_FALSE(rectangle.ScreenToLocal(Pixel({100, 50}), camera)) << "seen from its edge";
}

}  // namespace
}  // namespace engine
