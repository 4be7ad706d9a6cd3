/*
 * Switches two groups of objects by the picture setting. Enabled components enter a shared list,
 * through which OnChange calls Set on each after the setting has changed. They leave it when they
 * are destroyed or returned, not when they are merely hidden.
 */
#include "fx/EffectSetting.h"

#include "engine/object/ComponentList.h"
#include "engine/render/TrailRenderer.h"
#include "fx/SettingManager.h"

namespace QEND {
namespace {

void SetShown(const std::vector<engine::Ref<engine::SceneObject>>& objects, bool shows) {
    for (const auto& object : objects) {
        if (!object) continue;
        object->SetActive(shows);
        if (auto* trail = object->GetComponent<engine::TrailRenderer>()) trail->SetEnabled(shows);
    }
}

}  // namespace

void EffectSetting::Describe(engine::Type<EffectSetting>& type) {
    type.Base<engine::Component>()
        .Fields<&EffectSetting::LowObjs, &EffectSetting::MidObjs>()
        .Methods<&EffectSetting::Set, &EffectSetting::OnReturned>()
        .Statics<&EffectSetting::OnChange>();
}

void EffectSetting::OnChange() {
    engine::Shared<engine::ComponentList<EffectSetting>>().ForEach([](EffectSetting& setting) { setting.Set(); });
}

void EffectSetting::OnEnabled() {
    // Being hidden doesn't take it off the list, so without this a second enabling would enter it
    // twice.
    RemoveFromList();
    engine::Shared<engine::ComponentList<EffectSetting>>().Add(*this);
    Set();
}

void EffectSetting::RemoveFromList() { engine::Shared<engine::ComponentList<EffectSetting>>().Remove(*this); }

void EffectSetting::Set() {
    auto level = static_cast<EnumPic>(SettingManager::Instance().PicSetting());
    // At MID, for example, LowObjs are shown and MidObjs are hidden.
    SetShown(LowObjs, level > EnumPic::LOW);
    SetShown(MidObjs, level > EnumPic::MID);
}

}  // namespace QEND
