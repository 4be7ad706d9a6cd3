#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>
#include <map>

#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "engine/text/Text.h"

namespace {

// Returns the output of the message compiler, and whether it succeeded.
std::pair<std::string, bool> Compile(const std::string& arguments) {
    std::string output;
    FILE* pipe = popen(("python3 tools/msgc/msgc.py " + arguments + " 2>&1").c_str(), "r");
    for (int byte; (byte = fgetc(pipe)) != EOF;) output += static_cast<char>(byte);
    return {output, pclose(pipe) == 0};
}

// Returns what the compiler says about a file with this text, without the folder's name.
std::string GetErrors(const std::string& text) {
    engine::TempFolder folder;
    std::ofstream(folder / "A.msg") << text;
    auto [output, isContent] = Compile("--check " + folder / "A.msg");
    EXPECT_EQ(isContent, output.empty());
    for (size_t at; (at = output.find(folder.Path() + "/")) != output.npos;) output.erase(at, folder.Path().size() + 1);
    return output;
}

TEST(MessageCompiler, ErrorsNameFileAndLine) {
    EXPECT_EQ(GetErrors(R"(# comment
client 1 C_A A  # comment
    int32 Count
    int8[Count] List
    text[Count] Text secret
server 2 S_A shares A
record B : A
    A[3] Parts
)"),
              "");
    EXPECT_EQ(GetErrors(R"(    int32 X
record A
    int31 X
    text Y
    int8 Y
    int8[N] Z
    int32 N
    int8 class
    int8 Z extra
    A One
record A
client 1 C_A
server 1 S_B
client 40000 C_B
client 2 S_C
server 3 S_D shares B
server
record C : A
    int8 X
enum E
    A = 1
    B = 1
)"),
              R"(A.msg:1: error: a field stands below a record or a message with a record
A.msg:3: error: unknown type 'int31': neither a record nor one of int8, uint8, int16, uint16, int32, uint32, int64, uint64, float32, float64, text
A.msg:4: error: a text needs a width or a count: text[32], text[Size]
A.msg:5: error: A has a field Y already
A.msg:6: error: 'N' is no earlier field with a whole number of up to 32 bits
A.msg:8: error: 'class' cannot name a field
A.msg:9: error: A has a field Z already
A.msg:9: error: unknown word 'extra' behind the name
A.msg:10: error: how many? A[1], A[Count]
A.msg:11: error: A is already defined in A.msg:2
A.msg:13: error: the id 1 is already taken by C_A in A.msg:12
A.msg:14: error: a message id is a number from 1 to 32767, not '40000'
A.msg:15: error: S_C: constants of this side begin with C_
A.msg:16: error: there is no record 'B'
A.msg:17: error: expected 'client ID CONSTANT [RECORD]', 'server ...', 'record NAME' or 'enum NAME'
A.msg:19: error: A has a field X already
A.msg:22: error: E has B or 1 already
)");
    EXPECT_EQ(GetErrors("client 1 C_A\nclient 2 C_A A\n    int8 X\nclient C_B B\n    int8 X\n"),
              "A.msg:2: error: C_A is already defined in A.msg:1\n"
              "A.msg:4: error: a message id is a number from 1 to 32767, not 'C_B'\n");
    EXPECT_EQ(GetErrors("record A\n    B[2] X\nrecord B : A\n"),
              "A.msg:1: error: A contains itself\nA.msg:3: error: B contains itself\n");
    EXPECT_EQ(GetErrors("record A\nrecord B\n    int32 N\n    A[N] X\n"),
              "A.msg:4: error: a list of A, which has no fields, could be endless\n");
}

// Each message has the same layout on the wire as in tests/net/wire.txt. Client, sample server and tests read the same
// descriptions, and wouldn't notice a wrong order; servers elsewhere would.
TEST(MessageCompiler, WireLayoutsStayUnchanged) {
    const std::string wireFile = "tests/net/wire.txt", arguments = "--wire src/net/msg/*.msg";
    // Returns the lines by the words before their colon, such as "server 6001 S_LOGIN MsgData_sLogin".
    auto read = [](std::string text) {
        std::map<std::string, std::string> lines;
        for (const std::string& line : engine::Split(std::move(text), '\n'))
            lines[line.substr(0, line.find(':'))] = line;
        return lines;
    };
    auto expected = read(engine::files::ReadText(wireFile)), actual = read(Compile(arguments).first);
    for (const auto& [name, line] : expected) actual[name];  // also compares the messages that were removed
    for (const auto& [name, line] : actual) {
        EXPECT_EQ(expected[name], line) << name << " isn't on the wire as it was. If all servers know: python3 "
                                        << "tools/msgc/msgc.py " << arguments << " > " << wireFile;
    }
}

}  // namespace
