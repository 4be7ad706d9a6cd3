/*
 * Creates each core manager on first request and hands out the stored reference from then on. The
 * getters go through Manager<T>(), which takes the component from CoreRootObj(); that call creates
 * the root object first if none was stored. The references lie in engine::Shared, so getters can
 * be called in any order.
 */
#include "core/CoreEntry.h"

#include "core/BaseTool.h"
#include "core/EventMgr.h"
#include "core/MainThreadDispatcher.h"
#include "core/TimeMgr.h"

namespace QEND {
namespace {

struct Root {
    engine::Ref<engine::SceneObject> m_coreRootObj;
};

// Each T makes a Slot type of its own, so engine::Shared keeps one reference per manager class.
template <class T>
struct Slot {
    engine::Ref<T> manager;
};

// The manager may ask for itself while its creation hook runs: it is on the root already then.
template <class T>
engine::Ref<T> Manager() {
    auto& manager = engine::Shared<Slot<T>>().manager;
    // Stored() stays true for a manager that was destroyed, so its getter doesn't create a second
    // one.
    if (!manager.Stored()) [[unlikely]]
        manager = CoreEntry::CoreRootObj()->GetOrAddComponent<T>();
    return manager;
}

}  // namespace

void CoreEntry::Describe(engine::Type<CoreEntry>& type) {
    type.Base<SingletonComponent<CoreEntry>>()
        .StaticProperty("CoreRootObj", &CoreEntry::CoreRootObj)
        .StaticProperty("gEventMgr", &CoreEntry::gEventMgr)
        .StaticProperty("gLogMgr", &CoreEntry::gLogMgr)
        .StaticProperty("gTimeMgr", &CoreEntry::gTimeMgr)
        .StaticProperty("gMainThreadDispatcher", &CoreEntry::gMainThreadDispatcher)
        .StaticProperty("gBaseTool", &CoreEntry::gBaseTool);
}

engine::Ref<engine::SceneObject> CoreEntry::CoreRootObj() {
    auto& root = engine::Shared<Root>().m_coreRootObj;
    if (!root.Stored()) {
        root = engine::Runtime::Current().Create("CoreRoot");
        root->SurviveSceneLoads();
    }
    return root;
}

engine::Ref<EventMgr> CoreEntry::gEventMgr() { return Manager<EventMgr>(); }
engine::Ref<LogMgr> CoreEntry::gLogMgr() { return Manager<LogMgr>(); }
engine::Ref<TimeMgr> CoreEntry::gTimeMgr() { return Manager<TimeMgr>(); }
engine::Ref<MainThreadDispatcher> CoreEntry::gMainThreadDispatcher() { return Manager<MainThreadDispatcher>(); }
engine::Ref<BaseTool> CoreEntry::gBaseTool() { return Manager<BaseTool>(); }

}  // namespace QEND
