// The base of components whose object scripts can hide without deactivating it: SetRendereActive(false) moves the
// object far back, and disables the canvases and graphics below its children.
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
    // Returns whether SetRendereActive(flag) would change anything.
    bool IsSetRender(bool flag) const;
    // Shows or hides the object. Showing also activates it.
    void SetRendereActive(bool flag);

    virtual void OnRenderEnable() {}
    virtual void OnRenderDisable() {}

private:
    engine::Task DisableGraphics();
    // Finds the canvases and graphics below the children, one level of the tree in each frame. A search that has begun
    // goes on, even if the object is shown or hidden meanwhile.
    engine::Task GetComponentGroup();
    engine::Task GetComponentGroupBySync();

    std::map<int32_t, std::vector<engine::Ref<engine::Transform>>> TempObjGroup;  // by their level below this object
    std::vector<engine::Ref<engine::Component>> mPanelGroup, mWidgetGroup;
    std::vector<engine::Ref<engine::Component>> m_disabled;  // canvases and graphics that DisableGraphics has disabled
    engine::Task m_disableTask, m_searchTask;
    PanelRenderStatus mPanelRenderStatus = PanelRenderStatus::None;
};

}  // namespace QEND
