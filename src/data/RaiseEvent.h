// Lets managers and components tell panels and the rest of the game about changes, from src/data upwards:
//
//     RaiseEvent(GE_PLAYER_VIP);
//     RaiseEvent(GE_BAG_ITEM_ADD, bag, pos);
//     RaiseEvent(GE_GUILD_KICK_MEMBER, LongParameter(id, result));
//     RaiseEvent(GE_CC_PiFengInfo, msg);  // with the server's record, which has to be the event's
#pragma once

#include "core/CoreEntry.h"
#include "core/EventMgr.h"

namespace QEND {

// Returns a parameter with these numbers in `intParameter`, `intParameter1` and `intParameter2`.
inline engine::Ptr<EventParameter> IntParameter(int32_t first = 0, int32_t second = 0, int32_t third = 0) {
    auto parameter = EventParameter::Get(first);
    parameter->intParameter1 = second;
    parameter->intParameter2 = third;
    return parameter;
}
// Returns a parameter as `IntParameter` does, with `number` in `longParameter`.
inline engine::Ptr<EventParameter> LongParameter(int64_t number, int32_t first = 0, int32_t second = 0) {
    auto parameter = IntParameter(first, second);
    parameter->longParameter = number;
    return parameter;
}

inline void RaiseEvent(GameEvent event, engine::Ptr<EventParameter> parameter) {
    CoreEntry::gEventMgr()->TriggerEvent(event, std::move(parameter));
}
inline void RaiseEvent(GameEvent event, int32_t first = 0, int32_t second = 0, int32_t third = 0) {
    RaiseEvent(event, IntParameter(first, second, third));
}
template <std::derived_from<MsgData> M>
void RaiseEvent(EventWith<std::type_identity_t<M>> event, M& msg) {
    RaiseEvent(event, EventParameter::Get(engine::Ptr<MsgData>(&msg)));
}

}  // namespace QEND
