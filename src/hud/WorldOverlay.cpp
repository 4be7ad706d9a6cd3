/*
 * Keeps the elements that hang over the world in one shared list and places them in the Present
 * phase of each frame. An element enters the list when it is enabled and is not taken out when it
 * stops running; the next pass drops it. The static helpers turn a point of the world into one of
 * the UI by way of the screen: the main camera projects it, the UI camera takes it back.
 */
#include "hud/WorldOverlay.h"

#include "core/CoreEntry.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "fx/CameraMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

// All elements that are shown. The list may change while UpdateAll goes through it.
struct OverlayList {
    OverlayList() {
        constexpr int beforeLayouts = -10;
        engine::Runtime::Current().OnPhase(engine::Phase::Present, beforeLayouts, [this] { UpdateAll(); });
    }
    void UpdateAll() {
        // Goes by index, since UpdatePosition may enable another element, and the push_back could
        // invalidate iterators.
        for (size_t i = 0; i < items.size();) {
            const bool isShown = items[i] && items[i]->Running();
            if (!isShown) {
                // The last element fills the gap and `i` stays, so that the moved one is still
                // looked at in this pass. The order of the list is not kept.
                items[i] = items.back();
                items.pop_back();
                continue;
            }
            engine::RunAndLogFailure("place on the screen", [&] { items[i]->UpdatePosition(); });
            ++i;
        }
    }

    std::vector<engine::Ref<WorldOverlay>> items;
};

}  // namespace

void WorldOverlay::OnEnabled() {
    auto& items = engine::Shared<OverlayList>().items;
    // An element that is disabled and enabled again between two passes is still in the list; a
    // second entry would place it twice per frame.
    if (!engine::Contains(items, this)) items.push_back(this);
}

std::optional<engine::Vec3> WorldOverlay::WorldToUiEvenBehindCamera(const engine::Vec3& worldPoint) {
    auto worldCamera = CoreEntry::gCameraMgr()->MainCamera();
    auto uiCamera = CoreEntry::gMainPanelMgr()->uiCamera();
    if (!worldCamera || !uiCamera) return std::nullopt;
    return uiCamera->ScreenToWorld(worldCamera->WorldToScreen(worldPoint));
}

bool WorldOverlay::IsBehindCamera(const engine::SceneObject* object) {
    auto worldCamera = CoreEntry::gCameraMgr()->MainCamera();
    // z is the depth in front of the camera, so a point in the camera's own plane counts as
    // behind. Without a camera or an object the answer is false.
    return worldCamera && object && worldCamera->WorldToScreen(object->GetTransform().Position()).z <= 0;
}

void WorldOverlay::PlaceOnScreen(engine::Transform& item, const engine::Vec3& worldPoint) {
    if (auto uiPosition = WorldToUiEvenBehindCamera(worldPoint)) item.SetPosition(*uiPosition);
}

}  // namespace QEND
