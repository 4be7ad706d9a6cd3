// Marks a part of a panel that the tutorial can point at: tells scripts when it appears, goes and is clicked, as
// "panel,name".
#pragma once

#include "engine/object/Component.h"
#include "engine/ui/PointerHandlers.h"
#include "ui/PanelBase.h"

namespace QEND {

class GuideWidget : public engine::Component, public engine::ClickHandler {
public:
    static void Describe(engine::Type<GuideWidget>& type);

    std::string Name;  // empty: the object's name

    // Returns the outermost panel above this object, or null without one.
    engine::Ref<PanelBase> Panel();
    // Returns the object's place in the panel's coordinates.
    engine::Vec3 GetPosition();

    void OnPointerClick(engine::PointerEvent&) override { OnButtonClick(); }
    void OnButtonClick();

    void OnCreated() override;
    void OnEnabled() override { Schedule<&GuideWidget::OnEnableEvent>(0); }
    void OnDisabled() override { Schedule<&GuideWidget::OnDisableEvent>(0); }
    void OnEnableEvent();
    void OnDisableEvent();

private:
    void RaiseGuideEvent(int32_t event, int32_t value);

    engine::Ref<PanelBase> m_Panel;
};

}  // namespace QEND
