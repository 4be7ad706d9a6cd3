// The id of a message determines its record: code that uses it with another record doesn't compile, in the client and
// in the server.
#include <gtest/gtest.h>

#include "core/EventNames.h"
#include "data/RegisterHandler.h"
#include "net/NetMsgDef.h"
#include "net/msg/Login.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "session/Relay.h"

namespace QEND {
namespace {

struct Receiver : engine::Component {
    void OnLogin(const MsgData_sLogin&) {}
};
template <class Id>
constexpr bool CanListen = requires(Receiver& self, Id id) {
    RegisterHandler<&Receiver::OnLogin>(id, self);
};

void Answer(sample::World&, sample::Client&, const MsgData_cLogin&) {}

template <class Id, class M>
constexpr bool CanSend = requires(sample::Client& client, Id id, M body) {
    client.Send(id, body);
};
template <class Id, class M>
constexpr bool CanRelay = std::is_constructible_v<Relay, const char*, Id, GameEvent, const char*, BeforeEvent<M>>;
template <class Id>
constexpr bool CanAnswer = std::is_constructible_v<sample::Handler, Id, sample::Needs, decltype(sample::Call<Answer>)>;

TEST(MessagePairs, CompileOnlyWithTheRecordOfTheMessage) {
    using Login = decltype(NetMsgDef::S_LOGIN);
    using Roles = decltype(NetMsgDef::S_ROLEINFO);
    EXPECT_TRUE(CanListen<Login>);
    EXPECT_FALSE(CanListen<Roles>);
    EXPECT_FALSE(CanListen<int16_t>);
    EXPECT_TRUE((CanSend<Login, MsgData_sLogin>));
    EXPECT_FALSE((CanSend<Roles, MsgData_sLogin>));
    EXPECT_TRUE((CanRelay<Login, MsgData_sLogin>));
    EXPECT_FALSE((CanRelay<Roles, MsgData_sLogin>));
    EXPECT_TRUE(CanAnswer<decltype(NetMsgDef::C_LOGIN)>);
    EXPECT_FALSE(CanAnswer<decltype(NetMsgDef::C_LOGOUT)>);
}

// `RegisterHandler`, `RaiseEvent` and relays accept an event only with the record that its row names.
TEST(MessagePairs, EventAcceptsOnlyItsDeclaredRecord) {
    EXPECT_TRUE(CanCarryRecord<MsgData_sLogin>(GE_LOGIN_MSG));
    EXPECT_FALSE(CanCarryRecord<MsgData_sLogin>(GE_SC_ROLE_INFO));
    EXPECT_FALSE(CanCarryRecord<MsgData_sLogin>(GE_PLAYER_LV));  // brings numbers
    EXPECT_TRUE(CanCarryRecord<MsgData_sLogin>(GE_CC_TaskUpdate)) << "one record or another";
}

}  // namespace
}  // namespace QEND
