// The event bus: subsystems and scripts raise numbered events, and listeners hear them in the order of registration.
// Reached through CoreEntry::gEventMgr. Main thread only, but for TriggerEventThread.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/EventParameter.h"
#include "core/GameEvent.h"
#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace QEND {

class EventMgr : public engine::Component {
public:
    // `parameter` may be null. It is valid during the call only.
    using EventFunction = engine::Callback<void(GameEvent ge, EventParameter* parameter)>;
    using EventFunctionLua = engine::Callback<void(int32_t ge, EventParameter* parameter)>;

    // One registration: exactly one of the two callbacks is set.
    struct EventNode {
        EventNode() = default;
        EventNode(EventFunction ef, bool removeOnLoadScene)
            : function(std::move(ef)), removeOnLoadScene(removeOnLoadScene) {}
        EventNode(EventFunctionLua ef, bool removeOnLoadScene)
            : functionLua(std::move(ef)), removeOnLoadScene(removeOnLoadScene) {}

        void Trigger(int32_t ge, EventParameter* parameter) const;
        // Returns whether the object or the scripts behind the callback are gone.
        bool IsTargetGone() const;
        // Returns whether both have the same callback. The flag isn't compared.
        bool IsEqual(const EventNode& node) const;

        EventFunction function;
        EventFunctionLua functionLua;
        bool removeOnLoadScene = false;
    };

    static void Describe(engine::Type<EventMgr>& type);

    // Registers a callback. If it is registered for this event already, it isn't added again and keeps its first flag.
    void AddListener(GameEvent ge, EventFunction ef, bool removeOnLoadScene = true);
    void AddListener(int32_t ge, EventFunctionLua ef, bool removeOnLoadScene);
    void AddListener(int32_t ge, EventNode node);
    void RemoveListener(GameEvent ge, EventFunction ef);
    // Removes a callback that was registered for this event.
    void RemoveListener(int32_t ge, EventFunctionLua ef);
    void RemoveListener(int32_t ge, const EventNode& node);

    // Calls the listeners that are registered now, then gives the parameter back to its pool. A listener whose object
    // or scripts are gone is dropped. Any failure is logged and ends that listener's call only: whoever raises an event
    // goes on.
    void TriggerEvent(int32_t ge, engine::Ptr<EventParameter> parameter = nullptr);
    // Raises an event for scripts, as TriggerEvent. They may leave out the parameter of an event that has one: native
    // listeners then get an empty parameter.
    void TriggerFromScript(int32_t ge, engine::Ptr<EventParameter> parameter);
    // Raises an event from any thread: the listeners are called in the next frame. The parameter belongs to the bus
    // from now on.
    void TriggerEventThread(int32_t ge, engine::Ptr<EventParameter> parameter = nullptr);

    // Removes all listeners that were registered with `removeOnLoadScene`. The game never calls this, so they survive
    // scene loads.
    void OnLoadSceneRecycle();

    void OnFrame() override;

private:
    struct EventData {
        int32_t gameevent;
        engine::Ptr<EventParameter> parameter;
    };

    struct Triggerlist {
        std::vector<EventNode> Nodes;
    };
    // The listeners of one id. A dispatch holds the list and so calls those that were registered at its start: a change
    // meanwhile puts a new list in its place.
    using Listeners = std::shared_ptr<Triggerlist>;
    static std::vector<EventNode>& WritableNodes(Listeners& list);
    void Dispatch(int32_t ge, EventParameter* nativeParameter, EventParameter* scriptParameter);

    std::unordered_map<int32_t, Listeners> eventMap;
    // The events that are being dispatched, each raised by a listener of the one before.
    std::vector<int32_t> runningEvents;
    // The event that has raised itself too often: no listener is called until its first, outermost call is reached
    // again.
    std::optional<int32_t> endlessEvent;
    std::mutex queueLock;
    std::vector<EventData> eventQueue;
    std::vector<EventData> dataList;
};

}  // namespace QEND
