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

// One that serves several names asks EventToUI::sEvent which it is.
using UIOnEvent = engine::Callback<void()>;

class EventToUI {
public:
    static void Describe(engine::Type<EventToUI>& type);

    template <class T>
    static void SetArg(UIEventArg key, const T& value) {
        Slot(key).SetValue(value);
    }
    // The text "null" when the slot was never set. Slots keep their values from one event to the next.
    static engine::Value GetArg(UIEventArg key);

    // The same callback is heard once for a name.
    static void RegisterEvent(const std::string& sEvtName, UIOnEvent onEvent);
    static void UnRegisterEvent(const std::string& sEvtName, const UIOnEvent& onEvent);
    // Calls those that are registered now. One that fails is logged; one whose object is gone is dropped.
    static void SendEvent(const std::string& sEvtName);
    // The event being sent, or the last one.
    static const std::string& sEvent();

private:
    static ValueArg& Slot(UIEventArg key);
};

}  // namespace QEND
