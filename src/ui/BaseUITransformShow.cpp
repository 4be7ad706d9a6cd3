/*
 * Hides a panel by moving it far off along z instead of deactivating it, and switches canvases and
 * graphics below it in a task. SetRendereActive moves the panel, starts the task, stores the
 * status and calls the hook without waiting for the task. When hiding, the task gathers the
 * components and disables them; the lists are kept, so that showing again needs no search. The
 * static setters at the end skip null widgets.
 */
#include "ui/BaseUITransformShow.h"

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {

void BaseUITransformShow::Describe(engine::Type<BaseUITransformShow>& type) {
    using Show = BaseUITransformShow;
    type.Base<engine::Component>()
        .Property("IsRenderActive", &Show::IsRenderActive)
        .Method("IsSetRender", &Show::IsSetRender)
        .Method("SetRendereActive", &Show::SetRendereActive)
        .Method("OnRenderEnable", &Show::OnRenderEnable)
        .Method("OnRenderDisable", &Show::OnRenderDisable);
}

bool BaseUITransformShow::IsSetRender(bool flag) const {
    // The status None differs from both values, so the first call of SetRendereActive takes effect
    // whichever flag it gets.
    return mPanelRenderStatus != (flag ? PanelRenderStatus::Active : PanelRenderStatus::Disable);
}

void BaseUITransformShow::SetRendereActive(bool flag) {
    constexpr float away = -100000;
    if (!IsSetRender(flag)) return;
    if (flag) Owner().SetActive(true);
    engine::Vec3 place = GetTransform().LocalPosition();
    place.z = flag ? 0 : away;
    GetTransform().SetLocalPosition(place);
    // A switch still running for the opposite flag has to end first, or it would set the
    // components against the new state in a later frame.
    StopTask(m_switching);
    if (Owner().ActiveInHierarchy()) m_switching = StartTask(SetUIUpdateActiveForFarm(flag));
    mPanelRenderStatus = flag ? PanelRenderStatus::Active : PanelRenderStatus::Disable;
    flag ? OnRenderEnable() : OnRenderDisable();
}

engine::Task BaseUITransformShow::SetUIUpdateActiveForFarm(bool flag) {
    std::vector<engine::Ref<engine::Transform>> level;
    // Showing reuses what hiding has gathered. If a search found no canvas, the next hiding
    // repeats it, so the graphics are cleared first lest they be listed twice. The children
    // themselves only start the search: their own components aren't switched.
    if (!flag && mPanelGroup.empty()) {
        mWidgetGroup.clear();
        for (int32_t i = 0; i < GetTransform().ChildCount(); ++i) level.push_back(GetTransform().Child(i));
    }
    while (!level.empty()) {
        std::vector<engine::Ref<engine::Transform>> next;
        for (const auto& parent : level) {
            // The parent is tested at each step because its object may have gone since the last
            // frame.
            for (int32_t i = 0; parent && i < parent->ChildCount(); ++i) {
                engine::Transform* child = parent->Child(i);
                next.push_back(child);
                if (auto* canvas = child->Owner().GetComponent<engine::Canvas>()) mPanelGroup.push_back(canvas);
                if (auto* graphic = child->Owner().GetComponent<engine::Graphic>()) mWidgetGroup.push_back(graphic);
            }
        }
        level = std::move(next);
        co_await engine::NextFrame();
    }
    for (const auto* group : {&mPanelGroup, &mWidgetGroup}) {
        for (const auto& component : *group) {
            if (component) component->SetEnabled(flag);
        }
    }
}

void Widget_Base::Describe(engine::Type<Widget_Base>& type) {
    type.Base<Common_Base>()
        .Static("SetLabelText", &Widget_Base::SetLabelText)
        .Static("SetSpriteName", &Widget_Base::SetSpriteName)
        .Static("SetUITexture", &Widget_Base::SetUITexture);
}

void Widget_Base::SetLabelText(engine::Text* label, const std::string& text) {
    if (label) label->SetText(text);
}

void Widget_Base::SetSpriteName(engine::Image* sprite, const std::string& spriteName) {
    if (sprite) sprite->SetSprite(engine::Shared<AtlasSpriteManager>().GetSprite(spriteName));
}

void Widget_Base::SetUITexture(engine::RawImage* tex, const std::string& path) {
    if (!tex) return;
    // If nothing is loaded, or it isn't a texture, the image keeps the one it has.
    if (auto texture = CoreEntry::gResLoader()->Load(path, engine::TypeOf<engine::Texture>()).As<engine::Texture>())
        tex->SetTexture(texture);
}

}  // namespace QEND
