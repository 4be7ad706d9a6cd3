// Puts an object before or behind its neighbours by a sorting order: that of its canvas, or with `m_IsUI` off that of
// its renderers, such as an effect on a panel.
#pragma once

#include "engine/object/SceneObject.h"

namespace Game::UI {

class UISortingOrder : public engine::Component {
public:
    static void Describe(engine::Type<UISortingOrder>& type);

    // Returns the component on the object, and adds it if need be.
    static UISortingOrder* Get(engine::SceneObject* go);

    int32_t m_Order = 0;
    bool m_IsUI = true;

    void SetOrder(int32_t order, bool isUI);
    void SetOrder();

    void OnFirstFrame() override { SetOrder(); }
};

}  // namespace Game::UI
