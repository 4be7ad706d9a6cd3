// The transform of everything on a canvas: a rectangle that is tied to two anchors in its parent's rectangle. Its local
// position is that of its pivot, seen from the parent's pivot.
#pragma once

#include <array>
#include <optional>

#include "engine/object/Transform.h"

namespace engine {

class Camera;
class Canvas;

class RectTransform : public Transform {
public:
    static void Describe(Type<RectTransform>& type);
    RectTransform();

    // The object's rectangle; a plain transform is made one.
    static RectTransform& Of(SceneObject& object);

    // Two points of the parent's rectangle, 0 to 1 from its bottom left. When they differ, the rectangle stretches with
    // the parent.
    Vec2 AnchorMin() const { return Own().anchorMin; }
    void SetAnchorMin(Vec2 anchor);
    Vec2 AnchorMax() const { return Own().anchorMax; }
    void SetAnchorMax(Vec2 anchor);
    void SetAnchors(Vec2 min, Vec2 max);
    // The point that the rectangle turns and scales about, 0 to 1 from its bottom left.
    Vec2 Pivot() const { return Own().pivot; }
    void SetPivot(Vec2 pivot);

    // Its size beyond that of the area between the anchors; with the two anchors in one point simply its size.
    Vec2 SizeDelta() const { return Own().sizeDelta; }
    void SetSizeDelta(Vec2 size);
    // The pivot against its place between the anchors.
    Vec2 AnchoredPosition() const { return Own().anchoredPosition; }
    void SetAnchoredPosition(Vec2 position);
    Vec3 AnchoredPosition3D() const;
    void SetAnchoredPosition3D(const Vec3& position);
    // The bottom left corner against the lower anchor, the top right corner against the upper one.
    Vec2 OffsetMin() const;
    void SetOffsetMin(Vec2 offset);
    Vec2 OffsetMax() const;
    void SetOffsetMax(Vec2 offset);

    Vec2 Size() const {
        Resolve();
        return size_;
    }
    // Changes the size delta so that the rectangle gets this size.
    void SetSize(Vec2 size);
    // The rectangle in its own space, so around the pivot.
    Rect Area() const;
    // In the world: bottom left, top left, top right, bottom right.
    std::array<Vec3, 4> Corners() const { return ToWorldCorners(Area()); }
    // The same of another rectangle in its own space.
    std::array<Vec3, 4> ToWorldCorners(const Rect& area) const;

    // The point of the rectangle's plane that `camera` shows at a point of the screen, in own space; none when the
    // plane is seen from its edge or lies behind. No camera: the plane of a canvas without one.
    std::optional<Vec2> ScreenToLocal(Vec2 screen, const Camera* camera) const;
    bool ContainsScreenPoint(Vec2 screen, const Camera* camera) const;
    // Where its canvas shows its middle.
    Vec2 MiddleOnScreen() const;

protected:
    void OnResolve() override;
    void OnLocalPositionSet(const Vec3& position) override;

private:
    friend class Canvas;

    struct Ties {
        Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
        Vec2 sizeDelta{100, 100}, anchoredPosition;
    };

    // The ties that count: those that were set, or the fixed ones of an outermost canvas.
    Ties Own() const;
    void Set(Vec2& tie, Vec2 value);
    const RectTransform* ParentRect() const;
    Vec2 ParentSize() const;
    // Where the pivot would be without an anchored position, from the parent's pivot.
    Vec2 Origin() const;
    void FollowCanvas(const Canvas& canvas);

    Ties ties_;
    Vec2 size_;
    bool following_ = false;  // this is an outermost canvas
    bool asking_ = false;
};

}  // namespace engine
