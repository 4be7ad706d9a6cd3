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

std::unordered_map<std::string_view, const AssetBundleConfig*> ByName(const ABConfigs& rows) {
    std::unordered_map<std::string_view, const AssetBundleConfig*> names;
    for (const Row& row : rows) names[row->ABName] = row.Get();
    return names;
}

// Returns the list of the downloaded bundles. A list with a row that makes no sense counts as lost, and its bundles are
// fetched again.
ABConfigs LoadOwnList(const std::string& file, const std::stop_token& stop) {
    try {
        return XMLTool::LoadAllABConfig(file, false, stop).value();
    } catch (const engine::ParseError& failure) {
        log::Error(file + ": " + failure.what());
        files::Delete(file);
        return {};
    }
}

// Returns the list of the package's bundles. If it has changed, deletes the bundles that were unpacked by the old one.
ABConfigs LoadPackagedList(const std::string& file, const std::string& packaged) {
    std::vector<uint8_t> list;
    try {
        // A package may have no bundles.
        if (files::IsFile(packaged)) list = LZMATool::DecompressBytesLZMA(files::ReadBytes(packaged));
    } catch (const std::exception& failure) {
        log::Error(packaged + ": " + failure.what());
    }
    try {
        if (!files::IsFile(file) || files::ReadBytes(file) != list) {
            files::DeleteFolder(files::FolderOf(file));
            if (list.empty()) return {};
            QEND::PrepareFilePlace(file);
            files::WriteAtomically(file, list);
        }
        return XMLTool::ReadABConfig(file);
    } catch (const std::exception& failure) {
        log::Error(file + ": " + failure.what());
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
    auto local = ByName(localConfigs), packaged = ByName(streamConfigs);
    auto copyOf = [&](const AssetBundleConfig& row) {
        auto downloaded = local.find(row.ABName);
        if (downloaded != local.end() && isDownloaded(*downloaded->second))
            return downloaded->second->MD5Value == row.MD5Value ? Copy::Downloaded : Copy::Old;
        auto carried = packaged.find(row.ABName);
        if (carried == packaged.end()) return Copy::None;
        return carried->second->MD5Value == row.MD5Value ? Copy::Packaged : Copy::Old;
    };
    struct Remote {
        Row row;
        Copy copy;
        bool queued = false;
    };
    std::unordered_map<std::string_view, Remote> byPath;
    for (const Row& row : remoteConfigs) {
        QEND::ThrowIfStopped(stop);
        byPath[row->RelativePath] = {row, copyOf(*row)};
    }

    auto queue = [&](Remote& remote) {
        remote.queued = true;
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
            if (needed.queued) {
                needed.row->Build = std::min(needed.row->Build, row->Build);
            } else if (needed.copy != Copy::Downloaded) {
                // A packaged bundle is fetched with the group of the one that needs it. One that the device doesn't
                // have keeps its own group if that comes earlier.
                if (needed.copy == Copy::Packaged) needed.row->Build = row->Build;
                if (needed.copy == Copy::None) needed.row->Build = std::min(needed.row->Build, row->Build);
                queue(needed);
            }
        }
        if (!remote.queued) queue(remote);
    }
    for (const Row& row : remoteConfigs) {
        const Remote& remote = byPath.at(row->RelativePath);
        states.push_back(remote.queued                     ? ABFileState::NONE
                         : remote.copy == Copy::Downloaded ? ABFileState::DOWNLOADED
                                                           : ABFileState::STREAMEXIT);
    }
}

void AssetVersionCompare::Describe(engine::Type<AssetVersionCompare>& type) {
    type.Constructor<>().Methods<&AssetVersionCompare::BeginCompare>();
}
void AssetCleaner::Describe(engine::Type<AssetCleaner>& type) { type.Statics<&AssetCleaner::StartClean>(); }

namespace {

// Fetches a list. `done` is the share of the bar that the files before have filled.
engine::Task Fetch(AssetUpdateMgr& parent, std::string name, std::string to, float done, std::string& problem) {
    constexpr int tries = 3;
    const double end = QEND::UnscaledTime() + 120;  // a list is short, so a slow one is given up
    const std::string address = BundleCommon::RemoteUrl() + '/' + name + std::string(BundleCommon::CompressedSuffix);
    for (int attempt = 0; attempt < tries; ++attempt) {
        if (attempt > 0) co_await engine::Seconds(1);
        auto fetch = BackgroundJob::Start([=](BackgroundJob::JobContext& worker) {
            InstallBytes(QEND::DownloadBytes(address + BundleCommon::GetRandomUrl(), worker), to, nullptr);
        });
        while (!fetch->Done()) {
            if (QEND::UnscaledTime() > end) fetch->Stop();
            parent.UpdateProgress(QEND::MyLoc::Get("CS.AssetVersionCompare.188.0"), done + fetch->Progress() / 2);
            co_await engine::NextFrame();
        }
        problem = fetch->Error();
        if (problem.empty()) co_return;
        log::Error(address + ": " + problem);
    }
}

// Enters all bundles in ABFileMgr. Those that are on this device are read ahead: the game will soon need them.
void Register(const CompareThread& compared) {
    ABFileMgr& known = ABFileMgr::Instance();
    const std::string out = BundleCommon::OutFolder(), inner = BundleCommon::InnerFolder();
    std::vector<std::string> present;
    for (size_t i = 0; i < compared.remoteConfigs.size(); ++i) {
        const Row& row = compared.remoteConfigs[i];
        ABFileState state = compared.states[i];
        // The bundle may have arrived during the comparison.
        if (state == ABFileState::NONE && known.IsDownloaded(*row) && files::IsFile(out + row->RelativePath))
            state = ABFileState::DOWNLOADED;
        known.AddABFile(row, state);
        if (state != ABFileState::NONE)
            present.push_back((state == ABFileState::DOWNLOADED ? out : inner) + row->RelativePath);
    }
    QEND::FileHelper::CheckInBackground(present);
}

engine::Task Compare(AssetUpdateMgr& parent, CompareBundleVersionCallBack callBack) {
    const std::string out = BundleCommon::OutFolder(), listFile = out + "/TmpABList";
    const std::string manifestFile = out + '/' + BundleCommon::AssetBundleManifest;
    std::string problem;
    engine::Task fetch = Fetch(parent, BundleCommon::AssetBundleManifest, manifestFile, 0, problem);
    co_await fetch;
    if (!problem.empty()) co_return callBack(false, {}, problem);
    fetch = Fetch(parent, BundleCommon::MainVersionFile, listFile, 0.5f, problem);
    co_await fetch;
    auto bundle = problem.empty() ? engine::Bundle::Open(manifestFile) : nullptr;
    auto compared = std::make_shared<CompareThread>();
    if (bundle) compared->manifest = bundle->Load<engine::Manifest>(engine::Manifest::AssetName);
    if (!compared->manifest) co_return callBack(false, {}, problem);
    bundle->Close();

    const std::string text = QEND::MyLoc::Get("CS.AssetVersionCompare.197.0");
    parent.UpdateProgress(text, 0);
    const std::string own = BundleCommon::UserVersionPath(), inner = BundleCommon::StreamUserVersionPath();
    const std::string packaged = BundleCommon::StreamAssetVersionPath();
    const std::string carried = QEND::LocalFile(packaged).value_or(packaged);
    auto compare = BackgroundJob::Start([=](BackgroundJob::JobContext& worker) {
        compared->remoteConfigs = XMLTool::ReadABConfig(listFile, worker.stop);
        compared->localConfigs = LoadOwnList(own, worker.stop);
        compared->streamConfigs = LoadPackagedList(inner, carried);
        compared->isDownloaded = [&](const AssetBundleConfig& row) { return files::IsFile(out + row.RelativePath); };
        compared->DoCompare(worker.stop);
    });
    co_await compare;
    if (!compare->Error().empty()) {
        log::Error("the bundles' lists: " + compare->Error());
        co_return callBack(false, {}, compare->Error());
    }
    Register(*compared);
    AssetCleaner::StartClean(compared->remoteConfigs, compared->localConfigs, compared->streamConfigs);
    if (!AssetBundleLoadManager::IsUsingNewAssetBundle()) compared->updateABConfigs.clear();
    parent.UpdateProgress(text, 1);
    callBack(true, compared->updateABConfigs, "");
}

}  // namespace

void AssetVersionCompare::BeginCompare(AssetUpdateMgr& parent, CompareBundleVersionCallBack callBack) {
    auto& host = QEND::MonoInstance::Instance();
    host.StopTask(m_comparison);
    m_comparison = host.StartTask(Compare(parent, std::move(callBack)));
}

// If a bundle can't be deleted, that is logged, and the others are deleted nevertheless.
void AssetCleaner::StartClean(const ABConfigs& remoteConfig, const ABConfigs& localConfig,
                              const ABConfigs& streamConfig) {
    if (remoteConfig.empty()) return;
    auto job = BackgroundJob::Start([=, out = BundleCommon::OutFolder(), inner = BundleCommon::InnerFolder(),
                                     all = engine::Shared<engine::Folders>().persistent,
                                     version = BundleCommon::ResVersion()](BackgroundJob::JobContext& worker) {
        CleanOtherVersions(all, version);
        std::unordered_set<std::string_view> names, paths;
        for (const Row& row : remoteConfig) {
            names.insert(row->ABName);
            paths.insert(row->RelativePath);
        }
        for (const auto& [folder, rows] : {std::pair(out, localConfig), std::pair(inner, streamConfig)}) {
            for (const Row& row : rows) {
                QEND::ThrowIfStopped(worker.stop);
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
