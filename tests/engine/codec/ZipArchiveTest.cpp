#include "engine/codec/ZipArchive.h"

#include <gtest/gtest.h>
#include <zip.h>

#include "engine/codec/CodecError.h"
#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"

namespace engine {
namespace {

struct File {
    const char* name;
    std::string content;
};

class ZipTest : public ::testing::Test {
protected:
    std::string MakeArchive(const std::vector<File>& entries) {
        std::string path = folder_ / "archive.zip";
        zip_t* archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const File& entry : entries) {
            auto* source = zip_source_buffer(archive, entry.content.data(), entry.content.size(), 0);
            EXPECT_GE(zip_file_add(archive, entry.name, source, ZIP_FL_ENC_UTF_8), 0) << entry.name;
        }
        EXPECT_EQ(zip_close(archive), 0);
        return path;
    }

    TempFolder folder_;
    std::string out_ = folder_ / "out";
};

TEST_F(ZipTest, ReadsEntriesOneByOne) {
    ZipArchive archive(MakeArchive({{"a/中.txt", std::string(200000, 'x')}, {"b\\c.txt", "c"}, {"d/", ""}}));
    ASSERT_EQ(archive.Entries().size(), 3u);
    EXPECT_EQ(archive.Entries()[0].name, "a/中.txt");
    EXPECT_EQ(archive.Entries()[0].size, 200000u);
    EXPECT_EQ(archive.Entries()[1].name, "b/c.txt");
    EXPECT_TRUE(archive.Entries()[2].isFolder);
    size_t size = 0;
    archive.Read(0, [&](std::span<const uint8_t> bytes) { size += bytes.size(); });
    EXPECT_EQ(size, 200000u);
}

TEST_F(ZipTest, UnpacksOverOldFiles) {
    files::CreateFolder(out_);
    files::Write(out_ + "/top.txt", "an older and longer text");
    ZipArchive(MakeArchive({{"/top.txt", "new"}, {"a\\b\\c.txt", "c"}, {"empty/", ""}})).ExtractTo(out_ + "/");
    EXPECT_EQ(files::ReadText(out_ + "/top.txt"), "new");
    EXPECT_EQ(files::ReadText(out_ + "/a/b/c.txt"), "c");
    EXPECT_TRUE(files::IsFolder(out_ + "/empty"));
}

TEST_F(ZipTest, EntriesOutsideTheFolderAreRefused) {
    for (const char* name : {"../evil", "a/../../evil", "..\\evil", "/../evil"}) {
        ZipArchive archive(MakeArchive({{"good", "g"}, {name, "e"}}));
        EXPECT_THROW(archive.ExtractTo(out_), FileError) << name;
    }
    EXPECT_FALSE(files::Exists(folder_ / "evil"));
}

TEST_F(ZipTest, DamagedArchiveIsRefused) {
    EXPECT_THROW(ZipArchive{folder_ / "none.zip"}, CodecError);
    std::string path = MakeArchive({{"a", "some text that is stored as it stands"}});
    auto bytes = files::ReadBytes(path);
    bytes[40] ^= 1;
    files::Write(path, bytes);
    EXPECT_THROW(ZipArchive(path).ExtractTo(out_), CodecError);
    bytes.resize(bytes.size() / 2);
    files::Write(path, bytes);
    EXPECT_THROW(ZipArchive{path}, CodecError);
}

}  // namespace
}  // namespace engine
