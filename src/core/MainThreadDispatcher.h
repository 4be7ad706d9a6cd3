// Runs functions of scripts on the main thread. Reached through CoreEntry::gMainThreadDispatcher.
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

    // Runs the function in the next frame, after those that were added before. May be called on any thread.
    void AddAction(Action action);

    void OnFrame() override;

private:
    std::mutex mLockObj;  // for mActionList
    std::vector<Action> mActionList;
    std::vector<Action> list;  // the functions that run in this frame
};

}  // namespace QEND
