// Runs in the frame what scripts hand over. Reached through CoreEntry::gMainThreadDispatcher.
#pragma once

#include <mutex>
#include <vector>

#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace QEND {

class MainThreadDispatcher : public engine::Component {
public:
    using Action = engine::Callback<void()>;

    static void Describe(engine::Type<MainThreadDispatcher>& type);

    // Any thread: runs in the next frame, behind what was posted before.
    void AddAction(Action action);

    void OnFrame() override;

private:
    std::mutex mLockObj;  // for the list below it
    std::vector<Action> mActionList;
    std::vector<Action> list;  // those that run in this frame
};

}  // namespace QEND
