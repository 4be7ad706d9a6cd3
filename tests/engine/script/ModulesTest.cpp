// The built-in modules of `require`.
#include "ScriptFixture.h"

namespace shop {
namespace {

// Each case puts a Lua expression inside json.encode and compares the exact text. Object keys come
// out in sorted order whatever order the table was written in: b, a, c gives a, b, c. A plain
// empty table becomes an object, while one marked by json.array or by __jsontype becomes a list.
TEST_F(Scripts, JsonEncodesAndDecodesTables) {
    // The module goes into a global because each Run is a chunk of its own, and a local would be
    // gone by the next one.
    Run("json = require 'rapidjson'");
    const std::pair<const char*, const char*> cases[] = {
        {"{b = {1, 2.5, 'x'}, a = true, c = json.null}", R"({"a":true,"b":[1,2.5,"x"],"c":null})"},
        {"{}", "{}"},
        {"json.array()", "[]"},
        {"json.array{}", "[]"},
        {"{list = json.array(), map = json.object{}}", R"({"list":[],"map":{}})"},
        {"setmetatable({}, {__jsontype = 'array'})", "[]"},
        {"{[7] = 'seven', x = 1}", R"({"7":"seven","x":1})"},
        {"(1 << 62) + 1", "4611686018427387905"},
        {"'\\n\"'", R"("\n\"")"},
        {"json.decode('{\"a\":[],\"b\":{},\"c\":[{}]}')", R"({"a":[],"b":{},"c":[{}]})"},
    };
    for (auto [value, text] : cases)
        EXPECT_EQ(Run<std::string>("return json.encode(" + std::string(value) + ")"), text) << value;
    EXPECT_EQ(Run<std::string>("return json.encode({}, {empty_table_as_array = true})"), "[]");
    // 9007199254740993 is 2^53 + 1, which a double cannot hold, so the equality shows that whole
    // numbers are decoded as integers. Incomplete text does not raise an error: decode returns nil
    // and a message.
    EXPECT_TRUE(Run<bool>(R"(
        local v = json.decode('{"id": 9007199254740993, "part": 1.0, "none": null, "list": [1, [2]]}')
        assert(v.id == 9007199254740993 and math.type(v.part) == 'float' and v.none == json.null)
        local nothing, problem = json.decode('{"a":')
        assert(nothing == nil and #problem > 0)
        return v.list[2][1] == 2)"));
    EXPECT_NE(FailureOf("json.encode(keeper)").find("JSON cannot hold a shop.Keeper"), std::string::npos);
    // A table that contains itself has no end, so the depth limit is what stops the encoder.
    EXPECT_NE(FailureOf("local t = {} t.t = t json.encode(t)").find("nested too deeply"), std::string::npos);
    EXPECT_NE(FailureOf("json.encode(1 / 0)"), "");
}

TEST_F(Scripts, LpegMatchesPatterns) {
    // The pattern takes one or more digits and hands the matched text "42" to tonumber. The match
    // ends before the x and returns the number.
    EXPECT_EQ(Run<int>("local lpeg = require 'lpeg' return lpeg.match(lpeg.R('09')^1 / tonumber, '42x')"), 42);
}

// A description lists fields as number, name, type and an optional 'repeated', and another
// description may stand in for the type. After decoding, an absent list such as names is empty,
// while an absent single field such as b is nil.
TEST_F(Scripts, ProtocolBuffersEncodeAndDecode) {
    // The parentheses around gsub drop its second result, the count, which would otherwise travel
    // on as an extra argument.
    Run(R"(
        pb = require 'protobuf.c'
        Part = {{1, 'a', 'int32'}}
        All = {{1, 'a', 'int32'}, {2, 'b', 'string'}, {3, 'c', Part}, {4, 'd', 'int32', 'repeated'},
               {5, 's', 'sint64'}, {6, 'f', 'float'}, {7, 'g', 'double'}, {8, 'x', 'fixed32'}, {9, 'y', 'sfixed64'},
               {10, 'on', 'bool'}, {11, 'names', 'string', 'repeated'}, {12, 'parts', Part, 'repeated'},
               {13, 'u', 'uint32'}, {14, 'big', 'int64'}}
        function hex(bytes) return (bytes:gsub('.', function(c) return ('%02x'):format(c:byte()) end)) end
        function bytes(hex) return (hex:gsub('..', function(c) return string.char(tonumber(c, 16)) end)) end)");
    // The examples of the format's own description, and the corners of each number.
    const std::pair<const char*, const char*> cases[] = {
        {"{a = 150}", "089601"},
        {"{b = 'testing'}", "120774657374696e67"},
        {"{c = {a = 150}}", "1a03089601"},
        {"{d = {3, 270, 86942}}", "2206038e029ea705"},
        {"{a = -1}", "08ffffffffffffffffff01"},
        {"{s = -2}", "2803"},
        {"{s = math.mininteger}", "28ffffffffffffffffff01"},
        {"{f = 1}", "350000803f"},
        {"{g = -2.5}", "3900000000000004c0"},
        {"{x = 0xffffffff}", "45ffffffff"},
        {"{y = -1}", "49ffffffffffffffff"},
        {"{on = true}", "5001"},
        {"{names = {'a', ''}}", "5a01615a00"},
        {"{parts = {{a = 1}, {}}}", "620208016200"},
        {"{u = 0xffffffff}", "68ffffffff0f"},
        {"{big = math.mininteger}", "7080808080808080808001"},
        {"{}", ""},
    };
    // In 089601 the key 08 is field 1 << 3 with wire type 0, and 150 is split into seven-bit
    // groups, lowest first: 0x96, then 01. A sint64 is zigzagged, so -2 becomes 3. A negative
    // int32 is widened to 64 bits and takes ten bytes.
    for (auto [message, text] : cases) {
        EXPECT_EQ(Run<std::string>("return hex(pb.encode(All, " + std::string(message) + "))"), text) << message;
        std::string again = "return hex(pb.encode(All, pb.decode(All, bytes('" + std::string(text) + "'))))";
        EXPECT_EQ(Run<std::string>(again), text);
    }
    // Lists that are not packed, a field that comes twice, one that is unknown.
    EXPECT_TRUE(
        Run<bool>("local m = pb.decode(All, bytes('2003208e020896010805f80101'))"
                  "return #m.d == 2 and m.d[2] == 270 and m.a == 5 and m.b == nil and #m.names == 0"));
    // These are, in order: a key without a value, an unfinished number, a text shorter than its
    // length, a huge length, an unsupported wire type, a nested message and a packed list that are
    // cut short, and a number of more than ten bytes.
    for (const char* broken :
         {"08", "08ff", "1207", "12ffffffffffffffffff01", "0b", "1a020896", "22020380", "08ffffffffffffffffffffff01"})
        EXPECT_NE(FailureOf("pb.decode(All, bytes('" + std::string(broken) + "'))").find("the message"),
                  std::string::npos)
            << broken;
    // The path names the outer field first, then the inner one.
    EXPECT_NE(FailureOf("pb.encode(All, {c = {a = 'x'}})").find("c: a: expected number, got text"), std::string::npos);
    EXPECT_NE(FailureOf("pb.encode({{1, 'a', 'what'}}, {a = 1})").find("wrong description of field 1"),
              std::string::npos);
    // Both fields are called a. The bytes set the single one to 5 first, so the list entry 7 then
    // finds a number where its list should be.
    EXPECT_NE(
        FailureOf("pb.decode({{1, 'a', 'int32', 'repeated'}, {2, 'a', 'int32'}}, bytes('10050807'))").find("name"),
        std::string::npos);
    // Part is changed in place and All holds the same table, so a check added below this one would
    // see the new field too.
    EXPECT_NE(FailureOf("Part[2] = {2, 'p', Part} local m = {} m.p = m pb.encode(Part, m)").find("too deeply"),
              std::string::npos);
}

}  // namespace
}  // namespace shop
