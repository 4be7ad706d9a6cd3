// The running components of one class, for a module that steps or draws them: each adds itself when it is enabled and
// leaves when it is disabled, also in the middle of a pass. A component can be in only one such list.
#pragma once

#include "engine/object/IndexedList.h"
#include "engine/object/Runtime.h"

namespace engine {

template <class T>
class ComponentList {
public:
    void Add(T& component) {
        if (passes_ == 0) list_.CloseGapsIfMany();
        list_.Add(component);
    }
    void Remove(T& component) { list_.Remove(component); }

    // Calls `call` for each component. A component that is added meanwhile has to wait for the next pass. An exception
    // ends the call for one component only.
    template <class F>
    void ForEach(F&& call) {
        if (passes_ == 0) list_.Items();
        ++passes_;
        for (size_t i = 0, count = list_.ItemsWithGaps().size(); i < count; ++i) {
            T* component = list_.ItemsWithGaps()[i];
            if (component) RunAndLogFailure(component->GetType().Name(), [&] { call(*component); });
        }
        --passes_;
    }

    // The components in the order in which they were added. During a ForEach the list may contain null pointers.
    const std::vector<T*>& Items() const { return passes_ > 0 ? list_.ItemsWithGaps() : list_.Items(); }

private:
    IndexedList<T, &Component::listIndex_> list_;
    int passes_ = 0;
};

}  // namespace engine
