/*
 * Runs Lua scripts against the native message types and checks that values keep their exact bytes
 * between the two languages. AddNetTypes has to register the types before a script can reach them
 * under Native.QEND. Inside the scripts, assert does the checking, and a failed one surfaces in
 * C++ as an exception from Run. The first test also passes data through the shared buffers, packed
 * by the script and read back in C++, and the other way round.
 */
#include <gtest/gtest.h>

#include "config/ClientSetting.h"
#include "engine/object/Runtime.h"
#include "engine/script/ScriptEnvironment.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/msg/Skill.h"
#include "types.h"

namespace QEND {
namespace {

TEST(ScriptsAndMessages, ScriptsPackAndReadMessages) {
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
    // The script's NetWriteBuffer.CacheBuff is this same shared object, so the bytes it packed are
    // still here. 2^53 is a floating-point number in Lua and has to arrive as the exact integer.
    NetReadBuffer body(engine::Shared<NetWriteBuffer>().Written());
    MsgData_cCastMagic cast;
    cast.unpack(body);
    EXPECT_EQ(cast.TargetList, (std::vector<int64_t>{5, int64_t{1} << 53}));

    // A message without a record: the script reads it from the shared buffer.
    auto& reader = NetReadBuffer::CacheBuff();
    reader.Init(engine::Shared<NetWriteBuffer>().Data());
    scripts.Globals()->Set("reader", &reader);
    scripts.Run("assert(reader:ReadInt32() == 7 and reader.pos == 4) reader.pos = 0 assert(reader:ReadUInt8() == 7)");
    // The loop has no end of its own. It stops because a read past the end of the buffer raises an
    // error.
    EXPECT_THROW(scripts.Run("while true do reader:ReadInt64() end"), engine::ScriptError);
}

TEST(ScriptsAndMessages, BytesAndLongNumbersAreKeptExactly) {
    engine::Runtime game;
    AddNetTypes(game.Types());
    ClientSetting::Instance().ReloadClientBackstage("PacketKey=" + std::string(60, '3'));
    engine::ScriptEnvironment scripts;
    // The writes add up to 3 + 2 + 8 + 8 = 21 bytes, while Data is the whole storage of 5120.
    // Writing 0x0201 at position 3 puts the bytes 1 and 2 there again, low byte first, so the
    // later read still finds them. ReadBytes with a count appends to its first argument: {9, 9}
    // and two bytes give four elements, the third being 97, the letter a.
    scripts.Run(R"(
        local Q = Native.QEND
        local writer, reader = Q.NetWriteBuffer(), Q.NetReadBuffer()
        writer:WriteBytes("a\0\255")
        writer:WriteBytes({1, 2})
        writer:WriteUInt64(-2)
        writer:WriteInt64(math.mininteger)
        assert(writer.Length == 21 and #writer.Data == 5120)
        local last = writer.pos
        writer.pos = 3
        writer:WriteUInt16(0x0201) -- a count that is known only now
        writer.pos = last
        assert(not pcall(function() writer.pos = 5121 end) and writer.Length == 21)
        reader:Init(writer.Data, 0, writer.Length)
        assert(reader:ReadBytes("", 3) == "a\0\255")
        assert(reader:ReadBytes("xy") == "\1\2")
        assert(reader:ReadUInt64() == -2 and reader:ReadInt64() == math.mininteger)
        assert(not pcall(reader.ReadBytes, reader, "", 1))
        reader.pos = 0
        local list = reader:ReadBytes({9, 9}, 2)
        assert(#list == 4 and list[3] == 97)

        local coded = Q.PacketUtil.Encrypt("secret", 6)
        assert(coded ~= "secret" and Q.PacketUtil.Decrypt(coded) == "secret")
        local packed, size = Q.PacketUtil.compress_lz4(("x"):rep(500), 0, 500, 0)
        assert(#packed == size and size < 100)
        local got, text = Q.PacketUtil.uncompress_lz4(packed, 0, size, "", 500)
        assert(got == 500 and text == ("x"):rep(500))
        assert(Q.CRC.CRC16Calc("123456789", 9) == 0x2189)
        local address, family = Native.GetNetType.getIPType("1.2.3.4", "::1&&ipv6")
        assert(address == "::1" and family == 23)
    )");
}

}  // namespace
}  // namespace QEND
