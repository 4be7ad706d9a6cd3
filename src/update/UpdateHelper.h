// An updater that works on its own: compares a site's list of files with the one on this device, fetches new and
// changed files into a cache, checks them and copies them into place. A script starts it, reads how far it is, and
// confirms the download.
//
//     helper.StartCheckRes("http://example.org/res");
//     if (helper.CurUpdateStep() == UpdateHelper::AskIsDonwload) helper.DownloadCurFileList();
#pragma once

#include <string>
#include <vector>

#include "engine/object/Component.h"
#include "engine/text/OrderedMap.h"
#include "update/BackgroundJob.h"

namespace QEND {

class UpdateHelper : public engine::Component {
public:
    enum UpdateStep : int32_t {
        NONE = 0,
        CheckVersion = 1,
        GetFileList = 2,
        CompareRes = 3,
        AskIsDonwload = 4,  // waits for DownloadCurFileList
        DownloadRes = 5,
        CheckRes = 6,
        CopyRes = 7,
        CleanCache = 8,
        FINISH = 9
    };
    enum class UpdateResult : int32_t {
        NONE = 0,
        Success = 1,
        GetVersionFail = 2,
        GetFileListFail = 3,
        DownloadInComplete = 4,
        DownloadFail = 5,
        CopyDataFileFail = 6,
        GenerateVersionFileFail = 7,
        GenerateFileListFail = 8,
        CleanCacheFail = 9,
        LoadRomoteFailListError = 10
    };
    struct FileInfo {
        static void Describe(engine::Type<FileInfo>& type);
        std::string md5;
        int64_t size = 0;
    };
    using Files = engine::OrderedMap<std::string, FileInfo>;  // by their relative path

    static constexpr const char* DownloadDataFolder = "StreamingAssets";
    static constexpr const char* VersionFileName = "ResVersion.txt";
    static constexpr const char* ResFileListName = "update.info";

    static void Describe(engine::Type<UpdateHelper>& type);

    // The folder of files that were fetched and are not in place yet; then those with the version and the list of
    // files: as packaged, in use, and fetched.
    static std::string ResCachePath();
    static std::string AppVersionPath();
    static std::string LocalVersionPath();
    static std::string CacheVersionPath();
    // The folder into which updated files go; empty: the persistent folder.
    static std::string& LocalPathRoot();

    // Begins a check, at any step: a run before is stopped.
    void StartCheckRes(std::string resServerUrl);
    void DownloadCurFileList();
    void UpdateFinish(UpdateResult result);

    UpdateStep CurUpdateStep() const { return m_curUpdateStep; }
    UpdateResult CurUpdateResult() const { return m_curUpdateResult; }
    int64_t DownloadTotalSize() const { return m_totalNeedDownloadSize; }
    int64_t CurDownloadSize() const;

    // Adds the files of a list to `curDic`. Returns false if the file is no list.
    static bool ReadVersionFileToDic(const std::string& versionPath, Files& curDic);

private:
    struct Folders;

    engine::Task RunUpdateUntilQuestion();
    engine::Task DownloadAndInstallFiles();
    // Checks the files, puts them in place, and ends the run with its result.
    engine::Task InstallDownloadedFiles();
    // Waits for a piece of work. If it fails, that is logged, and the run ends with `resultOnFailure`.
    engine::Task RunJobOrEndUpdate(BackgroundJob::Work work, UpdateResult resultOnFailure, bool& succeeded);

    UpdateStep m_curUpdateStep = NONE;
    UpdateResult m_curUpdateResult = UpdateResult::NONE;
    std::string m_resServerUrl;
    int32_t m_remoteVersion = -1;
    Files m_listUpdateFiles;                       // new or changed files
    std::vector<std::string> m_listDownloadFiles;  // those of them that are not in the cache yet
    int64_t m_totalNeedDownloadSize = 0;
    engine::Ptr<BackgroundJob> m_job;
    engine::Task m_run;  // goes on while the component's object is hidden
    std::shared_ptr<std::atomic<int64_t>> m_received;
};

}  // namespace QEND
