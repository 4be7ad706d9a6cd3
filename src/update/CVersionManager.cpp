/*
 * Runs the local steps of the update: it unpacks the packaged files on a first run, settles the
 * local content version and hands over to the game. A step starts the next one itself, directly or
 * with StartTask. Progress goes out through the one event object m_eventVersion, which
 * PackageProgress reads back. A step that fails is kept in m_failedStep until RetryFailedStep runs
 * it again. AwaitJobWithProgress links the steps to background jobs by polling them once a frame.
 */
#include "update/CVersionManager.h"

#include "config/ClientSetting.h"
#include "core/AppConst.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/Preferences.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "platform/SDKMgr.h"
#include "res/Downloads.h"
#include "res/LoadModule.h"
#include "scene/MapMgr.h"
#include "ui/MyLoc.h"
#include "ui/MyLocalizeMgr.h"
#include "update/BackUpdate.h"
#include "update/CurrentBundleVersion.h"
#include "update/WinUpdate.h"

namespace QEND {
namespace {

struct Updater {
    engine::Ref<CVersionManager> instance;
};

// Makes the target's folder first, because a listed path may lie in a folder that doesn't exist
// yet. If Folders has no local path for the packaged address, the address itself serves as the
// path.
void CopyPackagedFile(const std::string& path, const std::string& to) {
    const std::string address = Util::AppContentPath() + path;
    engine::files::CreateFolder(engine::files::FolderOf(to));
    engine::files::Copy(engine::Shared<engine::Folders>().LocalPath(address).value_or(address), to);
}

// A server on the same device answers without a network, so CheckResVersion goes on with such an
// address even when the device reports no connection.
bool IsLocalAddress(const std::string& address) {
    return address.starts_with("http://127.0.0.1") || address.starts_with("http://localhost");
}

}  // namespace

void CVersionManager::Describe(engine::Type<CVersionManager>& type) {
    using Self = CVersionManager;
    type.Base<engine::Component>()
        .StaticProperties<&Self::Instance>()
        .Constant("STR_VERSION_FILE", STR_VERSION_FILE)
        .Constant("STR_VERSION_DIR", STR_VERSION_DIR)
        .Constant("STR_UPDATE_DIR", STR_UPDATE_DIR)
        .Constant("STR_SUBPACKAGE_DIR", STR_SUBPACKAGE_DIR)
        .Constant("STR_LOADEDPACKAGE_FILE", STR_LOADEDPACKAGE_FILE)
        .Constant("APPLICATION_RESDIR_KEY", APPLICATION_RESDIR_KEY)
        .ScriptOnlyFields<&Self::OnVersionProgressEvent, &Self::OnVersionErrorEvent>()
        .Properties<&Self::strErrorTip, &Self::IsAllSubPackageDownloaded>()
        .Methods<&Self::IsOnItsWay>()
        .Properties<&Self::PackageProgress>()
        .Methods<&Self::GetAppVersion, &Self::GetAppVersionClient, &Self::GetLocalResVersion>()
        .Method("IsReview", &Self::IsReviewForScripts)
        .Methods<&Self::CheckResVersion, &Self::ShowError>()
        .Statics<&Self::GetUrlSign>();
}

engine::Ref<CVersionManager> CVersionManager::Instance() { return engine::Shared<Updater>().instance; }

void CVersionManager::OnCreated() {
    // ShowUI() makes the window, which looks for this instance.
    engine::Shared<Updater>().instance = this;
    Owner().SetName("CVersionManager");
    Owner().SurviveSceneLoads();
    MyLocalizeMgr::InitEnableLanguage();
    // Added before ShowUI, so that the first step is already registered when the window appears.
    WinUpdate::OnSplashOver().Add({this, &CVersionManager::CheckExtractResource});
    WinUpdate::ShowUI();
    StartTask(CheckSecondInstall());
}

// Each version of the program has a data folder of its own. Deletes the folder of an older version.
engine::Task CVersionManager::CheckSecondInstall() {
    if (!engine::Shared<engine::Device>().IsMobile()) co_return;
    co_await engine::EndOfFrame();
    auto& preferences = engine::Shared<engine::Preferences>();
    std::string oldFolder = preferences.GetText(APPLICATION_RESDIR_KEY), newFolder = Util::DataPath();
    if (oldFolder == newFolder) co_return;
    // Deleted before the new folder is remembered: if the program ends in between, the next start
    // still finds the old name and tries again. On the very first start the name is empty and
    // there is nothing to delete.
    if (!oldFolder.empty()) engine::files::DeleteFolder(oldFolder);
    preferences.SetText(APPLICATION_RESDIR_KEY, newFolder);
    preferences.Save();
}

// --- Reports

void CVersionManager::TriggerVersionProgressEvent(EVersionState state) {
    // Listeners get the same object each time, so one that wants to keep the values must copy
    // them. The state is set before the call, so that IsUnpacking already answers correctly inside
    // a listener.
    m_eventVersion->state = state;
    OnVersionProgressEvent->Invoke(m_eventVersion.Get());
}

// The byte counts stay in the event object when a later report gives only a state.
void CVersionManager::TriggerVersionProgressEvent(EVersionState state, int64_t done, int64_t total) {
    m_eventVersion->curPro = done;
    m_eventVersion->dataLength = total;
    TriggerVersionProgressEvent(state);
}

// An empty text takes the message away; RetryFailedStep and AwaitJobWithProgress use it so.
void CVersionManager::ShowError(const std::string& text) {
    _strErrorTip = text;
    OnVersionErrorEvent->Invoke();
}

void CVersionManager::RetryFailedStep() {
    // Taken out before it runs: a second call finds nothing to repeat, and a step that fails again
    // at once can store itself without being overwritten.
    auto step = std::exchange(m_failedStep, nullptr);
    if (!step) return;
    ShowError("");
    step();
}

void CVersionManager::OfferRetry(Step retryStep, EVersionState state, JobOutcome outcome) {
    // Stored before the report, so that a listener that asks HasFailed gets true.
    SetFailedStep(retryStep);
    TriggerVersionProgressEvent(state);
    if (outcome == JobOutcome::DeviceFull) ShowError(MyLoc::Get("WinUpdate.NoRoom"));
}

// A step that ends normally leaves the number of uncaught exceptions as it was; only an exception
// that is unwinding this step raises it above the stored number. The report runs inside
// RunAndLogFailure, because an exception that left a destructor during unwinding would end the
// program.
CVersionManager::StepGuard::~StepGuard() {
    if (std::uncaught_exceptions() <= m_exceptionsBefore) return;
    engine::RunAndLogFailure("the updater", [&] {
        m_updater.SetFailedStep(m_retryStep);
        m_updater.TriggerVersionProgressEvent(EVersionState::ResUpdateFail);
    });
}

engine::Task CVersionManager::AwaitJobWithProgress(engine::Ptr<BackgroundJob> job, std::string address,
                                                   std::optional<EVersionState> progressState) {
    constexpr double waitNoticeDelay = 3;  // seconds
    double lastProgressTime = UnscaledTime();
    bool isWaitShown = false, isUnpacking = false;
    for (int64_t reportedBytes = 0;;) {
        // Read before everything else, so that the pass that sees the end still reports the last
        // bytes and the unpacking.
        const bool done = job->Done();
        // Read before the count, so that the last progress is reported before the unpacking.
        const bool hasFetchedAllFiles = job->HasFetchedAllFiles();
        // Set anew in each pass, because IsOnItsWay can move m_fullSpeedUntil ahead while the job
        // runs.
        job->SetUrgent(BackUpdate::ShowBackUpdate() || UnscaledTime() < m_fullSpeedUntil);
        // Any change counts as movement, also a count that falls back because a transfer starts
        // over.
        if (job->ReceivedBytes() != reportedBytes) {
            reportedBytes = job->ReceivedBytes();
            lastProgressTime = UnscaledTime();
            if (progressState) TriggerVersionProgressEvent(*progressState, reportedBytes, job->TotalBytes());
        }
        // If the last bytes came at second 10, the notice appears just after second 13. New bytes,
        // the end of the fetching or the end of the job take it away again.
        bool isWaiting =
            !done && !hasFetchedAllFiles && UnscaledTime() - lastProgressTime > waitNoticeDelay && !m_loginLoadOver;
        // Acts only on a change: clearing the text in each pass would also wipe out messages from
        // elsewhere.
        if (isWaiting != isWaitShown) {
            isWaitShown = isWaiting;
            // The host stands between "://", which the address must contain, and the next slash.
            // Without that slash the length is computed from npos and is still larger than the
            // rest, so substr takes everything to the end.
            size_t host = address.find("://") + 3;
            ShowError(isWaiting ? MyLoc::Get("WinUpdate.Waiting") + address.substr(host, address.find('/', host) - host)
                                : "");
        }
        if (hasFetchedAllFiles && !std::exchange(isUnpacking, true))
            TriggerVersionProgressEvent(EVersionState::PackageExtracting);
        if (done) co_return;
        co_await engine::EndOfFrame();
    }
}

engine::Task CVersionManager::FetchText(std::string address, WebText& answer) {
    // Shared with the job, so that the text lives as long as either side uses it. `answer` is
    // filled only after the job has ended, and a failure arrives in its `error`.
    auto text = std::make_shared<WebText>();
    auto job = BackgroundJob::Start([=](BackgroundJob::JobContext& context) { DownloadText(address, *text, context); });
    engine::Task wait = AwaitJobWithProgress(job, address, {});
    co_await wait;
    answer = std::move(*text);
    answer.error = job->Error();
}

// --- Versions

std::string CVersionManager::GetAppVersion() const { return CurrentBundleVersion::AppVersion(); }
std::string CVersionManager::GetAppVersionClient() const { return CurrentBundleVersion::AppVersionClient(); }

int32_t CVersionManager::GetLocalResVersion() {
    if (m_localResVersion != 0) return m_localResVersion;
    int32_t downloaded = Downloads::Instance().DownloadedContentVersion();
    // Without a download the packaged version counts. A downloaded one is raised to at least
    // MinResVersion: 7 becomes 1000, 1203 stays. The result is kept in m_localResVersion, so later
    // calls don't look again.
    m_localResVersion = downloaded == 0 ? CurrentBundleVersion::ResVersion() : std::max(downloaded, MinResVersion);
    log::Info("初始化本地资源版本: " + std::to_string(m_localResVersion));
    return m_localResVersion;
}

// --- Packages that are still to come

bool CVersionManager::IsOnItsWay(const std::string& path) {
    if (!m_loginLoadOver || !LoadModule::Instance() || LoadModule::Instance()->IsFullyOnDevice(path)) return false;
    // This check may have found a damaged download, whose package has to be fetched again now.
    DownloadNextPackage();
    // The run just started can end at once if the records show nothing left to fetch. They are
    // read again before the answer is no.
    if (!IsFetchingPackages()) {
        // The download may have been deleted while the game runs.
        Downloads::Instance().ReloadOnNextUse();
        DownloadNextPackage();
    }
    if (!IsFetchingPackages()) return false;
    m_fullSpeedUntil = UnscaledTime() + 5;
    // A lost connection may be back at any time, so its packages are tried again soon. A damaged package, or a full
    // device, would cost a whole transfer each time.
    for (auto& [id, failures] : m_packageFailures) {
        // Only shortens a pause: one with 40 seconds left is cut to 5, one with 2 seconds left
        // stays.
        if (failures.connectionFailed) failures.postponedUntil = std::min(failures.postponedUntil, m_fullSpeedUntil);
    }
    return true;
}

// While unpacking, everything has arrived, hence 100. In other states the counts may belong to
// something else, and an unannounced size would mean a division by zero, hence 0. The result is
// rounded down: 3 of 8 bytes give 37.
int32_t CVersionManager::PackageProgress() const {
    if (IsUnpacking()) return 100;
    if (m_eventVersion->state != EVersionState::PackageUpdating || m_eventVersion->dataLength <= 0) return 0;
    return static_cast<int32_t>(m_eventVersion->curPro * 100 / m_eventVersion->dataLength);
}

// --- The start

void CVersionManager::CheckExtractResource() {
    _resVersionLimit = 0;
    StartTask(FinishLastUpdate());
}

// OnExtractResource writes the version file last, so its presence shows that the packaged files
// were copied completely. After an interrupted copy it is absent, and the copying starts over.
void CVersionManager::CheckExtractResource1() {
    if (AppConst::DebugMode || engine::files::IsFile(Util::DataPath() + STR_VERSION_FILE))
        CheckResVersion();
    else
        StartTask(OnExtractResource());
}

// The first run copies the packaged files, which "files.txt" lists, to where they can be changed.
engine::Task CVersionManager::OnExtractResource() {
    const StepGuard guard(*this, &CVersionManager::OnExtractResource);
    const std::string target = Util::DataPath(), source = Util::AppContentPath();
    // With one folder for both there is nothing to copy, and the deletion below would destroy the
    // source.
    if (source == target) co_return CheckResVersion();
    std::string problem;
    try {
        engine::files::DeleteFolder(target);
        engine::files::CreateFolder(target);
        CopyPackagedFile("files.txt", target + "files.txt");
        std::vector<std::string> lines = engine::files::ReadLines(target + "files.txt");
        auto total = static_cast<int64_t>(lines.size());
        TriggerVersionProgressEvent(EVersionState::Extracting, 0, total);
        for (int64_t done = 0; done < total;) {
            // The path is the part of the line before the first '|'.
            std::string path(engine::Split(std::string_view(lines[done]), '|')[0]);
            log::Info("正在解包文件:>" + source + path);
            CopyPackagedFile(path, engine::files::SafeJoin(target, path));
            // Counts the file and moves the loop on in one step, so the last report has `done`
            // equal to `total`.
            TriggerVersionProgressEvent(EVersionState::Extracting, ++done, total);
            co_await engine::EndOfFrame();
        }
        engine::files::CreateFolder(target + STR_VERSION_DIR);
        // Must stay behind the loop, because CheckExtractResource1 takes this file as the sign
        // that all files are there.
        engine::files::WriteAtomically(target + STR_VERSION_FILE,
                                       Downloads::Instance().FormatContentRecord(CurrentBundleVersion::ResVersion()));
        Downloads::Instance().ReloadOnNextUse();
    } catch (const engine::FileError& failure) {
        // A file error is reported below as ResExtractFail. Any other exception leaves the step,
        // and the guard reports ResUpdateFail; both keep this step for another try.
        problem = failure.what();
    }
    if (!problem.empty()) {
        log::Error(problem);
        co_return OfferRetry(&CVersionManager::OnExtractResource, EVersionState::ResExtractFail);
    }
    co_await engine::Seconds(0.1);
    TriggerVersionProgressEvent(EVersionState::ExtracSuccess);
    CheckResVersion();
}

// Without the update mode no package is ever asked for, so all count as downloaded and the game
// starts directly.
void CVersionManager::CheckResVersion() {
    if (!AppConst::UpdateMode) {
        m_allSubPackagesDownloaded = true;
        return OnResourceInited();
    }
    if (engine::Shared<engine::Device>().NetworkReachability() == engine::Reachability::None &&
        !IsLocalAddress(CurrentBundleVersion::ResUpdateCdnUrl())) {
        // Wrapped in a lambda because this method returns no task and so doesn't fit the Step
        // type.
        SetFailedStep([this] { CheckResVersion(); });
        return TriggerVersionProgressEvent(EVersionState::NoInternet);
    }
    StartTask(LoadBackStageFile());
}

// Reached from CheckResVersion when updates are off, and otherwise from
// DownloadPackagesAndStartGame once the packages for the login are installed.
void CVersionManager::OnResourceInited() {
    CoreEntry::CoreRootObj()->GetOrAddComponent<LoadModule>()->Init(nullptr);
    log::Info("资源初始化结束---------");
    TriggerVersionProgressEvent(EVersionState::PackageUpdateSuccess);
    ClientSetting::Instance().ReLoadClientSettingData();
    MyLocalizeMgr::InitLocalize();
    // Content with single bundles to fetch has a scene for them, which leads to the same place.
    if (!engine::Shared<engine::Scenes>().Load("AssetUpdate")) MapMgr::Instance().EnterInitScene();
}

// --- Addresses on the content network

std::string CVersionManager::ReplaceEscapeCharacter(const std::string& path) const {
    std::string filled = engine::ReplaceAll(path, "{AppName}", CurrentBundleVersion::productName());
    filled = engine::ReplaceAll(filled, "{AppOS}", Util::GetOS());
    return engine::ReplaceAll(filled, "{AppVersion}", GetAppVersion());
}

// The time makes the query differ from second to second or finer. It is appended with "?", so
// `path` must not bring a query of its own.
std::string CVersionManager::UncachedAddress(const std::string& path) const {
    return CurrentBundleVersion::ResUpdateCdnUrl() + ReplaceEscapeCharacter(path) +
           "?t=" + std::to_string(Util::GetTimeStamp(engine::DateTime::LocalNow()));
}

}  // namespace QEND
