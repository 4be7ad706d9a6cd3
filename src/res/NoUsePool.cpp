/*
 * Turns the original children into inactive templates and replaces their copies at each enabling.
 */
#include "res/NoUsePool.h"

#include "engine/object/Runtime.h"

namespace QEND {

void NoUsePool::OnCreated() {
    // Has to run before any copy exists: copies go under the same transform and would be taken for
    // sources.
    for (engine::SceneObject* child : Owner().Children()) {
        child->SetActive(false);
        tranOld.push_back(child);
    }
}

void NoUsePool::OnEnabled() {
    for (const auto& copy : std::exchange(tranNew, {})) engine::Runtime::Current().DestroyNow(copy);
    for (const auto& source : tranOld) {
        if (!source) continue;
        engine::SceneObject* copy = engine::Runtime::Current().Copy(source.Get(), &GetTransform());
        copy->SetActive(true);
        tranNew.push_back(copy);
    }
}

}  // namespace QEND
