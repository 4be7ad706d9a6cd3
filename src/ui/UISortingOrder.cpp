/*
 * Applies a sorting order to an object, on its canvas or on its renderers. Both ways of setting it
 * end in SetOrder(), which reads the two fields, so after a change to a field it must be called
 * again.
 */
#include "ui/UISortingOrder.h"

#include "engine/render/Renderer.h"
#include "engine/ui/Canvas.h"

namespace Game::UI {

void UISortingOrder::Describe(engine::Type<UISortingOrder>& type) {
    type.Base<engine::Component>()
        .Fields<&UISortingOrder::m_Order, &UISortingOrder::m_IsUI>()
        .Statics<&UISortingOrder::Get>()
        .Method("SetOrder", static_cast<void (UISortingOrder::*)(int32_t, bool)>(&UISortingOrder::SetOrder))
        .Method("SetOrder", static_cast<void (UISortingOrder::*)()>(&UISortingOrder::SetOrder));
}

UISortingOrder* UISortingOrder::Get(engine::SceneObject* go) {
    return go ? go->GetOrAddComponent<UISortingOrder>() : nullptr;
}

void UISortingOrder::SetOrder(int32_t order, bool isUI) {
    m_Order = order;
    m_IsUI = isUI;
    SetOrder();
}

void UISortingOrder::SetOrder() {
    if (m_IsUI) {
        auto* canvas = Owner().GetOrAddComponent<engine::Canvas>();
        // Makes the canvas use its own order instead of its parent's.
        canvas->overrideSorting = true;
        canvas->sortingOrder = m_Order;
    } else {
        // Reaches only the renderers present now.
        for (engine::Renderer* renderer : Owner().FindAllBelow<engine::Renderer>()) renderer->sortingOrder = m_Order;
    }
}

}  // namespace Game::UI
