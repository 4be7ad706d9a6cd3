#include "ui/PrefabLoader.h"

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "res/ResourceLoader.h"
#include "ui/UISortingOrder.h"

namespace QEND {

void PrefabLoader::Describe(engine::Type<PrefabLoader>& type) {
    type.Base<engine::Component>()
        .Field("m_Path", &PrefabLoader::m_Path)
        .Field("order", &PrefabLoader::order)
        .State("LoadedObject", &PrefabLoader::LoadedObject)
        .Field("width", &PrefabLoader::width)
        .Field("height", &PrefabLoader::height)
        .Field("childName", &PrefabLoader::childName)
        .Field("m_rectTrans", &PrefabLoader::m_rectTrans);
}

void PrefabLoader::OnCreated() {
    if (LoadedObject) return;
    auto prefab = CoreEntry::gResLoader()->LoadResource(m_Path);
    if (!prefab) return;
    LoadedObject = engine::Runtime::Current().Copy(prefab->Root(), &GetTransform());
    engine::Transform& loaded = LoadedObject->GetTransform();
    loaded.SetLocalPosition({});
    loaded.SetLocalRotation({});
    loaded.SetLocalScale({1, 1, 1});
    CommonTools::SetLayer(LoadedObject.Get(), Owner().Layer());
    auto* sorting = LoadedObject->GetComponent<Game::UI::UISortingOrder>();
    if (order > 0 && sorting) sorting->SetOrder(order, false);
    for (const std::string& name : childName) {
        if (loaded.FindChild(name)) loaded.SetLocalScale({width, height, 0});
    }
}

}  // namespace QEND
