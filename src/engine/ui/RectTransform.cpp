/*
 * Places a rectangle relative to its parent's. The setters change `placement_` and mark the pose;
 * `ComputeDerivedLocalPose` then derives `size_` and `position_` from it, which needs the parent's
 * size first. The outermost canvas works the other way: it copies pose and size from its Canvas,
 * and `PlacementInUse` reports values that match them. Code that sets a local position directly is
 * served by `StoreLocalPosition`, which turns it back into a placement.
 */
#include "engine/ui/RectTransform.h"

#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"

namespace engine {

void RectTransform::Describe(Type<RectTransform>& type) {
    type.Base<Transform>()
        .Property("anchorMin", &RectTransform::AnchorMin, &RectTransform::SetAnchorMin)
        .SettableInContent()
        .Property("anchorMax", &RectTransform::AnchorMax, &RectTransform::SetAnchorMax)
        .SettableInContent()
        .Property("pivot", &RectTransform::Pivot, &RectTransform::SetPivot)
        .SettableInContent()
        .Property("sizeDelta", &RectTransform::SizeDelta, &RectTransform::SetSizeDelta)
        .SettableInContent()
        .Property("anchoredPosition", &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition)
        .SettableInContent()
        .Property("anchoredPosition3D", &RectTransform::AnchoredPosition3D, &RectTransform::SetAnchoredPosition3D)
        .Property("offsetMin", &RectTransform::OffsetMin, &RectTransform::SetOffsetMin)
        .Property("offsetMax", &RectTransform::OffsetMax, &RectTransform::SetOffsetMax)
        .Property("size", &RectTransform::Size, &RectTransform::SetSize)
        .Property("rect", &RectTransform::Area)
        .Methods<&RectTransform::SetAnchors, &RectTransform::ScreenToLocal, &RectTransform::ContainsScreenPoint>();
}

RectTransform::RectTransform() {
    hasDerivedPose_ = true;
    MarkPoseChanged();
}

RectTransform& RectTransform::GetOrConvert(SceneObject& object) {
    return static_cast<RectTransform&>(object.ChangeTransform(TypeOf<RectTransform>()));
}

RectTransform::Placement RectTransform::PlacementInUse() const {
    // Must come first, as it brings the flag, the size and the position read below up to date.
    UpdateLocalPose();
    if (!isOutermostCanvas_) return placement_;
    // Both anchors are 0, so the size delta is the whole size.
    return {{}, {}, {0.5f, 0.5f}, size_, {position_.x, position_.y}};
}

// `member` has to be a part of `placement_`, from which the pose is derived anew.
void RectTransform::ChangePlacement(Vec2& member, Vec2 value) {
    if (Runtime::RefuseOtherThread("move a rectangle")) return;
    member = value;
    MarkPoseChanged();
}

void RectTransform::SetAnchorMin(Vec2 anchor) { ChangePlacement(placement_.anchorMin, anchor); }
void RectTransform::SetAnchorMax(Vec2 anchor) { ChangePlacement(placement_.anchorMax, anchor); }
void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
    SetAnchorMin(min);
    SetAnchorMax(max);
}
void RectTransform::SetPivot(Vec2 pivot) { ChangePlacement(placement_.pivot, pivot); }
void RectTransform::SetSizeDelta(Vec2 sizeDelta) { ChangePlacement(placement_.sizeDelta, sizeDelta); }
void RectTransform::SetAnchoredPosition(Vec2 position) { ChangePlacement(placement_.anchoredPosition, position); }

Vec3 RectTransform::AnchoredPosition3D() const {
    Vec2 position = AnchoredPosition();
    return {position.x, position.y, LocalPosition().z};
}

void RectTransform::SetAnchoredPosition3D(const Vec3& position) {
    // Checked here as well, because z is written before `SetAnchoredPosition` makes its own check.
    if (Runtime::RefuseOtherThread("move a rectangle")) return;
    position_.z = position.z;
    SetAnchoredPosition({position.x, position.y});
}

// The lower left corner, measured from the lower left anchor: position 10, size delta 100 and
// pivot 0.5 give -40.
Vec2 RectTransform::OffsetMin() const {
    Placement placement = PlacementInUse();
    return placement.anchoredPosition - placement.sizeDelta * placement.pivot;
}

// Moves the lower left corner and leaves the upper right one in place. From position 10, size
// delta 100 and pivot 0.5, an offset of -60 instead of -40 grows the size by 20 and moves the
// position to 0; the upper offset remains 60.
void RectTransform::SetOffsetMin(Vec2 offset) {
    Vec2 grown = OffsetMin() - offset;
    SetSizeDelta(placement_.sizeDelta + grown);
    SetAnchoredPosition(placement_.anchoredPosition - grown * (Vec2{1, 1} - placement_.pivot));
}

Vec2 RectTransform::OffsetMax() const {
    Placement placement = PlacementInUse();
    return placement.anchoredPosition + placement.sizeDelta * (Vec2{1, 1} - placement.pivot);
}

void RectTransform::SetOffsetMax(Vec2 offset) {
    Vec2 grown = offset - OffsetMax();
    SetSizeDelta(placement_.sizeDelta + grown);
    // Shifting by the pivot's share of the growth keeps the lower left corner in place.
    SetAnchoredPosition(placement_.anchoredPosition + grown * placement_.pivot);
}

void RectTransform::SetSize(Vec2 size) {
    // Reverses the size formula in `ComputeDerivedLocalPose`: for a width of 150 with anchors 0
    // and 0.5 in a parent of 400, the delta is -50.
    SetSizeDelta(size - ParentSize() * (placement_.anchorMax - placement_.anchorMin));
}

Rect RectTransform::Area() const {
    // The local origin is the pivot: a width of 100 with pivot 0.25 reaches from -25 to 75.
    Vec2 size = Size(), corner = size * Pivot() * -1;
    return {corner.x, corner.y, size.x, size.y};
}

std::array<Vec3, 4> RectTransform::ToWorldCorners(const Rect& area) const {
    const Matrix4& toWorld = ToWorld();
    float right = area.x + area.width, top = area.y + area.height;
    // The order runs around the rectangle from the lower left, so corners 0 and 2 are opposite.
    return {TransformPoint(toWorld, {area.x, area.y, 0}), TransformPoint(toWorld, {area.x, top, 0}),
            TransformPoint(toWorld, {right, top, 0}), TransformPoint(toWorld, {right, area.y, 0})};
}

std::optional<Vec2> RectTransform::ScreenToLocal(Vec2 screenPoint, const Camera* camera) const {
    // Without a camera, screen pixels serve directly as world coordinates.
    Ray ray{{screenPoint.x, screenPoint.y, -Canvas::depthWithoutCamera}, axis::Forward};
    if (camera) ray = camera->ScreenRay(screenPoint);
    // Solves origin + a * across + b * up = ray for a and b, without inverting the matrix.
    const Matrix4& toWorld = ToWorld();
    Vec3 across = Xyz(toWorld.x), up = Xyz(toWorld.y), toRayOrigin = ray.origin - Xyz(toWorld.w);
    Vec3 normal = Cross(across, up);
    float slope = -Dot(ray.direction, normal);
    // The ray runs along the plane, or the rectangle is scaled to nothing. Comparing with the
    // normal's length makes the limit independent of the scale.
    if (std::abs(slope) <= 1e-6f * Length(normal)) return std::nullopt;
    // The plane lies behind the start of the ray.
    if (Dot(toRayOrigin, normal) / slope < 0) return std::nullopt;
    Vec3 side = Cross(toRayOrigin, ray.direction);
    return Vec2{Dot(up, side) / slope, -Dot(across, side) / slope};
}

bool RectTransform::ContainsScreenPoint(Vec2 screenPoint, const Camera* camera) const {
    auto point = ScreenToLocal(screenPoint, camera);
    if (!point) return false;
    Rect area = Area();
    return point->x >= area.x && point->y >= area.y && point->x <= area.x + area.width &&
           point->y <= area.y + area.height;
}

Vec2 RectTransform::MiddleOnScreen() const {
    const std::array<Vec3, 4> corners = Corners();
    Vec3 middle = (corners[0] + corners[2]) / 2;
    const Canvas* canvas = Owner().FindAbove<Canvas>();
    // Without a camera the world position already is in pixels.
    if (const Camera* camera = canvas ? canvas->GetCamera() : nullptr) middle = camera->WorldToScreen(middle);
    return {middle.x, middle.y};
}

// --- Computing size and position

const RectTransform* RectTransform::ParentRect() const {
    const Transform* parent = Parent();
    return parent && parent->GetType().Is(TypeOf<RectTransform>()) ? static_cast<const RectTransform*>(parent)
                                                                   : nullptr;
}

Vec2 RectTransform::ParentSize() const {
    // Asking the parent for its size leads up the chain. Without a rectangle above, the size is
    // just the size delta.
    const RectTransform* parent = ParentRect();
    return parent ? parent->Size() : Vec2{};
}

Vec2 RectTransform::AnchorReferencePoint() const {
    const RectTransform* parent = ParentRect();
    if (!parent) return {};
    // The pivot picks a point between the anchors. With anchors 0 and 1, pivot 0.25 and a parent
    // 400 wide whose pivot is 0.5, it lies at 400 * (0.25 - 0.5) = -100 from the parent's pivot.
    Vec2 anchorPoint = placement_.anchorMin + (placement_.anchorMax - placement_.anchorMin) * placement_.pivot;
    return parent->Size() * (anchorPoint - parent->Pivot());
}

void RectTransform::ComputeDerivedLocalPose() {
    const Canvas* canvas = Owner().GetComponent<Canvas>();
    isOutermostCanvas_ = canvas && InGame() && canvas->IsOutermost();
    // The canvas can change its pose without marking this transform, so it is asked at each read.
    derivesPoseAtEachRead_ = isOutermostCanvas_;
    if (isOutermostCanvas_) {
        CopyPoseAndSize(*canvas);
        return;
    }
    size_ = ParentSize() * (placement_.anchorMax - placement_.anchorMin) + placement_.sizeDelta;
    Vec2 position = AnchorReferencePoint() + placement_.anchoredPosition;
    // The placement has no depth, so z is carried over.
    position_ = {position.x, position.y, position_.z};
}

void RectTransform::CopyPoseAndSize(const Canvas& canvas) {
    if (isReadingCanvas_) return;  // the canvas's camera is itself below the canvas, and asks for this pose
    isReadingCanvas_ = true;
    const Canvas::PoseAndSize& pose = canvas.FindPoseAndSize();
    isReadingCanvas_ = false;
    // As this runs at each read, the pose is marked only when it differs.
    if (pose.position == position_ && pose.rotation == rotation_ && pose.scale == scale_ && pose.size == size_) return;
    position_ = pose.position;
    rotation_ = pose.rotation;
    scale_ = pose.scale;
    size_ = pose.size;
    MarkPoseChanged();
}

void RectTransform::StoreLocalPosition(const Vec3& position) {
    // Subtracts what `ComputeDerivedLocalPose` adds, so the next derivation gives this position
    // again.
    placement_.anchoredPosition = Vec2{position.x, position.y} - AnchorReferencePoint();
    position_ = position;
}

}  // namespace engine
