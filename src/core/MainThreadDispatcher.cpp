#include "core/MainThreadDispatcher.h"

#include "engine/object/Runtime.h"

namespace QEND {

void MainThreadDispatcher::Describe(engine::Type<MainThreadDispatcher>& type) {
    type.Base<engine::Component>().Methods<&MainThreadDispatcher::AddAction>();
}

void MainThreadDispatcher::AddAction(Action action) {
    std::lock_guard lock(mLockObj);
    mActionList.push_back(std::move(action));
}

void MainThreadDispatcher::OnFrame() {
    {
        std::lock_guard lock(mLockObj);
        list.swap(mActionList);
    }
    // If one function fails, the others run all the same.
    for (const Action& action : list) engine::RunAndLogFailure("posted action", action);
    list.clear();
}

}  // namespace QEND
