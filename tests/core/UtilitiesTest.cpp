// Paths, folders, digests, texts and units: the small static helpers.
#include <gmock/gmock.h>

#include "LogLines.h"
#include "core/ByteToString.h"
#include "core/Converter.h"
#include "core/EventNames.h"
#include "core/EventParameter.h"
#include "core/GameEvent.h"
#include "core/Helper.h"
#include "core/Util.h"
#include "core/scripts/Clone.h"
#include "core/scripts/Md5Util.h"
#include "core/scripts/Utils.h"
#include "data/PlayerData.h"
#include "data/RoleUtility.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/math/Rotation.h"
#include "engine/object/Runtime.h"
#include "engine/text/ParseError.h"
#include "res/sgUtils.h"
#include "ui/NumGetString.h"

namespace QEND {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
namespace files = engine::files;

TEST(Utilities, DataFoldersDependOnPlatform) {
    engine::Runtime runtime;
    engine::Shared<engine::Folders>() = {
        .applicationData = "/app", .packaged = "/app/StreamingAssets", .persistent = "/mine", .cache = {}};
    auto& device = engine::Shared<engine::Device>();
    device.appVersion = "1.2.3";
    device.platform = engine::Platform::Android;
    EXPECT_EQ(Util::DataPath(), "/mine/morvast1.2.3/");
    EXPECT_EQ(Util::AppContentPath(), "jar:file:///app!/assets/");
    device.platform = engine::Platform::Other;
    EXPECT_EQ(Util::DataPath(), "/app/StreamingAssets/");
}

TEST(Utilities, FoldersAreCreatedCopiedAndDeleted) {
    engine::TempFolder folder;
    Utils::CheckTargetPath(folder / "a\\b\\c.txt");
    EXPECT_TRUE(files::IsFolder(folder / "a/b"));
    EXPECT_FALSE(files::Exists(folder / "a/b/c.txt"));
    Utils::CheckTargetPath(folder / "d/e.f");
    EXPECT_FALSE(files::Exists(folder / "d/e.f"));
    EXPECT_THROW(Utils::CheckTargetPath("name.txt"), engine::FileError);

    files::Write(folder / "a/one", "1");
    files::Write(folder / "a/b/below", "2");
    Utils::CopyPathFile(folder / "a", folder / "copy");
    EXPECT_THAT(files::List(folder / "copy"), ElementsAre("one"));
    Utils::DeleteFolder(folder / "a");
    Utils::DeleteFolder(folder / "a");
    EXPECT_FALSE(files::Exists(folder / "a"));
}

TEST(Utilities, ScriptsCannotLeaveGameFolders) {
    engine::TempFolder folder;
    engine::Runtime runtime;
    engine::Shared<engine::Folders>().persistent = folder / "mine";
    files::CreateFolder(folder / "mine/old");
    files::CreateFolder(folder / "other");
    auto call = [&](const engine::TypeInfo& type, const char* name, std::vector<engine::Value> arguments) {
        return engine::TypeInfo::Call(*type.Find(name), nullptr, arguments);
    };
    const engine::TypeInfo& utils = engine::TypeOf<Utils>();
    call(utils, "DeleteFolder", {folder / "mine/old"});
    EXPECT_FALSE(files::Exists(folder / "mine/old"));
    for (const char* path : {"other", "mine/../other", "mine\\..\\other"})
        EXPECT_THROW(call(utils, "DeleteFolder", {folder / path}), engine::FileError) << path;
    EXPECT_THROW(call(utils, "CheckTargetPath", {folder / "mine\\..\\x\\y"}), engine::FileError);
    EXPECT_THAT(files::List(folder.Path()), testing::UnorderedElementsAre("mine", "other"));

    files::CreateFolder(folder / "mine/a");
    files::Write(folder / "mine/a/file", "a");
    files::Write(folder / "other/file", "a");
    call(utils, "CopyPathFile", {folder / "mine/a", folder / "mine\\b\\c"});
    EXPECT_TRUE(files::Exists(folder / "mine/b/c/file"));
    EXPECT_EQ(call(utils, "GetMD5Hash", {folder / "mine\\a\\file"}).Text(), "0CC175B9C0F1B6A831C399E269772661");
    EXPECT_THROW(call(utils, "GetMD5Hash", {folder / "other/file"}), engine::FileError);
    EXPECT_THROW(call(engine::TypeOf<Util>(), "md5file", {folder / "other/file"}), engine::FileError);
    EXPECT_THROW(call(engine::TypeOf<Md5Util>(), "GetFileHash", {folder / "other/file"}), engine::FileError);
}

TEST(Utilities, ComputesDigestsOfFilesAndTexts) {
    engine::TempFolder folder;
    files::Write(folder / "file", "a");  // its digest has a byte below 16
    const std::string digest = "0cc175b9c0f1b6a831c399e269772661";
    EXPECT_EQ(Util::md5file(folder / "file"), digest);
    EXPECT_EQ(Md5Util::GetFileHash(folder / "file"), digest);
    EXPECT_EQ(Md5Util::MD5Encrypt("a"), digest);
    EXPECT_EQ(Utils::GetMD5Hash(folder / "file"), "0CC175B9C0F1B6A831C399E269772661");
    LogLines log;
    EXPECT_EQ(Utils::GetMD5Hash(folder / "none"), "");
    EXPECT_EQ(Md5Util::GetFileHash(folder / "none"), "");
    EXPECT_EQ(log.Take().size(), 2u);
    EXPECT_THROW(Util::md5file(folder / "none"), engine::FileError);
}

TEST(Utilities, FormatsSizesAndTimes) {
    constexpr int64_t mega = 1 << 20, giga = 1 << 30;
    const std::pair<int64_t, const char*> sizes[] = {
        {0, "0B"},        {1023, "1023B"}, {1024, "1KB"},     {1536, "1.5KB"},          {mega, "1024KB"},
        {mega + 1, "1M"}, {giga, "1024M"}, {giga + 1, "1GB"}, {5 * giga / 4, "1.25GB"},
    };
    for (auto [bytes, text] : sizes) EXPECT_EQ(Util::GetFileLengthStr(bytes), text);
    const std::pair<int32_t, const char*> times[] = {
        {3725, "01:02:05"}, {360000, "100:00:00"}, {0, "00:00:00"}, {-5, "00:00:00"}};
    for (auto [seconds, text] : times) EXPECT_EQ(Utils::GetTimeDiffFormatString(seconds), text);
}

TEST(Utilities, ConvertsTimestampsToLocalTime) {
    const char* zone = std::getenv("TZ");
    const std::string before = zone ? zone : "";
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    for (auto [stamp, hour] : {std::pair{1609459200, 1}, {1625097600, 2}}) {  // midnight UTC in winter and in summer
        engine::DateTime date = Utils::UnixTimestamp2LocalTime(stamp);
        EXPECT_EQ(date.Year(), 2021);
        EXPECT_EQ(date.Day(), 1);
        EXPECT_EQ(date.Hour(), hour);
        EXPECT_EQ(Util::GetTimeStamp(date), stamp);
        EXPECT_EQ(Utils::LocalTime2UnixTimestamp(date), stamp + hour * 3600);
    }
    if (zone)
        setenv("TZ", before.c_str(), 1);
    else
        unsetenv("TZ");
    tzset();
}

TEST(Utilities, ConvertsServerDirections) {
    constexpr float pi = std::numbers::pi_v<float>;
    engine::Vec3 facing = Utils::DirServerToClient(0) * engine::axis::Forward;
    EXPECT_TRUE(NearlyEqual(facing, engine::axis::Right));
    EXPECT_NEAR(Utils::DirClientToServer(Utils::DirServerToClient(1)), 1, 1e-5);
    EXPECT_EQ(Utils::NormaliseDirection(1), 1);
    EXPECT_NEAR(Utils::NormaliseDirection(7), 0.7168f, 1e-4);
    EXPECT_NEAR(Utils::NormaliseDirection(-1), 2 * pi - 1, 1e-5);
    EXPECT_EQ(Utils::NormaliseDirection(-2 * pi), 2 * pi);
}

TEST(Utilities, SplitsTextIntoTypedFields) {
    auto split = [](const char* text, std::vector<std::string> types, const char* separator = ",") {
        const auto fields = Utils::MySplit(text, types, separator);
        if (!fields) return std::string("nothing");
        std::string joined;
        for (const auto& field : *fields) joined += "[" + field.value_or("none") + "]";
        return joined;
    };
    EXPECT_EQ(split("1,,x", {"int", "int", "string"}), "[1][--][x]");
    EXPECT_EQ(split("1,2,", {"int", "int", "String"}), "[1][2][]");
    EXPECT_EQ(split("1::2", {"int", "int", "int"}, "::"), "[1][2][none]");
    EXPECT_EQ(split("", {"int"}), "nothing");
    EXPECT_THROW(split("1,2", {"int"}), std::out_of_range);
}

TEST(Utilities, ConvertsBytesAndTexts) {
    EXPECT_EQ(Util::GetUTF8StringWithoutBom("\xEF\xBB\xBF"
                                            "A"),
              "A");
    EXPECT_EQ(Util::GetUTF8StringWithoutBom("\xEF\xBB\xBF"), "\xEF\xBB\xBF");
    EXPECT_EQ(ByteToString::toString("A\0B"s), "AB");
    EXPECT_EQ(sgUtils::BytesToString("\0A\0B\0"s), "A\0B"s);
    EXPECT_EQ(sgUtils::BytesToString("\0\0"s), "");
    EXPECT_EQ(Helper::BinToHex("\x01\xAB\xFF"), "01 AB FF ");
    EXPECT_EQ(Helper::BinToHex(std::string(17, 'a')).substr(45), "61\n61 ");
    EXPECT_EQ(Helper::BinToHex("abc", 2, 2), "");
    EXPECT_EQ(Helper::Xor(Helper::Xor("some text", "key"), "key"), "some text");
    EXPECT_THROW(Helper::Xor("text", ""), std::out_of_range);
    EXPECT_EQ(sgUtils::StringToVector3("(1.5, 2, -3)"), (engine::Vec3{1.5f, 2, -3}));
    EXPECT_EQ(sgUtils::StringToVector3("1,2"), engine::Vec3());
    EXPECT_THROW(sgUtils::StringToVector3("a,b,c"), engine::ParseError);
    EXPECT_EQ(Utils::GetColorByString("FF0080").b, 128 / 255.0f);
    EXPECT_EQ(Utils::GetColorByString("FF00801"), engine::Color());
    EXPECT_THROW(Utils::GetColorByString("red..."), engine::ParseError);
}

TEST(Utilities, WritesNumbersInChineseWords) {
    engine::Runtime runtime;  // texts by key belong to a game
    const std::pair<double, const char*> numbers[] = {
        {0.004, "零"},
        {0.5, "五"},
        {0.05, "五"},
        {1205, "一仟二百零五"},
        {10, "一十"},
        {2.05, "二零五"},
        {3.5, "三五"},
        {100000000, "一亿"},
        {20000, "二万"},
        {1000001, "一佰万零一"},
        {1e12, "一万亿"},
        {-1, "CS.NumGetstring.47.0"},
        {1e14, "CS.NumGetstring.49.0"},
    };
    for (auto [number, words] : numbers) EXPECT_EQ(NumGetString::NumGetStr(number), words) << number;
    EXPECT_EQ(NumGetString::LowercaseGetCap("2024", false), "二零二四");
    EXPECT_EQ(NumGetString::LowercaseGetCap("1205", true), "一仟二佰零五");
    EXPECT_EQ(NumGetString::LowercaseGetCap("100000000", true), "一亿");
    EXPECT_EQ(NumGetString::LowercaseGetCap("123400000", true), "一亿二仟三佰四拾万");
    EXPECT_EQ(NumGetString::LowercaseGetCap("", true), "");
    EXPECT_THAT(NumGetString::LowercaseGetCap("12a", false), testing::StartsWith("CS.NumGetstring.163.0"));
    EXPECT_THAT(NumGetString::LowercaseGetCap("10000000000000", true), testing::StartsWith("CS.NumGetstring.163.0"));
    EXPECT_EQ(NumGetString::Reversion_Str("a一b"), "b一a");
}

TEST(Utilities, MissingXmlGivesDefaults) {
    engine::XmlElement root;
    EXPECT_FALSE(Util::TryParse("", root));
    EXPECT_TRUE(Util::TryParse("\xEF\xBB\xBF<a on='1' text='x\\ny' n='z'> b\\nc\n </a>", root));
    EXPECT_EQ(Util::GetCureText(root), "bc");
    EXPECT_EQ(Util::GetValue(root, "text"), "x\ny");
    EXPECT_TRUE(Util::GetBool(root, "on", false));
    EXPECT_EQ(Util::GetInt(root, "n"), 0);
    EXPECT_FALSE(Util::GetBool({}, "on", true));
    EXPECT_EQ(Util::GetValue({}, "text"), "");
    EXPECT_THROW(Util::TryParse("<a>", root), engine::ParseError);
}

TEST(Utilities, PreferencesAreStoredPerCharacter) {
    engine::Runtime runtime;
    RoleUtility::SetBool("AUTOAI_RELIVE", true);
    EXPECT_EQ(RoleUtility::GetRoleKey("K"), "0_K");
    PlayerData::Instance().RoleID = 1234;
    EXPECT_EQ(RoleUtility::GetRoleKey("AUTOAI_RELIVE"), "1234_AUTOAI_RELIVE");
    EXPECT_FALSE(RoleUtility::GetBool("AUTOAI_RELIVE", false));
    EXPECT_TRUE(RoleUtility::GetBool("AUTOAI_RELIVE", true));
    EXPECT_FALSE(RoleUtility::HasKey("AUTOAI_RELIVE")) << "a default is not stored";
    RoleUtility::SetInt("NUMBER", 2);
    EXPECT_TRUE(RoleUtility::GetBool("NUMBER", false));
    PlayerData::Instance().RoleID = 0;
    EXPECT_TRUE(RoleUtility::GetBool("AUTOAI_RELIVE", false));
}

struct Leaf : engine::Record {
    static void Describe(engine::Type<Leaf>& type) { type.Constructor<>().Fields<&Leaf::number, &Leaf::back>(); }
    int32_t number = 0;
    engine::Ptr<engine::Record> back;
};

struct Tree : engine::Record {
    static void Describe(engine::Type<Tree>& type) {
        type.Constructor<>().Fields<&Tree::name, &Tree::leaf, &Tree::all>();
    }
    std::string name;
    engine::Ptr<Leaf> leaf;
    std::vector<engine::Ptr<Leaf>> all;
};

TEST(Utilities, CopiesNestedRecords) {
    auto tree = engine::New<Tree>();
    tree->name = "oak";
    tree->leaf = engine::New<Leaf>();
    tree->leaf->number = 5;
    tree->leaf->back = tree;
    tree->all = {tree->leaf};
    auto copy = Clone::Copy(tree).As<Tree>();
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->name, "oak");
    EXPECT_NE(copy->leaf, tree->leaf);
    EXPECT_EQ(copy->leaf->number, 5);
    EXPECT_EQ(copy->leaf->back, copy) << "a way back leads to the copy";
    EXPECT_THAT(copy->all, ElementsAre(tree->leaf)) << "lists share their items";
    EXPECT_EQ(Clone::CopyShallow(tree).As<Tree>()->leaf, tree->leaf);
    EXPECT_FALSE(Clone::CopyShallow(EventParameter::Get()));
    tree->leaf->back = copy->leaf->back = nullptr;
}

TEST(Utilities, ConvertsEnumsToNamesAndBack) {
    EXPECT_EQ(Converter::ConvertEnumToStr(GE_RECORD_LOG), "GE_RECORD_LOG");
    EXPECT_EQ(Converter::ConvertEnumToStr(GameEvent(-7)), "");
    EXPECT_EQ(Converter::ConvertStrToEnum<GameEvent>("GE_RECORD_LOG"), GE_RECORD_LOG);
    EXPECT_EQ(Converter::ConvertStrToEnum<GameEvent>("499"), GE_RECORD_LOG);
    EXPECT_THROW(Converter::ConvertStrToEnum<GameEvent>("GE_"), engine::ParseError);
}

}  // namespace
}  // namespace QEND
