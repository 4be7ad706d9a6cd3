/*
 * Turns the name of a bundle into an open bundle. The manifests of two builds tell which bundles
 * exist and what they depend on, ABFileMgr tells where a bundle's file is, and abLoadDict holds
 * what is open. The synchronous path opens the dependencies and then the bundle; the asynchronous
 * one first downloads what is in state NONE, then takes the synchronous path. A damaged file is
 * deleted on the way, which leads to a second try. Each use sets a time, by which a task that runs
 * every minute picks the bundles to close.
 */
#include "res/ABDependsLoad.h"

#include <algorithm>

#include "core/CheckedGamePath.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/MonoInstance.h"
#include "engine/assets/Assets.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "res/ABFileMgr.h"
#include "res/BundleCommon.h"
#include "res/FileHelper.h"
#include "update/HttpDownloadManager.h"

namespace Bundle {
namespace {

namespace files = engine::files;
namespace log = QEND::log;

// Names have no leading slash here, but ABFileMgr's have one: "ui/a" is looked up as "/ui/a".
ABFileState GetBundleState(const std::string& name) { return ABFileMgr::Instance().GetABFileState('/' + name); }

// Returns the compressed file in the package.
std::string PackagedFilePath(const std::string& name) {
    const std::string file = BundleCommon::StreamPath() + '/' + name + std::string(BundleCommon::CompressedSuffix);
    return QEND::ToLocalPath(file).value_or(file);
}

// Returns the file of a bundle that is on this device. A packaged bundle is unpacked at its first use.
std::string FindOrUnpackFile(const std::string& name) {
    const std::string path = '/' + name;
    if (GetBundleState(name) == ABFileState::DOWNLOADED) return BundleCommon::DownloadedPath(path);
    std::string file = BundleCommon::UnpackedPath(path);
    // Unpacking happens only when the file is absent, so a damaged one has to be deleted before it
    // can be replaced.
    if (!files::IsFile(file)) InstallBundleFromMemory(files::ReadBytes(PackagedFilePath(name)), file, nullptr);
    return file;
}

void DownloadBundle(const engine::Ptr<AssetBundleConfig>& config, HttpDownloadFinish finish) {
    const std::string compressed = config->RelativePath + std::string(BundleCommon::CompressedSuffix);
    QEND::CoreEntry::gHttpDownloadMgr()->PushDownloadFile(
        BundleCommon::RemoteUrl() + compressed, BundleCommon::DownloadedPath(compressed), config, std::move(finish));
}

// Deletes a damaged file. If it was downloaded, it is downloaded again, and a packaged copy is used meanwhile; if it
// was unpacked, it is unpacked again at the next use.
void DiscardDamagedBundle(const std::string& name, const std::string& file) {
    files::Delete(file);
    // The state of an unpacked bundle stays as it is: the next FindOrUnpackFile misses the file
    // and unpacks it again.
    if (GetBundleState(name) != ABFileState::DOWNLOADED) return;
    const bool packaged = files::IsFile(PackagedFilePath(name));
    // The state changes before the download starts, so that a retry no longer looks for the
    // deleted file. STREAMEXIT sends it to the packaged copy, NONE makes it give up.
    ABFileMgr::Instance().SetABFileState('/' + name, packaged ? ABFileState::STREAMEXIT : ABFileState::NONE);
    DownloadBundle(ABFileMgr::Instance().GetABConfig('/' + name), nullptr);
}

}  // namespace

void AssetBundleData::Describe(engine::Type<AssetBundleData>& type) {
    type.Constructor<std::string>()
        .ScriptOnlyFields<&AssetBundleData::mPath, &AssetBundleData::mAssetBundle, &AssetBundleData::mLastUsedTime,
                          &AssetBundleData::mDependABs>()
        .Methods<&AssetBundleData::UpdateUsedTime, &AssetBundleData::Release>();
}

// The time is set at once, since with 0 a bundle opened after five minutes of play would already
// count as idle.
AssetBundleData::AssetBundleData(std::string abPath) : mPath(std::move(abPath)) { UpdateUsedTime(); }

void AssetBundleData::UpdateUsedTime() { mLastUsedTime = QEND::RealTime(); }

void AssetBundleData::Release() {
    if (mAssetBundle) mAssetBundle->Close();
    mAssetBundle = nullptr;
    mDependABs.clear();
}

void ABDependsLoad::Describe(engine::Type<ABDependsLoad>& type) {
    using Self = ABDependsLoad;
    type.Constructor<>()
        .Methods<&Self::UpdateABManifest, &Self::GetAssetBundle, &Self::LoadAssetBundle, &Self::GetAssetBundleAsync,
                 &Self::LoadAssetBundleAsync, &Self::UpdateUsedTime, &Self::ReleaseAssetBundle,
                 &Self::ReleaseAllAssetBundle, &Self::NeedDownload>();
}

ABDependsLoad::ABDependsLoad() { UpdateABManifest(); }

void ABDependsLoad::UpdateABManifest() {
    m_downloaded = ReadBuild(BundleCommon::DownloadedFolder());
    m_packaged = ReadBuild(BundleCommon::UnpackedFolder());
}

ABDependsLoad::Build ABDependsLoad::ReadBuild(const std::string& folder) {
    Build build;
    const std::string file = folder + '/' + BundleCommon::AssetBundleManifest;
    // A missing or unreadable file gives an empty build, whose names match nothing, so
    // FindManifest passes it over.
    auto bundle = files::IsFile(file) ? engine::Bundle::Open(file) : nullptr;
    if (bundle) build.manifest = bundle->Load<engine::Manifest>(engine::Manifest::AssetName);
    if (!build.manifest) return build;
    for (std::string& name : build.manifest->AllBundles()) build.names.insert(std::move(name));
    return build;
}

// --- Loading

engine::Ptr<engine::Manifest> ABDependsLoad::FindManifest(const std::string& bundlePath) const {
    // The server's build comes first, since it also lists the package's bundles.
    for (const Build* build : {&m_downloaded, &m_packaged}) {
        if (build->names.contains(bundlePath)) return build->manifest;
    }
    return nullptr;
}

engine::Ptr<AssetBundleData> ABDependsLoad::FindOrOpenBundle(const std::string& name) {
    // This adds a null entry for a new name. It must not remain after a failure: other methods
    // take an entry to be an open bundle and use its pointer unchecked.
    auto& loaded = abLoadDict[name];
    // The second try is for a damaged download: the first deletes it and sets the state to
    // STREAMEXIT, the second unpacks the packaged copy. If there is no such copy, the state is
    // NONE and the loop ends.
    for (int tries = 0; tries < 2 && !loaded && GetBundleState(name) != ABFileState::NONE; ++tries) {
        engine::RunAndLogFailure(name, [&] {
            const std::string file = FindOrUnpackFile(name);
            auto bundle = QEND::FileHelper::IsIntact(file) ? engine::Bundle::Open(file) : nullptr;
            if (!bundle) return DiscardDamagedBundle(name, file);
            loaded = engine::New<AssetBundleData>(name);
            loaded->mAssetBundle = bundle;
            // Needed also for a bundle that was only opened as a dependency: it may be asked for later.
            if (auto manifest = FindManifest(name)) loaded->mDependABs = manifest->AllDependencies(name);
        });
    }
    if (loaded) return loaded;
    abLoadDict.erase(name);
    return nullptr;
}

engine::Ptr<AssetBundleData> ABDependsLoad::LoadAssetBundle(const std::string& bundlePath) {
    auto manifest = FindManifest(bundlePath);
    if (!manifest || GetBundleState(bundlePath) == ABFileState::NONE) return nullptr;
    // Dependencies are opened before the bundle itself. If one fails, those already opened stay in
    // abLoadDict until they are idle or released.
    for (const std::string& name : manifest->AllDependencies(bundlePath)) {
        if (!FindOrOpenBundle(name)) return nullptr;
    }
    return FindOrOpenBundle(bundlePath);
}

engine::Ptr<engine::Bundle> ABDependsLoad::GetAssetBundle(const std::string& bundlePath) {
    auto found = abLoadDict.find(bundlePath);
    // A bundle that was opened as a dependency may lack its own dependencies.
    bool isComplete = found != abLoadDict.end() &&
                      std::ranges::all_of(found->second->mDependABs,
                                          [&](const std::string& name) { return abLoadDict.contains(name); });
    // LoadAssetBundle opens only what is lacking, as FindOrOpenBundle returns an open bundle at
    // once.
    auto data = isComplete ? found->second : LoadAssetBundle(bundlePath);
    UpdateUsedTime(bundlePath);
    return data ? data->mAssetBundle : nullptr;
}

// The name is passed by value because the task goes on after the caller's statement, when a
// reference could be dangling.
engine::Task ABDependsLoad::GetAssetBundleAsync(std::string bundlePath, AssetBundleAsyncDelegate callback) {
    if (!abLoadDict.contains(bundlePath)) {
        engine::Task load = LoadAssetBundleAsync(bundlePath, nullptr);
        co_await load;
    }
    // The first argument is true even when the bundle is null, so callers must test the pointer.
    if (callback) callback(true, GetAssetBundle(bundlePath));
}

engine::Task ABDependsLoad::LoadAssetBundleAsync(std::string bundlePath, ABDependDelegate callback) {
    log::Info("ABDependsLoad LoadAssetBundleAsync dictKey /" + bundlePath);
    struct Wait {
        int pendingDownloads = 0;
        bool failed = false;
    };
    // The callbacks of the downloads share this state. After a failure the task ends while other
    // downloads may still run, and their callbacks would then write to a local variable that is
    // gone.
    auto wait = std::make_shared<Wait>();
    auto manifest = FindManifest(bundlePath);
    std::vector<std::string> names;
    if (manifest) names = manifest->AllDependencies(bundlePath);
    names.push_back(bundlePath);
    engine::Ptr<AssetBundleData> data;
    // A second try is for bundles that turn out to be damaged, and are downloaded again.
    for (int tries = 0; manifest && !data && !wait->failed && tries < 2; ++tries) {
        for (const std::string& name : names) {
            // At a second try, only bundles whose state went back to NONE are downloaded.
            if (GetBundleState(name) != ABFileState::NONE) continue;
            auto config = ABFileMgr::Instance().GetABConfig('/' + name);
            if (!config) {
                log::Error("no config /" + name);
                // This also skips the waiting and the opening below, so the callback gets null.
                // Downloads already queued go on.
                wait->failed = true;
                break;
            }
            ++wait->pendingDownloads;
            DownloadBundle(config, [wait](bool success) {
                --wait->pendingDownloads;
                // One failure is enough to end the waiting, whatever is still pending.
                wait->failed |= !success;
            });
        }
        while (wait->pendingDownloads > 0 && !wait->failed) co_await engine::NextFrame();
        if (!wait->failed) data = LoadAssetBundle(bundlePath);
    }
    if (callback) callback(data);
}

// --- Closing

void ABDependsLoad::UpdateUsedTime(const std::string& bundleName) {
    auto bundle = engine::Find(abLoadDict, bundleName);
    if (!bundle) return;
    bundle->UpdateUsedTime();
    for (const std::string& name : bundle->mDependABs) {
        if (auto needed = engine::Find(abLoadDict, name)) needed->UpdateUsedTime();
    }
}

bool ABDependsLoad::NeedDownload(const std::string& bundlePath) const {
    return GetBundleState(bundlePath) == ABFileState::NONE;
}

bool ABDependsLoad::IsNeededByOpenBundle(const std::string& name) const {
    return std::ranges::any_of(abLoadDict,
                               [&](const auto& entry) { return engine::Contains(entry.second->mDependABs, name); });
}

void ABDependsLoad::ReleaseAssetBundle(const std::string& bundleName) {
    auto found = abLoadDict.find(bundleName);
    // If an open A depends on B, a request to close B does nothing; A has to be closed first.
    if (found == abLoadDict.end() || IsNeededByOpenBundle(bundleName)) return;
    found->second->Release();
    abLoadDict.erase(found);
}

void ABDependsLoad::ReleaseAllAssetBundle() {
    // The map is emptied before the bundles are closed, so that no lookup can find a closed one.
    for (auto& [name, data] : std::exchange(abLoadDict, {})) data->Release();
    engine::Shared<engine::Assets>().UnloadUnused();
}

engine::Task ABDependsLoad::KeepReleasingIdleBundles() {
    for (;;) {
        co_await engine::Seconds(releaseTime);
        const double now = QEND::RealTime();
        std::unordered_set<std::string> neededNames;
        for (const auto& [name, data] : abLoadDict) {
            // A bundle used in the last 300 seconds protects itself and its dependencies. If A was
            // used 100 seconds ago and needs B, last used 400 seconds ago, both stay. With a check
            // every 60 seconds, an idle bundle closes roughly 300 to 360 seconds after its last
            // use.
            if (now - data->mLastUsedTime > maxStayTime) continue;
            neededNames.insert(name);
            neededNames.insert(data->mDependABs.begin(), data->mDependABs.end());
        }
        // Closing has to wait until all needed names are known, since the map has no order and a
        // dependency may come before the bundle that needs it.
        size_t releasedCount = std::erase_if(abLoadDict, [&](const auto& entry) {
            if (neededNames.contains(entry.first)) return false;
            entry.second->Release();
            return true;
        });
        if (releasedCount > 0) engine::Shared<engine::Assets>().UnloadUnused();
    }
}

void ABDependsLoad::StartReleasingIdleBundles() {
    // The task belongs to MonoInstance but works on this object, which must therefore live as long
    // as the task. Call this once, as each call starts another endless loop.
    QEND::MonoInstance::Instance().StartTask(KeepReleasingIdleBundles());
}

}  // namespace Bundle
