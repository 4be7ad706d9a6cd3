// The way from the first scene to the game's start, against a web site on this machine that can be broken at will.
#include <event2/event.h>
#include <gmock/gmock.h>

#include <filesystem>

#include "Listener.h"
#include "LogLines.h"
#include "SmallSite.h"
#include "config/ClientSetting.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Util.h"
#include "engine/base/Find.h"
#include "engine/codec/Md5.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/Preferences.h"
#include "engine/io/TempFolder.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/text/Format.h"
#include "engine/ui/Button.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/Text.h"
#include "net/msg/Login.h"
#include "packer/Packer.h"
#include "platform/SDKMgr.h"
#include "res/Downloads.h"
#include "res/FileHelper.h"
#include "res/LoadModule.h"
#include "session/Account.h"
#include "types.h"
#include "ui/UIEventListener.h"
#include "update/AssetUpdateMgr.h"
#include "update/AssetUpdateUI.h"
#include "update/BackUpdate.h"
#include "update/CVersionManager.h"
#include "update/Packages.h"
#include "update/Transfer.h"
#include "update/WinUpdate.h"
#include "update/ZipMgr.h"
#include "web/WebSite.h"
#include "web/ZipFile.h"

namespace QEND {
namespace {

using sample::HttpReply;
using sample::HttpRequest;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using State = EVersionState;

// Runs the whole program in this process against an HTTP server on the loopback address and
// watches it from outside. Install() lays the packed program on a temporary device, a test then
// changes settings or pages, and StartProgram() writes the settings and loads the first scene.
// RunUntil() drives the network and the runtime together until a condition holds. What happened is
// gathered in states, tips and requestedFiles; what stays is read from the device's folders. A
// second StartProgram() on the same device shows what the program remembers.
class Update : public testing::Test {
protected:
    // The body runs after all members are built, so Install() can already use the server's
    // address. Nothing is started yet, which leaves the test time to change settings, pages or
    // files.
    Update() { Install(); }
    // The runtime goes first. Members are destroyed from the last to the first, so without this
    // states, tips and updater would be gone while the runtime still lived, and the handlers added
    // in StartProgram() write to them.
    ~Update() override { runtime.reset(); }

    // Packs the content on the first call only: both variables are static, so later calls return
    // the same path and each test copies from there. The folder is static too, since the packed
    // files must outlive the test that made them.
    static const std::string& PackedContent() {
        static engine::TempFolder folder;
        static const std::string packed = [] {
            namespace fs = std::filesystem;
            const fs::path from = "sample/content", to = folder.Path() + "/content";
            // Only these three folders come from the sample content. The scenes and the template
            // below are written in place and hold just what the tests look for.
            for (const char* path : {"UI/Prefabs/VersionUpdate", "Data/Localization", "Resources/UI"}) {
                fs::create_directories(to / path);
                fs::copy(from / path, to / path, fs::copy_options::recursive);
            }
            // The only object carries CVersionManager, so loading this scene is enough to begin
            // the update.
            engine::files::Write((to / "Resources/Start.scene").string(),
                                 R"({"objects": [{"name": "Update", "components": [{"class": "CVersionManager"}]}]})");
            // An empty scene will do: the tests only ask whether it is the active one, which is
            // their sign that the game has begun.
            engine::files::Write((to / "Resources/Init.scene").string(), R"({"objects": []})");
            engine::files::Write((to / "Resources/AssetUpdate.scene").string(),
                                 R"({"objects": [{"components": [{"class": "LoadAssetUpdateRoot"}]}]})");
            // Used by HighLevelRoleWaitsForAllPackages, which finds "PageRoleSelect/Start" and
            // "BackUpdate" by these names. Renaming a child here breaks its lookups.
            engine::files::Write((to / "Resources/Roles.template").string(), R"({"rect": {}, "children": [
                {"name": "PageRoleSelect", "rect": {}, "children": [{"name": "Start", "rect": {}}]},
                {"name": "BackUpdate", "rect": {}, "components": [{"class": "BackUpdate"}], "children": [
                    {"name": "Slider", "rect": {}, "components": [{"class": "ProgressBar"}], "children": [
                        {"name": "updatePro", "rect": {}, "components": [{"class": "Text"}]}]},
                    {"name": "Tip", "rect": {}, "components": [{"class": "Text"}]}]}]})");
            // Errors and hints both fail the test, but the path is returned in either case, as
            // EXPECT doesn't leave the function.
            auto result = packer::Pack(to.string(), folder / "packed", &AddGameTypes);
            EXPECT_THAT(result.errors, testing::IsEmpty());
            EXPECT_THAT(result.hints, testing::IsEmpty());
            return folder / "packed";
        }();
        return packed;
    }

    // Puts the program on an empty device, as it is sold.
    void Install() {
        // The downloads lie below "packed" as well (DirVersion, SubPackage, DirUpdate, DirReady),
        // so this removes them together with the program. The rest of the device, such as
        // "player", stays.
        std::filesystem::remove_all(device / "packed");
        std::filesystem::copy(PackedContent(), device / "packed", std::filesystem::copy_options::recursive);
        std::filesystem::create_directories(device / "packed/ConfigData");
        // The program is 1.5 with content 1000, while the site offers content 1001: without
        // further changes a start has exactly one content update to fetch. Changes that a test
        // made to the settings are lost here.
        settings = {{"Domain", address},      {"ResUpdateCdnUrl", address + "/cdn/"},
                    {"ChannelName", "shop"},  {"ResUpdateHostUrl", address + "/second/"},
                    {"version", "1.5"},       {"resversion", "1000"},
                    {"SubPackageType", "1"},  {"thirdPartyComponent", "0"},
                    {"languages", "English"}, {"RootUrl", address + "/"}};
    }
    // Starts the program anew on the same device.
    void StartProgram() {
        // Writes one "key=value" line for each setting. A later change to the map has no effect
        // before the next start; a running program is changed through ClientSetting instead.
        std::string text;
        for (const auto& [key, value] : settings) text += key + "=" + value + "\n";
        engine::files::Write(device / "packed/ConfigData/ClientSettingCfg.csv", text);
        // Ends the old runtime before the new one is built. The assignment alone would build the
        // new one first and have both alive for a moment.
        runtime.reset();
        runtime = std::make_unique<engine::Runtime>();
        AddGameTypes(runtime->Types());
        // Folders and network are set before the scene is loaded, so that the update finds this
        // device from its first step on.
        engine::Shared<engine::Folders>() = FoldersOn(device);
        engine::Shared<engine::Device>().network = engine::Reachability::Local;
        // These two cover the current run only. requestedFiles is not cleared, so a test that
        // counts requests over several starts has to clear it itself.
        states.clear();
        tips.clear();
        // A failed ASSERT leaves only this function. The test itself goes on unless it wraps the
        // call in ASSERT_NO_FATAL_FAILURE.
        ASSERT_TRUE(engine::Shared<engine::Scenes>().Load("Start"));
        runtime->Step(0);
        updater = CVersionManager::Instance();
        ASSERT_TRUE(updater);
        // Equal states in a row are stored once, so repeated progress events don't lengthen the
        // list. A state that returns after another one is stored again: PackageUpdating appears
        // twice when two packages come one after the other.
        updater->OnVersionProgressEvent->Add([this](VersionProgressEvent* event) {
            if (states.empty() || states.back() != event->state) states.push_back(event->state);
        });
        // Errors without a text leave no entry, so an empty list of tips doesn't prove that
        // nothing failed. HasFailed() tells that.
        updater->OnVersionErrorEvent->Add([this] {
            if (!updater->strErrorTip().empty()) tips.push_back(updater->strErrorTip());
        });
    }

    // Steps the event loop and the runtime in turn until done() is true, and prints the log when
    // StepUntil gives up. The server hangs on the same loop, so it answers only while this runs:
    // code that blocks this thread for an answer would wait for itself.
    template <class F>
    void RunUntil(F&& done) {
        ASSERT_TRUE(StepUntil(loop.get(), *runtime, done)) << testing::PrintToString(log.Take());
    }
    // Both conditions are needed. The scene changes as soon as the packages for the login are
    // there, while others may still be on their way.
    void RunUntilInGame() {
        RunUntil([&] { return runtime->ActiveScene() == "Init" && updater->IsAllSubPackageDownloaded(); });
    }
    void RunUntilFailed() {
        RunUntil([&] { return updater->HasFailed(); });
    }

    // Returns null only when the window isn't open. The path below "UpdateUI/" must name an
    // existing part, since the child that is found is used at once.
    engine::SceneObject* WindowPart(const std::string& path) {
        auto* window = runtime->FindComponent<WinUpdate>();
        return window ? &window->GetTransform().FindChild("UpdateUI/" + path)->Owner() : nullptr;
    }
    // Checks first that the button can be seen, with all its parents, so a test can't press what a
    // player couldn't.
    void PressButton(const std::string& button) {
        auto* object = WindowPart("TipWindow/Frame/" + button);
        ASSERT_TRUE(object && object->ActiveInHierarchy()) << button;
        object->GetComponent<engine::Button>()->onClick->Invoke();
    }
    // Gives "none" when there is no such file, also when a folder has that name. Tests can thus
    // compare with a plain text whether the file exists or not.
    std::string ReadInstalledFile(const std::string& file) {
        std::string path = device / ("packed/" + file);
        return engine::files::IsFile(path) ? engine::files::ReadText(path) : "none";
    }

    // The order of the members counts: the server's handler needs loop, site and pages, and
    // address needs the server's port.
    engine::TempFolder device;
    LogLines log;
    std::unique_ptr<event_base, void (*)(event_base*)> loop{event_base_new(), event_base_free};
    sample::WebSite site{"sample/web/data"};
    std::map<std::string, HttpReply> pages;  // in place of the site's own, by the last part of the address
    // The last part of each requested path, in the order of arrival: "/cdn/shop/package_1.zip" is
    // kept as "package_1.zip". Repeated requests are kept as well, so tests can count attempts.
    std::vector<std::string> requestedFiles;
    // Port 0 lets the system choose a free one, so tests that run side by side don't collide. The
    // handler reads site, pages and address anew for each request, which is why a test can break
    // or mend a page while the program runs.
    sample::HttpServer server{loop.get(), "127.0.0.1", 0, [this](const HttpRequest& request) {
                                  std::string name = request.path.substr(request.path.rfind('/') + 1);
                                  requestedFiles.push_back(name);
                                  return engine::Lookup(pages, name, site.Answer(request, address));
                              }};
    // Must stay behind server, as the port is only known once that is listening.
    const std::string address = "http://127.0.0.1:" + std::to_string(server.Port());
    std::map<std::string, std::string> settings;
    // Null until StartProgram(), and replaced by each further call.
    std::unique_ptr<engine::Runtime> runtime;
    // Belongs to the current run. Handlers that a test adds to it must be added again after
    // another StartProgram().
    engine::Ref<CVersionManager> updater;
    std::vector<State> states;
    std::vector<std::string> tips;
};

TEST_F(Update, NewContentAndPackagesArriveOnce) {
    StartProgram();
    RunUntilInGame();
    // The content comes first, then the package for the login. PackageUpdateSuccess lies between
    // the two packages because the game may start there; the second one arrives afterwards and
    // ends with AllPackageDownloaded.
    EXPECT_THAT(states, ElementsAre(State::ResUpdating, State::ResUpdateSuccess, State::ResExtractSuccess,
                                    State::PackageUpdating, State::PackageExtracting, State::PackageExtractSuccess,
                                    State::PackageUpdateSuccess, State::PackageUpdating, State::PackageExtracting,
                                    State::PackageExtractSuccess, State::AllPackageDownloaded));
    // Each() also accepts an empty list, which is the usual case.
    EXPECT_THAT(tips, testing::Each(testing::StartsWith("Waiting for"))) << "only a slow machine says anything";
    EXPECT_EQ(ReadInstalledFile("DirVersion/resversion.ver"), "1.5,1001");
    EXPECT_THAT(ReadInstalledFile("DirVersion/News/1001.txt"), HasSubstr("1001"));
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/login.txt"), HasSubstr("before the login"));
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/later.txt"), HasSubstr("while the game ran"));
    // A row holds the package's id, its type and its address. Type 1 is needed before the login,
    // type 2 comes while the game runs.
    EXPECT_EQ(ReadInstalledFile("SubPackage/LoadedPackages.ver"),
              "1,1," + address + "/cdn/shop/package_1.zip\n2,2," + address + "/cdn/shop/package_2.zip\n");
    // The list must match completely, so a leftover archive or a half-written file in the folder
    // would fail here.
    EXPECT_THAT(engine::files::List(device / "packed/SubPackage"),
                ElementsAre("Digests.ver", "LoadedPackages.ver", "News", "package_1.files", "package_2.files"));
    EXPECT_FALSE(engine::files::Exists(device / "packed/DirUpdate"));
    EXPECT_TRUE(LoadModule::Instance());
    EXPECT_FALSE(runtime->FindComponent<WinUpdate>());

    // Second start on the same device: everything was recorded, so the states go straight to
    // success and no archive is requested.
    requestedFiles.clear();
    StartProgram();
    RunUntilInGame();
    EXPECT_THAT(states, ElementsAre(State::ResUpdateSuccess, State::PackageUpdateSuccess, State::AllPackageDownloaded));
    EXPECT_THAT(requestedFiles, Not(Contains(HasSubstr(".zip"))));
}

// The player is told of every failure during the update, and "Sure" goes on once it works again.
TEST_F(Update, EveryFailureCanBeRetried) {
    // One page to break, the answer it gives instead, and the text that the player must then see.
    struct Row {
        const char* page;
        HttpReply reply;
        std::string tip;  // what the window says
    };
    // The number at the end tells the causes apart. For GetClientVersion.php these are a failed
    // request (102), an answer that is no JSON (103), one without "res" (104) and a Status of "3"
    // (105).
    const std::string code =
        "The server could not be reached. Is the game that hosts it running? If so, try again. Code: ";
    // The rows follow the order of the update: scripts, version, content, list of packages,
    // package. The archive that announces 1000000 bytes and sends 5 stands for a connection that
    // breaks off; "no archive" arrives whole and fails only when it is unpacked.
    const Row rows[] = {
        {"GetClientVersion.php", {.status = 500}, code + "102"},
        {"GetClientVersion.php", {"<html>"}, code + "103"},
        {"GetClientVersion.php", {R"({"Status": 0})"}, code + "104"},
        {"GetClientVersion.php", {R"({"Status": "3", "res": 0})"}, code + "105"},
        {"GetApiUrl.php", {"[]"}, code + "603"},
        {"ReviewVersion.php", {.status = 404}, code + "2"},
        {"MaxResVersion.txt", {"1.5"}, "The download failed"},
        {"ResVersion1001.xml", {.status = 404}, "The download failed"},
        {"downinfo.xml", {"<info/>"}, "The download failed"},
        {"resources_1001.zip", {.status = 404}, "The download failed"},
        {"resources_1001.zip", {.body = "short", .announcedLength = 1000000}, "The download failed"},
        {"resources_1001.zip", {"no archive"}, "The update could not be unpacked"},
        {"pack_download.xml", {"<packages>"}, "The list of packages could not be read"},
        {"pack_download.xml",
         {R"(<l><pack id="1" type="1"/><pack id="1" type="2"/></l>)"},
         "The list of packages could not be read"},
        {"pack_download.xml", {.status = 503}, "The list of packages could not be read"},
        {"pack_download.xml", {"<HTML><body/></HTML>"}, "The list of packages could not be read"},
        {"pack_download.xml", {"<html>Log in</html>"}, "The list of packages could not be read"},
        {"package_1.zip", {"no archive"}, "The download failed"},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(std::string(row.page) + " " + std::to_string(row.reply.status) + " " + row.reply.body);
        // The row before has left an updated device, on which most of these pages would not be
        // needed any more. Without a new installation the failure might never come.
        Install();
        pages = {{row.page, row.reply}};
        StartProgram();
        // Ends the test when the failure doesn't come. The next line would otherwise use a window
        // that may not be there.
        ASSERT_NO_FATAL_FAILURE(RunUntilFailed());
        EXPECT_EQ(WindowPart("TipWindow/Frame/Desc")->GetComponent<engine::Text>()->GetText(), row.tip);
        EXPECT_EQ(runtime->ActiveScene(), "Start");
        // Half-unpacked content must not stay behind, where a later attempt could mistake it for
        // its own.
        EXPECT_FALSE(engine::files::Exists(device / "packed/DirUpdate/unpacked"));
        // The site is mended before the button is pressed, so the retry itself meets no further
        // failure.
        pages.clear();
        PressButton("Sure");
        ASSERT_NO_FATAL_FAILURE(RunUntilInGame());
        EXPECT_EQ(ReadInstalledFile("DirVersion/resversion.ver"), "1.5,1001");
    }
}

TEST_F(Update, FailingWebScriptIsRequestedFourTimes) {
    pages["GetClientVersion.php"] = {.status = 500};
    StartProgram();
    RunUntilFailed();
    // One request and three repetitions. As the list must match completely, this also shows that
    // nothing else is asked for before this script has answered.
    EXPECT_THAT(requestedFiles, ElementsAre("GetClientVersion.php", "GetClientVersion.php", "GetClientVersion.php",
                                            "GetClientVersion.php"));
    EXPECT_THAT(testing::PrintToString(log.Take()), Not(HasSubstr(engine::Shared<engine::Device>().uniqueId)))
        << "the device's id stays out of the log";
}

TEST_F(Update, InvalidServerValuesAreReportedAndSkipped) {
    // Unlike the failures in the table above, these answers are well-formed and have a good
    // status; only the value is unusable. The program reports each with its number and goes on as
    // if there were none.
    pages["GetClientVersion.php"] = {R"({"Status": 0, "res": "many"})"};
    pages["ReviewVersion.php"] = {R"({"Status": 0, "ReviewVersion": ""})"};
    StartProgram();
    RunUntilInGame();
    // On a slow machine the game also tells for whom it waits.
    std::erase_if(tips, [](const std::string& tip) { return tip.starts_with("Waiting for"); });
    EXPECT_THAT(tips, ElementsAre(HasSubstr("107"), HasSubstr("6")));
    EXPECT_EQ(ReadInstalledFile("DirVersion/resversion.ver"), "1.5,1001");
}

TEST_F(Update, MissingNetworkStopsUpdateUntilRetry) {
    // This name leads to no site here. The test replaces it below, while the program is running.
    settings["ResUpdateCdnUrl"] = "http://content.example/";
    StartProgram();
    // Has to follow StartProgram(), which sets the network to Local. The update has made a single
    // step by then.
    engine::Shared<engine::Device>().network = engine::Reachability::None;
    RunUntilFailed();
    EXPECT_THAT(states, ElementsAre(State::NoInternet));
    // Without a network there is nothing to choose, so the window offers only "Sure".
    EXPECT_FALSE(WindowPart("TipWindow/Frame/Cancel")->ActiveSelf());
    // The device still reports no network; only the address changes and now leads to this machine.
    // The update is expected to get through all the same.
    ClientSetting::Instance().ReloadClientBackstage("ResUpdateCdnUrl=" + address + "/cdn/");
    PressButton("Sure");
    RunUntilInGame();
}

TEST_F(Update, PublishedVersionSelectsContentOrProgram) {
    // "newest" is the published program and content, "limit" the highest content allowed by
    // GetClientVersion.php (0 for no limit), and "installed" the version file found on the device,
    // where an empty text means that there is none.
    struct Row {
        const char *newest, *limit, *installed;
        std::string outcome;  // the version of the content, or the address of a newer program
    };
    // The program is 1.5 with content 1000. A published 1.6 or 2.0 asks for a new program, a
    // published 1.4 doesn't. Content 1001 is skipped when the limit is 1000, and 900 is older than
    // what the program brought. Content 1001 that was installed under 1.4 doesn't count and is
    // fetched again, and so is an installed 999. "none" means that no version file was written.
    const Row rows[] = {
        {"1.5,1001", "0", "", "1001"},
        {"1.4,1001\r\n", "0", "", "1001"},
        {"1.6,1001", "0", "", "new"},
        {"2.0,1001", "0", "", "new"},
        {"1.5,1001", "1000", "", "none"},
        {"1.5,900", "0", "", "none"},
        {"1.5,1001", "0", "1.5,1001", "1.5,1001"},
        {"1.5,1001", "0", "1.4,1001", "1001"},
        {"1.5,1001", "0", "1.5,999", "1001"},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(std::string(row.newest) + " " + row.limit + " " + row.installed);
        Install();
        if (*row.installed) {
            engine::files::CreateFolder(device / "packed/DirVersion");
            engine::files::Write(device / "packed/DirVersion/resversion.ver", std::string_view(row.installed));
        }
        // The line end behind the address must be cut off: the test expects the bare address to be
        // opened.
        pages = {{"MaxResVersion.txt", {row.newest}},
                 {"apkUrl.txt", {"https://shop.example/new\n"}},
                 {"GetClientVersion.php", {std::string(R"({"Status": 0, "res": )") + row.limit + "}"}}};
        StartProgram();
        if (row.outcome == "new") {
            RunUntil([&] { return !states.empty() && states.back() == State::ApkUpdate; });
            std::string opened;
            // Takes the address in place of opening it. The variable lives for this row only,
            // which is enough as the next start replaces the runtime.
            engine::Shared<engine::Device>().showAddress = [&](const std::string& url) { opened = url; };
            PressButton("Ok");
            EXPECT_EQ(opened, "https://shop.example/new");
            // The program stays open once the page for the new one is shown. When there is nothing
            // to open it ends, as OnlyWebAddressesAreOpened shows.
            EXPECT_FALSE(runtime->Ended());
            continue;
        }
        RunUntilInGame();
        // EndsWith lets a row name the content alone, such as "1001" for "1.5,1001". A missing
        // file reads as "none" and fits the rows with that outcome.
        EXPECT_THAT(ReadInstalledFile("DirVersion/resversion.ver"), testing::EndsWith(row.outcome));
    }
}

TEST_F(Update, OnlyWebAddressesAreOpened) {
    pages["MaxResVersion.txt"] = {"1.6,1001"};
    // An address that the device could open, but that is no web address.
    pages["apkUrl.txt"] = {"file:///etc/passwd"};
    StartProgram();
    RunUntil([&] { return !states.empty() && states.back() == State::ApkUpdate; });
    bool opened = false;
    engine::Shared<engine::Device>().showAddress = [&](const std::string&) { opened = true; };
    PressButton("Ok");
    EXPECT_FALSE(opened);
    // The end takes effect in a step of the runtime, not while the button is being pressed.
    runtime->Step(0.05);
    EXPECT_TRUE(runtime->Ended());
}

TEST_F(Update, InterruptedInstallationIsFinished) {
    // The state after a stop between unpacking and installing: the new content is complete in
    // DirReady but not yet moved to DirVersion.
    engine::files::CreateFolder(device / "packed/DirReady/News");
    engine::files::Write(device / "packed/DirReady/News/rest.txt", "rest");
    // This file marks the folder as complete. Without it the content counts as half done and is
    // thrown away, as with "Half" in the next test.
    engine::files::Write(device / "packed/DirReady/resversion.ver", "1.5,1001");
    StartProgram();
    RunUntilInGame();
    EXPECT_EQ(ReadInstalledFile("DirVersion/News/rest.txt"), "rest");
    EXPECT_EQ(states.front(), State::ResUpdateSuccess) << "nothing is fetched again";
}

// Files replace folders of the same name, and folders replace files.
TEST_F(Update, FilesAndFoldersReplaceEachOther) {
    // A folder with a file in it stands where the new content has a file, so it can't be replaced
    // by simply writing or by deleting an empty folder.
    engine::files::CreateFolder(device / "packed/DirVersion/News/1001.txt");
    engine::files::Write(device / "packed/DirVersion/News/1001.txt/old", "old");
    // One version behind the site, so that the content is really fetched and meets the folder
    // above.
    engine::files::Write(device / "packed/DirVersion/resversion.ver", "1.5,1000");
    // Folders also take the places of the records and of the archive that the program writes
    // itself.
    for (const char* record : {"LoadedPackages.ver", "package_1.files", "package_1.pkg"})
        engine::files::CreateFolder(device / (std::string("packed/SubPackage/") + record + "/x"));
    engine::files::Write(device / "packed/SubPackage/Digests.ver", "1.5\n");  // else the whole folder is deleted first
    // The reverse case: package_1 needs a folder of this name for login.txt.
    engine::files::Write(device / "packed/SubPackage/News", "a file");
    // DirReady without a version file is the remainder of an unfinished installation, and
    // "unpacked" that of an unfinished unpacking. Both must be gone at the end.
    engine::files::CreateFolder(device / "packed/DirReady/Half");
    engine::files::CreateFolder(device / "packed/DirUpdate/unpacked");
    StartProgram();
    RunUntilInGame();
    EXPECT_THAT(ReadInstalledFile("DirVersion/News/1001.txt"), HasSubstr("1001"));
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/login.txt"), HasSubstr("before the login"));
    EXPECT_FALSE(engine::files::Exists(device / "packed/DirUpdate"));
    EXPECT_FALSE(engine::files::Exists(device / "packed/DirReady"));
}

// A world's packages may have the same numbers as those of the site. The folders of packages that it no longer has are
// ignored.
TEST_F(Update, WorldPackagesOverrideSitePackages) {
    const engine::TempFolder world;
    // The number before the dash is the package's id: "01-winter" becomes package 1 and takes the
    // place of the site's own package 1.
    engine::files::CreateFolder(world / "01-winter");
    engine::files::Write(world / "01-winter/winter.txt", "snow");
    // Holds folders but no file, so it must not turn into a package 3.
    engine::files::CreateFolder(world / "3-gone/World_Bundles/scenes");
    // The handler refers to the member, so the next request is already answered by the new site.
    site = sample::WebSite("sample/web/data", world.Path());
    StartProgram();
    RunUntilInGame();
    EXPECT_EQ(ReadInstalledFile("SubPackage/winter.txt"), "snow");
    // Package 1 now has type 2, unlike that of the site, and there are only two rows: "3-gone" was
    // ignored.
    EXPECT_EQ(ReadInstalledFile("SubPackage/LoadedPackages.ver"),
              "1,2," + address + "/cdn/shop/package_1.zip\n2,2," + address + "/cdn/shop/package_2.zip\n");
}

TEST_F(Update, DeletedFilesAreFetchedAgain) {
    StartProgram();
    RunUntilInGame();
    // The file is named in package_1.files, so its absence is noticed at the next start although
    // LoadedPackages.ver still lists the package.
    engine::files::Delete(device / "packed/SubPackage/News/login.txt");
    requestedFiles.clear();
    StartProgram();
    RunUntilInGame();
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/login.txt"), HasSubstr("before the login"));
    // Only the package that lacks a file is fetched; the other one and the content are left alone.
    EXPECT_THAT(requestedFiles, AllOf(Not(Contains("package_2.zip")), Not(Contains("resources_1001.zip"))));
    engine::files::Write(device / "packed/outside", "text");
    // One line leads out of the folder and the other names a file that doesn't exist. The missing
    // file makes the program discard the package and delete what the list names, which must not
    // reach "outside".
    engine::files::Write(device / "packed/SubPackage/package_1.files", "/../outside\n/missing\n");
    engine::files::Delete(device / "packed/DirVersion/News/1001.txt");
    StartProgram();
    RunUntilInGame();
    EXPECT_EQ(ReadInstalledFile("outside"), "text") << "a damaged list deletes nothing outside of its folder";
    EXPECT_THAT(ReadInstalledFile("DirVersion/News/1001.txt"), HasSubstr("1001"));

    // The version and the row of the package are still recorded here, but without the lists nobody
    // can check whether the files are complete. Both archives are therefore fetched again.
    for (const char* list : {"SubPackage/package_1.files", "DirVersion/Files.ver"})
        engine::files::Delete(device / (std::string("packed/") + list));
    requestedFiles.clear();
    StartProgram();
    RunUntilInGame();
    EXPECT_THAT(requestedFiles, AllOf(Contains("package_1.zip"), Contains("resources_1001.zip")))
        << "nobody knows what they have brought";
}

TEST_F(Update, UnexpectedErrorCanBeRetried) {
    // The address is that of the real archive; only the name ".." can't serve for a file. The
    // failure is none of those with a text of their own, and "Sure" must still work after it.
    pages["downinfo.xml"] = {"<info><mode><packet>" + address +
                             "/cdn/shop/resources_1001.zip</packet><packetname>..</packetname></mode></info>"};
    StartProgram();
    RunUntilFailed();
    pages.clear();
    PressButton("Sure");
    RunUntilInGame();
}

// The window is damaged in both places for downloads, while the program's own copy is intact. The
// update needs this very window to speak to the player, so it has to fall back on the packaged
// one.
TEST_F(Update, DamagedDownloadDoesNotHidePackagedFile) {
    StartProgram();
    RunUntilInGame();
    const std::string window =
        "UI_Bundles/" + FileHelper::CheckBundleName("UI/Prefabs/VersionUpdate/VersionUpdatePanel");
    std::vector<uint8_t> bytes = engine::files::ReadBytes(device / ("packed/" + window));
    // Guards the index below, which counts back from the end.
    ASSERT_GT(bytes.size(), 100u);
    // One bit changes and the length stays the same, so comparing sizes wouldn't find the damage.
    bytes[bytes.size() - 50] ^= 1;  // far behind its table
    for (const char* place : {"DirVersion/", "SubPackage/"}) {
        std::string file = device / (std::string("packed/") + place + window);
        engine::files::CreateFolder(engine::files::FolderOf(file));
        engine::files::Write(file, bytes);
    }
    requestedFiles.clear();
    StartProgram();
    RunUntilInGame();
    // Where a damaged file was found, the download it belongs to is no longer trusted as a whole:
    // both the content and the login package come anew.
    EXPECT_THAT(requestedFiles, AllOf(Contains("resources_1001.zip"), Contains("package_1.zip")));
    EXPECT_EQ(ReadInstalledFile("DirVersion/resversion.ver"), "1.5,1001");
}

TEST_F(Update, WindowNamesUnresponsiveServer) {
    // Nobody calls Accept() on it, so a request to it gets no answer and no error either.
    const Listener silent;
    std::string host = "127.0.0.1:" + std::to_string(silent.port);
    settings["Domain"] = "http://" + host;
    StartProgram();
    RunUntil([&] { return !tips.empty(); });
    // The tip ends with host and port, so the player learns which server is slow. Waiting alone is
    // no failure yet.
    EXPECT_THAT(tips, ElementsAre(testing::EndsWith(host)));
    EXPECT_FALSE(updater->HasFailed());
}

TEST_F(Update, OverlongServerAnswerIsRefused) {
    // 5 MiB of spaces in front of a valid answer. JSON allows leading spaces, so the length is the
    // only reason to refuse it, and it is reported like a failed request.
    pages["GetClientVersion.php"] = {std::string(5 << 20, ' ') + R"({"Status": 0, "res": 0})"};
    StartProgram();
    RunUntilFailed();
    EXPECT_THAT(tips, Contains(HasSubstr("102")));
}

TEST_F(Update, RetryReadsPackageListAgain) {
    // The digest can't match the package, so the first try must fail. If the retry kept this list
    // in memory, it would fail for ever, although the site is right again.
    pages["pack_download.xml"] = {R"(<l><pack id="1" type="1" url="package_1.zip" md5="of an old one"/></l>)"};
    StartProgram();
    RunUntilFailed();
    pages.clear();
    PressButton("Sure");
    RunUntilInGame();
}

// A package that is found damaged while another one arrives is fetched again.
TEST_F(Update, DamagedPackageIsFetchedAgain) {
    StartProgram();
    // At this point the login package is installed and the other one is still to come, which is
    // the moment this test needs.
    RunUntil([&] { return runtime->ActiveScene() != "Start"; });
    // No package has brought this bundle, so no list tells where it belongs.
    const std::string bundle = "UI_Bundles/ui/prefabs/extra.content";
    engine::files::CreateFolder(device / "packed/SubPackage/UI_Bundles/ui/prefabs");
    engine::files::Write(device / ("packed/SubPackage/" + bundle), "no bundle");
    // The check that always returns false declares the file damaged, whatever it contains.
    Downloads::Instance().FindFileDeletingDamaged(bundle, [](const std::string&) { return false; });
    RunUntilInGame();
    EXPECT_THAT(ReadInstalledFile("SubPackage/LoadedPackages.ver"), AllOf(HasSubstr("1,1,"), HasSubstr("2,2,")));
    // Once before the login and once more after the damage was found.
    EXPECT_EQ(std::ranges::count(requestedFiles, "package_1.zip"), 2);
    // This file does belong to package 1, so the row of that package goes at once and the other
    // one stays.
    Downloads::Instance().FindFileDeletingDamaged("News/login.txt", [](const std::string&) { return false; });
    EXPECT_THAT(ReadInstalledFile("SubPackage/LoadedPackages.ver"), AllOf(Not(HasSubstr("1,1,")), HasSubstr("2,2,")));
    EXPECT_TRUE(updater->IsOnItsWay("Scenes/login")) << "whoever needs it now waits for it";
    // Shared, since the handler stays with the updater after the test's own variables are gone. It
    // begins with -1, so a state that never came can't pass for a progress.
    auto unpacked = std::make_shared<int32_t>(-1);
    updater->OnVersionProgressEvent->Add([=, this](VersionProgressEvent* event) {
        if (event->state == State::PackageExtracting) *unpacked = updater->PackageProgress();
    });
    RunUntil([&] { return !updater->IsFetchingPackages(); });
    EXPECT_EQ(*unpacked, 100) << "all of it is here by then";
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/login.txt"), HasSubstr("before the login"));
}

TEST_F(Update, NewProgramIgnoresOldDownloads) {
    StartProgram();
    RunUntilInGame();
    const std::string window =
        "UI_Bundles/" + FileHelper::CheckBundleName("UI/Prefabs/VersionUpdate/VersionUpdatePanel");
    const std::string old = device / ("packed/DirVersion/" + window);
    engine::files::CreateFolder(engine::files::FolderOf(old));
    // An intact copy, as an older program may have downloaded it. It must be ignored because of
    // its version, not because of any damage.
    engine::files::Copy(device / ("packed/" + window), old);
    settings["version"] = "1.6";
    settings["resversion"] = "1001";
    requestedFiles.clear();
    StartProgram();
    // Asked after the first step only, before the update is through: the old copy must not be
    // found even while it still exists. substr(11) cuts off "UI_Bundles/".
    EXPECT_EQ(FileHelper::SearchFilePath("UI_Bundles", window.substr(11)), device / ("packed/" + window));
    RunUntilInGame();
    EXPECT_FALSE(engine::files::Exists(old));
    EXPECT_THAT(requestedFiles, Contains("package_1.zip"));

    // The program is the same, but the list has another package with the old id.
    pages["pack_download.xml"] = {R"(<l><pack id="2" type="2" url="package_new.zip" md5="new"/></l>)"};
    requestedFiles.clear();
    StartProgram();
    // Only the request matters, as no such archive is offered here.
    RunUntil([&] { return std::ranges::count(requestedFiles, "package_new.zip") > 0; });
}

// A new program fetches its packages again, although the old content was found damaged and half of the packages' files
// are deleted already.
TEST_F(Update, NewProgramFetchesPackagesAgain) {
    StartProgram();
    RunUntilInGame();
    // Declares the content damaged before the new program starts, so that the old content and the
    // old packages are both in doubt at the same time.
    Downloads::Instance().FindFileDeletingDamaged("News/1001.txt", [](const std::string&) { return false; });
    engine::files::Write(device / "packed/DirVersion/News/old.txt", "old");
    for (const char* gone : {"Digests.ver", "package_1.files", "package_2.files", "News/login.txt"})
        engine::files::Delete(device / (std::string("packed/SubPackage/") + gone));
    settings["version"] = "1.6";
    // Content 1000 is what the program already has, so no new content comes to replace the old.
    // The old file must be removed without that.
    pages["MaxResVersion.txt"] = {"1.6,1000"};
    StartProgram();
    RunUntilInGame();
    EXPECT_EQ(ReadInstalledFile("DirVersion/News/old.txt"), "none");
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/login.txt"), HasSubstr("before the login"));
}

// The files of a package that is no longer listed are deleted: the program brings them along now, and the old copies
// would hide them.
TEST_F(Update, UnlistedPackageIsDeleted) {
    StartProgram();
    RunUntilInGame();
    // Asks the site directly, without a request over the network, so the list has the right
    // addresses and digests and requestedFiles stays as it is.
    std::string list = site.Answer({"/cdn/pack_download.xml", {}}, address).body;
    // Cuts from the last "<pack " to the last "</": a list with packages 1 and 2 keeps package 1
    // and the closing tag.
    pages["pack_download.xml"] = {list.replace(list.rfind("<pack "), list.rfind("</") - list.rfind("<pack "), "")};
    StartProgram();
    RunUntilInGame();
    EXPECT_EQ(ReadInstalledFile("SubPackage/News/later.txt"), "none");
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/login.txt"), HasSubstr("before the login"));
    EXPECT_THAT(ReadInstalledFile("SubPackage/LoadedPackages.ver"), Not(HasSubstr("2,2")));
}

// Only the update from 1003 to 1005 is published, and its package is damaged at first: "Sure" fetches it again.
TEST_F(Update, RetryUsesSameUpdatePath) {
    // Stands at 1003, which neither the program nor the site's usual version has.
    engine::files::CreateFolder(device / "packed/DirVersion");
    engine::files::Write(device / "packed/DirVersion/resversion.ver", "1.5,1003");
    // The row with id 1003 is the one that fits the installed version. It leads to the site's
    // usual downinfo.xml, and so to the archive resources_1001.zip.
    pages = {{"MaxResVersion.txt", {"1.5,1005"}},
             {"ResVersion1005.xml", {R"(<l><AppName><res id="1003" downinfo="downinfo.xml"/></AppName></l>)"}},
             {"resources_1001.zip", {"no archive"}}};
    StartProgram();
    RunUntilFailed();
    // Removes this page alone. The other two must stay, or the retry would find another newest
    // version.
    pages.erase("resources_1001.zip");
    PressButton("Sure");
    RunUntilInGame();
    EXPECT_EQ(ReadInstalledFile("DirVersion/resversion.ver"), "1.5,1005");
}

// When a package for the login can't be fetched, the player is asked after a few transfers. The list is read anew
// before each of them.
TEST_F(Update, MissingLoginPackageStopsAfterFewTries) {
    struct Row {
        // "transfers" is how often the package is requested before the player is asked. A lost
        // connection, or a login page in place of the archive, gets 5 attempts, a damaged archive
        // 2, and a full device only 1, since trying again frees no room.
        HttpReply reply;
        int64_t transfers;
        bool isFull = false;  // the device
    };
    for (const auto& [reply, transfers, isFull] : {Row{{.status = 503}, 5},
                                                   {{"<html>Log in to this network</html>"}, 5},
                                                   {{"no archive"}, 2},
                                                   {{"an archive"}, 1, true}}) {
        SCOPED_TRACE(std::to_string(reply.status) + " " + reply.body);
        Install();
        requestedFiles.clear();
        pages = {{"package_1.zip", reply}};
        StartProgram();
        // For the full device, the archive's file becomes a link to /dev/full, where each write
        // fails for lack of space. It is made once the content is installed, just before the
        // packages begin.
        updater->OnVersionProgressEvent->Add([&, full = isFull](VersionProgressEvent* event) {
            if (!full || event->state != State::ResExtractSuccess) return;
            std::filesystem::create_directories(device / "packed/SubPackage");
            std::filesystem::create_symlink("/dev/full", device / "packed/SubPackage/package_1.pkg");
        });
        // From the first request on, each round also lets one second pass, which shortens the
        // pauses between the attempts.
        RunUntil([&] {
            if (testing::Value(requestedFiles, Contains("package_1.zip"))) runtime->Step(1);
            return updater->HasFailed();
        });
        EXPECT_EQ(std::ranges::count(requestedFiles, "package_1.zip"), transfers);
        EXPECT_EQ(std::ranges::count(requestedFiles, "pack_download.xml"), transfers);
        // Only the full device has a text of its own here; the other failures leave it empty.
        EXPECT_EQ(updater->strErrorTip(), isFull ? "The device is full. Make room and try again." : "");
        pages.clear();
        PressButton("Sure");
        RunUntilInGame();
    }
}

// A script begins the update anew while packages are being fetched, and the site has lost its list: the game waits for
// it.
TEST_F(Update, GameWaitsForNewPackageList) {
    pages["package_1.zip"] = {.status = 503};
    StartProgram();
    updater->OnVersionProgressEvent->Add([&](VersionProgressEvent* event) {
        // Goes on only at the first failure. The missing list is also the mark that the update was
        // begun anew; without this check each further failure would begin it again.
        if (event->state != State::PackageUpdateFail || pages.contains("pack_download.xml")) return;
        pages["pack_download.xml"] = {.status = 503};
        updater->CheckResVersion();
    });
    RunUntilFailed();
    EXPECT_EQ(states.back(), State::PackageCfgFail);
    EXPECT_EQ(runtime->ActiveScene(), "Start");
    // Replaces all pages, so package_1.zip is mended together with the list.
    pages = {{"pack_download.xml", site.Answer({"/cdn/pack_download.xml", {}}, address)}};
    PressButton("Sure");
    RunUntilInGame();
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/login.txt"), HasSubstr("before the login"));
}

// A transfer ends when much more comes than was announced, and when the device is full. A wrong size in the list alone
// doesn't end it.
TEST_F(Update, OversizedOrUnwritableTransferIsStopped) {
    // Speaks plain sockets, as a reply without a length is needed here.
    const Listener serverWithoutLength;
    // Declared after the listener, so the thread is joined before the listener is destroyed.
    std::jthread endless([&] {
        // The head names no Content-Length, so only the closing of the connection tells the client
        // where the body ends.
        const std::string head = "HTTP/1.1 200 OK\r\n\r\n", piece(64 << 10, 'x');
        // Serves one connection after the other until Accept() fails, which Stop() brings about at
        // the end. Closing the connection is what completes a reply.
        for (int connection; (connection = serverWithoutLength.Accept()) >= 0; close(connection)) {
            char request[1024];
            recv(connection, request, sizeof request, 0);
            // MSG_NOSIGNAL turns a client that hangs up into an error; the signal would otherwise
            // end the whole test program. The loop below then stops at the first failed piece, or
            // after 128 pieces of 64 KiB, which make 8 MiB.
            send(connection, head.data(), head.size(), MSG_NOSIGNAL);
            for (int i = 0; i < 128 && send(connection, piece.data(), piece.size(), MSG_NOSIGNAL) > 0; ++i) {
            }
        }
    });
    pages["big"] = {std::string(8 << 20, 'x')};
    StartProgram();
    // Runs the transfer as a background job while this thread keeps stepping. It couldn't call
    // DownloadFile itself, because the test's own server answers only from this loop.
    auto download = [&](int port, const std::string& file, int64_t listed) {
        auto job = BackgroundJob::Start([=](BackgroundJob::JobContext& context) {
            DownloadFile("http://127.0.0.1:" + std::to_string(port) + "/big", file, context, {.listedBytes = listed});
        });
        RunUntil([&] { return job->Done(); });
        return job;
    };
    // 100,000 bytes are listed and 8 MiB come without a length, so the transfer has to end early.
    // The next line checks that less than 2 MiB were written.
    EXPECT_THAT(download(serverWithoutLength.port, device / "big", 100'000)->Error(), HasSubstr("announced"));
    EXPECT_LT(engine::files::Length(device / "big"), 2 << 20);
    // The same endless reply is accepted when the list has the right size.
    EXPECT_EQ(download(serverWithoutLength.port, device / "big", 8 << 20)->Error(), "");
    // Here the list is wrong too, but the server itself announces the true length, and that
    // counts.
    EXPECT_EQ(download(server.Port(), device / "big", 100'000)->Error(), "");
    EXPECT_EQ(download(server.Port(), "/dev/full", 8 << 20)->GetOutcome(), JobOutcome::DeviceFull);
    // Lets Accept() fail and so ends the thread. Without it the join at the end of the test would
    // wait for ever.
    serverWithoutLength.Stop();
}

TEST_F(Update, DamagedPackageIsFetchedFiveTimesAtMost) {
    pages["package_2.zip"] = {"no archive"};
    StartProgram();
    int64_t failures = 0;
    // Counts the events themselves, as states would store two failures in a row only once.
    updater->OnVersionProgressEvent->Add(
        [&](VersionProgressEvent* event) { failures += event->state == State::PackageUpdateFail; });
    // The game starts without package 2, since the login doesn't need it.
    RunUntil([&] { return runtime->ActiveScene() == "Init"; });
    auto fetches = [&] { return std::ranges::count(requestedFiles, "package_2.zip"); };
    for (int64_t count = 1; count <= 5; ++count) {
        RunUntil([&] { return failures == count; });
        // 40 steps of 100 seconds each let 4000 seconds of game time pass after each failure, to
        // get over the pauses between the attempts.
        for (int i = 0; i < 40; ++i) runtime->Step(100);
    }
    RunUntil([&] { return !updater->IsFetchingPackages(); });
    EXPECT_EQ(fetches(), 5);
    EXPECT_FALSE(updater->IsAllSubPackageDownloaded());
    EXPECT_FALSE(updater->IsOnItsWay("Scenes/later")) << "nobody waits for it any more";
    // The limit holds for one run: after a new start the package is tried again and arrives.
    pages.clear();
    StartProgram();
    RunUntilInGame();
}

// The player waits for this package before a map. A broken connection is tried again soon; damage isn't, as it costs a
// whole transfer each time.
TEST_F(Update, NeededPackageRetriesLostConnectionSoon) {
    struct Row {
        // "failures" is how many attempts are let fail before the test begins to need the package.
        // "comesSoon" says whether another attempt must then follow quickly.
        HttpReply reply;
        int64_t failures;  // until the pauses are long
        bool comesSoon;
        bool isFull = false;  // the device
    };
    for (const auto& [reply, failures, comesSoon, isFull] : {Row{{.status = 503}, 7, true},
                                                             {{"\n<html>Log in to this network</html>"}, 7, true},
                                                             {{"no archive"}, 3, false},
                                                             {{"an archive"}, 7, false, true}}) {
        SCOPED_TRACE(reply.body);
        Install();
        // Puts the link to /dev/full in place of the archive's file. It is called again after each
        // failure so that the next attempt meets a full device, too; by then the old link must be
        // gone, as creating it twice would throw.
        const auto fill = [&, full = isFull] {
            if (!full) return;
            std::filesystem::create_directories(device / "packed/SubPackage");
            std::filesystem::create_symlink("/dev/full", device / "packed/SubPackage/package_2.pkg");
        };
        fill();
        requestedFiles.clear();
        pages = {{"package_2.zip", reply}};
        StartProgram();
        int64_t failed = 0;
        updater->OnVersionProgressEvent->Add([&](VersionProgressEvent* event) {
            if (event->state != State::PackageUpdateFail) return;
            ++failed;
            fill();
        });
        RunUntil([&] { return runtime->ActiveScene() == "Init"; });
        // Lets 100 seconds pass in each round, but only until the wanted number of failures is
        // reached, so the last pause has just begun when the measuring starts.
        RunUntil([&] {
            if (failed < failures) runtime->Step(100);
            return failed == failures;
        });
        const double from = UnscaledTime();
        auto fetches = [&] { return std::ranges::count(requestedFiles, "package_2.zip"); };
        // Asks for the map as a waiting player does. It ends when the package is given up, when
        // another request comes (the 8th after 7 failures), or after 50 seconds.
        RunUntil(
            [&] { return !updater->IsOnItsWay("Scenes/later") || fetches() > failures || UnscaledTime() > from + 50; });
        EXPECT_EQ(fetches() > failures, comesSoon);
    }
}

TEST_F(Update, MissingPackageDelaysNoOtherPackage) {
    std::string list = site.Answer({"/cdn/pack_download.xml", {}}, address).body;
    // Stands first in the list, where it would hold up the others if the packages were fetched
    // strictly in order.
    list.insert(list.find("<pack "), R"(<pack id="9" type="2" url="package_9.zip" md5="0"/>)");
    pages["pack_download.xml"] = {list};
    StartProgram();
    RunUntil([&] { return ReadInstalledFile("SubPackage/LoadedPackages.ver").find("2,2,") != std::string::npos; });
    EXPECT_TRUE(updater->IsFetchingPackages());
    auto fetches = [&] { return std::ranges::count(requestedFiles, "package_9.zip"); };
    // More than two requests show that it is still being tried after the other package has
    // arrived.
    RunUntil([&] { return fetches() > 2; });
    // The list is missing for a moment. The next one has no packages at all.
    pages["pack_download.xml"] = {.status = 404};
    RunUntil([&] { return fetches() > 4; });
    // Well-formed and empty, unlike the unclosed "<packages>" that counts as unreadable. With
    // nothing listed there is nothing left to fetch.
    pages["pack_download.xml"] = {"<packages/>"};
    RunUntil([&] { return !updater->IsFetchingPackages(); });
    EXPECT_TRUE(updater->IsAllSubPackageDownloaded());
}

// Each attempt for the missing packages lasts longer than the pause before the next one, and the others arrive all the
// same.
TEST_F(Update, NewPackagesPrecedeFailedPackages) {
    std::string list = site.Answer({"/cdn/pack_download.xml", {}}, address).body;
    list.insert(list.find("<pack "), R"(<pack id="8" type="2" url="package_8.zip" md5="0"/>
                                        <pack id="9" type="2" url="package_9.zip" md5="0"/>)");
    pages = {{"pack_download.xml", {list}}, {"package_8.zip", {.status = 503}}, {"package_9.zip", {.status = 503}}};
    StartProgram();
    RunUntil([&] { return runtime->ActiveScene() == "Init"; });
    // Ten seconds pass in each round, so the pause for a failed package is over long before the
    // next one is due. It stops after five attempts for package 9 as well, so a fault shows in the
    // check below and not as an endless wait.
    RunUntil([&] {
        runtime->Step(10);
        updater->IsOnItsWay("Scenes/later");
        return std::ranges::count(requestedFiles, "package_9.zip") == 5 ||
               testing::Value(requestedFiles, Contains("package_2.zip"));
    });
    EXPECT_THAT(requestedFiles, Contains("package_2.zip"));
}

// The site is published anew while the game starts: the list is still the old one at first, and the package arrives all
// the same.
TEST_F(Update, PackageArrivesAfterSiteIsRepublished) {
    std::string list = site.Answer({"/cdn/pack_download.xml", {}}, address).body;
    // Looks for the digest behind the name of package 2. Adding 5 skips md5=" so that the extra 0
    // lands inside the quotes, and the longer digest can match no file.
    const size_t digest = list.find("md5=", list.find("package_2.zip"));
    pages["pack_download.xml"] = {list.insert(digest + 5, "0")};
    StartProgram();
    // Waits until the old list has been used for a request. Only then does the site get its new
    // list.
    RunUntil([&] { return std::ranges::count(requestedFiles, "package_2.zip") > 0; });
    pages.clear();
    RunUntilInGame();
    EXPECT_THAT(ReadInstalledFile("SubPackage/News/later.txt"), HasSubstr("while the game ran"));
}

// The whole new list decides which packages the login needs, not the row of the package that has failed.
TEST_F(Update, NewListDecidesPackagesForLogin) {
    std::string listWithBoth = site.Answer({"/cdn/pack_download.xml", {}}, address).body;
    // Turns type="2", which is 8 characters long, into type="1" in the row of package 2: now the
    // login needs both packages.
    listWithBoth.replace(listWithBoth.find("type=\"2\"", listWithBoth.find("id=\"2\"")), 8, "type=\"1\"");
    std::string listWithOne = listWithBoth, damaged = listWithBoth;
    listWithOne.replace(listWithOne.rfind("<pack "), listWithOne.rfind("</") - listWithOne.rfind("<pack "), "");
    damaged.insert(damaged.find("md5=", damaged.find("package_1.zip")) + 5, "0");
    // In the first pair the new list demands one more package than the old one, in the second pair
    // one less. Package 1 has a wrong digest at first in both, which forces the program to read
    // the list again.
    const std::pair<std::string, std::string> lists[] = {
        {R"(<l><pack id="1" type="1" url="package_1.zip" md5="of an old one"/></l>)", listWithBoth},
        {damaged, listWithOne}};
    for (const auto& [before, after] : lists) {
        Install();
        requestedFiles.clear();
        pages["pack_download.xml"] = {before};
        StartProgram();
        RunUntil([&] { return std::ranges::count(requestedFiles, "package_1.zip") > 0; });
        // Swapped after the request for package 1, so the program has already decided by the old
        // list what it needs.
        pages["pack_download.xml"] = {after};
        RunUntil([&] { return runtime->ActiveScene() == "Init"; });
        // Checked at the moment the game begins: later.txt must be there if the new list asks for
        // both packages, and must not be if it has only the first.
        EXPECT_EQ(ReadInstalledFile("SubPackage/News/later.txt") != "none", after == listWithBoth);
    }
    // The requests were cleared at the start of each round, so this speaks of the second pair: the
    // package that vanished from the list was never fetched.
    EXPECT_THAT(requestedFiles, Not(Contains("package_2.zip")));
}

// --- Among the roles

TEST_F(Update, HighLevelRoleWaitsForAllPackages) {
    // Keeps the packages incomplete until the pages are cleared near the end of the test.
    pages["package_2.zip"] = {.status = 503};
    StartProgram();
    RunUntil([&] { return runtime->ActiveScene() == "Init"; });
    Account::Instance().Init();
    engine::Ref<engine::SceneObject> page;
    // Needs a page, so it may only be called after showRoles().
    auto startShows = [&] { return page->GetTransform().FindChild("PageRoleSelect/Start")->Owner().ActiveSelf(); };
    // Reports a role of the given level, or none for level 0, sets the two settings and builds the
    // page anew. It returns whether the download is shown in place of "Start".
    auto showRoles = [&](int32_t level, int32_t needed, bool on) {
        auto roles = engine::New<MsgData_sRoleInfo>();
        if (level > 0) roles->Roles.push_back(engine::New<MsgData_sLoginRole>());
        if (level > 0) roles->Roles.back()->Level = level;
        auto parameter = EventParameter::Get();
        parameter->msgParameter = roles;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ROLE_INFO, parameter);
        ClientSetting::Instance().ReloadClientBackstage(
            engine::Format("ShowBackDownload={0}\nSubpackageDownloadLevel={1}", on ? 1 : 0, needed));
        // Destroys the former page at once, so that the next line sees the state without any page.
        // There is none on the first call.
        if (page) runtime->DestroyNow(page.Get());
        EXPECT_FALSE(BackUpdate::ShowBackUpdate());
        page = runtime->Copy(engine::Shared<engine::Assets>().LoadResource<engine::Template>("Roles.template")->Root());
        runtime->Step(0.05);
        // Exactly one of the two must show: the button is hidden as long as the download is.
        EXPECT_EQ(startShows(), !BackUpdate::ShowBackUpdate());
        return BackUpdate::ShowBackUpdate();
    };
    // Level 30 with a limit of 30 is not enough; the level must be above it. The next two calls
    // have no role at all and the feature switched off.
    EXPECT_FALSE(showRoles(30, 30, true));
    EXPECT_FALSE(showRoles(0, 30, true));
    EXPECT_FALSE(showRoles(31, 30, false));
    EXPECT_TRUE(showRoles(31, 30, true));
    // The player can start all the same when a package can't be fetched. Packages are only fetched at full speed while
    // this page is open, as the game needs the network, too.
    RunUntil(startShows);
    for (bool shown : {false, true}) {
        page->SetActive(shown);
        EXPECT_EQ(BackUpdate::ShowBackUpdate(), shown);
    }
    pages.clear();
    // Once all packages are here, the part removes itself from the page, and a high level hides
    // the button no longer.
    RunUntil([&] { return !page->GetTransform().FindChild("BackUpdate"); });
    EXPECT_TRUE(startShows());
    EXPECT_EQ(engine::Shared<engine::Preferences>().GetInt("HightAccoutShowed"), 1);
    EXPECT_FALSE(showRoles(31, 30, true));
}

// --- Single bundles, which come behind the packages

class BundlesWindow : public Update {
protected:
    // Like WindowPart(), but for the other window: null only when it isn't open, and the path must
    // exist.
    engine::SceneObject* FindWindowPart(const std::string& path) {
        auto* window = runtime->FindComponent<Bundle::AssetUpdateUI>();
        return window ? &window->GetTransform().FindChild(path)->Owner() : nullptr;
    }
    bool IsAsking() { return FindWindowPart("TipWindow") && FindWindowPart("TipWindow")->ActiveInHierarchy(); }
    std::string QuestionText() {
        return FindWindowPart("TipWindow/Frame/Desc")->GetComponent<engine::Text>()->GetText();
    }
    // The missing Version.txt makes the window ask about the connection. The page stays broken
    // until the test replaces or clears pages. It starts the program anew, so it may be called for
    // each row of a table.
    void OpenWindow() {
        pages["Version.txt"] = {.status = 404};
        StartProgram();
        RunUntil([&] { return IsAsking(); });
    }
    // Calls the handler directly and doesn't check whether the button can be seen, unlike
    // PressButton().
    void ClickButton(const std::string& button) {
        engine::SceneObject* object = FindWindowPart("TipWindow/Frame/" + button);
        UIEventListener::Get(object)->onPointerClick(object);
    }
    // Sends the event that the manager would send and checks that text and progress reach the
    // window. 0.5 has an exact binary form, so it can be compared for equality.
    void RaiseUpdateEvent(int32_t code, engine::Value object, engine::Value other = {}) {
        auto parameter = EventParameter::Get(code);
        parameter->objParameter = object;
        parameter->objParameter1 = other;
        parameter->stringParameter = "text";
        parameter->floatParameter = 0.5f;
        CoreEntry::gEventMgr()->TriggerEvent(GE_DOWNLOAD_ASSET, parameter);
        EXPECT_EQ(FindWindowPart("Tip")->GetComponent<engine::Text>()->GetText(), "text");
        EXPECT_EQ(FindWindowPart("Slider")->GetComponent<engine::ProgressBar>()->Value(), 0.5f);
    }
};

TEST_F(BundlesWindow, EveryFailureCanBeRetried) {
    const engine::TempFolder data;
    // The site's data is copied, so a bundle can be added without touching the samples.
    std::filesystem::copy("sample/web/data", data.Path(), std::filesystem::copy_options::recursive);
    engine::files::Write(data / "bundles/First.txt", "first");
    site = sample::WebSite(data.Path());
    OpenWindow();
    EXPECT_EQ(QuestionText(), "There is no connection. Please check your network.");
    // Replaces all pages: Version.txt works again, and the next step of the way is broken in its
    // place. Each "Sure" thus gets further than the one before.
    pages = {{"RootUrl1.0.txt", {.status = 503}}};
    ClickButton("Sure");
    EXPECT_FALSE(IsAsking());
    RunUntil([&] { return IsAsking(); });
    pages = {{"first.text_Compress", {"damaged"}}};
    ClickButton("Sure");
    RunUntil([&] { return IsAsking(); });
    pages.clear();
    ClickButton("Sure");
    RunUntilInGame();
    EXPECT_FALSE(runtime->FindComponent<Bundle::AssetUpdateUI>());
}

TEST_F(BundlesWindow, AsksBeforeLargeDownload) {
    OpenWindow();
    // Closes the question from the start, so the checks below see only what the raised events
    // cause.
    ClickButton("Sure");
    // 999 MB pass without a question, 1000 MB don't. The smaller size must come first, as the
    // question stays open afterwards.
    for (auto [megabytes, asks] : {std::pair(999, false), {1000, true}}) {
        auto row = engine::New<Bundle::AssetBundleConfig>();
        row->FileSize = int64_t{megabytes} << 20;
        auto sizes = engine::New<Bundle::DownloadAssetSizeCaculate>(Bundle::ABConfigs{row}, "");
        sizes->SetDownLoadType(Bundle::DownLoadType::FIRST_PHASE);
        RaiseUpdateEvent(Bundle::AssetUpdateMgr::Question, engine::ToValue(sizes));
        EXPECT_EQ(IsAsking(), asks) << megabytes;
    }
    EXPECT_THAT(QuestionText(), HasSubstr("1000.00 MB"));
    // The system's message about missing space must be recognised and shown as an advice to the
    // player.
    RaiseUpdateEvent(Bundle::AssetUpdateMgr::DownloadFailed, {}, std::string("write x: No space left on device"));
    EXPECT_EQ(QuestionText(), "The device is full. Make room and try again.");
}

TEST_F(BundlesWindow, OpensDataFolder) {
    OpenWindow();
    std::string opened;
    engine::Shared<engine::Device>().showAddress = [&](const std::string& url) { opened = url; };
    runtime->FindComponent<Bundle::AssetUpdateUI>()->ShowPath();
    EXPECT_EQ(opened, "file://" + device / "player");
}

TEST_F(BundlesWindow, ButtonOpensNewProgramOrQuits) {
    using Manager = Bundle::AssetUpdateMgr;
    struct Row {
        int32_t code;
        const char *address, *button, *opens;
    };
    // Only a web address is opened. With any other address, for a needed restart and after
    // "Cancel", the button ends the program.
    for (const Row& row : {Row{Manager::NewProgram, "https://shop.example/new", "Sure", "https://shop.example/new"},
                           {Manager::NewProgram, "file:///etc/passwd", "Sure", ""},
                           {Manager::RestartNeeded, "", "Sure", ""},
                           {Manager::DownloadFailed, "", "Cancel", ""}}) {
        // Opened anew for each row, since the row before may have ended its runtime.
        OpenWindow();
        std::string opened;
        engine::Shared<engine::Device>().showAddress = [&](const std::string& url) { opened = url; };
        RaiseUpdateEvent(row.code, {}, std::string(row.address));
        ClickButton(row.button);
        runtime->Step(0.05);
        EXPECT_EQ(opened, row.opens);
        EXPECT_EQ(runtime->Ended(), opened.empty());
    }
}

TEST_F(Update, FirstStartOnPhoneCopiesPackagedFiles) {
    // Stops the update at its first request, so nothing else works on the folders while the
    // copying is tested.
    pages["GetClientVersion.php"] = {.status = 500};
    StartProgram();
    RunUntilFailed();
    // Changed after the start, so that Util::DataPath() now leads to the player's folder and no
    // longer to the program's.
    engine::Shared<engine::Device>().platform = engine::Platform::Android;
    const std::string data = Util::DataPath();
    // The copying deletes old data, so the test goes no further unless the folder lies on the
    // temporary device.
    ASSERT_TRUE(data.starts_with(device / "player"));
    engine::files::CreateFolder(data + "old");
    engine::files::CreateFolder(device / "packed/News");
    engine::files::Write(device / "packed/News/first.txt", "first");
    // One file for each line, with its name before the bar. second.txt is listed but doesn't exist
    // yet, which makes the first attempt fail halfway.
    engine::files::Write(device / "packed/files.txt", "News/first.txt|1\nNews/second.txt|2\n");
    updater->StartTask(updater->OnExtractResource());
    RunUntil([&] { return !states.empty() && states.back() == State::ResExtractFail; });
    EXPECT_FALSE(engine::files::Exists(data + "DirVersion")) << "a part is no version";

    engine::files::Write(device / "packed/News/second.txt", "second");
    states.clear();
    PressButton("Sure");
    // The version file is written when all files are copied, so its arrival marks the end.
    RunUntil([&] { return engine::files::IsFile(data + "DirVersion/resversion.ver"); });
    EXPECT_THAT(states, ElementsAre(State::Extracting));
    EXPECT_EQ(engine::files::ReadText(data + "DirVersion/resversion.ver"), "1.5,1000");
    EXPECT_EQ(engine::files::ReadText(data + "News/second.txt"), "second");
    EXPECT_FALSE(engine::files::Exists(data + "old"));
}

TEST_F(Update, ProgramInReviewSkipsContentUpdate) {
    // A program of version 1.5 counts as in review for 1.5 and for 1.4, but not for the newer 1.6.
    // "0" and a blank mean that nothing is in review.
    for (auto [review, inReview] :
         {std::pair("1.5", true), {"1.4", true}, {"1.6", false}, {"0", false}, {" ", false}}) {
        Install();
        settings["SubPackageType"] = "0";
        pages = {{"ReviewVersion.php", {std::string(R"({"Status": 0, "ReviewVersion": ")") + review + "\"}"}}};
        StartProgram();
        // Without an answer from the site the program doesn't count as in review.
        EXPECT_FALSE(updater->IsReview());
        RunUntilInGame();
        EXPECT_EQ(updater->IsReview(), inReview) << review;
        EXPECT_EQ(states.front(), inReview ? State::PackageUpdateSuccess : State::ResUpdating) << review;
    }
}

TEST_F(Update, FailedChannelStartCanBeRetried) {
    settings["thirdPartyComponent"] = "1";  // there is no host application
    StartProgram();
    RunUntil([&] { return WindowPart("TipWindow")->ActiveInHierarchy(); });
    // The channel comes before everything else: as long as it hasn't started, the site isn't asked
    // for anything.
    EXPECT_THAT(requestedFiles, testing::IsEmpty());
    ClientSetting::Instance().ReloadBackParam("thirdPartyComponent=0");
    PressButton("Sure");
    RunUntilInGame();
}

TEST_F(Update, UnsafeArchivesAreRefused) {
    // An archive with a name that leads out of it.
    engine::files::CreateFolder(device / "source/aa");
    engine::files::Write(device / "source/aa/out.txt", "out");
    std::string archive = sample::ZipFolder(device / "source");
    engine::files::Write(device / "sound.zip", archive);
    EXPECT_THROW(UnpackPackage(device / "sound.zip", "", device / "target"), std::runtime_error) << "unchecked";
    // Both names have 10 characters, so the offsets in the archive stay right. A ZIP file holds
    // each name twice, before the data and in the directory at the end, and the loop replaces them
    // all.
    for (size_t at; (at = archive.find("aa/out.txt")) != std::string::npos;) archive.replace(at, 10, "../out.txt");
    engine::files::Write(device / "bad.zip", archive);
    // The digest is taken after the change, so it fits the archive and the name is what is left to
    // refuse.
    std::string md5 = engine::Md5::Of(archive).UpperHex();
    EXPECT_THROW(UnpackPackage(device / "bad.zip", md5, device / "target"), std::runtime_error);
    // "../out.txt" seen from "target" would be this file.
    EXPECT_FALSE(engine::files::Exists(device / "out.txt"));
}

TEST_F(Update, UnpackingStopsForOversizeOrCancellation) {
    engine::files::CreateFolder(device / "source");
    // 70 MiB of zeros shrink to very little, so a small archive unpacks to far more than its size
    // suggests. Its digest is right.
    engine::files::Write(device / "source/zeros", std::string(70 << 20, '\0'));
    std::string archive = sample::ZipFolder(device / "source"), md5 = engine::Md5::Of(archive).LowerHex();
    engine::files::Write(device / "bomb.zip", archive);
    EXPECT_THROW(UnpackPackage(device / "bomb.zip", md5, device / "target"), std::runtime_error);

    engine::files::Write(device / "source/zeros", "");  // an empty file: many of them take long, too
    archive = sample::ZipFolder(device / "source"), md5 = engine::Md5::Of(archive).LowerHex();
    engine::files::Write(device / "small.zip", archive);
    std::stop_source stop;
    // The same call succeeds while no stop is requested, so the exception below can only come from
    // the request.
    UnpackPackage(device / "small.zip", md5, device / "target", stop.get_token());
    stop.request_stop();
    EXPECT_THROW(UnpackPackage(device / "small.zip", md5, device / "target", stop.get_token()), std::runtime_error);
}

TEST_F(Update, BrokenTransferIsResumed) {
    std::string content(3'000'000, 'x');
    // Every 1000th character gets a letter that moves on from a to z. A transfer resumed at a
    // wrong place would shift them, which a text of equal characters wouldn't show.
    for (size_t i = 0; i < content.size(); i += 1000) content[i] = static_cast<char>('a' + i / 1000 % 26);
    int requests = 0;
    sample::HttpServer interruptingServer(loop.get(), "127.0.0.1", 0, [&](const HttpRequest&) -> HttpReply {
        // The first reply announces 3,000,000 bytes and breaks off after 1,000,000. The second
        // request gets the whole content from the handler, whatever part it asked for.
        if (++requests == 1) return {.body = content.substr(0, 1'000'000), .announcedLength = content.size()};
        return {content};
    });
    StartProgram();
    auto job = BackgroundJob::Start([&, port = interruptingServer.Port()](BackgroundJob::JobContext& context) {
        DownloadFile("http://127.0.0.1:" + std::to_string(port) + "/big", device / "big", context);
    });
    RunUntil([&] { return job->Done(); });
    EXPECT_EQ(job->Error(), "");
    EXPECT_EQ(requests, 2);
    // Compared within EXPECT_TRUE, so a difference doesn't print two texts of 3 MB.
    EXPECT_TRUE(engine::files::ReadText(device / "big") == content);
    // The size of the file, not the sum of both transfers.
    EXPECT_EQ(job->TotalBytes(), 3'000'000);
}

TEST_F(Update, JobWithoutThreadFails) {
    StartProgram();
    // Made after the start, so only the job below is denied its thread. The failure must arrive
    // through the job, as for a transfer, and not as an exception from Start().
    const NoFurtherThreads shortage;
    auto job = BackgroundJob::Start([](BackgroundJob::JobContext&) {});
    RunUntil([&] { return job->Done(); });
    EXPECT_THAT(job->Error(), HasSubstr("no thread"));
    EXPECT_EQ(job->GetOutcome(), JobOutcome::NotFetched);
}

TEST_F(Update, AddressIsSignedWithConfiguredKey) {
    settings["UrlSignCode"] = "key";
    StartProgram();
    // The parameters are ordered by name, a before b, and their values are joined: "1" and "2",
    // then the key, give "12key".
    EXPECT_EQ(CVersionManager::GetUrlSign("http://host/x?b=2&a=1"), engine::Md5::Of("12key").LowerHex());
    EXPECT_EQ(CVersionManager::GetUrlSign(""), "");
}

TEST(PackedTexts, UnpackToTheSameText) {
    // An empty text, plain ASCII and characters of several bytes, as lengths in bytes and in
    // characters differ for the last one.
    for (const char* text : {"", "plain", "草地上的花"}) EXPECT_EQ(ZipMgr::Decompress(ZipMgr::Compress(text)), text);
    engine::TempFolder folder;
    engine::files::Write(folder / "text", "no archive");
    // A file that isn't compressed is reported by the result, not by an exception.
    EXPECT_FALSE(ZipMgr::DecompressFileGz(folder / "text", folder / "out"));
    ZipMgr::CompressFileGz(folder / "text", folder / "text.gz");
    // Takes the bytes, while the call above takes a path.
    EXPECT_TRUE(ZipMgr::DecompressFileGz(engine::files::ReadBytes(folder / "text.gz"), folder / "out"));
    EXPECT_EQ(engine::files::ReadText(folder / "out"), "no archive");
}

}  // namespace
}  // namespace QEND
