// How everybody in the game hears of the server's messages and of events:
//
//     Hear<&CrownData::OnCrownInfo>(NetMsgDef::S_CROWNINFO);     // a message, with its record
//     Hear<&CrownData::OnEnterFuben>(GE_SC_EnterDungeonResult);  // the session's event for one: the same
//     Hear<&CrownData::OnBeginLoadScene>(GE_BEGIN_LOADSCENE);    // any other event
//     Hear<&HPBarBoss::OnRevive>(GE_SC_REVIVE, *this);           // where there is more than one to hear it
//
// The handler takes the record, `void OnRevive(MsgData_sRevive& msg)`, or event and parameter. A record of another
// message or event does not compile. An equal listener is not added twice, and the first handler of a message stays: a
// new connection changes nothing. Who is gone hears nothing; who leaves off before calls
// `RemoveListener(GE_SC_REVIVE, {this, Heard<&HPBarBoss::OnRevive>})`.
#pragma once

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "net/MsgId.h"
#include "net/NetCallbacks.h"

namespace QEND {

// The record that the server sent, for a listener of the session's events; none when there is another one.
template <class T>
engine::Ptr<T> MessageOf(const EventParameter* parameter) {
    return parameter ? parameter->msgParameter.As<T>() : nullptr;
}

namespace detail {

void Bind(int16_t message, MsgHandler handler);

template <class Method>
struct Handler;
template <class T, class M>
struct Handler<void (T::*)(M&)> {
    using Self = T;
    using Message = std::remove_const_t<M>;
};
template <class T>
struct Handler<void (T::*)(GameEvent, EventParameter*)> {
    using Self = T;
    using Message = void;
};
template <auto method>
using SelfOf = typename Handler<decltype(method)>::Self;
template <auto method>
using RecordOf = typename Handler<decltype(method)>::Message;
template <auto method>
using RootOf = typename engine::detail::RootOf<SelfOf<method>>::Type;

template <auto method>
void Take(RootOf<method>& self, engine::Ptr<MsgData> record) {
    (static_cast<SelfOf<method>&>(self).*method)(static_cast<RecordOf<method>&>(*record));
}

}  // namespace detail

// Any handler, as one that takes event and parameter.
template <auto method>
void Heard(detail::RootOf<method>& self, GameEvent event, EventParameter* parameter) {
    if constexpr (std::is_void_v<detail::RecordOf<method>>)
        (static_cast<detail::SelfOf<method>&>(self).*method)(event, parameter);
    else if (auto record = MessageOf<detail::RecordOf<method>>(parameter))
        detail::Take<method>(self, record);
}

template <auto method>
void Hear(MsgId<detail::RecordOf<method>> message, detail::SelfOf<method>& self = detail::SelfOf<method>::Instance()) {
    detail::Bind(message, {&self, detail::Take<method>});
}
template <auto method>
void Hear(EventWith<detail::RecordOf<method>> event,
          detail::SelfOf<method>& self = detail::SelfOf<method>::Instance()) {
    CoreEntry::gEventMgr()->AddListener(event, {&self, Heard<method>});
}

}  // namespace QEND
