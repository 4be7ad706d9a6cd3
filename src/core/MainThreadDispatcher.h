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

    // What a worker thread could be given. It may outlive the dispatcher; its actions are then dropped.
    class Inbox : public engine::Record {
    public:
        // Any thread: runs in the next frame, behind what was posted before.
        void AddAction(Action action);

    private:
        friend class MainThreadDispatcher;

        std::mutex mLockObj;
        std::vector<Action> mActionList;
    };

    static void Describe(engine::Type<MainThreadDispatcher>& type);

    const engine::Ptr<Inbox>& ForThreads() const { return inbox; }
    void AddAction(Action action) { inbox->AddAction(std::move(action)); }

    void OnFrame() override;

private:
    engine::Ptr<Inbox> inbox = engine::New<Inbox>();
    std::vector<Action> list;
};

}  // namespace QEND
