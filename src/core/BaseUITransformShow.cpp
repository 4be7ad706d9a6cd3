/*
 * Shows and hides an object in step with a stored status. Hiding starts DisableGraphics, which
 * waits for the search for canvases and graphics, then disables the enabled ones and notes them in
 * m_disabled. Showing stops that task and enables just the noted ones. The search is a task of its
 * own, so stopping the first doesn't end it.
 */
#include "core/BaseUITransformShow.h"

#include "core/CommonTools.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace QEND {

void BaseUITransformShow::Describe(engine::Type<BaseUITransformShow>& type) {
    using Show = BaseUITransformShow;
    type.Base<engine::Component>()
        .Properties<&Show::IsRenderActive>()
        .Methods<&Show::IsSetRender, &Show::SetRendereActive, &Show::OnRenderEnable, &Show::OnRenderDisable>();
}

bool BaseUITransformShow::IsSetRender(bool flag) const {
    // The initial None differs from both states, so the first call takes effect with either flag.
    return mPanelRenderStatus != (flag ? PanelRenderStatus::Active : PanelRenderStatus::Disable);
}

void BaseUITransformShow::SetRendereActive(bool flag) {
    if (!IsSetRender(flag)) return;
    if (flag) Owner().SetActive(true);
    CommonTools::SetRenderActive(GetTransform(), flag);
    // Must come before the restoring: a task still waiting for the search would otherwise disable
    // the graphics of an object already shown again.
    StopTask(m_disableTask);
    if (flag) {
        for (const auto& component : std::exchange(m_disabled, {})) {
            if (component) component->SetEnabled(true);
        }
    } else if (Owner().ActiveInHierarchy()) {
        m_disableTask = StartTask(DisableGraphics());
    }
    // Set before the hooks, so that overrides already see the new IsRenderActive().
    mPanelRenderStatus = flag ? PanelRenderStatus::Active : PanelRenderStatus::Disable;
    flag ? OnRenderEnable() : OnRenderDisable();
}

engine::Task BaseUITransformShow::DisableGraphics() {
    co_await GetComponentGroup();
    for (const auto* group : {&mPanelGroup, &mWidgetGroup}) {
        for (const auto& component : *group) {
            // Components that were already disabled aren't noted, so showing the object won't
            // enable them.
            if (!component || !component->Enabled()) continue;
            component->SetEnabled(false);
            m_disabled.push_back(component);
        }
    }
}

engine::Task BaseUITransformShow::GetComponentGroup() {
    if (m_searchTask.Ended()) {
        // A finished search is reused if it found a canvas. Otherwise it runs again, which is why
        // only mWidgetGroup needs clearing there.
        if (!mPanelGroup.empty()) co_return;
        m_searchTask = StartTask(GetComponentGroupBySync());
    }
    while (!m_searchTask.Ended()) co_await engine::NextFrame();
}

engine::Task BaseUITransformShow::GetComponentGroupBySync() {
    TempObjGroup.clear();
    mWidgetGroup.clear();
    auto& first = TempObjGroup[1];
    for (engine::Transform* child : GetTransform().Children()) first.push_back(child);
    // For child > panel > icon, levels 1 to 3 hold one object each, and the empty level 4 ends the
    // loop.
    for (int32_t level = 1; !TempObjGroup[level].empty(); ++level) {
        std::vector<engine::Ref<engine::Transform>> next;
        for (const auto& parent : TempObjGroup[level]) {
            // Objects can be destroyed between the frames of the search.
            if (!parent) continue;
            for (engine::Transform* child : parent->Children()) {
                next.push_back(child);
                if (auto* canvas = child->Owner().GetComponent<engine::Canvas>()) mPanelGroup.push_back(canvas);
                if (auto* graphic = child->Owner().GetComponent<engine::Graphic>()) mWidgetGroup.push_back(graphic);
            }
        }
        TempObjGroup[level + 1] = std::move(next);
        co_await engine::NextFrame();
    }
}

}  // namespace QEND
