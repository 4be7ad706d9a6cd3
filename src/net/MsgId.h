// The id of a message, which knows the record M of its body: `NetMsgDef::S_LOGIN` is a MsgId<MsgData_sLogin>. What
// sends or hears messages takes both, so that a wrong pair does not compile. For all else an id is its number. That of
// a message without a record, MsgId<void>, goes with any: with one of the scripts', or one that is known at run time
// only.
#pragma once

#include <cstdint>

namespace QEND {

template <class M>
struct MsgId {
    int16_t number;
    constexpr operator int16_t() const { return number; }
};

}  // namespace QEND
