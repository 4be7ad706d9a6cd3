// The items of a list: those in use, and unused ones that wait for the next entries. Unused items are made invisible
// rather than disabled, unless asked otherwise: so they keep their state.
#pragma once

#include <deque>
#include <vector>

#include "core/CommonTools.h"
#include "engine/object/Runtime.h"
#include "ui/UiUtil.h"

namespace QEND {

template <class T>
class TempListItemPool {
public:
    T* GetActiveItem(engine::SceneObject& grid, engine::SceneObject& source, bool setsActive) {
        engine::Ref<T> item = ReuseOrMakeItem(grid, source);
        if (!item) return nullptr;
        SetShown(item->GetTransform(), setsActive, true);
        ActiveItemGroup.push_back(item);
        return item.Get();
    }

    // Returns the item that has been unused longest, still hidden, or a new copy of `source`. It doesn't count as
    // active yet.
    T* ReuseOrMakeItem(engine::SceneObject& grid, engine::SceneObject& source) {
        engine::Ref<T> item;
        while (!item && !DisableItemGroup.empty()) {
            item = DisableItemGroup.front();
            DisableItemGroup.pop_front();
        }
        if (!item) item = UiUtil::CopyWithLayerOf(grid, source)->template GetComponent<T>();
        if (!item) return nullptr;
        item->GetTransform().SetParent(&grid.GetTransform(), false);
        item->GetTransform().SetLocalPosition({});
        return item.Get();
    }
    bool HasIdle() const { return !DisableItemGroup.empty(); }

    void RecoverActiveItem(T& item, bool setsActive) {
        std::erase(ActiveItemGroup, engine::Ref<T>(&item));
        SetShown(item.GetTransform(), setsActive, false);
        DisableItemGroup.push_back(&item);
    }

    void CleanUpActiveItem(bool setsActive) {
        for (const auto& item : std::exchange(ActiveItemGroup, {})) {
            if (item) RecoverActiveItem(*item, setsActive);
        }
    }

    // Destroys all items.
    void Clear() {
        CleanUpActiveItem(true);
        for (const auto& item : std::exchange(DisableItemGroup, {})) {
            if (item) engine::Runtime::Current().Destroy(&item->Owner());
        }
    }

    static void SetShown(engine::Transform& item, bool setsActive, bool shown) {
        if (setsActive || shown) item.Owner().SetActive(shown);  // a copy of an inactive template is inactive, too
        if (!setsActive) CommonTools::SetRenderActive(item, shown);
    }

    std::vector<engine::Ref<T>> ActiveItemGroup;

private:
    std::deque<engine::Ref<T>> DisableItemGroup;
};

}  // namespace QEND
