/*
 * Builds the objects on which flying things are shown: a root canvas that outlives the scene, and
 * children cloned into the middle of a parent. Both functions return null if the prefab can't be
 * cloned, so callers must check.
 */
#include "hud/FlyPool.h"

#include "core/CoreEntry.h"
#include "engine/ui/Canvas.h"
#include "res/ResourceLoader.h"
#include "scene/CutSceneManager.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

bool IsFilmPlaying() { return CutSceneManager::Instance().CurID() != 0; }

engine::Transform* MakeHudCanvas(const std::string& prefab, const std::string& name, int32_t sortingOrder) {
    engine::SceneObject* root = CoreEntry::gResLoader()->ClonePre(prefab);
    if (!root) return nullptr;
    root->SetName(name);
    root->SetActive(true);
    // A prefab without a Canvas is still returned, but gets neither camera nor sorting order.
    if (auto* canvas = root->GetComponent<engine::Canvas>()) {
        canvas->SetCamera(MainPanelMgr::Instance()->uiCamera());
        canvas->sortingOrder = sortingOrder;
    }
    CommonTools::SetLayer(root, root->Layer());
    root->SurviveSceneLoads();
    return &root->GetTransform();
}

engine::SceneObject* MakeChild(std::string_view prefab, engine::Transform* parent) {
    // The parent is checked first, so that nothing is cloned that would have no place to go.
    engine::SceneObject* object = parent ? CoreEntry::gResLoader()->ClonePre(prefab) : nullptr;
    if (!object) return nullptr;
    auto& rect = engine::RectTransform::GetOrConvert(*object);
    rect.SetParent(parent, false);
    rect.SetAnchoredPosition3D({});
    rect.SetLocalScale({1, 1, 1});
    CommonTools::SetLayer(object, parent->Owner().Layer());
    return object;
}

}  // namespace QEND
