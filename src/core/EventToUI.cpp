/*
 * Sends named events to UI callbacks that take no arguments. The sender fills the slots, SendEvent
 * sets the event's name and calls the callbacks, and these read both through GetArg and sEvent.
 * All of it lies in one shared Channel, so a nested event overwrites the slots it sets for the
 * callbacks that follow.
 */
#include "core/EventToUI.h"

#include <unordered_map>

#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

struct Channel {
    std::unordered_map<std::string, std::vector<UIOnEvent>> g_UIOnEventDict;
    std::string g_strEvent;
    std::array<ValueArg, 5> g_argDict;
};

}  // namespace

void EventToUI::Describe(engine::Type<EventToUI>& type) {
    type.Static("SetArg", &EventToUI::SetArg<engine::Value>)
        .Statics<&EventToUI::GetArg, &EventToUI::RegisterEvent, &EventToUI::UnRegisterEvent, &EventToUI::SendEvent>()
        .StaticProperties<&EventToUI::sEvent>();
}

// at() throws std::out_of_range for a key outside 0 to 4, which a script's number could be.
ValueArg& EventToUI::Slot(UIEventArg key) { return engine::Shared<Channel>().g_argDict.at(key); }

engine::Value EventToUI::GetArg(UIEventArg key) {
    const ValueArg& slot = Slot(key);
    return slot.Kind() == ValueArg::NoValue ? engine::Value("null") : slot.GetValue();
}

void EventToUI::RegisterEvent(const std::string& sEvtName, UIOnEvent onEvent) {
    if (!onEvent) return log::Warning("{0}: the listener is no function", sEvtName);
    auto& list = engine::Shared<Channel>().g_UIOnEventDict[sEvtName];
    if (!engine::Contains(list, onEvent)) list.push_back(std::move(onEvent));
}

void EventToUI::UnRegisterEvent(const std::string& sEvtName, const UIOnEvent& onEvent) {
    auto& listeners = engine::Shared<Channel>().g_UIOnEventDict;
    auto found = listeners.find(sEvtName);
    if (found == listeners.end()) return;
    std::erase(found->second, onEvent);
    if (found->second.empty()) listeners.erase(found);
}

void EventToUI::SendEvent(const std::string& sEvtName) {
    auto& channel = engine::Shared<Channel>();
    auto found = channel.g_UIOnEventDict.find(sEvtName);
    if (found == channel.g_UIOnEventDict.end()) return;
    // The argument may be the very string that sEvent() returns, which a nested event changes.
    const std::string name = sEvtName;
    // Runs over a copy, since callbacks may register or unregister, and removing the last one
    // erases the map entry.
    for (const UIOnEvent& onEvent : std::vector(found->second)) {
        if (onEvent.IsTargetGone()) {
            UnRegisterEvent(name, onEvent);
            continue;
        }
        // Set anew for each callback, because the one before may have sent another event.
        channel.g_strEvent = name;
        try {
            onEvent();
        } catch (const std::exception& failure) {
            log::Error(name + ": " + failure.what());
        }
    }
}

const std::string& EventToUI::sEvent() { return engine::Shared<Channel>().g_strEvent; }

}  // namespace QEND
