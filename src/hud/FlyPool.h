// A pool of things that fly over the screen, with those that fly now and those that are unused; and functions that make
// such things and their canvas.
#pragma once

#include <vector>

#include "core/CommonTools.h"
#include "engine/object/Runtime.h"

namespace QEND {

// Returns a figure of the server as a whole number that can be shown; 0 for NaN.
inline int64_t TruncateToInteger(double value) {
    constexpr double maxShown = 4e18;
    return std::isnan(value) ? 0 : static_cast<int64_t>(std::clamp(value, -maxShown, maxShown));
}

// At most so many texts wait for their turn to be shown; later ones are left out.
constexpr size_t maxWaitingTexts = 100;

// Returns whether a film plays. Texts wait until it is over, as nobody would see them.
bool IsFilmPlaying();

// Returns a new canvas of the UI's camera, which stays when the scene changes; null if it can't be loaded.
engine::Transform* MakeHudCanvas(const std::string& prefab, const std::string& name, int32_t sortingOrder);
// Returns a new object in the middle of `parent`, on the same layer; null without a parent or if it can't be loaded.
engine::SceneObject* MakeChild(std::string_view prefab, engine::Transform* parent);
// Like the function above, but returns the T of the new object. An object without one is destroyed.
template <class T>
T* MakeChild(std::string_view prefab, engine::Transform* parent) {
    engine::SceneObject* object = MakeChild(prefab, parent);
    T* item = object ? object->GetComponent<T>() : nullptr;
    if (!item) engine::Runtime::Current().Destroy(object);
    return item;
}

// Takes the last object that still exists out of a list, and returns it; null if there is none.
template <class T>
engine::Ref<T> PopLastAlive(std::vector<engine::Ref<T>>& idle) {
    engine::Ref<T> item;
    while (!item && !idle.empty()) {
        item = idle.back();
        idle.pop_back();
    }
    return item;
}

template <class T>
class FlyPool {
public:
    // Returns an object that has flown before, else a new one from `prefab` below `parentIfNew`; null if it can't be
    // loaded.
    T* ReuseOrMake(std::string_view prefab, engine::Transform* parentIfNew) {
        T* item = PopLastAlive(idle).Get();
        if (!item) item = MakeChild<T>(prefab, parentIfNew);
        if (!item) return nullptr;
        item->GetTransform().SetLocalPosition({});
        active.push_back(item);
        return item;
    }

    // Calls `updateItem` for all objects under way: it moves one and returns whether that goes on. The others are
    // hidden, and `onItemEnd` is called for each of them.
    template <class UpdateItem, class OnItemEnd>
    void UpdateAll(const UpdateItem& updateItem, const OnItemEnd& onItemEnd) {
        for (size_t i = 0; i < active.size();) {
            engine::Ref<T> item = active[i];
            bool isStillFlying = false;
            if (item) engine::RunAndLogFailure("fly", [&] { isStillFlying = updateItem(*item); });
            if (isStillFlying) {
                ++i;
                continue;
            }
            active.erase(active.begin() + static_cast<std::ptrdiff_t>(i));
            if (!item) continue;
            HideForReuse(*item);
            onItemEnd(*item);
        }
    }
    template <class UpdateItem>
    void UpdateAll(const UpdateItem& updateItem) {
        UpdateAll(updateItem, [](T&) {});
    }

    // Stops an object where it is. Returns false if it was not under way.
    bool StopAndHide(T* item) {
        if (!item || std::erase(active, engine::Ref<T>(item)) == 0) return false;
        HideForReuse(*item);
        return true;
    }
    // Stops all objects where they are.
    void StopAndHide() {
        for (const auto& item : std::exchange(active, {})) {
            if (item) HideForReuse(*item);
        }
    }
    // Forgets all objects, when their canvas is destroyed and they with it.
    void ForgetAll() {
        active.clear();
        idle.clear();
    }

    const std::vector<engine::Ref<T>>& Active() const { return active; }

private:
    void HideForReuse(T& item) {
        CommonTools::SetRenderActive(item.GetTransform(), false);
        idle.push_back(&item);
    }

    std::vector<engine::Ref<T>> active, idle;
};

}  // namespace QEND
