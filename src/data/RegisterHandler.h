// Lets managers and components listen to the server's messages and to events, from src/data upwards:
//
//     RegisterHandler<&CrownData::OnCrownInfo>(NetMsgDef::S_CROWNINFO);  // a message, with its record
//     RegisterHandler<&CrownData::OnEnterFuben>(GE_SC_EnterDungeonResult);  // the session's event for one: the same
//     RegisterHandler<&CrownData::StoreCrownMapEntryTime>(GE_BEGIN_LOADSCENE);  // any other event
//     RegisterHandler<&HPBarBoss::OnRevive>(GE_SC_REVIVE, *this);  // where there is more than one to handle it
//
// The handler takes the record, `void OnRevive(MsgData_sRevive& msg)`, or event and parameter. A record of another
// message or event does not compile. An equal listener is not added twice, and the first handler of a message stays: a
// new connection changes nothing. An object that is gone gets no more calls; one that wants to stop before calls
// `RemoveListener(GE_SC_REVIVE, {this, EventHandler<&HPBarBoss::OnRevive>})`.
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
    static constexpr auto onEvent = method;
};
template <class T, class M, void (T::*method)(M&)>
struct Handler<method> {
    using Self = T;
    using Record = std::remove_const_t<M>;
    using Root = typename engine::detail::RootOf<T>::Type;

    static void HandleMessage(Root& self, engine::Ptr<MsgData> record) {
        if (auto message = record.As<Record>()) (static_cast<T&>(self).*method)(*message);
    }
    static void HandleEvent(Root& self, GameEvent, EventParameter* parameter) {
        if (parameter) HandleMessage(self, parameter->msgParameter);
    }
    static constexpr auto onMessage = &Root::template Call<HandleMessage, engine::Ptr<MsgData>>;
    static constexpr auto onEvent = &Root::template Call<HandleEvent, GameEvent, EventParameter*>;
};

}  // namespace detail

// Turns any handler into one that takes event and parameter.
template <auto method>
constexpr auto EventHandler = detail::Handler<method>::onEvent;

// Makes handlers known to scripts, which call them with event and parameter.
template <auto... methods, class T>
void DescribeHandlers(engine::Type<T>& type) {
    (type.Method(engine::nameOf<methods>, EventHandler<methods>), ...);
}

template <auto method, class Handler = detail::Handler<method>>
void RegisterHandler(MsgId<typename Handler::Record> message,
                     typename Handler::Self& self = Handler::Self::Instance()) {
    detail::Bind(message, {&self, Handler::onMessage});
}
template <auto method, class Handler = detail::Handler<method>>
void RegisterHandler(EventWith<typename Handler::Record> event,
                     typename Handler::Self& self = Handler::Self::Instance()) {
    CoreEntry::gEventMgr()->AddListener(event, {&self, Handler::onEvent});
}

}  // namespace QEND
