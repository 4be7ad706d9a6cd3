// The hub: every long-lived manager of the game is reached from here.
#pragma once

#include "core/SingletonComponent.h"

namespace QEND {

class BaseTool;
class EventMgr;
class MainThreadDispatcher;
class TimeMgr;

class CoreEntry : public SingletonComponent<CoreEntry> {
public:
    static void Describe(engine::Type<CoreEntry>& type);

    // The object that carries the managers; it survives scene loads.
    static engine::Ref<engine::SceneObject> CoreRootObj();

    // Managers are components of the root, added at the first call. One that was destroyed is not made anew: its
    // reference is handed out as it is.
    static engine::Ref<EventMgr> gEventMgr();
    static engine::Ref<LogMgr> gLogMgr();
    static engine::Ref<TimeMgr> gTimeMgr();
    static engine::Ref<MainThreadDispatcher> gMainThreadDispatcher();
    static engine::Ref<BaseTool> gBaseTool();
};

}  // namespace QEND
