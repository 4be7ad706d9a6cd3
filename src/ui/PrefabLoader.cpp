/*
 * Puts a copy of a shared template under this object when it is created, and adapts the copy to
 * the panel: its layer, sorting order, scale and the transforms of its effect clip. The copy is
 * kept in LoadedObject, so a component that comes with one makes no second. If the template can't
 * be loaded, LoadedObject stays null and nothing else happens.
 */
#include "ui/PrefabLoader.h"

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "fx/EffectsInUi.h"
#include "res/ResourceLoader.h"
#include "ui/MainPanelMgr.h"
#include "ui/UISortingOrder.h"

namespace QEND {

void PrefabLoader::Describe(engine::Type<PrefabLoader>& type) {
    type.Base<engine::Component>()
        // a copy has LoadedObject already
        .Fields<&PrefabLoader::m_Path, &PrefabLoader::order, &PrefabLoader::LoadedObject>()
        .Fields<&PrefabLoader::width, &PrefabLoader::height, &PrefabLoader::childName, &PrefabLoader::m_rectTrans>();
}

void PrefabLoader::OnCreated() {
    if (LoadedObject) return;
    auto prefab = CoreEntry::gResLoader()->LoadResource(m_Path);
    if (!prefab) return;
    LoadedObject = engine::Runtime::Current().Copy(prefab->Root(), &GetTransform());
    engine::Transform& loaded = LoadedObject->GetTransform();
    CommonTools::ResetTransform(loaded);
    CommonTools::SetLayer(LoadedObject.Get(), Owner().Layer());
    auto* sorting = LoadedObject->GetComponent<Game::UI::UISortingOrder>();
    if (order > 0 && sorting) sorting->SetOrder(order, false);
    auto* clip = LoadedObject->GetComponent<UI::EffectClip>();
    const PanelBase* top = clip ? MainPanelMgr::Instance()->GetTopUI(false) : nullptr;
    // A copy with none of these children keeps the scale that ResetTransform left.
    for (const std::string& name : childName) {
        if (!loaded.FindChild(name)) continue;
        loaded.SetLocalScale({width, height, 0});
        if (top && top->Canvas()) clip->SetCom(m_rectTrans, &top->Canvas()->GetTransform());
    }
}

}  // namespace QEND
