#include <gtest/gtest.h>

#include "engine/object/Runtime.h"
#include "engine/script/ScriptEnvironment.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/msg/Skill.h"
#include "types.h"

namespace QEND {
namespace {

TEST(ScriptsAndMessages, RecordsAndBuffersAreAtHand) {
    engine::Runtime game;
    AddNetTypes(game.Types());
    engine::ScriptEnvironment scripts;
    scripts.Run(R"(
        local Q = Native.QEND
        assert(Q.NetMsgDef.C_MOVETO == 3004 and Q.EModelChange.MODEL_CHANGE_WING == 19)

        -- a request with a list
        local buffer = Q.NetWriteBuffer.CacheBuff
        local cast = Q.MsgData_cCastMagic()
        cast.SkillID = 7
        cast.Dir = 0.5
        cast.TargetCount = 2
        cast.TargetList = {5, 2^53}
        cast:pack(buffer)
        assert(buffer.Length == 41 + 16)

        -- texts, records in records
        local friend = Q.MsgData_cFindFriend()
        friend.RoleName = '小明'
        assert(friend.RoleName == '小明')
        local roles = Q.MsgData_sRoleInfo()
        local role = Q.MsgData_sLoginRole()
        role.Name = 'Ann'
        roles.Roles = {role}
        assert(roles.Roles[1].Name == 'Ann')
    )");
    NetReadBuffer body(engine::Shared<NetWriteBuffer>().Written());
    MsgData_cCastMagic cast;
    cast.unpack(body);
    EXPECT_EQ(cast.TargetList, (std::vector<int64_t>{5, int64_t{1} << 53}));

    // A message without a record: the script reads it from the shared buffer.
    auto& reader = NetReadBuffer::CacheBuff();
    reader.Init(engine::Shared<NetWriteBuffer>().Data());
    scripts.Globals()->Set("reader", &reader);
    scripts.Run("assert(reader:ReadInt32() == 7 and reader.pos == 4) reader.pos = 0 assert(reader:ReadUInt8() == 7)");
    EXPECT_THROW(scripts.Run("while true do reader:ReadInt64() end"), engine::ScriptError);
}

}  // namespace
}  // namespace QEND
