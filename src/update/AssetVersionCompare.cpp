#include "update/AssetVersionCompare.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "core/CheckedGamePath.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "core/MonoInstance.h"
#include "engine/assets/Bundle.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/ParseError.h"
#include "res/AssetBundleLoadManager.h"
#include "res/BundleCommon.h"
#include "res/Downloads.h"
#include "res/FileHelper.h"
#include "ui/MyLoc.h"
#include "update/AssetUpdateMgr.h"
#include "update/BackgroundJob.h"
#include "update/HttpDownloadManager.h"
#include "update/LZMATool.h"
#include "update/Transfer.h"
#include "update/XMLTool.h"

namespace Bundle {
namespace {

namespace files = engine::files;
namespace log = QEND::log;
using QEND::BackgroundJob;
using Row = engine::Ptr<AssetBundleConfig>;

// The copy of a remote bundle that the device has.
enum class Copy : uint8_t { None, Downloaded, Packaged, Old };

std::unordered_map<std::string_view, const AssetBundleConfig*> MapByName(const ABConfigs& rows) {
    std::unordered_map<std::string_view, const AssetBundleConfig*> names;
    for (const Row& row : rows) names[row->ABName] = row.Get();
    return names;
}

// Returns the list of the downloaded bundles. A list with a row that makes no sense counts as lost, and its bundles are
// fetched again.
ABConfigs LoadDownloadedList(const std::string& file, const std::stop_token& stop) {
    try {
        return XMLTool::LoadAllABConfig(file, false, stop).value();
    } catch (const engine::ParseError& failure) {
        log::Error(file + ": " + failure.what());
        files::Delete(file);
        return {};
    }
}

// Returns the list of the package's bundles. If it has changed, deletes the bundles that were unpacked by the old one.
ABConfigs LoadPackagedList(const std::string& unpackedList, const std::string& packagedList) {
    std::vector<uint8_t> list;
    try {
        // A package may have no bundles.
        if (files::IsFile(packagedList)) list = LZMATool::DecompressBytesLZMA(files::ReadBytes(packagedList));
    } catch (const std::exception& failure) {
        log::Error(packagedList + ": " + failure.what());
    }
    try {
        if (!files::IsFile(unpackedList) || files::ReadBytes(unpackedList) != list) {
            files::DeleteFolder(files::FolderOf(unpackedList));
            if (list.empty()) return {};
            QEND::EnsureFileCanBeCreated(unpackedList);
            files::WriteAtomically(unpackedList, list);
        }
        return XMLTool::ReadABConfig(unpackedList);
    } catch (const std::exception& failure) {
        log::Error(unpackedList + ": " + failure.what());
        return {};
    }
}

// Deletes the folders of other versions, whose bundles nobody asks for any more.
void CleanOtherVersions(const std::string& folder, const std::string& version) {
    for (const std::string& name : files::List(folder)) {
        const std::string other = folder + '/' + name;
        if (name == version || !files::IsFile(other + "/Out/" + BundleCommon::MainVersionFile)) continue;
        log::Info("the bundles of version {0} go", name);
        engine::RunAndLogFailure("old bundles", [&] { files::DeleteFolder(other); });
    }
}

}  // namespace

void CompareThread::DoCompare(const std::stop_token& stop) {
    auto local = MapByName(localConfigs), packaged = MapByName(streamConfigs);
    auto findCopy = [&](const AssetBundleConfig& row) {
        auto downloadedRow = local.find(row.ABName);
        if (downloadedRow != local.end() && isDownloaded(*downloadedRow->second))
            return downloadedRow->second->MD5Value == row.MD5Value ? Copy::Downloaded : Copy::Old;
        auto packagedRow = packaged.find(row.ABName);
        if (packagedRow == packaged.end()) return Copy::None;
        return packagedRow->second->MD5Value == row.MD5Value ? Copy::Packaged : Copy::Old;
    };
    struct Remote {
        Row row;
        Copy copy;
        bool isInUpdate = false;
    };
    std::unordered_map<std::string_view, Remote> byPath;
    for (const Row& row : remoteConfigs) {
        QEND::ThrowIfStopped(stop);
        byPath[row->RelativePath] = {row, findCopy(*row)};
    }

    auto addToUpdate = [&](Remote& remote) {
        remote.isInUpdate = true;
        updateABConfigs.push_back(remote.row);
    };
    for (const Row& row : remoteConfigs) {
        QEND::ThrowIfStopped(stop);
        Remote& remote = byPath.at(row->RelativePath);
        if (remote.copy == Copy::Downloaded || remote.copy == Copy::Packaged) continue;
        for (const std::string& name : manifest->AllDependencies(row->RelativePath.substr(1))) {
            auto found = byPath.find('/' + name);
            if (found == byPath.end()) continue;
            Remote& needed = found->second;
            if (needed.isInUpdate) {
                needed.row->Build = std::min(needed.row->Build, row->Build);
            } else if (needed.copy != Copy::Downloaded) {
                // A packaged bundle is fetched with the group of the one that needs it. One that the device doesn't
                // have keeps its own group if that comes earlier.
                if (needed.copy == Copy::Packaged) needed.row->Build = row->Build;
                if (needed.copy == Copy::None) needed.row->Build = std::min(needed.row->Build, row->Build);
                addToUpdate(needed);
            }
        }
        if (!remote.isInUpdate) addToUpdate(remote);
    }
    for (const Row& row : remoteConfigs) {
        const Remote& remote = byPath.at(row->RelativePath);
        states.push_back(remote.isInUpdate                 ? ABFileState::NONE
                         : remote.copy == Copy::Downloaded ? ABFileState::DOWNLOADED
                                                           : ABFileState::STREAMEXIT);
    }
}

void AssetVersionCompare::Describe(engine::Type<AssetVersionCompare>& type) {
    type.Constructor<>().Methods<&AssetVersionCompare::BeginCompare>();
}
void AssetCleaner::Describe(engine::Type<AssetCleaner>& type) { type.Statics<&AssetCleaner::StartClean>(); }

namespace {

// Fetches a list. `previousProgress` is the share of the bar that the files before have filled.
engine::Task FetchList(AssetUpdateMgr& parent, std::string name, std::string path, float previousProgress,
                       std::string& error) {
    constexpr int tries = 3;
    const double end = QEND::UnscaledTime() + 120;  // a list is short, so a slow one is given up
    const std::string address = BundleCommon::RemoteUrl() + '/' + name + std::string(BundleCommon::CompressedSuffix);
    for (int attempt = 0; attempt < tries; ++attempt) {
        if (attempt > 0) co_await engine::Seconds(1);
        if (QEND::UnscaledTime() > end) co_return;
        auto fetch = BackgroundJob::Start([=](BackgroundJob::JobContext& context) {
            InstallBundleFromMemory(QEND::DownloadBytes(address + BundleCommon::GetRandomUrl(), context), path,
                                    nullptr);
        });
        while (!fetch->Done()) {
            if (QEND::UnscaledTime() > end) fetch->Stop();
            parent.UpdateProgress(QEND::MyLoc::Get("CS.AssetVersionCompare.188.0"),
                                  previousProgress + fetch->Progress() / 2);
            co_await engine::NextFrame();
        }
        error = fetch->Error();
        if (error.empty()) co_return;
        log::Error(address + ": " + error);
    }
}

// Enters all bundles in ABFileMgr. Those that are on this device are read ahead: the game will soon need them.
void AddToFileManager(const CompareThread& compared) {
    ABFileMgr& fileManager = ABFileMgr::Instance();
    const std::string downloadedFolder = BundleCommon::DownloadedFolder(),
                      unpackedFolder = BundleCommon::UnpackedFolder();
    std::vector<std::string> presentFiles;
    for (size_t i = 0; i < compared.remoteConfigs.size(); ++i) {
        const Row& row = compared.remoteConfigs[i];
        ABFileState state = compared.states[i];
        // The bundle may have arrived during the comparison.
        if (state == ABFileState::NONE && fileManager.IsDownloaded(*row) &&
            files::IsFile(downloadedFolder + row->RelativePath))
            state = ABFileState::DOWNLOADED;
        fileManager.AddABFile(row, state);
        if (state != ABFileState::NONE)
            presentFiles.push_back((state == ABFileState::DOWNLOADED ? downloadedFolder : unpackedFolder) +
                                   row->RelativePath);
    }
    QEND::FileHelper::StartIntactChecks(presentFiles);
}

engine::Task RunComparison(AssetUpdateMgr& parent, CompareBundleVersionCallBack callBack) {
    const std::string downloadedFolder = BundleCommon::DownloadedFolder(), listFile = downloadedFolder + "/TmpABList";
    const std::string manifestFile = downloadedFolder + '/' + BundleCommon::AssetBundleManifest;
    std::string error;
    engine::Task fetch = FetchList(parent, BundleCommon::AssetBundleManifest, manifestFile, 0, error);
    co_await fetch;
    if (!error.empty()) co_return callBack(false, {}, error);
    fetch = FetchList(parent, BundleCommon::MainVersionFile, listFile, 0.5f, error);
    co_await fetch;
    auto bundle = error.empty() ? engine::Bundle::Open(manifestFile) : nullptr;
    auto compared = std::make_shared<CompareThread>();
    if (bundle) compared->manifest = bundle->Load<engine::Manifest>(engine::Manifest::AssetName);
    if (!compared->manifest) co_return callBack(false, {}, error);
    bundle->Close();

    const std::string text = QEND::MyLoc::Get("CS.AssetVersionCompare.197.0");
    parent.UpdateProgress(text, 0);
    const std::string downloadedList = BundleCommon::UserVersionPath(),
                      unpackedList = BundleCommon::StreamUserVersionPath();
    const std::string packaged = BundleCommon::StreamAssetVersionPath();
    const std::string packagedFile = QEND::ToLocalPath(packaged).value_or(packaged);
    auto compare = BackgroundJob::Start([=](BackgroundJob::JobContext& context) {
        compared->remoteConfigs = XMLTool::ReadABConfig(listFile, context.stop);
        compared->localConfigs = LoadDownloadedList(downloadedList, context.stop);
        compared->streamConfigs = LoadPackagedList(unpackedList, packagedFile);
        compared->isDownloaded = [downloadedFolder](const AssetBundleConfig& row) {
            return files::IsFile(downloadedFolder + row.RelativePath);
        };
        compared->DoCompare(context.stop);
    });
    co_await compare;
    if (!compare->Error().empty()) {
        log::Error("the bundles' lists: " + compare->Error());
        co_return callBack(false, {}, compare->Error());
    }
    AddToFileManager(*compared);
    AssetCleaner::StartClean(compared->remoteConfigs, compared->localConfigs, compared->streamConfigs);
    if (!AssetBundleLoadManager::IsUsingNewAssetBundle()) compared->updateABConfigs.clear();
    parent.UpdateProgress(text, 1);
    callBack(true, compared->updateABConfigs, "");
}

}  // namespace

void AssetVersionCompare::BeginCompare(AssetUpdateMgr& parent, CompareBundleVersionCallBack callBack) {
    auto& taskOwner = QEND::MonoInstance::Instance();
    taskOwner.StopTask(m_comparison);
    m_comparison = taskOwner.StartTask(RunComparison(parent, std::move(callBack)));
}

// If a bundle can't be deleted, that is logged, and the others are deleted nevertheless.
void AssetCleaner::StartClean(const ABConfigs& remoteConfig, const ABConfigs& localConfig,
                              const ABConfigs& streamConfig) {
    if (remoteConfig.empty()) return;
    auto job = BackgroundJob::Start([=, downloadedFolder = BundleCommon::DownloadedFolder(),
                                     unpackedFolder = BundleCommon::UnpackedFolder(),
                                     persistentFolder = engine::Shared<engine::Folders>().persistent,
                                     version = BundleCommon::ResVersion()](BackgroundJob::JobContext& context) {
        CleanOtherVersions(persistentFolder, version);
        std::unordered_set<std::string_view> names, paths;
        for (const Row& row : remoteConfig) {
            names.insert(row->ABName);
            paths.insert(row->RelativePath);
        }
        for (const auto& [folder, rows] :
             {std::pair(downloadedFolder, localConfig), std::pair(unpackedFolder, streamConfig)}) {
            for (const Row& row : rows) {
                QEND::ThrowIfStopped(context.stop);
                // A bundle may have got another name and kept its place.
                if (names.contains(row->ABName) || paths.contains(row->RelativePath)) continue;
                engine::RunAndLogFailure("old bundles", [&] {
                    std::string file = files::SafeJoin(folder, row->RelativePath);
                    if (files::IsFile(file))
                        files::Delete(file);
                    else
                        log::Info("clean file doesn't exist at path:" + file);
                });
            }
        }
    });
    job->WhenDone([job = job.Get()] {
        if (!job->Error().empty()) log::Error("old bundles: " + job->Error());
    });
}

}  // namespace Bundle
