/*
 * Keeps a shared list of the elements that hang over things in the world and lets them place
 * themselves in the engine's Present phase. OnEnabled enters an element, and Step drops it once it
 * is gone or no longer runs, so elements need not sign off. OnScreen holds the conversion that
 * Place uses: through the main camera to the screen, then through the UI camera to a point of the
 * UI.
 */
#include "hud/OverWorld.h"

#include "core/CoreEntry.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "fx/CameraMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

// All elements that are shown. The list may change while Step goes through it.
struct Placed {
    Placed() {
        constexpr int beforeLayouts = -10;
        engine::Runtime::Current().OnPhase(engine::Phase::Present, beforeLayouts, [this] { Step(); });
    }
    void Step() {
        for (size_t i = 0; i < items.size();) {
            const bool shows = items[i] && items[i]->Running();
            if (!shows) {
                // The last element fills the gap, and `i` stays so that it is looked at next. The
                // order of the list is not kept.
                items[i] = items.back();
                items.pop_back();
                continue;
            }
            engine::Guard("place on the screen", [&] { items[i]->UpdatePosition(); });
            ++i;
        }
    }

    std::vector<engine::Ref<OverWorld>> items;
};

}  // namespace

void OverWorld::OnEnabled() {
    auto& items = engine::Shared<Placed>().items;
    // An element that was switched off and on again between two steps is still in the list.
    if (!engine::Contains(items, this)) items.push_back(this);
}

std::optional<engine::Vec3> OverWorld::OnScreen(const engine::Vec3& point) {
    auto world = CoreEntry::gCameraMgr()->MainCamera();
    auto screen = CoreEntry::gMainPanelMgr()->uiCamera();
    if (!world || !screen) return std::nullopt;
    return screen->ScreenToWorld(world->WorldToScreen(point));
}

bool OverWorld::IsBehind(const engine::SceneObject* object) {
    auto world = CoreEntry::gCameraMgr()->MainCamera();
    return world && object && world->WorldToScreen(object->GetTransform().Position()).z <= 0;
}

void OverWorld::Place(engine::Transform& item, const engine::Vec3& point) {
    if (auto place = OnScreen(point)) item.SetPosition(*place);
}

}  // namespace QEND
