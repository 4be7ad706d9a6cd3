// The packages of content that come one by one: those for the login first, all others while the game runs.
#include <algorithm>
#include <limits>

#include "config/ClientSetting.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/text/Text.h"
#include "res/Downloads.h"
#include "update/CVersionManager.h"
#include "update/CurrentBundleVersion.h"
#include "update/Packages.h"

namespace QEND {
namespace {

constexpr const char* SubpackageXmlPath = "package/{AppOS}/pack_download.xml";

constexpr int32_t BeforeLogin = 1, WhilePlaying = 2;
constexpr size_t MaxFailures = 5;  // in a row, until the player is asked
constexpr double MaxPause = 60;    // seconds
// Seconds after each transfer that ended with a damaged package. After the last one, the package is left alone until
// the next start.
constexpr double DamagePauses[] = {10, 60, 600, 3600};
// GetNextDownLoadPackageId never picks a package with this time and doesn't wait for it either, so
// the downloads can end although it is missing.
constexpr double NeverAgain = std::numeric_limits<double>::infinity();
// These come on top of the first attempt, so the list is asked for up to four times.
constexpr int32_t ListRetries = 3;

// Returns whether a file is a web page: networks that want a login first answer every request with theirs.
bool IsLoginPage(const std::string& file) {
    constexpr int64_t maxPageLength = 64 << 10;  // bytes
    // The length is checked first, so that a large package isn't read into memory as text.
    return engine::files::Length(file) < maxPageLength && engine::Trim(engine::files::ReadText(file)).starts_with('<');
}

// Returns false, and no packages, if the text is no list of packages.
bool ParsePackageList(const std::string& text, engine::OrderedMap<int32_t, CSubPackageUnit>& packages) {
    try {
        engine::XmlElement list;
        if (!Util::TryParse(text, list)) throw std::runtime_error("empty");
        const auto rows = list.Children("pack");
        // A document without rows counts as an empty list only if it holds no other elements or
        // text.
        if (rows.empty() && !(list.Children().empty() && engine::Trim(list.InnerText()).empty()))
            throw std::runtime_error("another page came in its place");
        for (const engine::XmlElement& row : rows) {
            int32_t id = Util::GetInt(row, "id");
            // Ids must be positive, because 0 and -1 stand for NoneDueYet and NoneLeft.
            if (id <= 0) continue;
            // Folders, records and failures go by the id, so a repeated one makes the whole list
            // unusable.
            if (packages.contains(id)) throw std::runtime_error("twice the id " + std::to_string(id));
            packages[id] = {.id = id,
                            .type = Util::GetInt(row, "type"),
                            .desc1 = Util::GetValue(row, "desc1"),
                            .desc2 = Util::GetValue(row, "desc2"),
                            .desc3 = Util::GetValue(row, "desc3"),
                            .url = CurrentBundleVersion::ResUpdateCdnUrl() + Util::GetValue(row, "url"),
                            .md5 = Util::GetValue(row, "md5"),
                            .size = row.Number("size", int64_t{0})};
        }
        return true;
    } catch (const std::exception& failure) {
        log::Error(std::string("the list of packages: ") + failure.what());
        // Rows before the bad one are in the map already.
        packages.clear();
        return false;
    }
}

}  // namespace

void CVersionManager::InitSubPackageVersion() {
    // Clearing m_loginLoadOver also reaches a download that is running: the loop in
    // DownloadPackagesAndStartGame then begins again with the packages for the login.
    m_loginLoadOver = m_damageSeen = false;
    int32_t delay = ClientSetting::Instance().GetIntValue("SubpackageDownloadDelay");
    log::DebugWarning("SubpackageDownloadDelay:{0}", delay);
    // Zero or a negative number leaves the pause as it is, at first one millisecond.
    if (delay > 0) m_limitdownloadSpeed = delay;
}

engine::Task CVersionManager::DownloadSubPackagesCfg() {
    const StepGuard guard(*this, &CVersionManager::DownloadSubPackagesCfg);
    // A new try forgets all pauses, also those of packages that were left alone for good.
    m_packageFailures.clear();
    // If the setting is off, the list counts as known and empty, and the loop below is skipped.
    m_listIsKnown = !ClientSetting::Instance().GetBoolValue("SubPackageType");  // a site without packages
    Packages packages;
    for (int32_t retriesLeft = ListRetries; !m_listIsKnown && retriesLeft >= 0; --retriesLeft) {
        engine::Task fetch = FetchPackageList(packages, m_listIsKnown);
        co_await fetch;
        if (!m_listIsKnown && retriesLeft > 0) co_await engine::Seconds(0.5);
    }
    // The list may name packages that the login needs.
    if (!m_listIsKnown) co_return OfferRetry(&CVersionManager::DownloadSubPackagesCfg, EVersionState::PackageCfgFail);
    ReplacePackageList(std::move(packages));
    // Has no effect while a download task is running. That task looks into m_packageCfgs before
    // each package and so goes on with the new list.
    DownloadNextPackage();
}

// A site that answers 404 has no packages, unless it has listed some before: then its list is missing for a moment.
engine::Task CVersionManager::FetchPackageList(Packages& packages, bool& isListKnown) {
    const std::string address = UncachedAddress(SubpackageXmlPath);
    WebText fetched;
    engine::Task get = FetchText(address, fetched);
    co_await get;
    if (!fetched.error.empty()) log::Error(address + " LoadPackageInfo Load Fail. " + fetched.error);
    const bool isParsed = fetched.error.empty() && ParsePackageList(fetched.text, packages);
    // Not done once the game runs, which may be using the bundles of these packages.
    if (isParsed && !m_loginLoadOver) DeleteUnlistedPackages(packages);
    isListKnown = isParsed || (fetched.status == 404 && m_packageCfgs.empty());
}

// Removes the packages that the list no longer has.
void CVersionManager::DeleteUnlistedPackages(const Packages& packages) const {
    for (int32_t id : Downloads::Instance().DownloadedPackageIds()) {
        if (packages.contains(id)) continue;
        // Each package is handled on its own, so one failure doesn't keep the others. The record
        // goes after the files: if the deletion fails, the package is still on record and its turn
        // comes again with the next list.
        engine::RunAndLogFailure("package " + std::to_string(id), [&] {
            UninstallPackage(id, Util::DataPath() + STR_SUBPACKAGE_DIR);
            Downloads::Instance().RemovePackageRecord(id);
        });
    }
}

void CVersionManager::DownloadNextPackage() {
    // At most one download task exists at a time; further calls change nothing until it has ended.
    if (m_packageDownloads.Ended()) m_packageDownloads = StartTask(DownloadPackagesAndStartGame());
}

engine::Task CVersionManager::DownloadPackagesAndStartGame() {
    // A retry begins with the list and not with this method, since the failure may come from an
    // outdated list.
    const StepGuard guard(*this, &CVersionManager::DownloadSubPackagesCfg);
    bool complete = false;
    engine::Task download;
    do {
        if (!m_loginLoadOver) {
            download = DownloadMissingPackages(complete);
            co_await download;
            if (!complete) co_return;
            TriggerVersionProgressEvent(EVersionState::PackageUpdateSuccess);
            OnResourceInited();
            // From here on DownloadMissingPackages also takes the packages of the second type, and
            // failures postpone a package instead of stopping the update.
            m_loginLoadOver = true;
        }
        download = DownloadMissingPackages(complete);
        co_await download;
        if (!complete) co_return;
    } while (!m_loginLoadOver);  // a script has begun the update anew meanwhile
    // Whatever still has a failure on record here was given up, so the packages aren't complete.
    if (!m_packageFailures.empty()) co_return;
    m_allSubPackagesDownloaded = true;
    TriggerVersionProgressEvent(EVersionState::AllPackageDownloaded);
}

engine::Task CVersionManager::DownloadMissingPackages(bool& complete) {
    // DownloadPackagesAndStartGame would not notice a failure in here: one that ends an inner task is only logged.
    const StepGuard guard(*this, &CVersionManager::DownloadSubPackagesCfg);
    // Stays false until the loop has ended normally, so that an exception or an early return tells
    // the caller to stop.
    complete = false;
    for (size_t failures = 0;;) {
        int32_t id = GetNextDownLoadPackageId(BeforeLogin);
        // The larger value is the right one: a real id beats both constants, and waiting (0) beats
        // finished (-1). For example, -1 and 12 give 12, while 0 and -1 give 0, so the loop goes
        // on waiting.
        if (id <= 0 && m_loginLoadOver) id = std::max(id, GetNextDownLoadPackageId(WhilePlaying));
        if (id == NoneLeft) break;
        if (id == NoneDueYet) {
            // Looks again every half second, because a pause can run out, or be shortened by
            // IsOnItsWay, in the meantime.
            co_await engine::Seconds(0.5);
            continue;
        }
        JobOutcome outcome = JobOutcome::NotFetched;
        engine::Task download = DownSubPackage(id, outcome);
        co_await download;
        if (outcome == JobOutcome::Done) {
            // Only failures in a row count towards MaxFailures, whichever packages they belong to.
            failures = 0;
            m_packageFailures.erase(id);
            continue;
        }
        ++failures;
        if (!m_loginLoadOver && MustAskPlayer(outcome, failures))
            co_return OfferRetry(&CVersionManager::DownloadSubPackagesCfg, EVersionState::PackageUpdateFail, outcome);
        TriggerVersionProgressEvent(EVersionState::PackageUpdateFail);
        // The first damage before the login is forgiven: the list may have been wrong, and the package comes again at
        // once.
        if (m_loginLoadOver || outcome != JobOutcome::Damaged)
            PostponeFailedPackage(id, outcome);
        else
            m_damageSeen = true;
        // The site may have been published anew.
        Packages packages;
        bool isListKnown = false;
        engine::Task list = FetchPackageList(packages, isListKnown);
        co_await list;
        // If the site gave no usable answer, the old list stays in force.
        if (isListKnown) ReplacePackageList(std::move(packages));
    }
    complete = true;
}

// Before the login a full device asks at once, a damaged package from the second time on, and a
// failed connection at the fifth failure in a row.
bool CVersionManager::MustAskPlayer(JobOutcome outcome, size_t failuresInRow) const {
    if (outcome == JobOutcome::Damaged) return m_damageSeen;
    return outcome == JobOutcome::DeviceFull || failuresInRow >= MaxFailures;
}

void CVersionManager::PostponeFailedPackage(int32_t id, JobOutcome outcome) {
    PackageFailures& packageFailures = m_packageFailures[id];
    // The pause doubles with each failure: 1, 2, 4, 8, 16, 32, then 60 seconds instead of 64. The
    // exponent stops at 8, so that the shift can't overflow. Damage counts here too, but its pause
    // comes from DamagePauses and may exceed MaxPause.
    double pause = std::min(MaxPause, 1.0 * (1 << std::min<size_t>(packageFailures.failures++, 8)));
    if (outcome == JobOutcome::Damaged)
        pause =
            packageFailures.damaged < std::size(DamagePauses) ? DamagePauses[packageFailures.damaged++] : NeverAgain;
    packageFailures.postponedUntil = UnscaledTime() + pause;
    // IsOnItsWay shortens the pause only for packages with this mark.
    packageFailures.connectionFailed = outcome == JobOutcome::NotFetched;
}

void CVersionManager::ReplacePackageList(Packages packages) {
    // Must run before the new list moves in, because it compares the new digests with the old
    // ones.
    std::erase_if(m_packageFailures, [&](const auto& entry) {
        auto listed = packages.find(entry.first);
        return listed == packages.end() || listed->second.md5 != m_packageCfgs[entry.first].md5;
    });
    m_packageCfgs = std::move(packages);
}

// Picks the missing package of this type whose pause ends first; among equals the first in the
// list wins. If package 3 is postponed until 120 and package 5 until 90, the answer at time 80 is
// NoneDueYet, and from 90 on it is 5.
int32_t CVersionManager::GetNextDownLoadPackageId(int32_t type) const {
    if (!m_listIsKnown) return NoneDueYet;
    int32_t first = NoneLeft;
    double due = NeverAgain;
    for (const auto& [id, package] : m_packageCfgs) {
        if (package.type != type || Downloads::Instance().HasPackage(id, package.md5)) continue;
        const double until = engine::Lookup(m_packageFailures, id).postponedUntil;
        // `due` starts at infinity, so this also drops packages that are never to be tried again.
        if (until >= due) continue;
        first = id;
        due = until;
    }
    // Without the test of `first`, an empty result would look like one that is still to come,
    // because `due` is infinite then too.
    return first > 0 && due > UnscaledTime() ? NoneDueYet : first;
}

engine::Task CVersionManager::DownSubPackage(int32_t id, JobOutcome& outcome) {
    // A copy, because m_packageCfgs can be replaced while the download is awaited.
    const CSubPackageUnit package = m_packageCfgs[id];
    const std::string folder = Util::DataPath() + STR_SUBPACKAGE_DIR;
    const std::string unpacked = folder + "/package_" + std::to_string(id), file = unpacked + ".pkg";
    const TransferLimits limits{.listedBytes = package.size,
                                .pause = std::chrono::milliseconds(m_loginLoadOver ? m_limitdownloadSpeed : 0)};
    log::Info("sub-package " + package.url);

    // Works only on captured copies and touches no member of the updater while the steps go on.
    auto job = BackgroundJob::Start([=](BackgroundJob::JobContext& context) {
        const TemporaryPath archive{file}, content{unpacked};
        // Tried before the transfer, so that an unusable place shows before anything is fetched.
        EnsureFileCanBeCreated(file);
        DownloadFile(package.url, file, context, limits);
        if (IsLoginPage(file)) throw std::runtime_error("a web page came in its place");
        // Makes AwaitJobWithProgress report the unpacking. Set only after the check for a web
        // page, so that such a page is never announced as a package being unpacked.
        context.hasFetchedAllFiles = true;
        UnpackPackage(file, package.md5, unpacked, context.stop);
        InstallPackage(package.id, unpacked, folder);
    });
    engine::Task wait = AwaitJobWithProgress(job, package.url, EVersionState::PackageUpdating);
    co_await wait;
    outcome = job->GetOutcome();
    std::string problem = job->Error();
    try {
        // Recorded only after the installation. If the record can't be written, the outcome is
        // changed to a failure, so that Done always means installed and on record.
        if (outcome == JobOutcome::Done)
            Downloads::Instance().AddPackageRecord({package.id, package.type, package.url, package.md5});
    } catch (const engine::FileError& failure) {
        outcome = OutcomeOfFailure(failure, true);
        problem = failure.what();
    }
    // Only logged here; DownloadMissingPackages reports the failure and decides whether to
    // postpone the package or ask the player.
    if (outcome != JobOutcome::Done) co_return log::Error("sub-package " + package.url + ": " + problem);
    log::Info("------------------分包下载解压成功： " + std::to_string(package.id));
    TriggerVersionProgressEvent(EVersionState::PackageExtractSuccess);
}

}  // namespace QEND
