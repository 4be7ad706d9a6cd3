// Updates apart from the two updaters: the library with the game's code, the standalone updater, downloads of single
// files, and the small files in which they keep their data.
#include <filesystem>

#include "SmallSite.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "engine/codec/Compression.h"
#include "engine/codec/Md5.h"
#include "engine/host/Host.h"
#include "engine/host/ScriptedHost.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"
#include "res/BundleCommon.h"
#include "update/ABProcessor.h"
#include "update/AssetCopy.h"
#include "update/CheckUpdateDll.h"
#include "update/ConfigBase.h"
#include "update/DownloadHelper.h"
#include "update/DownloadThread.h"
#include "update/HttpDownloadManager.h"
#include "update/LZMATool.h"
#include "update/UpdateHelper.h"
#include "update/XMLTool.h"
#include "update/ZipMgr.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

std::string Digest(const std::string& text) { return engine::Md5::Of(text).UpperHex(); }

class OtherUpdates : public SmallSite {
protected:
    std::string PlayerFile(const std::string& path) { return device / ("player/" + path); }
    std::string ReadTextOrNone(const std::string& file) {
        return engine::files::IsFile(file) ? engine::files::ReadText(file) : "none";
    }
    template <class T>
    T& AddComponent() {
        return *runtime->Create("Stage")->AddComponent<T>();
    }
};

TEST_F(OtherUpdates, VerifiedCodeLibraryIsInstalled) {
    struct Row {
        const char *what, *packaged, *published, *digest;
        std::string library;  // on this device afterwards
    };
    const std::string fresh = Digest("fresh");
    const Row rows[] = {
        {"the packaged one is current", "1.0.1\r\n", "1.0.1\n", fresh.c_str(), "old"},
        {"a newer one", "1.0.1", "1.0.10", fresh.c_str(), "fresh"},
        {"an older one counts, too", "1.0.1", "1.0\n", fresh.c_str(), "fresh"},
        {"damaged", "1.0.1", "2.0", "00", "old"},
        {"nobody vouches for it", "1.0.1", "2.0", nullptr, "old"},
        {"no server", "1.0.1", nullptr, nullptr, "old"},
        {"nothing packaged", nullptr, "1.0.1", fresh.c_str(), "old"},
    };
    // Returns whether the host restarts the game. Otherwise the game goes on to its first scene.
    auto restarts = [&] {
        Start();
        auto host = engine::ScriptedHost::Start(engine::Shared<engine::Host>(), R"({
            "activity": "Main",
            "classes": {"Main": {}, "com.bemo.tools.helper": {"init": {}, "restartApplication": {}}}})");
        auto restarted = [&] { return !host->Calls().empty() && host->Calls().back().method == "restartApplication"; };
        AddComponent<CheckUpdateDll>();
        Until([&] { return restarted() || runtime->ActiveScene() == "Init"; });
        return restarted();
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.what);
        engine::files::DeleteFolder(device / "player");
        engine::files::CreateFolder(PlayerFile("files"));
        engine::files::Write(PlayerFile("files/libgame.so"), "old");
        engine::files::Delete(device / "packed/DllVersion.txt");
        if (row.packaged) engine::files::Write(device / "packed/DllVersion.txt", std::string_view(row.packaged));
        pages.clear();
        if (row.published) {
            const std::string library =
                "/dll/" + std::string(engine::Trim(std::string_view(row.published))) + "/libgame.so";
            pages = {{"/dll/DllVersion.txt", {row.published}}, {library, {"fresh"}}};
            if (row.digest) pages[library + ".md5"] = {row.digest};
        }
        EXPECT_EQ(restarts(), row.library == "fresh");
        EXPECT_EQ(ReadTextOrNone(PlayerFile("files/libgame.so")), row.library);
        if (row.library != "fresh") continue;
        asked.clear();
        EXPECT_FALSE(restarts());
        EXPECT_THAT(asked, ElementsAre("/dll/DllVersion.txt"));
    }
}

TEST_F(OtherUpdates, ConfigStoreKeepsValueTypes) {
    engine::files::Write(PlayerFile("config.json"),
                         R"({"a": 1, "b": "x", "c": true, "d": 2.5, "long": 4294967296, "list": [1]})");
    ConfigMgr& store = ConfigMgr::Instance();
    EXPECT_TRUE(store.GetData("a").IsNone()) << "nothing is read by itself";
    store.init();
    EXPECT_EQ(store.GetData("a", 0), 1);
    EXPECT_EQ(store.GetData("missing", 7), 7);
    EXPECT_TRUE(store.GetData("long").IsNone());
    store.setData("whole", 3.0);
    store.setData("long", int64_t{4294967296});
    store.setData("b", {});
    store.Flush();
    ConfigDownLoads other("/config.json");
    other.load();
    EXPECT_EQ(other.GetData("whole").GetKind(), engine::Value::Kind::Number);
    EXPECT_EQ(other.GetData("a").GetKind(), engine::Value::Kind::Int);
    EXPECT_EQ(other.GetData("d", 0.0), 2.5);
    EXPECT_EQ(other.GetData("long").ToText(), "4294967296");
    EXPECT_TRUE(other.GetData("c", false));
    EXPECT_TRUE(other.GetData("b").IsNone());
    store.resetGame();
    EXPECT_EQ(ReadTextOrNone(PlayerFile("config.json")), "{}");
    engine::files::Write(PlayerFile("config.json"), "no table");
    EXPECT_THROW(other.load(), engine::ParseError);
}

TEST_F(OtherUpdates, PackagedFileIsCopiedToDevice) {
    AssetCopy& copy = AddComponent<AssetCopy>();
    for (const char* text : {"first", "second"}) {
        engine::files::Write(device / "packed/News.txt", std::string_view(text));
        copy.StartTask(copy.LoadFrompersister("News.txt"));
        Until([&] { return ReadTextOrNone(PlayerFile("AssetsBundle/News.txt")) == text; });
    }
    copy.StartTask(copy.LoadFrompersister("none.txt"));
    Until([&] { return testing::PrintToString(log.Take()).find("none.txt") != std::string::npos; });
    EXPECT_FALSE(engine::files::Exists(PlayerFile("AssetsBundle/none.txt")));
}

// --- The standalone updater

class StandaloneUpdater : public OtherUpdates {
protected:
    using Result = UpdateHelper::UpdateResult;

    void Publish(int version, const std::map<std::string, std::string>& files) {
        std::string list = "<FileList>";
        for (const auto& [path, text] : files) {
            list += "<file><path>" + path + "</path><md5>" + engine::Md5::Of(text).LowerHex() + "</md5><size>" +
                    std::to_string(text.size()) + "</size></file>";
            pages["/res/StreamingAssets/" + path] = {text};
        }
        pages["/res/ResVersion.txt"] = {std::to_string(version) + "\n"};
        pages["/res/update.info"] = {list + "</FileList>"};
    }
    // Runs the updater to its end, and agrees to the download.
    Result RunUpdate() {
        asked.clear();
        updater = &AddComponent<UpdateHelper>();
        updater->StartCheckRes(address + "/res");
        Until([&] {
            if (updater->CurUpdateStep() == UpdateHelper::AskIsDonwload) updater->DownloadCurFileList();
            return updater->CurUpdateStep() == UpdateHelper::FINISH;
        });
        return updater->CurUpdateResult();
    }

    engine::Ref<UpdateHelper> updater;
};

TEST_F(StandaloneUpdater, FetchesOnlyNewOrChangedFiles) {
    Publish(3, {{"a.txt", "a"}, {"News/b.txt", "b"}});
    EXPECT_EQ(RunUpdate(), Result::Success);
    EXPECT_EQ(ReadTextOrNone(PlayerFile("News/b.txt")), "b");
    EXPECT_EQ(updater->DownloadTotalSize(), 2);
    EXPECT_EQ(updater->CurDownloadSize(), 2);
    EXPECT_EQ(RunUpdate(), Result::Success);
    EXPECT_THAT(asked, ElementsAre("/res/ResVersion.txt"));
    Publish(4, {{"a.txt", "a"}, {"News/b.txt", "another b"}});
    EXPECT_EQ(RunUpdate(), Result::Success);
    EXPECT_THAT(asked, Not(Contains(HasSubstr("a.txt"))));
    EXPECT_EQ(ReadTextOrNone(PlayerFile("News/b.txt")), "another b");
    EXPECT_FALSE(engine::files::Exists(UpdateHelper::CacheVersionPath()));
}

TEST_F(StandaloneUpdater, CanBeRestartedAtAnyStep) {
    Publish(3, {{"a.txt", std::string(300'000, 'a')}});
    for (auto step : {UpdateHelper::GetFileList, UpdateHelper::DownloadRes, UpdateHelper::CopyRes}) {
        UpdateHelper& updater = AddComponent<UpdateHelper>();
        updater.StartCheckRes(address + "/res");
        Until([&] {
            updater.DownloadCurFileList();
            return updater.CurUpdateStep() >= step;
        });
        updater.StartCheckRes(address + "/res");
        Until([&] {
            updater.DownloadCurFileList();
            return updater.CurUpdateStep() == UpdateHelper::FINISH;
        });
        EXPECT_EQ(updater.CurUpdateResult(), Result::Success);
        engine::files::DeleteFolder(UpdateHelper::LocalVersionPath());
    }
}

TEST_F(StandaloneUpdater, FinishesWhileHiddenAndReplacesBlockingFile) {
    engine::files::Write(PlayerFile("News"), std::string_view("a file of before"));
    Publish(3, {{"News/b.txt", std::string(300'000, 'b')}});
    UpdateHelper& updater = AddComponent<UpdateHelper>();
    updater.StartCheckRes(address + "/res");
    Until([&] { return updater.CurUpdateStep() == UpdateHelper::AskIsDonwload; });
    updater.DownloadCurFileList();
    updater.Owner().SetActive(false);
    Until([&] { return updater.CurUpdateStep() == UpdateHelper::FINISH; });
    EXPECT_EQ(updater.CurUpdateResult(), Result::Success);
    EXPECT_EQ(ReadTextOrNone(PlayerFile("News/b.txt")).size(), 300'000u);
}

TEST_F(StandaloneUpdater, EachFailureHasItsOwnResult) {
    struct Row {
        const char* page;
        sample::HttpReply reply;
        Result result;
    };
    const std::string outside =
        "<FileList><f><path>../../out.txt</path><md5>" + Digest("out") + "</md5></f></FileList>";
    const Row rows[] = {
        {"/res/ResVersion.txt", {"many"}, Result::GetVersionFail},
        {"/res/update.info", {.status = 404}, Result::GetFileListFail},
        {"/res/update.info", {"<Files/>"}, Result::LoadRomoteFailListError},
        {"/res/update.info", {outside}, Result::LoadRomoteFailListError},
        {"/res/StreamingAssets/a.txt", {.status = 404}, Result::DownloadFail},
        {"/res/StreamingAssets/a.txt", {"b"}, Result::DownloadInComplete},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.page + row.reply.body);
        Publish(3, {{"a.txt", "a"}, {"b.txt", "b"}});
        auto originalReply = std::exchange(pages[row.page], row.reply);
        EXPECT_EQ(RunUpdate(), row.result);
        EXPECT_FALSE(engine::files::Exists(PlayerFile("a.txt")));
        pages[row.page] = originalReply;
        EXPECT_EQ(RunUpdate(), Result::Success);
        EXPECT_EQ(ReadTextOrNone(PlayerFile("a.txt")), "a");
        for (const char* path : {"a.txt", "b.txt"}) engine::files::Delete(PlayerFile(path));
        engine::files::DeleteFolder(UpdateHelper::LocalVersionPath());
    }
}

// --- Single files

TEST_F(OtherUpdates, FilesAreDownloadedInOrder) {
    pages = {{"/a", {std::string(3000, 'a')}}, {"/b", {"b"}}};
    std::vector<bool> results;
    auto finish = [&](bool success) { results.push_back(success); };
    auto loader = DownloadHelper::StartDownload({address + "/a", address + "/b"}, {PlayerFile("x/a"), PlayerFile("b")},
                                                finish, 200);
    Until([&] { return results.size() == 1; });
    EXPECT_EQ(loader->AlreadyDownloadSize(), 3001);
    EXPECT_EQ(ReadTextOrNone(PlayerFile("b")), "b");
    // A shorter file leaves nothing of the one before.
    DownloadHelper::StartDownload(address + "/b", PlayerFile("x/a"), finish);
    Until([&] { return results.size() == 2; });
    EXPECT_EQ(ReadTextOrNone(PlayerFile("x/a")), "b");
    DownloadHelper::StartDownload({address + "/a", address + "/b"}, {PlayerFile("x/a")}, finish);
    DownloadHelper::StartDownload({address + "/none", address + "/b"}, {PlayerFile("none"), PlayerFile("later")},
                                  finish);
    Until([&] { return results.size() == 4; });
    EXPECT_THAT(results, ElementsAre(true, true, false, false));
    EXPECT_FALSE(engine::files::Exists(PlayerFile("later")));
    // A script calls it in this way.
    const engine::Value arguments[] = {engine::ToValue(std::vector{address + "/b"}),
                                       engine::ToValue(std::vector{PlayerFile("y\\b")}),
                                       engine::ToValue(DownloadHelper::DelegateDownloadFinish(finish))};
    engine::TypeInfo::Call(*engine::TypeOf<DownloadHelper>().Find("StartDownload"), nullptr, arguments);
    Until([&] { return results.size() == 5; });
    EXPECT_EQ(ReadTextOrNone(PlayerFile("y/b")), "b");
}

TEST_F(OtherUpdates, DamagedArchiveIsFetchedAgain) {
    engine::files::Write(device / "text", "content");
    ZipMgr::CompressFileGz(device / "text", device / "text.gz");
    const std::string archive = engine::files::ReadText(device / "text.gz"), md5 = engine::Md5::Of(archive).LowerHex();
    std::vector<std::string> complete;
    CoreEntry::gEventMgr()->AddListener(GE_ThreadDownload_Complete, {[&](GameEvent, EventParameter* parameter) {
                                            complete.push_back(parameter->objParameter.ToText());
                                        }});
    // A part of the file is on the device already.
    pages["/text.gz"] = {archive};
    engine::files::Write(PlayerFile("text.gz"), archive.substr(0, 10));
    auto loader = engine::New<DownloadThread>(address + "/text.gz", PlayerFile("text.gz"), md5);
    Until([&] { return complete.size() == 1; });
    EXPECT_EQ(ReadTextOrNone(PlayerFile("text")), "content");
    EXPECT_EQ(ConfigMgr::Instance().GetData("text", std::string()), engine::Md5::Of("content").LowerHex());
    EXPECT_FALSE(engine::files::Exists(PlayerFile("text.gz")));

    std::string error;
    const auto failed = [&] {
        for (const std::string& line : log.Take()) {
            if (line.starts_with('E')) error = line;
        }
        return !error.empty();
    };
    log.Take();
    asked.clear();
    pages["/text.gz"] = {"damaged"};
    loader->ThreadDownload(address + "/text.gz", PlayerFile("other.gz"));
    Until(failed);
    EXPECT_EQ(asked.size(), 4u);
    EXPECT_EQ(complete.size(), 1u);
    EXPECT_FALSE(engine::files::Exists(PlayerFile("other")));

    // On a full device another transfer wouldn't help.
    asked.clear();
    pages["/text.gz"] = {archive};
    std::filesystem::create_symlink("/dev/full", PlayerFile("full"));
    loader->ThreadDownload(address + "/text.gz", PlayerFile("full.gz"));
    error.clear();
    Until(failed);
    EXPECT_THAT(error, HasSubstr("No space left on device"));
    EXPECT_EQ(asked.size(), 1u);
}

// --- Packed bundles

TEST_F(OtherUpdates, QueuedBundlesAreVerifiedAndUnpacked) {
    auto row = engine::New<Bundle::AssetBundleConfig>();
    row->ABName = "a";
    row->RelativePath = "/a";
    row->MD5Value = Digest("bundle");
    auto addToQueue = [&](const std::string& path, const std::string& bytes) {
        const std::string file = Bundle::BundleCommon::DownloadedPath(path) + "_Compress";
        engine::files::CreateFolder(engine::files::FolderOf(file));
        engine::files::Write(file, Bundle::LZMATool::CompressBytesLZMA({bytes.begin(), bytes.end()}));
        Bundle::ABProcessor::SharedQueue()->Add({file, row});
    };
    auto first = engine::New<Bundle::ABProcessor>(1), second = engine::New<Bundle::ABProcessor>(2);
    addToQueue("/damaged", "another");
    addToQueue("/a", "bundle");
    const std::string list = Bundle::BundleCommon::UserVersionPath();
    Until([&] { return engine::files::IsFile(list) && Bundle::XMLTool::LoadAllABConfig(list, true)->size() == 1; });
    EXPECT_EQ(ReadTextOrNone(Bundle::BundleCommon::DownloadedPath("/a")), "bundle");
    EXPECT_FALSE(engine::files::Exists(Bundle::BundleCommon::DownloadedPath("/damaged")));
    // At the game's end all processors end.
    CoreEntry::gHttpDownloadMgr()->SetABProcessorExit();
}

TEST(PackedBundles, UseStandardLzmaFormat) {
    using Bundle::LZMATool;
    const std::vector<uint8_t> head = {0x5D, 0, 0, 0x40, 0};
    for (const std::string text : {"", "some text", "abcabcabcabcabcabcabcabcabc"}) {
        std::vector<uint8_t> packed = LZMATool::CompressBytesLZMA({text.begin(), text.end()});
        ASSERT_GE(packed.size(), 13u);
        EXPECT_TRUE(std::equal(head.begin(), head.end(), packed.begin()));
        EXPECT_EQ(packed[5], text.size());
        packed.push_back('x');  // what follows doesn't matter
        size_t at = 0;
        std::string unpacked;
        LZMATool::DeCompressLZMA(
            [&](std::span<uint8_t> buffer) {
                size_t count = std::min(buffer.size(), packed.size() - at);
                std::copy_n(packed.begin() + static_cast<ptrdiff_t>(at), count, buffer.begin());
                at += count;
                return count;
            },
            [&](std::span<const uint8_t> bytes) { unpacked.append(bytes.begin(), bytes.end()); });
        EXPECT_EQ(unpacked, text);
    }
}

}  // namespace
}  // namespace QEND
