/*
 * Reports to scripts, through the event manager, that a marked object was clicked, enabled or
 * disabled. The click, enable and disable methods differ just in event and value, and go through
 * RaiseGuideEvent, which raises nothing if there is no panel. The first lookup that finds a panel
 * keeps it in m_Panel for later calls.
 */
#include "ui/GuideWidget.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RectTransform.h"

namespace QEND {

void GuideWidget::Describe(engine::Type<GuideWidget>& type) {
    type.Base<engine::Component>()
        .Fields<&GuideWidget::Name>()
        .Properties<&GuideWidget::Panel>()
        .Methods<&GuideWidget::GetPosition, &GuideWidget::OnPointerClick, &GuideWidget::OnButtonClick,
                 &GuideWidget::OnEnableEvent, &GuideWidget::OnDisableEvent>();
}

void GuideWidget::OnCreated() {
    if (Name.empty()) Name = Owner().Name();
}

engine::Ref<PanelBase> GuideWidget::Panel() {
    if (m_Panel || !dynamic_cast<engine::RectTransform*>(&GetTransform())) return m_Panel;
    // The walk goes on to the root and a later hit replaces an earlier one, so the outermost panel
    // wins. While none is found, the next call searches again.
    for (engine::SceneObject* above = Owner().Parent(); above; above = above->Parent()) {
        if (auto* panel = above->GetComponent<PanelBase>()) m_Panel = panel;
    }
    return m_Panel;
}

engine::Vec3 GuideWidget::GetPosition() {
    auto panel = Panel();
    return panel ? panel->GetTransform().PointToLocal(GetTransform().Position()) : engine::Vec3();
}

void GuideWidget::OnButtonClick() { RaiseGuideEvent(GE_UI_GUIDE_CLICK, 0); }
void GuideWidget::OnEnableEvent() { RaiseGuideEvent(GE_UI_GUIDE_ENABLE_CHANGE, 1); }
void GuideWidget::OnDisableEvent() { RaiseGuideEvent(GE_UI_GUIDE_ENABLE_CHANGE, 0); }

void GuideWidget::RaiseGuideEvent(int32_t event, int32_t value) {
    auto panel = Panel();
    if (!panel) return;
    auto parameter = EventParameter::Get(panel->PanelName() + "," + Name);
    parameter->intParameter = value;
    CoreEntry::gEventMgr()->TriggerEvent(event, parameter);
}

}  // namespace QEND
