// The id of a message, which knows the record M of its body: `NetMsgDef::S_LOGIN` is a MsgId<MsgData_sLogin>. A
// function that sends or handles messages takes the id with the record, so that a wrong pair doesn't compile.
// Everywhere else an id converts to its number. MsgId<void> is that of a message without a record class. It goes with
// any record: a table of the scripts, or one whose class is known only at run time.
#pragma once

#include <cstdint>

namespace QEND {

template <class M>
struct MsgId {
    int16_t number;
    constexpr operator int16_t() const { return number; }
};

}  // namespace QEND
