#include "engine/io/Files.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "engine/io/File.h"
#include "engine/io/FullDisk.h"
#include "engine/io/TempFolder.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class FilesTest : public testing::Test {
protected:
    TempFolder folder;
};

TEST_F(FilesTest, ReadingRemovesByteOrderMarkAndLineEnds) {
    files::Write(folder / "text",
                 "\xEF\xBB\xBF"
                 "a\rb\r\n\r\nc\n");
    EXPECT_EQ(files::ReadText(folder / "text"), "a\rb\r\n\r\nc\n");
    EXPECT_THAT(files::ReadLines(folder / "text"), ElementsAre("a", "b", "", "c"));
    EXPECT_EQ(files::ReadBytes(folder / "text").size(), 12u);
    files::Write(folder / "text", "");
    EXPECT_THAT(files::ReadLines(folder / "text"), ElementsAre());
}

TEST_F(FilesTest, FilesWithoutLengthAreReadCompletely) {
    EXPECT_EQ(files::Length("/proc/self/maps"), 0);
    EXPECT_THAT(files::ReadText("/proc/self/maps"), HasSubstr("test_engine_io"));
}

TEST_F(FilesTest, WritingReplacesAndAppendingAdds) {
    files::Write(folder / "a", "long text");
    files::Write(folder / "a", "ab");
    files::Append(folder / "a", "cd");
    files::Append(folder / "b", "new");
    EXPECT_EQ(files::ReadText(folder / "a"), "abcd");
    EXPECT_EQ(files::Length(folder / "b"), 3);
    files::Copy(folder / "a", folder / "b");
    files::Rename(folder / "a", folder / "c");
    EXPECT_EQ(files::ReadText(folder / "b"), "abcd");
    EXPECT_THAT(files::List(folder.Path()), ElementsAre("b", "c"));
}

TEST_F(FilesTest, FailuresNameThePathAndTheReason) {
    auto message = [](auto&& call) -> std::string {
        try {
            call();
        } catch (const FileError& error) {
            return error.what();
        }
        return "no failure";
    };
    std::string missing = folder / "no/file";
    std::string reason = missing + ": No such file or directory";
    EXPECT_EQ(message([&] { files::ReadBytes(missing); }), "cannot open " + reason);
    EXPECT_EQ(message([&] { files::Write(missing, "x"); }), "cannot open " + reason);
    EXPECT_EQ(message([&] { files::Length(missing); }), "cannot measure " + reason);
    EXPECT_EQ(message([&] { files::List(missing); }), "cannot list " + reason);
    EXPECT_EQ(message([&] { files::ReadText(folder.Path()); }), "cannot read " + folder.Path() + ": Is a directory");
    EXPECT_EQ(message([&] { files::Copy(missing, folder / "x"); }),
              "cannot copy " + missing + " to " + folder / "x" + ": No such file or directory");
    files::Delete(missing);
    files::DeleteFolder(missing);
    files::Write(folder / "file", "x");
    EXPECT_THAT(message([&] { files::CreateFolder(folder / "file/sub"); }), HasSubstr("Not a directory"));
}

TEST_F(FilesTest, FullDiskThrowsAndReplaceKeepsOldFile) {
    files::Write(folder / "kept", "old content");
    files::Write(folder / "lost", "old content");
    std::string big(100'000, 'x');
    {
        FullDisk disk(50'000);
        EXPECT_THROW(files::WriteAtomically(folder / "kept", big), FileError);
        EXPECT_THROW(files::Write(folder / "lost", big), FileError);
    }
    EXPECT_EQ(files::ReadText(folder / "kept"), "old content");
    EXPECT_THAT(files::List(folder.Path()), ElementsAre("kept", "lost"));
    files::WriteAtomically(folder / "kept", big);
    EXPECT_EQ(files::ReadText(folder / "kept"), big);
}

TEST_F(FilesTest, ReadersNeverSeePartlyReplacedFile) {
    std::string first(5000, 'a'), second(9000, 'b');
    files::Write(folder / "file", first);
    auto replace = [&](const std::string& content) {
        for (int i = 0; i < 50; ++i) files::WriteAtomically(folder / "file", content);
    };
    std::thread one(replace, first), two(replace, second);
    int torn = 0;
    for (int i = 0; i < 200; ++i) {
        std::string content = files::ReadText(folder / "file");
        torn += content != first && content != second;
    }
    one.join();
    two.join();
    EXPECT_EQ(torn, 0);
    EXPECT_THAT(files::List(folder.Path()), ElementsAre("file"));
}

TEST_F(FilesTest, DeletingAFolderNeverFollowsLinks) {
    files::CreateFolder(folder / "outside/deep");
    files::Write(folder / "outside/kept", "x");
    files::CreateFolder(folder / "inside/sub");
    files::Write(folder / "inside/sub/file", "x");
    std::filesystem::create_directory_symlink(folder / "outside", folder / "inside/sub/link");
    std::filesystem::create_directory_symlink(folder / "outside", folder / "link");
    files::DeleteFolder(folder / "inside");
    files::DeleteFolder(folder / "link/");
    EXPECT_THAT(files::List(folder.Path()), ElementsAre("outside"));
    EXPECT_THAT(files::List(folder / "outside"), ElementsAre("deep", "kept"));
}

TEST_F(FilesTest, SafeJoinStaysInTheFolder) {
    std::string root = folder / "root";
    files::CreateFolder(root + "/real");
    files::Write(folder / "secret", "x");
    std::filesystem::create_symlink("real", root + "/within");
    std::filesystem::create_symlink(folder.Path(), root + "/out");
    std::filesystem::create_symlink(folder / "missing", root + "/nowhere");

    EXPECT_EQ(files::SafeJoin(root, "a/b.txt"), root + "/a/b.txt");
    EXPECT_EQ(files::SafeJoin(root + "/", "/ui//a/../b"), root + "/ui/b");
    EXPECT_EQ(files::SafeJoin(folder / "not there yet/", "b..c"), folder / "not there yet/b..c");
    EXPECT_EQ(files::SafeJoin(root, "within/x"), root + "/within/x");
    for (std::string_view path :
         {"..", "../secret", "/../secret", "a/../../secret", "../root2/x", "out/secret", "out", "nowhere"})
        EXPECT_THROW(files::SafeJoin(root, path), FileError) << path;
    EXPECT_THROW(files::SafeJoin(root, std::string_view("a.lua\0.txt", 10)), FileError);
}

TEST_F(FilesTest, FilesAreReadAndWrittenInPieces) {
    File out(folder / "file", File::Mode::Write);
    out.Write("first ");
    out.Write("second");
    EXPECT_EQ(out.Length(), 12);
    File in(folder / "file", File::Mode::Read), other(folder / "file", File::Mode::Read);
    std::vector<uint8_t> piece(8);
    EXPECT_EQ(in.Read(piece), 8u);
    EXPECT_EQ(in.Read(piece), 4u);
    EXPECT_EQ(in.Read(piece), 0u);
    other.Seek(6);
    EXPECT_EQ(other.Read(piece), 6u);
    EXPECT_EQ(std::string(piece.begin(), piece.begin() + 6), "second");
    EXPECT_THROW(in.Write("x"), FileError);
    out.Close();

    File full(folder / "full", File::Mode::Write);
    FullDisk disk(10);
    full.Write("more than ten bytes");
    EXPECT_THROW(full.Close(), FileError);
}

}  // namespace
}  // namespace engine
