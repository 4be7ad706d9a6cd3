// Brings the game up to date when it starts: asks the back end which versions count, announces a newer program, fetches
// newer content and the packages that are needed before the login, then starts the game. It lives on afterwards and
// fetches the other packages while the player plays. Stands in the program's first scene; the update window (WinUpdate)
// shows what it reports.
//
// A step that fails is kept: the player is told, and his "Sure" runs it again.
#pragma once

#include <exception>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/text/OrderedMap.h"
#include "engine/ui/UiEvent.h"
#include "update/BackgroundJob.h"
#include "update/Transfer.h"
#include "update/VersionProgressEvent.h"

namespace QEND {

// A package of content as the content network lists it.
struct CSubPackageUnit {
    int32_t id = 0;
    int32_t type = 0;  // 1 is needed before the login, 2 comes while the game runs, others never
    std::string desc1, desc2, desc3;
    std::string url;
    std::string md5;
    int64_t size = 0;  // 0 = not announced
};

class CVersionManager : public engine::Component {
public:
    static constexpr const char* STR_VERSION_FILE = "DirVersion/resversion.ver";
    static constexpr const char* STR_VERSION_DIR = "DirVersion";
    static constexpr const char* STR_UPDATE_DIR = "DirUpdate";
    static constexpr const char* STR_SUBPACKAGE_DIR = "SubPackage";
    static constexpr const char* STR_LOADEDPACKAGE_FILE = "SubPackage/LoadedPackages.ver";
    static constexpr const char* APPLICATION_RESDIR_KEY = "ApplicationResDirKey";
    static constexpr int32_t MinResVersion = 1000;

    static void Describe(engine::Type<CVersionManager>& type);

    // Returns null in a game that was started without the updater.
    static engine::Ref<CVersionManager> Instance();

    engine::Ptr<engine::UiEvent<VersionProgressEvent*>> OnVersionProgressEvent =
        engine::New<engine::UiEvent<VersionProgressEvent*>>();
    engine::Ptr<engine::UiEvent<>> OnVersionErrorEvent = engine::New<engine::UiEvent<>>();
    const std::string& strErrorTip() const { return _strErrorTip; }
    void ShowError(const std::string& text);

    bool HasFailed() const { return m_failedStep != nullptr; }
    void RetryFailedStep();

    std::string GetAppVersion() const;
    std::string GetAppVersionClient() const;
    int32_t GetLocalResVersion();
    // Returns whether this version of the program is still with the store's testers, from whom some features are
    // hidden. The back end tells the first such version; without an updater SetReviewVersion can set it.
    static bool IsReview();
    static void SetReviewVersion(const std::string& version);
    bool IsAllSubPackageDownloaded() const { return m_allSubPackagesDownloaded; }
    // Returns whether packages are still being fetched. They no longer are when only damaged ones are left.
    bool IsFetchingPackages() const { return !m_packageDownloads.Ended(); }
    // Returns whether the bundle of a path comes with a package that is still to be fetched. The player waits for it,
    // so the downloads start if they have stopped, and take the whole network for some seconds.
    bool IsOnItsWay(const std::string& path);
    // Returns how much of the current package has arrived, in percent.
    int32_t PackageProgress() const;
    // Returns how much of the current package has arrived, in parts of 64 kB: for a large package this number grows
    // sooner than the percentage.
    int64_t PackageProgressIn64kB() const { return m_eventVersion->curPro / (64 << 10); }
    bool IsUnpacking() const { return m_eventVersion->state == EVersionState::PackageExtracting; }

    // Returns the signature of the values in an address's query, for the back end. The key is the setting
    // "UrlSignCode".
    static std::string GetUrlSign(const std::string& url);

    // --- The steps, each of which starts the next one

    void CheckExtractResource();  // the first
    engine::Task FinishLastUpdate();
    engine::Task GetPartnerId();
    engine::Task RequestLimitResVersion();
    void CheckExtractResource1();
    engine::Task OnExtractResource();
    void CheckResVersion();
    engine::Task LoadBackStageFile();
    engine::Task RequestBackParam();
    engine::Task RequestReviewVersion();
    void RequestReviewVersionSuccess();
    engine::Task LoadResVersionFile();
    engine::Task DownloadResNewVersionPackage();
    engine::Task OnUnCompressResPackage();
    engine::Task DownloadSubPackagesCfg();
    void DownloadNextPackage();
    void OnResourceInited();  // hands over to the game

    void OnCreated() override;

private:
    bool IsReviewForScripts() const { return IsReview(); }  // scripts ask the instance
    using Step = engine::Task (CVersionManager::*)();
    struct WebRequest;

    // Stands at the beginning of each step. If an exception ends the step, the player is told, and can run it again.
    class StepGuard {
    public:
        StepGuard(CVersionManager& updater, Step retryStep) : m_updater(updater), m_retryStep(retryStep) {}
        StepGuard(const StepGuard&) = delete;
        ~StepGuard();

    private:
        CVersionManager& m_updater;
        const Step m_retryStep;
        const int m_exceptionsBefore = std::uncaught_exceptions();
    };

    void SetFailedStep(std::function<void()> step) { m_failedStep = std::move(step); }
    void SetFailedStep(Step step) {
        SetFailedStep([this, step] { StartTask((this->*step)()); });
    }
    // Keeps `retryStep` for the player's "Sure", reports `state`, and tells the player when the device is full.
    void OfferRetry(Step retryStep, EVersionState state, JobOutcome outcome = JobOutcome::NotFetched);
    void TriggerVersionProgressEvent(EVersionState state);
    void TriggerVersionProgressEvent(EVersionState state, int64_t done, int64_t total);
    engine::Task CheckSecondInstall();

    // Sends one request to the web scripts. Without an answer the player is told; his "Sure" runs `retryStep`.
    engine::Task SendWebRequest(const WebRequest& request, std::vector<std::pair<std::string, std::string>> query,
                                Step retryStep, std::optional<std::string>& answer);
    void ShowErrorCode(int32_t code);
    int32_t ParseNumberOrShowError(const std::string& answer, const WebRequest& request);

    // Returns a path on the content network with its places filled in: {AppName}, {AppOS} and {AppVersion}.
    std::string ReplaceEscapeCharacter(const std::string& path) const;
    // Returns the address of a file on the content network, in a form that no cache on the way can answer.
    std::string UncachedAddress(const std::string& path) const;

    void CheckResVersionNone();
    void CheckResVersionFail(JobOutcome outcome = JobOutcome::NotFetched,
                             EVersionState state = EVersionState::ResUpdateFail);
    engine::Task LoadResDownInfoFile(std::string folder, bool& found);

    // Waits for a job that fetches from this address, and reports its progress as `progressState`, if any. After the
    // job has fetched all files, reports that a package is being unpacked. When nothing moves for some seconds before
    // the game starts, the player is told for which server he waits.
    engine::Task AwaitJobWithProgress(engine::Ptr<BackgroundJob> job, std::string address,
                                      std::optional<EVersionState> progressState);
    engine::Task FetchText(std::string address, WebText& answer);

    void InitSubPackageVersion();
    using Packages = engine::OrderedMap<int32_t, CSubPackageUnit>;
    // Fetches the list of packages, and before the login deletes the installed ones that it no longer has.
    // `isListKnown` becomes true if the site has answered which packages there are.
    engine::Task FetchPackageList(Packages& packages, bool& isListKnown);
    void DeleteUnlistedPackages(const Packages& packages) const;
    // Fetches the packages for the login, starts the game, then fetches all others.
    engine::Task DownloadPackagesAndStartGame();
    // Fetches the missing packages; before the game starts only those for the login. `complete` becomes false when a
    // failure has stopped the update until the player's "Sure".
    engine::Task DownloadMissingPackages(bool& complete);
    static constexpr int32_t NoneDueYet = 0, NoneLeft = -1;
    // Returns the id of a missing package of this type, or NoneLeft. NoneDueYet: all of them are passed over, or the
    // list is still being read.
    int32_t GetNextDownLoadPackageId(int32_t type) const;
    // Fetches, unpacks and installs a package. `outcome` tells how that ended.
    engine::Task DownSubPackage(int32_t id, JobOutcome& outcome);
    // Returns whether a failure before the login stops the update until the player's "Sure". The first damaged package
    // doesn't.
    bool MustAskPlayer(JobOutcome outcome, size_t failuresInRow) const;
    // Puts a package back for a while, so that the others come first.
    void PostponeFailedPackage(int32_t id, JobOutcome outcome);
    // Replaces the list of packages. A package whose digest has changed, or that is gone, is no longer passed over.
    void ReplacePackageList(Packages packages);

    engine::Ptr<VersionProgressEvent> m_eventVersion = engine::New<VersionProgressEvent>();
    std::string _strErrorTip;
    std::function<void()> m_failedStep;

    int32_t _resVersionLimit = 0;  // 0: none

    int32_t m_localResVersion = 0;  // 0: not read yet, so ask GetLocalResVersion
    int32_t m_urlResVersion = 0;
    std::string m_strResPackageURL;
    std::string m_strResPackageName;
    std::string m_resPackageMd5;
    int64_t m_resPackageSize = 0;  // 0 = not announced

    Packages m_packageCfgs;
    bool m_listIsKnown = false;  // false: nobody knows yet which packages the login needs
    // The failures of a package that could not be had. Until `postponedUntil`, the other packages come first.
    struct PackageFailures {
        size_t failures = 0, damaged = 0;
        // the last failure came from the connection, not from a damaged package or a full device
        bool connectionFailed = false;
        double postponedUntil = 0;  // unscaled time
    };
    std::map<int32_t, PackageFailures> m_packageFailures;
    bool m_damageSeen = false;  // a package before the login was damaged; the player is told of the next one
    engine::Task m_packageDownloads;
    int32_t m_limitdownloadSpeed = 1;  // milliseconds between two pieces while the game runs
    bool m_loginLoadOver = false;
    bool m_allSubPackagesDownloaded = false;
    double m_fullSpeedUntil = 0;  // unscaled time
};

}  // namespace QEND
