// The base of the game's own lists: a view that moves one child, its container, under a drag or the wheel, lets it run
// on, brakes it beyond the ends and brings it back. Owners, mostly scripts, set the fields and the callbacks.
//
// View and container are measured from their bottom left corners. The content offset is the place of the container's
// corner: further down a vertical list it grows, further along a horizontal one it shrinks.
#pragma once

#include "engine/object/LazyComponent.h"
#include "engine/type/Callback.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollGrip.h"

namespace Lui {

enum class ScrollDirection : int32_t { HORIZONTAL = 0, VERTICAL = 1, BOTH = 2 };

class LScrollView : public engine::LazyComponent<engine::Component>,
                    public engine::DragHandler,
                    public engine::ScrollHandler {
public:
    using Vec2 = engine::Vec2;

    // Settings of all lists of the game; scripts may change them.
    struct Settings {
        float RELOCATE_DURATION = 0.2f;   // seconds of the way back into the bounds
        float AUTO_RELOCATE_SPPED = 100;  // units a second to the nearest edge of a cell
        float INERTANCE_SPEED = 0.96f;    // share of the speed that is kept in a 60th of a second
        float RESISTANCE_SPEED = 0.8f;    // the same beyond the ends
    };
    static constexpr int32_t INVALID_INDEX = -1;
    static Settings& SharedSettings();

    static void Describe(engine::Type<LScrollView>& type);
    LScrollView() = default;
    explicit LScrollView(ScrollDirection direction) : direction(direction) {}

    float autoRelocateSpeed = SharedSettings().AUTO_RELOCATE_SPPED;
    bool bounceable = true;                         // setContentOffsetInDuration stays within the bounds
    engine::Ref<engine::SceneObject> containerObj;  // null: the child "container"
    ScrollDirection direction = ScrollDirection::BOTH;
    bool ResetContainer = true;  // without it, setContainerSize leaves the container as it is
    bool dragable = true;
    bool pickEnable = false;  // a drag upwards or downwards picks curPickObj up instead of scrolling
    bool inertanceEnable = false;
    engine::Ref<engine::SceneObject> curPickObj;

    engine::Callback<void()> onMoveCompleteHandler;          // at the end of an animated move
    engine::Callback<void(float share)> onScrollingHandler;  // 1 at the top and 0 at the bottom; 0 at the left, 1 right
    engine::Callback<void()> onScrollBeginHandler;
    // when a drag, or the running on after it, ends within the bounds, and after a turn of the wheel
    engine::Callback<void()> onDraggingScrollEndedHandler;
    engine::Callback<void(engine::SceneObject* picked)> onPickBeginHandler;
    engine::Callback<void(engine::Vec3 screen)> onPickIngHandler;
    engine::Callback<void(engine::SceneObject* picked)> onPickEndHandler;

    // Changes the size of the container. It is never smaller than the view.
    void setContainerSize(Vec2 size);
    void setContentOffset(Vec2 offset);
    void setContentOffsetWithoutCheck(Vec2 offset);
    void setContentOffsetToTop();
    void setContentOffsetToBottom();
    void setContentOffsetToRight();
    void setContentOffsetToLeft();
    void setContentOffsetInDuration(Vec2 offset, float duration);
    void setContentOffsetInDurationWithoutCheck(Vec2 offset, float duration);
    Vec2 getContentOffset() const;
    void Update();

    void OnInitialized() override;
    void OnFrame() override { Update(); }
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;
    void OnScroll(engine::PointerEvent& event) override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    virtual void onScrolling();
    virtual void onScrollBegin();
    virtual void onDraggingScrollEnded();

    engine::RectTransform& View() const;
    engine::RectTransform& container() const;
    // Moves the container back if it lies beyond the bounds.
    void relocateContainer();
    bool IsHorizontal() const { return direction == ScrollDirection::HORIZONTAL; }

private:
    void updateLimitOffset();
    // Moves `point` into the bounds. Returns true if it was beyond them.
    bool validateOffset(Vec2& point) const;
    void relocateContainerWithoutCheck(Vec2 offset);
    void MoveTo(Vec2 offset, float duration, bool easesIn);
    void StopMovement();
    void ReleasePickedObject();
    void onMoveComplete();
    // Returns the pointer's place in the coordinates of the list.
    Vec2 PointerPoint(const engine::PointerEvent& event) const;
    // Returns how far the list moves when the finger moves by `fingerMovement`: only along its direction, and less
    // beyond the ends.
    Vec2 ToScrollMovement(Vec2 fingerMovement) const;

    engine::ScrollGrip m_grip;
    Vec2 lastMovePoint, scrollDistance;  // scrollDistance is also the speed of running on, in units a 60th of a second
    Vec2 minOffset, maxOffset;
    bool _isPicking = false;
    bool _isDraging = false;
    bool _hasDragBegin = false;  // a drag has begun; the list may run on after it
    bool _isInertanceFinish = false;
};

}  // namespace Lui
