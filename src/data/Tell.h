// Lets managers and components tell panels and the rest of the game about changes, from src/data upwards:
//
//     Tell(GE_PLAYER_VIP);
//     Tell(GE_BAG_ITEM_ADD, bag, pos);
//     Tell(GE_GUILD_KICK_MEMBER, LongNumber(id, result));
//     Tell(GE_CC_PiFengInfo, msg);  // with the server's record, which has to be the event's
#pragma once

#include "core/CoreEntry.h"
#include "core/EventMgr.h"

namespace QEND {

// Returns a parameter with these numbers in `intParameter`, `intParameter1` and `intParameter2`.
inline engine::Ptr<EventParameter> Numbers(int32_t first = 0, int32_t second = 0, int32_t third = 0) {
    auto parameter = EventParameter::Get(first);
    parameter->intParameter1 = second;
    parameter->intParameter2 = third;
    return parameter;
}
// Returns a parameter as `Numbers` does, with `number` in `longParameter`.
inline engine::Ptr<EventParameter> LongNumber(int64_t number, int32_t first = 0, int32_t second = 0) {
    auto parameter = Numbers(first, second);
    parameter->longParameter = number;
    return parameter;
}

inline void Tell(GameEvent event, engine::Ptr<EventParameter> parameter) {
    CoreEntry::gEventMgr()->TriggerEvent(event, std::move(parameter));
}
inline void Tell(GameEvent event, int32_t first = 0, int32_t second = 0, int32_t third = 0) {
    Tell(event, Numbers(first, second, third));
}
template <std::derived_from<MsgData> M>
void Tell(EventWith<std::type_identity_t<M>> event, M& msg) {
    Tell(event, EventParameter::Get(engine::Ptr<MsgData>(&msg)));
}

}  // namespace QEND
