// Lets managers and components listen to the server's messages and to events, from src/data upwards:
//
//     Hear<&CrownData::OnCrownInfo>(NetMsgDef::S_CROWNINFO);     // a message, with its record
//     Hear<&CrownData::OnEnterFuben>(GE_SC_EnterDungeonResult);  // the session's event for one: the same
//     Hear<&CrownData::OnBeginLoadScene>(GE_BEGIN_LOADSCENE);    // any other event
//     Hear<&HPBarBoss::OnRevive>(GE_SC_REVIVE, *this);           // where there is more than one to hear it
//
// The handler takes the record, `void OnRevive(MsgData_sRevive& msg)`, or event and parameter. A record of another
// message or event does not compile. An equal listener is not added twice, and the first handler of a message stays: a
// new connection changes nothing. An object that is gone hears nothing any more; one that wants to stop before calls
// `RemoveListener(GE_SC_REVIVE, {this, Heard<&HPBarBoss::OnRevive>})`.
//
// Folders below src/data, and objects that listen only for a while, use `EventMgr::AddListener`.
#pragma once

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "net/MsgId.h"
#include "net/NetCallbacks.h"

namespace QEND {

// Returns the record that the server sent, for a listener of the session's events; null if it is of another type.
template <class T>
engine::Ptr<T> MessageOf(const EventParameter* parameter) {
    return parameter ? parameter->msgParameter.As<T>() : nullptr;
}

namespace detail {

void Bind(int16_t message, MsgHandler handler);

template <auto method>
struct Handler;
template <class T, void (T::*method)(GameEvent, EventParameter*)>
struct Handler<method> {
    using Self = T;
    using Record = void;
    static constexpr auto heard = method;
};
template <class T, class M, void (T::*method)(M&)>
struct Handler<method> {
    using Self = T;
    using Record = std::remove_const_t<M>;
    using Root = typename engine::detail::RootOf<T>::Type;

    static void Take(Root& self, engine::Ptr<MsgData> record) {
        if (auto message = record.As<Record>()) (static_cast<T&>(self).*method)(*message);
    }
    static void Look(Root& self, GameEvent, EventParameter* parameter) {
        if (parameter) Take(self, parameter->msgParameter);
    }
    static constexpr auto taken = &Root::template Call<Take, engine::Ptr<MsgData>>;
    static constexpr auto heard = &Root::template Call<Look, GameEvent, EventParameter*>;
};

}  // namespace detail

// Turns any handler into one that takes event and parameter.
template <auto method>
constexpr auto Heard = detail::Handler<method>::heard;

// Makes handlers known to scripts, which call them with event and parameter.
template <auto... methods, class T>
void DescribeHeard(engine::Type<T>& type) {
    (type.Method(engine::nameOf<methods>, Heard<methods>), ...);
}

template <auto method, class Handler = detail::Handler<method>>
void Hear(MsgId<typename Handler::Record> message, typename Handler::Self& self = Handler::Self::Instance()) {
    detail::Bind(message, {&self, Handler::taken});
}
template <auto method, class Handler = detail::Handler<method>>
void Hear(EventWith<typename Handler::Record> event, typename Handler::Self& self = Handler::Self::Instance()) {
    CoreEntry::gEventMgr()->AddListener(event, {&self, Handler::heard});
}

}  // namespace QEND
