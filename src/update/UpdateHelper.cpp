/*
 * Brings the installed files up to a server's version through coroutines that hand the blocking
 * work to background jobs. RunUpdateUntilQuestion compares the version numbers, then the lists,
 * and ends at AskIsDonwload if files have to be fetched; DownloadCurFileList goes on from there,
 * and InstallDownloadedFiles closes both paths. What one coroutine finds out reaches the next
 * through members, while jobs work on copies and shared results. The first job that fails ends the
 * run with its own result.
 */
#include "update/UpdateHelper.h"

#include <map>
#include <stdexcept>

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "core/MonoInstance.h"
#include "engine/base/Find.h"
#include "engine/codec/Md5.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "engine/text/XmlElement.h"
#include "res/Downloads.h"
#include "update/Transfer.h"

namespace QEND {
namespace {

namespace files = engine::files;

struct Root {
    std::string path;
};

// Returns whether a file is there and has the digest in the list.
bool IsIntact(const std::string& file, const UpdateHelper::FileInfo& info) {
    return files::IsFile(file) && IsSameDigest(engine::Md5::OfFile(file), info.md5);
}

}  // namespace

// Each coroutine builds its own set when it begins, so a new LocalPathRoot takes effect with the
// next coroutine. The version and list in use stay below the persistent folder whatever that root
// is.
struct UpdateHelper::Folders {
    const std::string data = ResCachePath() + '/' + DownloadDataFolder;
    const std::string cacheVersion = CacheVersionPath(), localVersion = LocalVersionPath(),
                      appVersion = AppVersionPath();
    const std::string target = LocalPathRoot().empty() ? engine::Shared<engine::Folders>().persistent : LocalPathRoot();

    // Returns the path of the file in use, or else of the packaged one.
    std::string FindInstalledFile(const char* name) const {
        // If neither file exists, the packaged path comes back, so callers still have to expect a
        // missing file.
        std::string installedFile = localVersion + '/' + name;
        return files::IsFile(installedFile) ? installedFile : appVersion + '/' + name;
    }
};

void UpdateHelper::FileInfo::Describe(engine::Type<FileInfo>& type) { type.Fields<&FileInfo::md5, &FileInfo::size>(); }

void UpdateHelper::Describe(engine::Type<UpdateHelper>& type) {
    using Self = UpdateHelper;
    type.Base<engine::Component>()
        .StaticProperty(
            "LocalPathRoot", &Self::LocalPathRoot,
            +[](const std::string& path) { LocalPathRoot() = path.empty() ? "" : CheckedGamePath(path); })
        .StaticProperties<&Self::ResCachePath, &Self::AppVersionPath, &Self::LocalVersionPath,
                          &Self::CacheVersionPath>()
        .Constant("DownloadDataFolder", std::string(DownloadDataFolder))
        .Constant("VersionFileName", std::string(VersionFileName))
        .Constant("ResFileListName", std::string(ResFileListName))
        .Methods<&Self::StartCheckRes, &Self::DownloadCurFileList, &Self::UpdateFinish>()
        .Static(
            "ReadVersionFileToDic", +[](GameFile path, Files& curDic) { return ReadVersionFileToDic(path, curDic); })
        .Properties<&Self::CurUpdateStep, &Self::CurUpdateResult, &Self::DownloadTotalSize, &Self::CurDownloadSize>();
}

std::string UpdateHelper::ResCachePath() { return engine::Shared<engine::Folders>().cache + "/kavores"; }
std::string UpdateHelper::AppVersionPath() { return engine::Shared<engine::Folders>().packaged + "/VersionData"; }
std::string UpdateHelper::LocalVersionPath() { return engine::Shared<engine::Folders>().persistent + "/VersionData"; }
std::string UpdateHelper::CacheVersionPath() { return ResCachePath() + "/VersionData"; }

std::string& UpdateHelper::LocalPathRoot() { return engine::Shared<Root>().path; }

// The counter exists from the start of a download until the next check begins; the job's thread
// adds to it meanwhile.
int64_t UpdateHelper::CurDownloadSize() const { return m_received ? m_received->load() : 0; }

// The result counts only while the step is FINISH: a new check resets the step and leaves the old
// result in place.
void UpdateHelper::UpdateFinish(UpdateResult result) {
    m_curUpdateStep = FINISH;
    m_curUpdateResult = result;
}

// The outcome comes back through `succeeded`, which must live in the awaiting coroutine until this
// one ends. A caller has to return when it is false, since the run has its final result by then.
engine::Task UpdateHelper::RunJobOrEndUpdate(BackgroundJob::Work work, UpdateResult resultOnFailure, bool& succeeded) {
    // The beginning of a failure's line in the log; the reason follows.
    static const std::map<UpdateResult, std::string> texts = {
        {UpdateResult::GetVersionFail, "check verion fail "},
        {UpdateResult::DownloadFail, "download res  error "},
        {UpdateResult::DownloadInComplete, "check res fail "},
        {UpdateResult::CopyDataFileFail, "copy res error!"},
        {UpdateResult::GenerateFileListFail, "generate version file fail!"},
        {UpdateResult::GenerateVersionFileFail, "generate version file fail!"},
        {UpdateResult::CleanCacheFail, "clean cache fail!"}};
    m_job = BackgroundJob::Start(std::move(work));
    engine::Ptr<BackgroundJob> job = m_job;
    co_await job;
    succeeded = job->Error().empty();
    if (succeeded) co_return;
    log::Info(engine::Lookup(texts, resultOnFailure) + job->Error());
    UpdateFinish(resultOnFailure);
}

void UpdateHelper::StartCheckRes(std::string resServerUrl) {
    // The coroutine goes first: if it were still waiting, the end of its stopped job could finish
    // the new run with an old result.
    MonoInstance::Instance().StopTask(m_run);
    if (m_job) m_job->Stop();
    m_resServerUrl = std::move(resServerUrl);
    m_remoteVersion = -1;
    m_totalNeedDownloadSize = 0;
    m_received = nullptr;
    m_curUpdateStep = CheckVersion;
    m_run = MonoInstance::Instance().StartTask(RunUpdateUntilQuestion());
}

engine::Task UpdateHelper::RunUpdateUntilQuestion() {
    // The run before may still be busy with the same files.
    while (m_job && !m_job->IsThreadDone()) co_await engine::NextFrame();
    const Folders folders;
    bool succeeded = false;
    // Shared with the job, which may outlast this coroutine when a new check stops the run.
    auto text = std::make_shared<WebText>();
    const std::string address = m_resServerUrl + '/' + VersionFileName;
    log::Info("ger version form " + address);
    engine::Task step = RunJobOrEndUpdate(
        [=](BackgroundJob::JobContext& context) {
            DownloadText(address, *text, context);
            // Parsed for the exception alone: text that is no number thus fails the job as
            // GetVersionFail, and the same parse below succeeds.
            engine::Parse<int32_t>(engine::Trim(std::string_view(text->text)));
        },
        UpdateResult::GetVersionFail, succeeded);
    co_await step;
    if (!succeeded) co_return;
    m_remoteVersion = engine::Parse<int32_t>(engine::Trim(std::string_view(text->text)));

    log::Info("comparing version");
    // Stays at -1 without a version file, or if reading it throws; a file without a number in its
    // first line gives 0. A remote version of 0 would thus start an update in the first case and
    // not in the second.
    int32_t installedVersion = -1;
    engine::RunAndLogFailure("the local version", [&] {
        const std::string file = folders.FindInstalledFile(VersionFileName);
        if (!files::IsFile(file)) return;
        auto lines = files::ReadLines(file);
        const auto version = lines.empty() ? std::nullopt : engine::TryParse<int32_t>(lines[0]);
        if (!version) log::Info("parse version error");
        installedVersion = version.value_or(0);
    });
    log::Info("version --local:{0} --remote:{1}", installedVersion, m_remoteVersion);
    // An older remote version changes nothing either: 7 here and 6 there end as Success.
    if (installedVersion >= m_remoteVersion) co_return UpdateFinish(UpdateResult::Success);

    log::Info("remote version is big than local, begin update");
    m_curUpdateStep = GetFileList;
    const std::string listFile = folders.cacheVersion + '/' + ResFileListName;
    step = RunJobOrEndUpdate(
        [=, list = m_resServerUrl + '/' + ResFileListName](BackgroundJob::JobContext& context) {
            files::CreateFolder(files::FolderOf(listFile));
            DownloadFile(list, listFile, context);
        },
        UpdateResult::GetFileListFail, succeeded);
    co_await step;
    if (!succeeded) co_return;

    log::Info("load file success: " + listFile);
    m_curUpdateStep = CompareRes;
    struct Compared {
        Files changed;
        std::vector<std::string> missing;
        int64_t size = 0;
    };
    auto compared = std::make_shared<Compared>();
    step = RunJobOrEndUpdate(
        [=, installedList = folders.FindInstalledFile(ResFileListName),
         data = folders.data](BackgroundJob::JobContext&) {
            Files localFiles, remoteFiles;
            // The return value is not needed: a missing list leaves `localFiles` empty, and every
            // remote file then counts as changed.
            ReadVersionFileToDic(installedList, localFiles);
            if (!ReadVersionFileToDic(listFile, remoteFiles)) throw std::runtime_error("no list: " + listFile);
            for (const auto& [path, info] : remoteFiles) {
                auto installed = localFiles.find(path);
                // Compares the digests as texts in the two lists and does not read the installed
                // file, so a digest written in the other case counts as changed.
                if (installed != localFiles.end() && installed->second.md5 == info.md5) continue;
                compared->changed[path] = info;
                // A file that an earlier run left intact in the cache is installed but not
                // fetched. With one such file and one absent file of 500 bytes, `changed` has two
                // entries, `missing` one, and the size is 500.
                if (IsIntact(files::SafeJoin(data, path), info)) continue;
                compared->missing.push_back(path);
                compared->size += info.size;
            }
        },
        UpdateResult::LoadRomoteFailListError, succeeded);
    co_await step;
    if (!succeeded) co_return;
    m_listUpdateFiles = std::move(compared->changed);
    m_listDownloadFiles = std::move(compared->missing);
    m_totalNeedDownloadSize = compared->size;
    // Without anything to fetch there is no question. The list of changed files may be empty as
    // well, when only the version number rose; the installation then still writes the list and the
    // version.
    if (!m_listDownloadFiles.empty()) {
        m_curUpdateStep = AskIsDonwload;
        co_return;
    }
    step = InstallDownloadedFiles();
    co_await step;
}

void UpdateHelper::DownloadCurFileList() {
    if (m_curUpdateStep != AskIsDonwload) return;
    // Set before the task starts, so that a second call is turned away by the check above.
    m_curUpdateStep = DownloadRes;
    m_run = MonoInstance::Instance().StartTask(DownloadAndInstallFiles());
}

engine::Task UpdateHelper::DownloadAndInstallFiles() {
    const Folders folders;
    bool succeeded = false;
    auto received = m_received = std::make_shared<std::atomic<int64_t>>(0);
    std::vector<WantedFile> wanted;
    for (const std::string& path : m_listDownloadFiles) {
        wanted.push_back({m_resServerUrl + '/' + DownloadDataFolder + '/' + path,
                          files::SafeJoin(folders.data, path),
                          {.listedBytes = m_listUpdateFiles[path].size}});
    }
    engine::Task step = RunJobOrEndUpdate(
        [=](BackgroundJob::JobContext& context) {
            for (const WantedFile& file : wanted) ForceCreateParentFolder(file.path);
            DownloadFiles(wanted, context, *received);
        },
        UpdateResult::DownloadFail, succeeded);
    co_await step;
    if (!succeeded) co_return;
    step = InstallDownloadedFiles();
    co_await step;
}

// The order carries the recovery. A run broken off while copying leaves the old list and version,
// so the next check finds the same files changed and can take them from the cache. One broken off
// after the list was written finds no changed files, and comes here to write the version.
engine::Task UpdateHelper::InstallDownloadedFiles() {
    const Folders folders;
    bool succeeded = false;
    log::Info("check res md5");
    m_curUpdateStep = CheckRes;
    engine::Task step = RunJobOrEndUpdate(
        [list = m_listUpdateFiles, data = folders.data](BackgroundJob::JobContext&) {
            size_t damaged = 0;
            for (const auto& [path, info] : list) {
                const std::string file = files::SafeJoin(data, path);
                if (IsIntact(file, info)) continue;
                ++damaged;
                if (files::IsFile(file))
                    log::Info("download file md5 error : romote:{0} local :{1}", info.md5,
                              engine::Md5::OfFile(file).LowerHex());
                else
                    log::Info("download file fail " + path);
            }
            if (damaged > 0) throw std::runtime_error(std::to_string(damaged) + " files");
        },
        UpdateResult::DownloadInComplete, succeeded);
    co_await step;
    if (!succeeded) co_return;

    log::Info("check res success");
    log::Info("copy res");
    m_curUpdateStep = CopyRes;
    step = RunJobOrEndUpdate(
        [list = m_listUpdateFiles, data = folders.data, target = folders.target](BackgroundJob::JobContext&) {
            for (const auto& [path, info] : list) {
                // Copied under another name first, so that the old file stays whole until the new
                // one is complete. The cache keeps its copy for a repeated run.
                const std::string file = files::SafeJoin(target, path), newFile = file + ".new";
                ForceCreateParentFolder(file);
                files::Copy(files::SafeJoin(data, path), newFile);
                files::Rename(newFile, file);
            }
        },
        UpdateResult::CopyDataFileFail, succeeded);
    co_await step;
    if (!succeeded) co_return;

    log::Info("copy filelist");
    // This list is what the next check compares with, so it may only describe files that are in
    // place.
    step = RunJobOrEndUpdate(
        [local = folders.localVersion, cache = folders.cacheVersion](BackgroundJob::JobContext&) {
            files::CreateFolder(local);
            files::WriteAtomically(local + '/' + ResFileListName, files::ReadBytes(cache + '/' + ResFileListName));
        },
        UpdateResult::GenerateFileListFail, succeeded);
    co_await step;
    if (!succeeded) co_return;

    log::Info("copy version file");
    step = RunJobOrEndUpdate(
        [local = folders.localVersion, version = m_remoteVersion](BackgroundJob::JobContext&) {
            files::WriteAtomically(local + '/' + VersionFileName, std::to_string(version) + '\n');
        },
        UpdateResult::GenerateVersionFileFail, succeeded);
    co_await step;
    if (!succeeded) co_return;

    log::Info("clean cache");
    m_curUpdateStep = CleanCache;
    step = RunJobOrEndUpdate(
        [data = folders.data, cache = folders.cacheVersion](BackgroundJob::JobContext&) {
            // The cached files are of use to a repeated run until the version is written, so they
            // go last.
            files::DeleteFolder(data);
            files::DeleteFolder(cache);
        },
        UpdateResult::CleanCacheFail, succeeded);
    co_await step;
    if (succeeded) UpdateFinish(UpdateResult::Success);
}

// Rows read before a failure stay in `curDic`, even though the return value is false.
bool UpdateHelper::ReadVersionFileToDic(const std::string& versionPath, Files& curDic) {
    try {
        if (!files::IsFile(versionPath)) return false;
        const engine::XmlElement root = engine::XmlElement::Parse(files::ReadText(versionPath));
        log::Info(root.Name());
        if (root.Name() != "FileList") return false;
        for (const engine::XmlElement& row : root.Children()) {
            const std::string path = row.Child("path").InnerText();
            if (path.empty()) continue;
            // A size that is no number becomes 0, and so does a negative one, which keeps the sum
            // of sizes from shrinking.
            const FileInfo info{row.Child("md5").InnerText(),
                                ClampDownloadSize(engine::ParseOr<int64_t>(row.Child("size").InnerText(), 0))};
            // A path that `curDic` held before the call counts as a duplicate, too. The exception
            // is caught below and turns into false.
            if (!curDic.try_emplace(path, info).second) throw std::runtime_error("twice in the list: " + path);
        }
        return true;
    } catch (const std::exception& failure) {
        log::Info("read version file error :" + versionPath + " e: " + failure.what());
        return false;
    }
}

}  // namespace QEND
