// Sends requests to the game server. All code uses these functions; scripts send by NetLogicGame and NetMgr.
//
//     Send<MsgData_cRideLvlUp>(type, autoBuy);  // the fields in the order of the message, without the counts of lists
//     Send(request);                            // a filled record: for messages with texts of fixed width
//     Send(NetMsgDef::C_GetMailList);           // a message without a record
#pragma once

#include <type_traits>

#include "net/MsgData.h"
#include "net/MsgId.h"

namespace QEND {

namespace detail {
// Null sends an empty body.
void Send(int16_t id, const MsgData* request);
}  // namespace detail

template <class M, class... A>
void Send(const A&... fields) {
    // A record with fields has a `pack` of its own.
    constexpr bool hasFields = !std::is_same_v<decltype(&M::pack), decltype(&MsgData::pack)>;
    static_assert(sizeof...(A) > 0 || !hasFields, "this message has fields");
    const M request{fields...};  // the braces refuse numbers that don't fit the field
    detail::Send(M::Id, &request);
}

template <std::derived_from<MsgData> M>
void Send(const M& request) {
    detail::Send(M::Id, &request);
}

inline void Send(MsgId<void> message) { detail::Send(message, nullptr); }

}  // namespace QEND
