// Things of one kind that fly over the screen: those under way, and those that wait behind the canvas for their next
// turn.
#pragma once

#include <vector>

#include "core/CommonTools.h"
#include "engine/object/Runtime.h"

namespace QEND {

// What the server told, as a number that can be shown.
inline int64_t Whole(double value) {
    constexpr double most = 4e18;
    return std::isnan(value) ? 0 : static_cast<int64_t>(std::clamp(value, -most, most));
}

// So many wait for their turn to be shown; later ones are left out.
constexpr size_t mostWaiting = 100;

// What would be shown during a film waits until that is over: nobody would see it.
bool WaitsForFilm();

// A canvas of the UI's camera that stays when the scene changes; none when it cannot be had.
engine::Transform* MakeFlyRoot(const std::string& prefab, const std::string& name, int32_t sortingOrder);
// A new object in the middle of `parent`, seen by the same camera; none without a parent or when it cannot be had.
engine::SceneObject* MakeBelow(std::string_view prefab, engine::Transform* parent);
// The same for a template that has a T, and gives that one. An object without it is of no use and goes again.
template <class T>
T* MakeBelow(std::string_view prefab, engine::Transform* parent) {
    engine::SceneObject* object = MakeBelow(prefab, parent);
    T* item = object ? object->GetComponent<T>() : nullptr;
    if (!item) engine::Runtime::Current().Destroy(object);
    return item;
}

// Takes the last one that still lives out of a list of idle ones; none when there is none.
template <class T>
engine::Ref<T> TakeLast(std::vector<engine::Ref<T>>& idle) {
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
    // One that has flown before, else a new one from `prefab` below `parent`. None when it cannot be had.
    T* Take(std::string_view prefab, engine::Transform* parent) {
        T* item = TakeLast(idle).Get();
        if (!item) item = MakeBelow<T>(prefab, parent);
        if (!item) return nullptr;
        item->GetTransform().SetLocalPosition({});
        active.push_back(item);
        return item;
    }

    // `flies` moves one on and tells whether it is still under way; `ended` hears of those that are not.
    template <class Flies, class Ended>
    void Step(const Flies& flies, const Ended& ended) {
        for (size_t i = 0; i < active.size();) {
            engine::Ref<T> item = active[i];
            bool stays = false;
            if (item) engine::Guard("fly", [&] { stays = flies(*item); });
            if (stays) {
                ++i;
                continue;
            }
            active.erase(active.begin() + static_cast<std::ptrdiff_t>(i));
            if (!item) continue;
            Hide(*item);
            ended(*item);
        }
    }
    template <class Flies>
    void Step(const Flies& flies) {
        Step(flies, [](T&) {});
    }

    // One stops where it is. False when it was not under way.
    bool Stop(T* item) {
        if (!item || std::erase(active, engine::Ref<T>(item)) == 0) return false;
        Hide(*item);
        return true;
    }
    // All that are under way stop where they are.
    void Stop() {
        for (const auto& item : std::exchange(active, {})) {
            if (item) Hide(*item);
        }
    }
    // For when their canvas goes, and they with it.
    void Forget() {
        active.clear();
        idle.clear();
    }

    const std::vector<engine::Ref<T>>& Active() const { return active; }

private:
    void Hide(T& item) {
        CommonTools::SetRenderActive(item.GetTransform(), false);
        idle.push_back(&item);
    }

    std::vector<engine::Ref<T>> active, idle;
};

}  // namespace QEND
