/*
 * Checks the JSON value type through its readers, its writer and a packed binary form. Parse is
 * strict, while ParseContentFile also takes comments and packed data. Values remember the line
 * they were read from, even through packing, so that later type errors can name it. Damaged input
 * must end in the expected exception type, however deeply it is nested.
 */
#include "engine/text/Json.h"

#include <gtest/gtest.h>

#include "engine/base/Errors.h"
#include "engine/codec/CodecError.h"
#include "engine/text/PackedJson.h"
#include "engine/text/ParseError.h"

namespace engine {
namespace {

// Gives the message of the exception, or "none", so an action that wrongly succeeds shows up as a
// plain mismatch.
std::string ErrorOf(auto action) {
    try {
        action();
    } catch (const std::exception& failure) {
        return failure.what();
    }
    return "none";
}

TEST(Json, KeepsOrderAndKinds) {
    const std::string text =
        R"({"z":1,"a":1.0,"big":9007199254740993,"t":"中\n\"","n":null,"b":[true,{},[]],"e":1e+30,"min":-9223372036854775808})";
    Json json = Json::Parse(text);
    // The notation decides the kind: 1 is an Int, while 1.0 is a Number and is written back with
    // its point.
    EXPECT_EQ(json.At("z").GetKind(), Json::Kind::Int);
    EXPECT_EQ(json.At("a").GetKind(), Json::Kind::Number);
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so whole numbers must not pass
    // through one.
    EXPECT_EQ(json.At("big").Int(), 9007199254740993);
    EXPECT_EQ(json.At("t").Text(), "中\n\"");
    EXPECT_EQ(json.At("b").Items().size(), 3u);
    EXPECT_EQ(json.Members()[1].name, "a");
    EXPECT_EQ(Json::Parse(json.Write()), json);
    EXPECT_EQ(Json::Parse(R"( { "z" : 1, "a" : 1.0 } )").Write(), R"({"z":1,"a":1.0})");
    // This is 2^64 - 1, too large for int64_t, so it falls back to Number.
    EXPECT_EQ(Json::Parse("18446744073709551615").GetKind(), Json::Kind::Number);
}

TEST(Json, PackedFormRoundTripsAndRejectsDamage) {
    Json json = Json::ParseContentFile(
        "{\"n\": null, \"b\": [true, false],\n// more\n \"i\": [0, -1, 300, -9223372036854775808, "
        "9223372036854775807],\n"
        "\"f\": -0.1, \"t\": \"中\", \"o\": {\"\": {}, \"a\": 1, \"a\": 2}}");
    const std::string packed = PackJson(json);
    Json read = Json::ParseContentFile(packed);
    EXPECT_EQ(read, json);
    EXPECT_EQ(read.At("i").Line(), 3u);
    EXPECT_EQ(read.At("o").At("a").Line(), 4u);

    // No proper prefix may pass for a complete document, and neither may one extra byte behind the
    // end.
    for (size_t length = 0; length < packed.size(); ++length)
        EXPECT_THROW(UnpackJson(packed.substr(0, length)), CodecError) << length;
    EXPECT_THROW(UnpackJson(packed + '\0'), CodecError);
    // With any byte changed, reading ends with values or an error.
    for (size_t offset = 0; offset < packed.size(); ++offset) {
        for (int value = 0; value < 256; ++value) {
            std::string changed = packed;
            changed[offset] = static_cast<char>(value);
            try {
                // The result is not checked, since a changed byte can still give a valid document.
                // Any exception other than CodecError escapes and fails the test.
                UnpackJson(changed);
            } catch (const CodecError&) {
            }
        }
    }
    // Arrays in arrays, without an end.
    std::string deep = PackJson(Json());
    deep.resize(deep.size() - 2);
    // The length is given because the literal contains a zero, where the string would otherwise
    // end.
    for (int level = 0; level < 100000; ++level) deep += std::string("\5\0\1", 3);
    // The reader must give up with an error before 100000 levels exhaust the stack.
    EXPECT_THROW(UnpackJson(deep), CodecError);
}

TEST(Json, ReadsMembersWithDefaults) {
    Json json = Json::Parse(R"({"n":3,"f":0.5,"s":"x","b":true,"n":4})");
    // Of two members with the same name the later one counts, so "n" is 4 and not 3.
    EXPECT_EQ(json.Int("n", 0), 4);
    EXPECT_EQ(json.Int("missing", 7), 7);
    EXPECT_EQ(json.Number("n", 0), 4.0);
    EXPECT_EQ(json.Text("s", ""), "x");
    EXPECT_EQ(json.Text("missing", "d"), "d");
    EXPECT_TRUE(json.Bool("b", false));
    EXPECT_FALSE(json.Has("missing"));
    // Asking an array for a member is no error; the answer is just false.
    EXPECT_FALSE(Json::Parse("[1]").Has("n"));
}

TEST(Json, WritesMembersInInsertionOrder) {
    Json json = Json::Object({{"roleId", "17"}, {"level", 12}, {"ok", true}});
    json.Set("rate", 2.0);
    // Setting an existing name replaces the value but keeps its place, so "level" stays second.
    json.Set("level", 13);
    Json list;
    // A null value turns into an array with the first Add. An object does not, as the TypeMismatch
    // below shows.
    list.Add(1);
    list.Add("two");
    json.Set("list", list);
    EXPECT_EQ(json.Write(), R"({"roleId":"17","level":13,"ok":true,"rate":2.0,"list":[1,"two"]})");
    EXPECT_THROW(json.Add(1), TypeMismatch);
    EXPECT_EQ(json.Members().size(), 5u);
    // Bad bytes must not make a document that can't be read again.
    EXPECT_EQ(Json::Parse(Json("a\xFF").Write()).Text(), "a\uFFFD");
    // The product overflows to infinity, which JSON can't express.
    EXPECT_THROW(Json(1e308 * 10).Write(), TypeMismatch);
}

TEST(Json, ErrorsNameLineAndColumn) {
    // Columns count characters: the brace is the 8th, though 中 alone takes three bytes.
    EXPECT_EQ(ErrorOf([] { Json::Parse("{\n  \"中\": }"); }), "line 2, column 8: Invalid value.");
    Json json = Json::ParseContentFile("// scene\n{ /* a\n comment */\n \"speed\": \"fast\" }");
    EXPECT_EQ(json.At("speed").Line(), 4u);
    // The default stands in for a missing member only; one of the wrong kind still throws.
    EXPECT_EQ(ErrorOf([&] { json.Int("speed", 0); }), "line 4: a text where a whole number should be");
    EXPECT_EQ(ErrorOf([&] { json.At("size"); }), "line 2: \"size\" is missing");
}

TEST(Json, RefusesInvalidDocuments) {
    using namespace std::string_view_literals;
    // The comment in "// c" is refused here, though ParseContentFile takes it. The sv suffix keeps
    // the zero in "{}\0x" inside the view.
    for (std::string_view text : {""sv, "{} x"sv, "{\"a\":1,}"sv, "{a:1}"sv, "// c\n{}"sv, "{}\0x"sv, "\"\xFF\""sv,
                                  "NaN"sv, "1e999"sv, "<html>"sv}) {
        EXPECT_THROW(Json::Parse(text), ParseError) << text;
    }
    EXPECT_THROW(Json::Parse(std::string(100000, '[')), ParseError);
    EXPECT_TRUE(Json::Parse("\uFEFF{}").Is(Json::Kind::Object));
}

}  // namespace
}  // namespace engine
