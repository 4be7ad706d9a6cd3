// A carousel for scripts. The places where its items stand at first are its slots; a swipe moves each item to the next
// slot. The selected item is in the first slot.
#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/ScrollGrip.h"
#include "engine/ui/UiEvent.h"

namespace QEND {

// An item of a CircleDrag.
struct ItemParaStruct : engine::Record {
    static void Describe(engine::Type<ItemParaStruct>& type) {
        type.Constructor().Fields<&ItemParaStruct::rect, &ItemParaStruct::sortIndex, &ItemParaStruct::sprite>();
    }
    engine::Ref<engine::RectTransform> rect;
    int32_t sortIndex = 0;
    engine::Ref<engine::Image> sprite;
};

class CircleDrag : public engine::Component, public engine::DragHandler {
public:
    static void Describe(engine::Type<CircleDrag>& type);

    engine::Ptr<engine::UiEvent<>> onCenterChange = engine::New<engine::UiEvent<>>();
    float tweenTime = 0.3f;
    bool isSortingDepth = true;
    std::vector<engine::Ptr<ItemParaStruct>> itemTransformList;
    float changeSize = 100;  // a drag has to be wider than this to count as a swipe

    // The index of the selected item. It wraps at both ends. Setting it moves no items: they move at the next DragTo.
    int32_t CurSelectIndex() const { return curSelectIndex; }
    void SetCurSelectIndex(int32_t index);
    // Reads the slots from the places of the items. Later calls do nothing unless the number of items has changed.
    void dataSet();
    void DragTo(int32_t offset);

    void OnEnabled() override { dataSet(); }
    void OnDisabled() override { m_grip.Release(); }
    void OnBeginDrag(engine::PointerEvent& event) override {
        m_grip.AddFinger(event.finger, ScreenToList(event, event.position - event.movement));
    }
    void OnEndDrag(engine::PointerEvent& event) override;

private:
    struct CircleDragData {
        float defaultScaleValue;
        int32_t sortIndex;
        engine::Vec3 defaultPos;
    };

    engine::Vec2 ScreenToList(const engine::PointerEvent& event, engine::Vec2 screenPoint) const;
    void DragEndEffect();

    std::vector<CircleDragData> dataList;
    engine::ScrollGrip m_grip;
    float maxScale = 1;
    int32_t curSelectIndex = 0;
};

}  // namespace QEND
