// The base of behaviours that scripts hide without taking them away: the object moves far off, and what draws below it
// rests.
#pragma once

#include <map>
#include <vector>

#include "engine/object/Component.h"
#include "engine/task/Task.h"

namespace QEND {

class BaseUITransformShow : public engine::Component {
public:
    enum class PanelRenderStatus : int32_t { None = 0, Active = 1, Disable = 2 };

    static void Describe(engine::Type<BaseUITransformShow>& type);

    bool IsRenderActive() const { return mPanelRenderStatus == PanelRenderStatus::Active; }
    // Whether SetRendereActive would change anything.
    bool IsSetRender(bool flag) const;
    void SetRendereActive(bool flag);

    virtual void OnRenderEnable() {}
    virtual void OnRenderDisable() {}

private:
    engine::Task SwitchOff();
    // Finds the canvases and graphics below the children, a level in each frame. Once begun it goes on, whatever is
    // shown or hidden meanwhile.
    engine::Task GetComponentGroup();
    engine::Task GetComponentGroupBySync();

    std::map<int32_t, std::vector<engine::Ref<engine::Transform>>> TempObjGroup;  // by level
    std::vector<engine::Ref<engine::Component>> mPanelGroup, mWidgetGroup;
    std::vector<engine::Ref<engine::Component>> m_resting;  // those that it has switched off itself
    engine::Task m_switching, m_gathering;
    PanelRenderStatus mPanelRenderStatus = PanelRenderStatus::None;
};

}  // namespace QEND
