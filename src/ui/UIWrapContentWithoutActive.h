// Lets the children of a scroll view's content go round without end: a child that leaves the view at one end comes back
// at the other. Children out of view are made invisible, not disabled.
#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"

namespace QEND {

class UIWrapContentWithoutActive : public engine::Component {
public:
    static void Describe(engine::Type<UIWrapContentWithoutActive>& type);

    int32_t itemSize = 100;  // the distance from one child to the next
    bool cullContent = true;

    void SortBasedOnScrollMovement();
    void SortAlphabetically();
    void WrapContent();
    void OnMove(engine::Vec2) { WrapContent(); }
    // Called when a child has moved to the other end.
    virtual void UpdateItem(engine::Transform& item, int32_t index) { (void)item, (void)index; }

    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    bool FindOneWayScrollView();
    float PositionAlongScroll(const engine::Vec3& position) const { return mHorizontal ? position.x : position.y; }
    template <class Less>
    void SortAndPlaceChildren(Less&& less);

    engine::Ref<engine::ScrollView> mScroll;
    engine::Vec3 m_lastContentPosition;  // the content's last place: the view raises no event if its content fits in
    bool mHorizontal = false;
    std::vector<engine::Ref<engine::Transform>> mChildren;
};

}  // namespace QEND
