// A small event channel between the game and its UI: events have names, callbacks take nothing, and the arguments lie
// in five slots that the sender fills first.
//
//     EventToUI::SetArg(Arg1, count);
//     EventToUI::SendEvent("EU_SHOW_DROPGOLDGFLY");
#pragma once

#include <string>

#include "core/ValueArg.h"
#include "engine/type/Callback.h"

namespace QEND {

enum UIEventArg : int32_t { Arg1 = 0, Arg2 = 1, Arg3 = 2, Arg4 = 3, Arg5 = 4 };

// A callback that is registered for several events finds the present one in EventToUI::sEvent.
using UIOnEvent = engine::Callback<void()>;

class EventToUI {
public:
    static void Describe(engine::Type<EventToUI>& type);

    // Sets an argument of the next event.
    template <class T>
    static void SetArg(UIEventArg key, const T& value) {
        Slot(key).SetValue(value);
    }
    // Returns the argument in this slot, or the text "null" when it was never set. Slots keep their values from one
    // event to the next.
    static engine::Value GetArg(UIEventArg key);

    // Registers a callback for an event, once only if it is the same one.
    static void RegisterEvent(const std::string& sEvtName, UIOnEvent onEvent);
    // Removes a callback that was registered for this event.
    static void UnRegisterEvent(const std::string& sEvtName, const UIOnEvent& onEvent);
    // Calls the callbacks that are registered now. A failure is logged; a callback whose object is gone is removed.
    static void SendEvent(const std::string& sEvtName);
    // Returns the name of the event that is being sent, or of the last one.
    static const std::string& sEvent();

private:
    static ValueArg& Slot(UIEventArg key);
};

}  // namespace QEND
