// The id of a message determines its record: code that uses it with another record doesn't compile, in the client and
// in the server.
#include <gtest/gtest.h>

#include "core/EventNames.h"
#include "data/Hear.h"
#include "net/NetMsgDef.h"
#include "net/msg/Login.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "session/Relay.h"

namespace QEND {
namespace {

struct Hearer : engine::Component {
    void On(const MsgData_sLogin&) {}
};
template <class Id>
constexpr bool Hears = requires(Hearer& self, Id id) {
    Hear<&Hearer::On>(id, self);
};

void Answer(sample::World&, sample::Client&, const MsgData_cLogin&) {}

template <class Id, class M>
constexpr bool Sends = requires(sample::Client& client, Id id, M body) {
    client.Send(id, body);
};
template <class Id, class M>
constexpr bool Relays = std::is_constructible_v<Relay, const char*, Id, GameEvent, const char*, BeforeEvent<M>>;
template <class Id>
constexpr bool Answers = std::is_constructible_v<sample::Handler, Id, sample::Needs, decltype(sample::Call<Answer>)>;

TEST(MessagePairs, CompileOnlyWithTheRecordOfTheMessage) {
    using Login = decltype(NetMsgDef::S_LOGIN);
    using Roles = decltype(NetMsgDef::S_ROLEINFO);
    EXPECT_TRUE(Hears<Login>);
    EXPECT_FALSE(Hears<Roles>);
    EXPECT_FALSE(Hears<int16_t>);
    EXPECT_TRUE((Sends<Login, MsgData_sLogin>));
    EXPECT_FALSE((Sends<Roles, MsgData_sLogin>));
    EXPECT_TRUE((Relays<Login, MsgData_sLogin>));
    EXPECT_FALSE((Relays<Roles, MsgData_sLogin>));
    EXPECT_TRUE(Answers<decltype(NetMsgDef::C_LOGIN)>);
    EXPECT_FALSE(Answers<decltype(NetMsgDef::C_LOGOUT)>);
}

// `Hear`, `Tell` and relays accept an event only with the record that its row names.
TEST(MessagePairs, AnEventBringsTheRecordOfItsRowOnly) {
    EXPECT_TRUE(Brings<MsgData_sLogin>(GE_LOGIN_MSG));
    EXPECT_FALSE(Brings<MsgData_sLogin>(GE_SC_ROLE_INFO));
    EXPECT_FALSE(Brings<MsgData_sLogin>(GE_PLAYER_LV));  // brings numbers
    EXPECT_TRUE(Brings<MsgData_sLogin>(GE_CC_TaskUpdate)) << "one record or another";
}

}  // namespace
}  // namespace QEND
