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

    // Returns the object's transform as a rectangle; a plain transform is changed into one.
    static RectTransform& GetOrConvert(SceneObject& object);

    // The rectangle is tied to two points of its parent's rectangle, `anchorMin` and `anchorMax`, which are given from
    // 0 to 1 from the parent's bottom left. When they differ, the rectangle stretches with the parent.
    Vec2 AnchorMin() const { return PlacementInUse().anchorMin; }
    void SetAnchorMin(Vec2 anchor);
    // The upper right one of these two points; see `anchorMin`.
    Vec2 AnchorMax() const { return PlacementInUse().anchorMax; }
    void SetAnchorMax(Vec2 anchor);
    void SetAnchors(Vec2 min, Vec2 max);
    // The point that the rectangle turns and scales about, 0 to 1 from its bottom left.
    Vec2 Pivot() const { return PlacementInUse().pivot; }
    void SetPivot(Vec2 pivot);

    // The rectangle's size minus the size of the area between the anchors. When both anchors are the same point, this
    // is simply its size.
    Vec2 SizeDelta() const { return PlacementInUse().sizeDelta; }
    void SetSizeDelta(Vec2 sizeDelta);
    // The pivot's offset from its reference point between the anchors, in units.
    Vec2 AnchoredPosition() const { return PlacementInUse().anchoredPosition; }
    void SetAnchoredPosition(Vec2 position);
    Vec3 AnchoredPosition3D() const;
    void SetAnchoredPosition3D(const Vec3& position);
    // The rectangle's bottom left corner, seen from the lower anchor.
    Vec2 OffsetMin() const;
    void SetOffsetMin(Vec2 offset);
    // The rectangle's top right corner, seen from the upper anchor.
    Vec2 OffsetMax() const;
    void SetOffsetMax(Vec2 offset);

    Vec2 Size() const {
        UpdateLocalPose();
        return size_;
    }
    // Sets the rectangle's size in units, by changing `sizeDelta`.
    void SetSize(Vec2 size);
    // The rectangle in its own space, in which the pivot is at (0, 0).
    Rect Area() const;
    // The corners in the world: bottom left, top left, top right, bottom right.
    std::array<Vec3, 4> Corners() const { return ToWorldCorners(Area()); }
    // Returns the corners in the world, in the same order, of an area in this rectangle's own space.
    std::array<Vec3, 4> ToWorldCorners(const Rect& area) const;

    // Returns the point of the rectangle's plane, in its own space, that `camera` shows at a point of the screen; none
    // when the plane is seen from its edge or lies behind. Without a camera, the rectangle is on a canvas that has
    // none.
    std::optional<Vec2> ScreenToLocal(Vec2 screenPoint, const Camera* camera) const;
    bool ContainsScreenPoint(Vec2 screenPoint, const Camera* camera) const;
    // Returns where the canvas shows the middle of the rectangle, in pixels of the screen.
    Vec2 MiddleOnScreen() const;

protected:
    void ComputeDerivedLocalPose() override;
    void StoreLocalPosition(const Vec3& position) override;

private:
    friend class Canvas;

    struct Placement {
        Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
        Vec2 sizeDelta{100, 100}, anchoredPosition;
    };

    // Returns the anchors, size and position in use: those that were set, or those of an outermost canvas, which follow
    // from the screen.
    Placement PlacementInUse() const;
    void ChangePlacement(Vec2& member, Vec2 value);
    const RectTransform* ParentRect() const;
    Vec2 ParentSize() const;
    // Returns where the pivot would be, seen from the parent's pivot, with an anchored position of 0.
    Vec2 AnchorReferencePoint() const;
    void CopyPoseAndSize(const Canvas& canvas);

    Placement placement_;
    Vec2 size_;
    bool isOutermostCanvas_ = false;
    bool isReadingCanvas_ = false;
};

}  // namespace engine
