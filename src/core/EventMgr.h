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
    // The parameter may be none; it is valid during the call.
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
        // Whoever listened is gone.
        bool Dead() const;
        // The same callback; the flag takes no part.
        bool IsEqual(const EventNode& node) const;

        EventFunction function;
        EventFunctionLua functionLua;
        bool removeOnLoadScene = false;
    };

    static void Describe(engine::Type<EventMgr>& type);

    // A callback that is registered for this id already is not added twice; the first flag stays.
    void AddListener(GameEvent ge, EventFunction ef, bool removeOnLoadScene = true);
    void AddListener(int32_t ge, EventFunctionLua ef, bool removeOnLoadScene);
    void AddListener(int32_t ge, EventNode node);
    void RemoveListener(GameEvent ge, EventFunction ef);
    void RemoveListener(int32_t ge, EventFunctionLua ef);
    void RemoveListener(int32_t ge, const EventNode& node);

    // Calls the listeners that are registered now, then gives the parameter back to its pool. A listener whose object
    // or scripts are gone is dropped. Any failure is logged and ends that listener's call only: whoever raises an event
    // goes on.
    void TriggerEvent(int32_t ge, engine::Ptr<EventParameter> parameter = nullptr);
    // The same for scripts, which may leave out the parameter of an event that has one: native listeners then find an
    // empty one.
    void TriggerFromScript(int32_t ge, engine::Ptr<EventParameter> parameter);
    // Any thread: heard at the next frame. The record belongs to the bus from now on.
    void TriggerEventThread(int32_t ge, engine::Ptr<EventParameter> parameter = nullptr);

    // Drops every registration that was flagged for it. Nothing calls this by itself: most listeners live on.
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
    static std::vector<EventNode>& ForChange(Listeners& list);
    void Dispatch(int32_t ge, EventParameter* forNative, EventParameter* forScripts);

    std::unordered_map<int32_t, Listeners> eventMap;
    std::vector<int32_t> nested;     // the events that run, each raised within the last one
    std::optional<int32_t> endless;  // was raised within itself too often: all ends down to its first round
    std::mutex queueLock;
    std::vector<EventData> eventQueue;
    std::vector<EventData> dataList;
};

}  // namespace QEND
