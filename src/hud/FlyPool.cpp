#include "hud/FlyPool.h"

#include "engine/ui/Canvas.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

engine::Transform* MakeFlyRoot(const std::string& prefab, const std::string& name, int32_t sortingOrder) {
    engine::SceneObject* root = CoreEntry::gResLoader()->ClonePre(prefab);
    if (!root) return nullptr;
    root->SetName(name);
    root->SetActive(true);
    if (auto* canvas = root->GetComponent<engine::Canvas>()) {
        canvas->SetCamera(MainPanelMgr::Instance()->uiCamera());
        canvas->sortingOrder = sortingOrder;
    }
    root->SurviveSceneLoads();
    return &root->GetTransform();
}

}  // namespace QEND
