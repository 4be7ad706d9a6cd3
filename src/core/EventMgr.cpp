/*
 * Delivers numbered events to native and script listeners. TriggerEvent and TriggerFromScript call
 * Dispatch at once, while TriggerEventThread only queues, and OnFrame raises what has gathered.
 * Listener lists are copied on write: Dispatch holds the list it runs over, and changes go through
 * WritableNodes. The lock guards just the queue, so the listener map and the record of running
 * events belong to the main thread.
 */
#include "core/EventMgr.h"

#include <algorithm>

#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace QEND {

void EventMgr::Describe(engine::Type<EventMgr>& type) {
    type.Base<engine::Component>()
        .Method("AddListener", static_cast<void (EventMgr::*)(int32_t, EventFunctionLua, bool)>(&EventMgr::AddListener))
        .Method("RemoveListener", static_cast<void (EventMgr::*)(int32_t, EventFunctionLua)>(&EventMgr::RemoveListener))
        .Method("TriggerEvent", &EventMgr::TriggerFromScript)
        .Defaults(engine::Value())
        .Methods<&EventMgr::TriggerEventThread>()
        .Defaults(engine::Value())
        .Methods<&EventMgr::OnLoadSceneRecycle>();
}

void EventMgr::EventNode::Trigger(int32_t ge, EventParameter* parameter) const {
    if (function)
        function(static_cast<GameEvent>(ge), parameter);
    else if (functionLua)
        functionLua(ge, parameter);
}

bool EventMgr::EventNode::IsTargetGone() const {
    return function ? function.IsTargetGone() : functionLua.IsTargetGone();
}

bool EventMgr::EventNode::IsEqual(const EventNode& node) const {
    if (function) return function == node.function;
    if (functionLua) return functionLua == node.functionLua;
    return !node.function && !node.functionLua;
}

// Returns nodes that may be changed. A use count above 1 means that a dispatch still runs over the
// list: the map then gets a copy, and the dispatch keeps the old one, with its iterators intact.
std::vector<EventMgr::EventNode>& EventMgr::WritableNodes(Listeners& list) {
    if (!list)
        list = std::make_shared<Triggerlist>();
    else if (list.use_count() > 1)
        list = std::make_shared<Triggerlist>(*list);
    return list->Nodes;
}

void EventMgr::AddListener(GameEvent ge, EventFunction ef, bool removeOnLoadScene) {
    AddListener(static_cast<int32_t>(ge), EventNode(std::move(ef), removeOnLoadScene));
}

void EventMgr::AddListener(int32_t ge, EventFunctionLua ef, bool removeOnLoadScene) {
    if (!ef) return log::Warning("event {0}: the listener is no function", ge);
    AddListener(ge, EventNode(std::move(ef), removeOnLoadScene));
}

void EventMgr::AddListener(int32_t ge, EventNode node) {
    auto& list = eventMap[ge];
    if (list) {
        for (const EventNode& registered : list->Nodes) {
            if (registered.IsEqual(node)) return;
        }
    }
    WritableNodes(list).push_back(std::move(node));
}

void EventMgr::RemoveListener(GameEvent ge, EventFunction ef) {
    RemoveListener(static_cast<int32_t>(ge), EventNode(std::move(ef), false));
}

void EventMgr::RemoveListener(int32_t ge, EventFunctionLua ef) { RemoveListener(ge, EventNode(std::move(ef), false)); }

void EventMgr::RemoveListener(int32_t ge, const EventNode& node) {
    auto found = eventMap.find(ge);
    if (found == eventMap.end() || !found->second) return;
    const auto& nodes = found->second->Nodes;
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (!nodes[i].IsEqual(node)) continue;
        // A copy has the same order, so i fits it too. `nodes` may belong to the replaced list
        // from here on, so the search must not go on.
        auto& changed = WritableNodes(found->second);
        changed.erase(changed.begin() + i);
        return;
    }
}

void EventMgr::TriggerEvent(int32_t ge, engine::Ptr<EventParameter> parameter) {
    Dispatch(ge, parameter.Get(), parameter.Get());
    if (parameter && parameter->autoRecycle) EventParameter::Cache(std::move(parameter));
}

void EventMgr::TriggerFromScript(int32_t ge, engine::Ptr<EventParameter> parameter) {
    if (parameter) return TriggerEvent(ge, std::move(parameter));
    Dispatch(ge, EventParameter::StandIn(), nullptr);
}

void EventMgr::Dispatch(int32_t ge, EventParameter* nativeParameter, EventParameter* scriptParameter) {
    const Listeners listeners = engine::Find(eventMap, ge);
    if (!listeners || endlessEvent) return;
    constexpr int64_t maxDepth = 10;  // the game needs a few, and scripts have room for 200 calls in each other
    const int64_t depth = std::ranges::count(runningEvents, ge);
    // If a listener of event 7 raises 7 again, the calls at depths 0 to 9 run and the eleventh
    // stops here. Each call further out then breaks off after its present listener, also those of
    // other events in between. The outermost call for 7 clears the mark and goes on with its next
    // listener.
    if (depth == maxDepth) {
        endlessEvent = ge;
        return log::Error("event {0} raises itself without end", ge);
    }
    runningEvents.push_back(ge);
    for (const EventNode& node : listeners->Nodes) {
        try {
            node.Trigger(ge, node.function ? nativeParameter : scriptParameter);
        } catch (...) {
            // The held list keeps `node` valid while RemoveListener changes the map's own list.
            if (node.IsTargetGone())
                RemoveListener(ge, node);
            else
                log::WriteCurrentException("event " + std::to_string(ge));
        }
        if (depth == 0 && endlessEvent == ge) endlessEvent.reset();
        if (endlessEvent) break;
    }
    runningEvents.pop_back();
}

void EventMgr::TriggerEventThread(int32_t ge, engine::Ptr<EventParameter> parameter) {
    std::lock_guard lock(queueLock);
    eventQueue.push_back({ge, std::move(parameter)});
}

void EventMgr::OnFrame() {
    {
        // Listeners run after the lock is released, so they may call TriggerEventThread
        // themselves; such an event waits for the next frame. dataList was cleared last time, so
        // the swap leaves an empty queue.
        std::lock_guard lock(queueLock);
        dataList.swap(eventQueue);
    }
    for (EventData& data : dataList) TriggerFromScript(data.gameevent, std::move(data.parameter));
    dataList.clear();
}

void EventMgr::OnLoadSceneRecycle() {
    for (auto& [ge, list] : eventMap) {
        if (list) std::erase_if(WritableNodes(list), [](const EventNode& node) { return node.removeOnLoadScene; });
    }
}

}  // namespace QEND
