// The running components of one class, for a module that steps or draws them: each adds itself when it is enabled and
// leaves when it is disabled, also in the middle of a pass. A component stands in one such list.
#pragma once

#include "engine/object/PlaceList.h"
#include "engine/object/Runtime.h"

namespace engine {

template <class T>
class ComponentList {
public:
    void Add(T& component) {
        if (passes_ == 0) list_.Thin();
        list_.Add(component);
    }
    void Remove(T& component) { list_.Remove(component); }

    // What joins in the pass waits for the next one. A failure ends the call for one component only.
    template <class F>
    void ForEach(F&& call) {
        if (passes_ == 0) list_.Items();
        ++passes_;
        for (size_t i = 0, count = list_.Raw().size(); i < count; ++i) {
            T* component = list_.Raw()[i];
            if (component) Guard(component->GetType().Name(), [&] { call(*component); });
        }
        --passes_;
    }

    // In the order of joining; not while a pass runs.
    const std::vector<T*>& Items() const { return passes_ > 0 ? list_.Raw() : list_.Items(); }

private:
    PlaceList<T, &Component::listPlace_> list_;
    int passes_ = 0;
};

}  // namespace engine
