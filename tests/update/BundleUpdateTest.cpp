// The second updater against a site that can be broken at will: from the version file to an asset out of a bundle.
#include <ctime>
#include <filesystem>

#include "SmallSite.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/assets/BundleFile.h"
#include "engine/assets/Manifest.h"
#include "engine/assets/TextAsset.h"
#include "engine/codec/Md5.h"
#include "engine/text/Encoding.h"
#include "packer/PackRecord.h"
#include "packer/ServerBundles.h"
#include "res/AssetBundleLoadManager.h"
#include "res/BundleCommon.h"
#include "update/AssetUpdateMgr.h"
#include "update/AssetVersionCompare.h"
#include "update/BulletinMgr.h"
#include "update/HttpDownloadManager.h"
#include "update/LZMATool.h"
#include "update/XMLTool.h"

namespace Bundle {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using Row = engine::Ptr<AssetBundleConfig>;

// The path begins with a slash, whereas the names in the manifest have none. Code that builds a
// manifest key from a row has to drop the first character. Build is the group in which the bundle
// is fetched.
Row MakeRow(const std::string& name, const std::string& digest, int32_t build = 0, int64_t size = 0) {
    auto row = engine::New<AssetBundleConfig>();
    row->ABName = name;
    row->RelativePath = "/assets/resources/" + name + ".text";
    row->MD5Value = digest;
    row->Build = build;
    row->FileSize = size;
    return row;
}

std::string Compress(const std::string& bytes) {
    auto packed = LZMATool::CompressBytesLZMA({bytes.begin(), bytes.end()});
    return {packed.begin(), packed.end()};
}

// Tests break the site by changing replies in pages, and they tell from asked what the game has
// requested. Until() runs the game until a condition holds, mostly one about the last recorded
// event.
class BundleUpdate : public QEND::SmallSite {
protected:
    BundleUpdate() { RecordEvents(); }

    // Tests that go on watching events after Start() call this again, so that the listeners are on
    // the event manager in use then.
    void RecordEvents() {
        events.clear();
        for (auto event :
             {QEND::GE_DOWNLOAD_ASSET, QEND::GE_Bundle_Group_BeginDowload, QEND::GE_Bundle_Group_Downloaded}) {
            QEND::CoreEntry::gEventMgr()->AddListener(
                event, {[this](QEND::GameEvent id, QEND::EventParameter* what) {
                    bool step = id == QEND::GE_DOWNLOAD_ASSET;
                    // Progress comes at no fixed moments. It would spoil the exact lists of events
                    // and the look at the last one.
                    if (step && what->intParameter == AssetUpdateMgr::Progress) return;
                    events.push_back(step ? what->intParameter
                                          : what->intParameter * (id == QEND::GE_Bundle_Group_Downloaded ? -1 : 1));
                    // The question is recorded before it is answered, so it stands in front of
                    // whatever the answer brings about.
                    if (what->intParameter == AssetUpdateMgr::Question && confirmsDownload)
                        AssetUpdateMgr::Instance().ConfirmUpdate();
                    // The event carries the callback that goes on with the failed step. It is
                    // kept, not called, so that a test can repair the site first.
                    if (what->intParameter == AssetUpdateMgr::DownloadFailed)
                        retry = engine::FromValue<engine::Callback<void()>>(what->objParameter);
                }});
        }
    }

    // Publishes texts by their names, each in a bundle of its own. The number is the bundle's group; "a" needs "b".
    void PublishBundles(const std::vector<std::pair<std::string, int32_t>>& texts, const std::string& word = "text") {
        // This replaces all pages, so a test has to break a reply after publishing, not before.
        // The version 2.0 leads to the name of the next page, whose first line is the address of
        // the bundles and whose rest is the bulletin.
        pages = {{"/Version.txt", {"2.0\r\n"}}, {"/RootUrl2.0.txt", {address + "/cdn\nWelcome"}}};
        engine::Manifest::Bundles bundles;
        ABConfigs rows;
        // Returns the bytes of a bundle with a single asset. The file is a scratch file that each
        // call overwrites.
        auto write = [&](const std::string& path, const std::string& kind, const std::string& text) {
            engine::BundleFile::Write(device / "bundle", {{{.path = path, .kind = kind}, text}});
            return engine::files::ReadText(device / "bundle");
        };
        for (const auto& [name, build] : texts) {
            std::string bytes = write("x/" + name + ".txt", "engine.TextAsset", word + " " + name);
            // Digest and size are those of the unpacked bundle, though the page below serves it
            // compressed.
            rows.push_back(MakeRow(name, engine::Md5::Of(bytes).UpperHex(), build, static_cast<int64_t>(bytes.size())));
            bundles["assets/resources/" + name + ".text"] =
                name == "a" ? std::vector<std::string>{"assets/resources/b.text"} : std::vector<std::string>{};
            pages["/cdn/Android" + rows.back()->RelativePath + "_Compress"] = {Compress(bytes)};
        }
        // The manifest travels as a bundle too, with one asset in it.
        pages["/cdn/Android/assetbundle_Compress"] = {
            Compress(write("manifest.manifest", "engine.Manifest", engine::Manifest(std::move(bundles)).ToText()))};
        // Saving adds to the rows that a list already has, so without this the bundles of an
        // earlier publication would stay in the new list.
        engine::files::Delete(device / "list");
        XMLTool::SaveABConfig(device / "list", rows);
        pages["/cdn/Android/ABList_Compress"] = {Compress(engine::files::ReadText(device / "list"))};
    }
    // Old events are dropped first. Otherwise LastEventIs could be satisfied by the end of the
    // previous update.
    void StartUpdate() {
        events.clear();
        AssetUpdateMgr::Instance().BeginUpdate();
    }
    // The list is read anew before each load, because an update may have changed it. "none" stands
    // for an asset that couldn't be loaded.
    std::string LoadText(const std::string& name) {
        AssetBundleLoadManager::Instance().UpdateBundleConfigData();
        auto text = AssetBundleLoadManager::Instance().Load<engine::TextAsset>(name);
        return text ? text->Text() : "none";
    }
    // Looks at the last event only, so a test should wait for an event after which the update
    // rests or whose successors don't matter.
    auto LastEventIs(int32_t event) {
        return [this, event] { return !events.empty() && events.back() == event; };
    }

    bool confirmsDownload = true;  // whether the player says yes at once
    std::vector<int32_t> events;   // codes; 3 is the begin of group 3 and -3 its end
    // Empty until a DownloadFailed event has come.
    engine::Callback<void()> retry;
};

TEST_F(BundleUpdate, GroupsAreFetchedInOrderAndOnce) {
    PublishBundles({{"a", 0}, {"b", 2}, {"c", 2}});
    StartUpdate();
    Until(LastEventIs(-2));
    // Group 0 is finished at Ready and has no events of its own. "b" is published for group 2 but
    // comes with "a", which needs it. Group 1 has no bundles and is still begun and ended, so the
    // numbers come without gaps.
    EXPECT_THAT(events, ElementsAre(AssetUpdateMgr::Question, AssetUpdateMgr::Ready, 1, -1, 2, -2));
    EXPECT_EQ(LoadText("a"), "text a");
    EXPECT_EQ(LoadText("c"), "text c");
    EXPECT_EQ(QEND::BulletinMgr::Instance().ReadBulletin(), "Welcome");
    EXPECT_TRUE(QEND::BulletinMgr::Instance().IsNew());

    // Nothing has changed on the site, so no bundle is fetched. One that was lost on the device is fetched again.
    Start();
    RecordEvents();
    asked.clear();
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    // The bundle pages have ".text" in their names, while the version and address pages end in
    // ".txt", so those may be asked for.
    EXPECT_THAT(asked, Not(Contains(HasSubstr(".text"))));
    EXPECT_FALSE(QEND::BulletinMgr::Instance().IsNew());
    // The list on the device still names this bundle. The update has to look at the file itself to
    // notice the loss.
    engine::files::Delete(BundleCommon::DownloadedPath("/assets/resources/c.text"));
    asked.clear();
    StartUpdate();
    Until([&] { return std::ranges::count(asked, "/cdn/Android/assets/resources/c.text_Compress") == 1; });
}

TEST_F(BundleUpdate, KnownBulletinIsNotNewAfterMissingBulletin) {
    // The first line of each text below is this address, and what follows it is the bulletin.
    BundleCommon::BaseUrl() = "http://a";
    // Returns the bulletin as it is after a start of the game at which the site has this text.
    auto read = [](const char* text) {
        auto bulletin = engine::New<QEND::BulletinMgr>();
        bulletin->WriteBulletin(text);
        return bulletin;
    };
    EXPECT_TRUE(read("http://a\nWelcome")->IsNew());
    // A site without a bulletin, with or without the line break, must not make the game forget the
    // one the player has already seen.
    for (const char* emptyBulletin : {"http://a", "http://a\n"}) {
        read(emptyBulletin);
        EXPECT_FALSE(read("http://a\nWelcome")->IsNew()) << emptyBulletin;
    }
}

// One bundle can't be fetched: the others arrive, and the game asks for it again.
TEST_F(BundleUpdate, MissingBundleDelaysNoOtherGroup) {
    PublishBundles({{"a", 0}, {"b", 1}, {"c", 2}, {"d", 3}});
    const std::string page = "/cdn/Android/assets/resources/c.text_Compress";
    auto originalReply = std::exchange(pages[page], {.status = 404});
    StartUpdate();
    Until(LastEventIs(-3));
    // Group 3 has ended and group 2 hasn't: a group with a missing bundle stays open without
    // blocking the next one.
    EXPECT_THAT(events, Not(Contains(-2)));
    EXPECT_EQ(LoadText("d"), "text d");
    pages[page] = originalReply;
    // The test calls no retry here. The updater has to ask again by itself once the page is back.
    Until(LastEventIs(-2));
    EXPECT_EQ(LoadText("c"), "text c");
    for (const char* name : {"b", "d"})
        EXPECT_EQ(std::ranges::count(asked, "/cdn/Android/assets/resources/" + std::string(name) + ".text_Compress"),
                  1);
}

// Each request on a dead connection may wait for seconds, so the player is asked after three of them, not after all
// five.
TEST_F(BundleUpdate, DeadServerIsGivenUpAfterThreeRequests) {
    PublishBundles({{"b", 0}, {"c", 0}, {"d", 0}, {"e", 0}, {"f", 0}});
    // The update has to rest at the question, so that the address can be changed after the list
    // has come but before the first bundle is requested.
    confirmsDownload = false;
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Question));
    // Discards the lines written so far, so that the count below covers the failed requests alone.
    log.Take();
    BundleCommon::BaseUrl() = "http://127.0.0.1:1";
    auto loader = QEND::CoreEntry::gHttpDownloadMgr();
    loader->SetPause(true);  // until all five wait
    AssetUpdateMgr::Instance().ConfirmUpdate();
    // Half a second of frames lets all five bundles queue up behind the pause. If they arrived one
    // by one, the count of three would say nothing about those that wait.
    for (int i = 0; i < 10; ++i) runtime->Step(0.05);
    loader->SetPause(false);
    Until(LastEventIs(AssetUpdateMgr::DownloadFailed));
    auto tried = [](const std::string& line) { return line.find("http download:") != line.npos; };
    EXPECT_EQ(std::ranges::count_if(log.Take(), tried), 3);
    // The dead address was set by hand and is not restored here. Ready can be reached only if the
    // retry takes the address from the site again.
    retry();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    EXPECT_EQ(LoadText("f"), "text f");
}

// The game loads the missing bundle by itself before the updater asks for it again. The group is complete then.
TEST_F(BundleUpdate, GroupCompletedOnDemandRaisesEvent) {
    PublishBundles({{"a", 0}, {"b", 1}, {"c", 2}, {"d", 3}});
    const std::string page = "/cdn/Android/assets/resources/c.text_Compress";
    auto originalReply = std::exchange(pages[page], {.status = 404});
    StartUpdate();
    Until(LastEventIs(-3));
    // The page works again, but the updater hasn't asked a second time yet. The load below is to
    // be quicker.
    pages[page] = originalReply;
    AssetBundleLoadManager& bundles = AssetBundleLoadManager::Instance();
    bundles.UpdateBundleConfigData();
    QEND::CoreEntry::gHttpDownloadMgr()->StartTask(
        bundles.LoadAsync("c", engine::TypeOf<engine::TextAsset>(), false, nullptr));
    Until(LastEventIs(-2));
    // One request got the 404 and one came from the load. A third would mean that the updater
    // fetched a bundle that was already there.
    EXPECT_EQ(std::ranges::count(asked, page), 2);
}

// A new list arrives while a group is being fetched. Each group and each comparison belongs to the list with which it
// began.
TEST_F(BundleUpdate, NewListReplacesRunningGroup) {
    PublishBundles({{"b", 0}, {"c", 1}});
    StartUpdate();
    Until(LastEventIs(1));
    auto loader = QEND::CoreEntry::gHttpDownloadMgr();
    // The bundle of group 1 is held back, so the old group is still open when the new list is
    // published.
    loader->SetPause(true);
    PublishBundles({{"b", 0}, {"d", 0}, {"c", 1}}, "new");
    confirmsDownload = false;
    StartUpdate();
    // A second start right after the first one also replaces a comparison that has just begun.
    AssetUpdateMgr::Instance().BeginUpdate();
    Until(LastEventIs(AssetUpdateMgr::Question));
    loader->SetPause(false);
    // Lets the transfers of the old list run out. Their results must not end group 1 of the new
    // list, so the question stays the last event.
    Until([&] { return !loader->Downloader()->HasTask(); });
    for (int i = 0; i < 10; ++i) runtime->Step(0.05);
    EXPECT_THAT(events, ElementsAre(AssetUpdateMgr::Question)) << "nothing that is new has come";
    AssetUpdateMgr::Instance().ConfirmUpdate();
    Until(LastEventIs(-1));
    // The events were not cleared since the start, so the question appears once and group 1 is
    // reported once, for the new list.
    EXPECT_THAT(events, ElementsAre(AssetUpdateMgr::Question, AssetUpdateMgr::Ready, 1, -1));
    for (const char* name : {"b", "c", "d"}) EXPECT_EQ(LoadText(name), "new " + std::string(name));
}

// The site is published anew during the update: the next attempt uses the new list.
TEST_F(BundleUpdate, RetryUsesNewlyPublishedList) {
    PublishBundles({{"a", 0}, {"b", 0}});
    const std::string list = "/cdn/Android/ABList_Compress";
    // The old list is put back next to the new bundles. Its digests don't fit them, so the
    // downloads fail until the present list is served.
    auto old = pages[list];
    PublishBundles({{"a", 0}, {"b", 0}}, "new");
    auto present = std::exchange(pages[list], old);
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::DownloadFailed));
    pages[list] = present;
    retry();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    // The retry compares again with the new list, but the player has already agreed and isn't
    // asked a second time.
    EXPECT_EQ(std::ranges::count(events, AssetUpdateMgr::Question), 1);
    EXPECT_EQ(LoadText("a"), "new a");
}

// The program is replaced by one that brings other bundles, and then by one for another version of the content.
TEST_F(BundleUpdate, NewProgramReplacesOldBundles) {
    // Publishes bundles and also lays them into the folder of the packaged files, as if the
    // program had been delivered with them.
    auto packageBundles = [&](const std::string& word) {
        PublishBundles({{"a", 0}, {"b", 0}}, word);
        for (const auto& [page, reply] : pages) {
            // The version and address pages exist on the server alone.
            if (!page.starts_with("/cdn/Android/")) continue;
            // "/cdn/Android" has 12 characters, so "/cdn/Android/ABList_Compress" becomes
            // "packed/ABList_Compress".
            std::string file = device / ("packed" + page.substr(12));
            engine::files::CreateFolder(engine::files::FolderOf(file));
            engine::files::Write(file, reply.body);
        }
    };
    packageBundles("one");
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    EXPECT_EQ(LoadText("a"), "one a");
    Start();
    RecordEvents();
    packageBundles("two");
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    EXPECT_EQ(LoadText("a"), "two a");

    // The path is taken before the settings change, as it is the list of the former content that
    // has to disappear.
    const std::string former = BundleCommon::UserVersionPath();
    XMLTool::CreateXMLRoot(former);
    Start();
    RecordEvents();
    // Written after the start and before the update, so that the update is the first to meet the
    // other resversion.
    engine::files::Write(device / "packed/ConfigData/ClientSettingCfg.csv",
                         "RootUrl=" + address + "/\nresversion=8\nversion=1.6\n");
    StartUpdate();
    Until([&] { return !engine::files::IsFile(former); });
}

// The server lists neither bundle any more. The first one has become a link, which isn't followed out of the folder.
// The second one is deleted all the same.
TEST_F(BundleUpdate, CleanupContinuesAfterUndeletableBundle) {
    const ABConfigs old = {MakeRow("a", ""), MakeRow("b", "")};
    const std::string folder = BundleCommon::DownloadedFolder(), first = folder + old[0]->RelativePath;
    engine::files::CreateFolder(engine::files::FolderOf(first));
    engine::files::Write(device / "elsewhere", std::string_view("text"));
    // The link has the path of the first old bundle, and its target lies outside the folder of
    // downloads.
    std::filesystem::create_symlink(device / "elsewhere", first);
    engine::files::Write(folder + old[1]->RelativePath, std::string_view("text"));
    AssetCleaner::StartClean({MakeRow("c", "")}, old, {});
    // The link comes first in the old list, so the second file can vanish only if the cleaner went
    // on after the first failure.
    Until([&] { return !engine::files::IsFile(folder + old[1]->RelativePath); });
    EXPECT_TRUE(engine::files::IsFile(device / "elsewhere"));
    EXPECT_THAT(log.Take(), Contains(HasSubstr(old[0]->RelativePath)));
}

// An event brings the code of every failure during the update, and the same step goes on once it works again.
TEST_F(BundleUpdate, EveryFailureCanBeRetried) {
    // One way to break the site: the page, what it answers instead, and the event code that has to
    // follow. The page is a bare pointer, so the strings it points into must outlive the table.
    struct RowOfFailures {
        const char* page;
        sample::HttpReply reply;
        int32_t code;
    };
    const std::string list = "/cdn/Android/ABList_Compress", bundle = "/cdn/Android/assets/resources/a.text_Compress";
    // 300 MiB of zeros shrink to a small download. Unpacking must end in an ordinary failure and
    // not fill the memory without limit.
    const std::string bomb = Compress(std::string(300 << 20, '\0'));
    const RowOfFailures rows[] = {
        {"/Version.txt", {.status = 404}, AssetUpdateMgr::NoVersion},
        {"/Version.txt", {"<html>Please log in</html>"}, AssetUpdateMgr::NoVersion},
        {"/RootUrl2.0.txt", {.status = 503}, AssetUpdateMgr::NoServer},
        {"/RootUrl2.0.txt", {"<html>"}, AssetUpdateMgr::NoServer},
        {"/cdn/Android/assetbundle_Compress", {.status = 404}, AssetUpdateMgr::NoServer},
        {"/cdn/Android/assetbundle_Compress", {Compress("no bundle")}, AssetUpdateMgr::NoServer},
        {list.c_str(), {""}, AssetUpdateMgr::NoServer},
        {list.c_str(), {"damaged far beyond any repair"}, AssetUpdateMgr::NoServer},
        {list.c_str(), {Compress("<Root><a ABName='a'")}, AssetUpdateMgr::NoServer},
        {list.c_str(),
         {Compress("<Root><a ABName='a' RelativePath='/a' FileSize='many' Build='0'/></Root>")},
         AssetUpdateMgr::NoServer},
        {bundle.c_str(), {.status = 404}, AssetUpdateMgr::DownloadFailed},
        {bundle.c_str(), {.body = "short", .announcedLength = 100000}, AssetUpdateMgr::DownloadFailed},
        {bundle.c_str(), {Compress("another bundle")}, AssetUpdateMgr::DownloadFailed},
        {bundle.c_str(), {bomb}, AssetUpdateMgr::DownloadFailed},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(std::string(row.page) + " " + std::to_string(row.reply.status) + " " +
                     row.reply.body.substr(0, 30));
        // Each row begins like a new installation. Otherwise the bundles of the row before would
        // be found on the device and the broken page might not be requested at all.
        engine::files::DeleteFolder(device / "player");
        Start();
        RecordEvents();
        PublishBundles({{"a", 0}, {"b", 0}});
        // Has to follow PublishBundles, which would overwrite the broken reply.
        auto originalReply = std::exchange(pages[row.page], row.reply);
        StartUpdate();
        // A fatal failure inside Until only leaves Until. This macro ends the whole test then, as
        // the rest of the row would make no sense.
        ASSERT_NO_FATAL_FAILURE(Until(LastEventIs(row.code)));
        EXPECT_THAT(events, Not(Contains(AssetUpdateMgr::Ready)));
        pages[row.page] = originalReply;
        // Each code has its own way to go on: from the version file, from the address page or from
        // the failed downloads.
        if (row.code == AssetUpdateMgr::NoVersion) AssetUpdateMgr::Instance().BeginUpdate();
        if (row.code == AssetUpdateMgr::NoServer) AssetUpdateMgr::Instance().GetRemoteUrl();
        if (row.code == AssetUpdateMgr::DownloadFailed) retry();
        ASSERT_NO_FATAL_FAILURE(Until(LastEventIs(AssetUpdateMgr::Ready)));
        EXPECT_EQ(LoadText("a"), "text a");
    }
}

// The packer makes files for the server out of readable ones. The game gets them as assets.
TEST_F(BundleUpdate, BundlesFromPackerAreLoadable) {
    // Without bundles, this provides the version and address pages. The manifest and the list are
    // replaced by those of the packer below.
    PublishBundles({});
    const std::string source = device / "source", site = device / "site";
    for (const auto& [file, text] :
         {std::pair("Groups.json", R"({"Later": 2})"), {"News/First.txt", "first"}, {"Later/Second.txt", "second"}}) {
        const std::string path = source + '/' + file;
        engine::files::CreateFolder(engine::files::FolderOf(path));
        engine::files::Write(path, std::string_view(text));
    }
    // Kept because the file is overwritten twice with wrong groups before the packing that has to
    // succeed.
    const std::string groups = engine::files::ReadText(source + "/Groups.json");
    engine::files::Write(source + "/Groups.json", std::string_view(R"({"Later": 1000})"));
    EXPECT_THAT(packer::PackForWebServer(source, site, &QEND::AddGameTypes).errors,
                ElementsAre("Later/Second.txt: its group in Groups.json is 1000, but can be 0 to 999"));
    engine::files::Write(source + "/Groups.json", std::string_view(R"({"Later": "2"})"));
    EXPECT_THAT(packer::PackForWebServer(source, site, &QEND::AddGameTypes).errors,
                ElementsAre("Groups.json: line 1: a text where a whole number should be"));
    engine::files::Write(source + "/Groups.json", groups);
    ASSERT_THAT(packer::PackForWebServer(source, site, &QEND::AddGameTypes).errors, IsEmpty());
    // The packer's files lie under the same relative paths that the game asks for, so they can be
    // served as they are.
    for (const auto& [path, file] : packer::FindFiles(site))
        pages["/cdn/Android/" + path] = {engine::files::ReadText(site + '/' + path)};
    StartUpdate();
    Until(LastEventIs(-2));
    // "Later" is group 2 by Groups.json. "News" isn't named there and belongs to group 0, so its
    // text is there at Ready. Group 1 is empty.
    EXPECT_THAT(events, ElementsAre(AssetUpdateMgr::Question, AssetUpdateMgr::Ready, 1, -1, 2, -2));
    EXPECT_EQ(LoadText("News/First"), "first");
    EXPECT_EQ(LoadText("Later/Second"), "second");
}

// A transfer that brings next to nothing is given up, and the files of an interrupted one do no harm.
TEST_F(BundleUpdate, InterruptedBundleIsRefetchedAndSlowListFails) {
    PublishBundles({{"a", 0}, {"b", 0}});
    const std::string bundle = "/cdn/Android/assets/resources/a.text_Compress";
    auto originalReply = std::exchange(pages[bundle], {std::string(100'000, 'x')});
    // At this speed the 100,000 bytes take 20 seconds, which leaves ample time to interrupt the
    // transfer.
    server.bytesPerSecond = 5'000;
    StartUpdate();
    Until([&] { return std::ranges::count(asked, bundle) == 1; });
    // Each round has its own counter and ends at the 11th check. Together they let a part of the
    // file arrive before the game is started again.
    for (int i = 0; i < 3; ++i) Until([&, step = 0]() mutable { return ++step > 10; });
    Start();  // in the middle of the transfer
    RecordEvents();
    server.bytesPerSecond = 0;
    pages[bundle] = originalReply;
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    EXPECT_EQ(LoadText("a"), "text a");

    const std::string list = "/cdn/Android/ABList_Compress";
    pages[list] = {std::string(100'000, 'x')};
    server.bytesPerSecond = 5'000;
    StartUpdate();
    // The two updates above asked for the list once each, so the third request is the slow one.
    Until([&] { return std::ranges::count(asked, list) == 3; });
    // One long step lets 121 seconds of game time pass at once, so the test needn't wait for them.
    runtime->Step(121);
    Until(LastEventIs(AssetUpdateMgr::NoServer));
}

TEST_F(BundleUpdate, RepeatedUpdateRaisesEventsOnce) {
    PublishBundles({{"a", 0}, {"b", 0}, {"c", 1}});
    // The pause holds back the bundles but not the list, so the question can still come.
    QEND::CoreEntry::gHttpDownloadMgr()->SetPause(true);
    StartUpdate();
    AssetUpdateMgr::Instance().BeginUpdate();
    Until(LastEventIs(AssetUpdateMgr::Question));
    // The listener has already agreed to the question. This second answer must not start the
    // downloads twice.
    AssetUpdateMgr::Instance().ConfirmUpdate();
    EXPECT_THAT(events, ElementsAre(AssetUpdateMgr::Question)) << "nothing has come yet";
    QEND::CoreEntry::gHttpDownloadMgr()->SetPause(false);
    Until(LastEventIs(-1));
    EXPECT_THAT(events, ElementsAre(AssetUpdateMgr::Question, AssetUpdateMgr::Ready, 1, -1));
}

TEST_F(BundleUpdate, DamagedLocalFilesAreReplaced) {
    PublishBundles({{"a", 0}, {"b", 0}});
    const std::string list = BundleCommon::UserVersionPath(),
                      file = BundleCommon::DownloadedPath("/assets/resources/b.text");
    engine::files::CreateFolder(engine::files::FolderOf(list));
    // The empty FileSize makes the list unreadable. The update has to treat it like a missing one
    // and still reach the question.
    engine::files::Write(list,
                         std::string_view("<Root><a ABName='a' RelativePath='/a' FileSize='' Build='0'/></Root>"));
    QEND::CoreEntry::gHttpDownloadMgr()->SetPause(true);
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Question));
    // A folder in the place of the list is removed.
    engine::files::Delete(list);
    // The folder has another one in it, so deleting it as if it were a file or an empty folder
    // wouldn't be enough.
    engine::files::CreateFolder(list + "/a folder");
    QEND::CoreEntry::gHttpDownloadMgr()->SetPause(false);
    Until(LastEventIs(AssetUpdateMgr::Ready));
    EXPECT_EQ(LoadText("a"), "text a");

    // Bundles that are still open would go on serving the old bytes, so they are closed before the
    // file is changed.
    AssetBundleLoadManager::Instance().ReleaseAllAssetBundle();
    std::string bytes = engine::files::ReadText(file);
    // One flipped bit leaves the length as it was, so comparing sizes doesn't reveal the damage.
    bytes[bytes.size() - 2] ^= 1;  // behind its table
    engine::files::Write(file, bytes);
    Start();
    RecordEvents();
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    AssetBundleLoadManager::Instance().UpdateBundleConfigData();
    // Stays empty until the callback has run. A load without a result gives "none", so the wait
    // below ends in that case too.
    std::string loadedText;
    // Loading with LoadAsync can wait for a bundle to be fetched again, which is what has to
    // happen to the damaged one.
    QEND::CoreEntry::gHttpDownloadMgr()->StartTask(AssetBundleLoadManager::Instance().LoadAsync(
        "b", engine::TypeOf<engine::TextAsset>(), false, [&](bool, engine::Ptr<engine::Asset> asset) {
            loadedText = asset ? asset.As<engine::TextAsset>()->Text() : "none";
        }));
    Until([&] { return !loadedText.empty(); });
    EXPECT_EQ(loadedText, "text b");
}

TEST_F(BundleUpdate, DependencyStaysOpenWhileNeeded) {
    PublishBundles({{"a", 0}, {"b", 0}});
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    ABDependsLoad bundles;
    const std::string a = "assets/resources/a.text", b = "assets/resources/b.text";
    // Opening "a" comes first, so that "b" is held as something "a" needs.
    auto needed = bundles.GetAssetBundle(a) ? bundles.GetAssetBundle(b) : nullptr;
    ASSERT_TRUE(needed);
    // "a" still needs "b", so this release must not close it, and the next call gives the same
    // bundle.
    bundles.ReleaseAssetBundle(b);
    EXPECT_EQ(bundles.GetAssetBundle(b), needed);
    bundles.ReleaseAssetBundle(a);
    // Nothing needs "b" any more once both are released, so asking for it opens it anew.
    bundles.ReleaseAssetBundle(b);
    EXPECT_NE(bundles.GetAssetBundle(b), needed);
    EXPECT_FALSE(bundles.NeedDownload(a));
    EXPECT_TRUE(bundles.NeedDownload("assets/resources/none.text"));
}

TEST_F(BundleUpdate, VersionIsReadAgainAfterTwoFailures) {
    PublishBundles({{"a", 0}});
    // The site has an address page for 2.0 alone, so 1.9 leads to a page that doesn't exist.
    pages["/Version.txt"] = {"1.9"};
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::NoServer));
    pages["/Version.txt"] = {"2.0"};
    // The first retry still uses 1.9 and fails again. After this second failure the version file
    // is read once more, and 2.0 leads to Ready.
    for (int32_t next : {AssetUpdateMgr::NoServer, AssetUpdateMgr::Ready}) {
        // The former NoServer would otherwise satisfy the wait at once.
        events.clear();
        AssetUpdateMgr::Instance().GetRemoteUrl();
        Until(LastEventIs(next));
    }
}

TEST_F(BundleUpdate, OutsidePathsAreRefused) {
    PublishBundles({{"a", 0}});
    // The end that the five rows share. It begins with the quote that closes RelativePath.
    const std::string row = "' MD5='x' FileSize='4' Build='0'/>";
    pages["/cdn/Android/ABList_Compress"] = {
        Compress("<Root><a ABName='a' RelativePath='/../../out" + row + "<b ABName='b' RelativePath='out" + row +
                 "<c ABName='1 c' RelativePath='/c" + row + "<d ABName='d' RelativePath='/out" + row +
                 "<e ABName='e' RelativePath='/out/e/f" + row + "</Root>")};
    StartUpdate();
    // The path of "e" is acceptable and is requested, but the site has no such page, so the update
    // ends with this failure.
    Until(LastEventIs(AssetUpdateMgr::DownloadFailed));
    EXPECT_THAT(asked, Contains(HasSubstr("/out/e/f")));
    // "e" needs "out" as a folder, so "d" can't have a file of that name. The rows "a" and "b",
    // whose paths end in "out" as well, are covered by the same check.
    EXPECT_THAT(asked, Not(Contains(HasSubstr("out_Compress")))) << "others lie in a folder of this name";
    EXPECT_THROW(BundleCommon::DownloadedPath("/../../out"), engine::FileError);

    Start();
    engine::files::Write(device / "packed/ConfigData/ClientSettingCfg.csv", "resversion=../out\n");
    // A resversion that contains a path isn't taken over, and the default is used.
    EXPECT_EQ(BundleCommon::ResVersion(), "0.0.0");
}

TEST_F(BundleUpdate, PackagedBundlesServeUntilNewerArrive) {
    PublishBundles({{"a", 0}, {"b", 0}});
    for (const auto& [page, reply] : pages) {
        if (!page.starts_with("/cdn/Android/")) continue;
        std::string file = device / ("packed" + page.substr(12));
        engine::files::CreateFolder(engine::files::FolderOf(file));
        engine::files::Write(file, reply.body);
    }
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    // The packaged bundles match the list of the site, so there is nothing to download and nothing
    // to ask the player.
    EXPECT_THAT(events, Not(Contains(AssetUpdateMgr::Question)));
    EXPECT_EQ(LoadText("a"), "text a");
    // The site has new bundles. All packaged ones can still be unpacked in advance.
    PublishBundles({{"a", 0}, {"b", 0}}, "new");
    events.clear();
    // Unpacks the old packaged bundles although the site has newer ones by now. The update after
    // it still has to fetch those.
    AssetUpdateMgr::Instance().DoDecompress();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    EXPECT_TRUE(engine::files::IsFile(BundleCommon::UnpackedPath("/assets/resources/b.text")));
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    // While the new bundle is damaged, the packaged one is used, until the new one has been fetched again.
    const std::string file = BundleCommon::DownloadedPath("/assets/resources/a.text"),
                      intact = engine::files::ReadText(file);
    std::string damaged = intact;
    // The length stays the same, so the damage shows only when the contents are checked.
    damaged[damaged.size() - 2] ^= 1;  // behind its table
    engine::files::Write(file, damaged);
    Start();
    RecordEvents();
    StartUpdate();
    Until(LastEventIs(AssetUpdateMgr::Ready));
    EXPECT_EQ(LoadText("a"), "text a");
    // The load above has found the damage, and the new bundle is fetched in the background.
    Until([&] { return ABFileMgr::Instance().GetABFileState("/assets/resources/a.text") == ABFileState::DOWNLOADED; });
    // The packaged bundle is still open from the last load and would be used again without this.
    AssetBundleLoadManager::Instance().ReleaseAllAssetBundle();
    EXPECT_EQ(LoadText("a"), "new a");
}

TEST_F(BundleUpdate, BundlesAreFetchedOnDemand) {
    PublishBundles({{"a", 3}, {"b", 3}});
    QEND::CoreEntry::gHttpDownloadMgr()->SetPause(true);
    StartUpdate();
    // Groups 1 and 2 are empty and end at once. The pause then holds group 3, so both bundles are
    // still missing when the load begins.
    Until(LastEventIs(3));
    std::string loadedText;
    AssetBundleLoadManager& bundles = AssetBundleLoadManager::Instance();
    bundles.UpdateBundleConfigData();
    QEND::CoreEntry::gHttpDownloadMgr()->StartTask(
        bundles.LoadAsync("a", engine::TypeOf<engine::TextAsset>(), false, [&](bool, engine::Ptr<engine::Asset> asset) {
            loadedText = asset ? asset.As<engine::TextAsset>()->Text() : "none";
        }));
    // The load gets a frame to start but can't finish behind the pause, so the callback must not
    // have run.
    runtime->Step(0);
    EXPECT_EQ(loadedText, "");
    QEND::CoreEntry::gHttpDownloadMgr()->SetPause(false);
    Until([&] { return !loadedText.empty(); });
    EXPECT_EQ(loadedText, "text a");
    Until(LastEventIs(-3));
}

TEST_F(BundleUpdate, NewestRequestIsServedFirst) {
    PublishBundles({{"a", 0}, {"b", 0}, {"c", 0}});
    auto loader = QEND::CoreEntry::gHttpDownloadMgr();
    std::vector<std::string> results;
    auto rows = *XMLTool::LoadAllABConfig(device / "list", true);
    // Shadows the site's server on purpose of the requests below: the lambda holds it by
    // reference, so a later change redirects the requests made after it.
    std::string server = address;
    auto request = [&](size_t rowIndex, const std::string& caller) {
        const std::string path = rows[rowIndex]->RelativePath + "_Compress";
        // The caller's name is captured by value, because the callback runs long after request()
        // has returned.
        loader->PushDownloadFile(server + "/cdn/Android" + path, BundleCommon::DownloadedPath(path), rows[rowIndex],
                                 [&, caller](bool success) { results.push_back(caller + (success ? "" : " fails")); });
    };
    loader->SetPause(true);
    request(0, "a");
    request(1, "b");
    request(2, "c");
    // Joins the first request for the same file and moves it to the front. Both callers are
    // answered by one transfer in the order in which they asked, followed by "c" and then "b" as
    // the oldest.
    request(0, "a again");
    loader->SetPause(false);
    Until([&] { return results.size() == 4; });
    EXPECT_THAT(results, ElementsAre("a", "a again", "c", "b"));
    // Each finished download is entered in the list on the device, and "a" has one row despite its
    // two callers.
    EXPECT_EQ(XMLTool::LoadAllABConfig(BundleCommon::UserVersionPath(), true)->size(), 3u);

    // Callers that wait when all transfers are stopped are told so. Later requests are served.
    results.clear();
    loader->SetPause(true);
    request(0, "a");
    // Comes while the request still waits behind the pause, so it is certain that "a" is stopped
    // and not already finished.
    loader->SetExit();
    loader->SetPause(false);
    Until([&] { return results.size() == 1; });
    request(1, "b");
    Until([&] { return results.size() == 2; });
    EXPECT_THAT(results, ElementsAre("a fails", "b"));

    // A dead server doesn't hold up files from another one.
    results.clear();
    loader->SetPause(true);
    request(0, "a");
    server = "http://127.0.0.1:1";
    // These are newer than "a" and therefore come first. Their failures must not count against the
    // working server: "a" is last and still succeeds.
    for (size_t rowIndex : {0, 1, 2}) request(rowIndex, "dead");
    loader->SetPause(false);
    Until([&] { return results.size() == 4; });
    EXPECT_EQ(results.back(), "a");
}

// A bundle that others need comes with the first of them at the latest.
TEST(BundleComparison, SharedBundleGetsEarliestGroup) {
    CompareThread compare;
    // "lost" has a row in the local list, but its file is gone, so the list alone must not decide.
    compare.isDownloaded = [](const AssetBundleConfig& row) { return row.ABName != "lost"; };
    compare.remoteConfigs = {MakeRow("late", "new", 3), MakeRow("packaged", "p", 0), MakeRow("own", "o", 0),
                             MakeRow("shared", "s", 5), MakeRow("early", "new", 1),  MakeRow("lost", "l", 2),
                             MakeRow("first", "f", 0),  MakeRow("untouched", "u", 0)};
    compare.localConfigs = {MakeRow("late", "old"), MakeRow("own", "o"), MakeRow("lost", "l")};
    compare.streamConfigs = {MakeRow("packaged", "p"), MakeRow("late", "new"), MakeRow("untouched", "u")};
    // The manifest's names, without the slash with which the rows' paths begin.
    auto path = [](const std::string& name) { return "assets/resources/" + name + ".text"; };
    compare.manifest = engine::New<engine::Manifest>(
        engine::Manifest::Bundles{{path("late"), {path("packaged"), path("own"), path("shared"), path("first")}},
                                  {path("early"), {path("shared")}}});
    compare.DoCompare();
    std::vector<std::string> result;
    for (const Row& row : compare.updateABConfigs) result.push_back(row->ABName + " " + std::to_string(row->Build));
    // Needed bundles come before those that need them. "packaged" moves to 3 with "late". "shared"
    // is needed in 3 and 1 and gets the smaller number instead of its own 5. "first" keeps 0,
    // which is earlier than 3. "own" is already downloaded and "untouched" is packaged and needed
    // by none, so both are left out.
    EXPECT_THAT(result, ElementsAre("packaged 3", "shared 1", "first 0", "late 3", "early 1", "lost 2"));
    // States have the order of the remote rows: 2 is "own" and 7 is "untouched".
    EXPECT_EQ(compare.states[2], ABFileState::DOWNLOADED);
    EXPECT_EQ(compare.states[7], ABFileState::STREAMEXIT);
}

// A game that quits doesn't wait for the rest of a long list.
TEST(BundleComparison, CanBeStopped) {
    std::stop_source source;
    int checkedRows = 0;
    CompareThread compare;
    // Asks for the stop during the second row, so the third one must not be checked any more.
    compare.isDownloaded = [&](const AssetBundleConfig&) { return ++checkedRows == 2 && source.request_stop(); };
    // Equal digests on both sides make the comparison ask for each row whether its file is there.
    compare.remoteConfigs = compare.localConfigs = {MakeRow("a", "1"), MakeRow("b", "1"), MakeRow("c", "1")};
    EXPECT_THROW(compare.DoCompare(source.get_token()), std::runtime_error);
    EXPECT_EQ(checkedRows, 2);
    engine::TempFolder folder;
    XMLTool::SaveABConfig(folder / "list", compare.remoteConfigs);
    // The stop has been requested already, so reading a list with the same token has to give up as
    // well.
    EXPECT_THROW(XMLTool::ReadABConfig(folder / "list", source.get_token()), std::runtime_error);
}

// Twenty times as many bundles take about twenty times as long, not four hundred times: the game goes on meanwhile.
TEST(BundleComparison, LongListsTakeLinearTime) {
    engine::TempFolder folder;
    auto ticks = [&](int count) {
        ABConfigs rows;
        engine::Manifest::Bundles bundles;
        for (int i = 0; i < count; ++i) {
            rows.push_back(MakeRow("bundle" + std::to_string(i), std::string(32, 'A'), i % 5, 100'000));
            // Naming the key is enough to enter a bundle that needs no others.
            bundles[rows.back()->RelativePath.substr(1)];
        }
        const std::string list = folder / std::to_string(count);
        // Taken after the rows have been built, so the test's own preparation isn't counted.
        // std::clock measures processor time, which other programs disturb less than the time on
        // the wall.
        const std::clock_t start = std::clock();
        XMLTool::SaveABConfig(list, rows);
        CompareThread compare;
        compare.manifest = engine::New<engine::Manifest>(std::move(bundles));
        // No bundle is there, so each row ends up in the update and the queue below gets its full
        // length.
        compare.isDownloaded = [](const AssetBundleConfig&) { return false; };
        compare.remoteConfigs = XMLTool::ReadABConfig(list);
        compare.localConfigs = XMLTool::ReadABConfig(list);
        compare.DoCompare();
        EXPECT_EQ(compare.updateABConfigs.size(), rows.size());
        auto download = engine::New<HttpDownload>();
        // Paused, so that filling the queue is measured and nothing is transferred.
        download->SetPause(true);
        for (const Row& row : compare.updateABConfigs) download->StartTask(row->RelativePath, "x", row, nullptr);
        return std::clock() - start;
    };
    // A first run whose result is dropped, so that one-time costs don't make the small measurement
    // too long.
    ticks(2'000);
    const auto few = ticks(2'000), many = ticks(40'000);
    // Linear work would give a factor of about 20 and quadratic work one of 400. The limit lies
    // between them with room for inexact clocks.
    EXPECT_LT(many, 200 * few);
}

TEST(BundleList, RowsAreSavedAndDamagedListIsReset) {
    engine::TempFolder folder;
    LogLines log;
    const std::string file = folder / "Out/ABList";
    // With true, a missing list gives no result. With false, an empty list is created, together
    // with its folder.
    EXPECT_FALSE(XMLTool::LoadAllABConfig(file, true));
    EXPECT_THAT(*XMLTool::LoadAllABConfig(file, false), IsEmpty());
    EXPECT_EQ(engine::files::ReadText(file), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Root>\n</Root>\n");
    XMLTool::SaveABConfig(file, {MakeRow("a", "1"), MakeRow("b", "2"), MakeRow("a", "3")});
    auto rows = *XMLTool::LoadAllABConfig(file, false);
    ASSERT_EQ(rows.size(), 2u);
    // Of two rows with one name the later one wins, and it also takes the later place: "b" comes
    // first, then "a" with digest 3.
    EXPECT_EQ(rows[0]->ABName + rows[1]->ABName + rows[1]->MD5Value, "ba3");
    // The name of a bundle becomes the name of an element, which can't contain a space. That row
    // is left out, and "c" joins the two that are there.
    XMLTool::SaveABConfig(file, {MakeRow("no name", "1"), MakeRow("c", "1")});
    EXPECT_EQ(XMLTool::LoadAllABConfig(file, false)->size(), 3u);
    engine::files::Write(file,
                         "<Root><a ABName='a' RelativePath='/a' FileSize='9223372036854775807' Build='0'/></Root>");
    // The largest 64-bit number would overflow as soon as another size is added, so sizes read
    // from a list have to stay below 2 to the power of 40.
    EXPECT_LT((*XMLTool::LoadAllABConfig(file, false))[0]->FileSize, int64_t{1} << 40) << "it is added to others";
    engine::files::Write(file, "<Root><a");
    // The broken list is replaced by an empty one, and the log is the only trace of what happened.
    EXPECT_THAT(*XMLTool::LoadAllABConfig(file, false), IsEmpty());
    EXPECT_THAT(log.Take(), Contains(HasSubstr("Read xml error")));
}

}  // namespace
}  // namespace Bundle
