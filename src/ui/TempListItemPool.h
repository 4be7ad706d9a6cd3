// Items of a list that wait for reuse, the longest idle first. They are moved out of sight rather than switched off,
// unless asked otherwise: so they keep their state.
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
    T* GetActiveItem(engine::SceneObject& grid, engine::SceneObject& source, bool isSetActive) {
        engine::Ref<T> item = Take(grid, source);
        if (!item) return nullptr;
        Show(item->GetTransform(), isSetActive, true);
        ActiveItemGroup.push_back(item);
        return item.Get();
    }

    // An idle item, as it is, or a new one.
    T* Take(engine::SceneObject& grid, engine::SceneObject& source) {
        engine::Ref<T> item;
        while (!item && !DisableItemGroup.empty()) {
            item = DisableItemGroup.front();
            DisableItemGroup.pop_front();
        }
        if (!item) item = UiUtil::CopyFor(grid, source)->template GetComponent<T>();
        if (!item) return nullptr;
        item->GetTransform().SetParent(&grid.GetTransform(), false);
        item->GetTransform().SetLocalPosition({});
        return item.Get();
    }
    bool HasIdle() const { return !DisableItemGroup.empty(); }

    void RecoverActiveItem(T& item, bool isDisable) {
        std::erase(ActiveItemGroup, engine::Ref<T>(&item));
        Show(item.GetTransform(), isDisable, false);
        DisableItemGroup.push_back(&item);
    }

    void CleanUpActiveItem(bool isDisable) {
        for (const auto& item : std::exchange(ActiveItemGroup, {})) {
            if (item) RecoverActiveItem(*item, isDisable);
        }
    }

    // Destroys all of them.
    void Clear() {
        CleanUpActiveItem(true);
        for (const auto& item : std::exchange(DisableItemGroup, {})) {
            if (item) engine::Runtime::Current().Destroy(&item->Owner());
        }
    }

    static void Show(engine::Transform& item, bool switches, bool shown) {
        if (switches || shown) item.Owner().SetActive(shown);  // also a copy of a template that lies hidden
        if (!switches) CommonTools::SetRenderActive(item, shown);
    }

    std::vector<engine::Ref<T>> ActiveItemGroup;

private:
    std::deque<engine::Ref<T>> DisableItemGroup;
};

}  // namespace QEND
