// The running components of one class, for a module that steps or draws them: each adds itself when it is enabled and
// leaves when it is disabled, also in the middle of a pass.
#pragma once

#include <algorithm>
#include <vector>

#include "engine/object/Runtime.h"

namespace engine {

template <class T>
class ComponentList {
public:
    void Add(T& component) { items_.push_back(&component); }
    void Remove(T& component) {
        // The newest leave most often.
        auto at = std::find(items_.rbegin(), items_.rend(), &component);
        if (at == items_.rend()) return;
        if (passes_ > 0)
            *at = nullptr;
        else
            items_.erase(std::next(at).base());
    }

    // What joins in the pass waits for the next one. A failure ends the call for one component only.
    template <class F>
    void ForEach(F&& call) {
        ++passes_;
        for (size_t i = 0, count = items_.size(); i < count; ++i) {
            T* component = items_[i];
            if (component) Guard(component->GetType().Name(), [&] { call(*component); });
        }
        if (--passes_ == 0) std::erase(items_, nullptr);
    }

    // In the order of joining; not while a pass runs.
    const std::vector<T*>& Items() const { return items_; }

private:
    std::vector<T*> items_;
    int passes_ = 0;
};

}  // namespace engine
