#include "engine/ui/RectTransform.h"

#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"

namespace engine {

void RectTransform::Describe(Type<RectTransform>& type) {
    type.Base<Transform>()
        .Property("anchorMin", &RectTransform::AnchorMin, &RectTransform::SetAnchorMin)
        .Stored()
        .Property("anchorMax", &RectTransform::AnchorMax, &RectTransform::SetAnchorMax)
        .Stored()
        .Property("pivot", &RectTransform::Pivot, &RectTransform::SetPivot)
        .Stored()
        .Property("sizeDelta", &RectTransform::SizeDelta, &RectTransform::SetSizeDelta)
        .Stored()
        .Property("anchoredPosition", &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition)
        .Stored()
        .Property("anchoredPosition3D", &RectTransform::AnchoredPosition3D, &RectTransform::SetAnchoredPosition3D)
        .Property("offsetMin", &RectTransform::OffsetMin, &RectTransform::SetOffsetMin)
        .Property("offsetMax", &RectTransform::OffsetMax, &RectTransform::SetOffsetMax)
        .Property("size", &RectTransform::Size, &RectTransform::SetSize)
        .Property("rect", &RectTransform::Area)
        .Methods<&RectTransform::SetAnchors, &RectTransform::ScreenToLocal, &RectTransform::ContainsScreenPoint>();
}

RectTransform::RectTransform() {
    derived_ = true;
    Invalidate();
}

RectTransform& RectTransform::Of(SceneObject& object) {
    return static_cast<RectTransform&>(object.ChangeTransform(TypeOf<RectTransform>()));
}

RectTransform::Ties RectTransform::Own() const {
    Resolve();
    if (!following_) return ties_;
    return {{}, {}, {0.5f, 0.5f}, size_, {position_.x, position_.y}};
}

void RectTransform::Set(Vec2& tie, Vec2 value) {
    if (Runtime::Refuses("move a rectangle")) return;
    tie = value;
    Invalidate();
}

void RectTransform::SetAnchorMin(Vec2 anchor) { Set(ties_.anchorMin, anchor); }
void RectTransform::SetAnchorMax(Vec2 anchor) { Set(ties_.anchorMax, anchor); }
void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
    SetAnchorMin(min);
    SetAnchorMax(max);
}
void RectTransform::SetPivot(Vec2 pivot) { Set(ties_.pivot, pivot); }
void RectTransform::SetSizeDelta(Vec2 size) { Set(ties_.sizeDelta, size); }
void RectTransform::SetAnchoredPosition(Vec2 position) { Set(ties_.anchoredPosition, position); }

Vec3 RectTransform::AnchoredPosition3D() const {
    Vec2 position = AnchoredPosition();
    return {position.x, position.y, LocalPosition().z};
}

void RectTransform::SetAnchoredPosition3D(const Vec3& position) {
    if (Runtime::Refuses("move a rectangle")) return;
    position_.z = position.z;
    SetAnchoredPosition({position.x, position.y});
}

Vec2 RectTransform::OffsetMin() const {
    Ties own = Own();
    return own.anchoredPosition - own.sizeDelta * own.pivot;
}

void RectTransform::SetOffsetMin(Vec2 offset) {
    Vec2 grown = OffsetMin() - offset;
    SetSizeDelta(ties_.sizeDelta + grown);
    SetAnchoredPosition(ties_.anchoredPosition - grown * (Vec2{1, 1} - ties_.pivot));
}

Vec2 RectTransform::OffsetMax() const {
    Ties own = Own();
    return own.anchoredPosition + own.sizeDelta * (Vec2{1, 1} - own.pivot);
}

void RectTransform::SetOffsetMax(Vec2 offset) {
    Vec2 grown = offset - OffsetMax();
    SetSizeDelta(ties_.sizeDelta + grown);
    SetAnchoredPosition(ties_.anchoredPosition + grown * ties_.pivot);
}

void RectTransform::SetSize(Vec2 size) { SetSizeDelta(size - ParentSize() * (ties_.anchorMax - ties_.anchorMin)); }

Rect RectTransform::Area() const {
    Vec2 size = Size(), corner = size * Pivot() * -1;
    return {corner.x, corner.y, size.x, size.y};
}

std::array<Vec3, 4> RectTransform::ToWorldCorners(const Rect& area) const {
    const Matrix4& toWorld = ToWorld();
    float right = area.x + area.width, top = area.y + area.height;
    return {TransformPoint(toWorld, {area.x, area.y, 0}), TransformPoint(toWorld, {area.x, top, 0}),
            TransformPoint(toWorld, {right, top, 0}), TransformPoint(toWorld, {right, area.y, 0})};
}

std::optional<Vec2> RectTransform::ScreenToLocal(Vec2 screen, const Camera* camera) const {
    Ray ray{{screen.x, screen.y, -Canvas::depthWithoutCamera}, axis::Forward};
    if (camera) ray = camera->ScreenRay(screen);
    // Solves origin + a * across + b * up = ray for a and b, without inverting the matrix.
    const Matrix4& toWorld = ToWorld();
    Vec3 across = Xyz(toWorld.x), up = Xyz(toWorld.y), way = ray.origin - Xyz(toWorld.w);
    Vec3 normal = Cross(across, up);
    float slope = -Dot(ray.direction, normal);
    if (std::abs(slope) <= 1e-6f * Length(normal)) return std::nullopt;
    if (Dot(way, normal) / slope < 0) return std::nullopt;
    Vec3 side = Cross(way, ray.direction);
    return Vec2{Dot(up, side) / slope, -Dot(across, side) / slope};
}

bool RectTransform::ContainsScreenPoint(Vec2 screen, const Camera* camera) const {
    auto point = ScreenToLocal(screen, camera);
    if (!point) return false;
    Rect area = Area();
    return point->x >= area.x && point->y >= area.y && point->x <= area.x + area.width &&
           point->y <= area.y + area.height;
}

Vec2 RectTransform::MiddleOnScreen() const {
    const std::array<Vec3, 4> corners = Corners();
    Vec3 middle = (corners[0] + corners[2]) / 2;
    const Canvas* canvas = Owner().FindAbove<Canvas>();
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
    const RectTransform* parent = ParentRect();
    return parent ? parent->Size() : Vec2{};
}

Vec2 RectTransform::Origin() const {
    const RectTransform* parent = ParentRect();
    if (!parent) return {};
    Vec2 between = ties_.anchorMin + (ties_.anchorMax - ties_.anchorMin) * ties_.pivot;
    return parent->Size() * (between - parent->Pivot());
}

void RectTransform::OnResolve() {
    const Canvas* canvas = Owner().GetComponent<Canvas>();
    following_ = canvas && InGame() && canvas->IsOutermost();
    watching_ = following_;
    if (following_) {
        FollowCanvas(*canvas);
        return;
    }
    size_ = ParentSize() * (ties_.anchorMax - ties_.anchorMin) + ties_.sizeDelta;
    Vec2 place = Origin() + ties_.anchoredPosition;
    position_ = {place.x, place.y, position_.z};
}

void RectTransform::FollowCanvas(const Canvas& canvas) {
    if (asking_) return;  // the canvas's camera is itself below the canvas, and asks for this pose
    asking_ = true;
    const Canvas::Place& place = canvas.FindPlace();
    asking_ = false;
    if (place.position == position_ && place.rotation == rotation_ && place.scale == scale_ && place.size == size_)
        return;
    position_ = place.position;
    rotation_ = place.rotation;
    scale_ = place.scale;
    size_ = place.size;
    Invalidate();
}

void RectTransform::OnLocalPositionSet(const Vec3& position) {
    ties_.anchoredPosition = Vec2{position.x, position.y} - Origin();
    position_ = position;
}

}  // namespace engine
