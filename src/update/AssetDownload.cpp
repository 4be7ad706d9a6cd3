/*
 * Fetches the bundles of one group and reports a single result for all of them. BeginDownLoadAsset
 * takes the list out of the size record and pushes a request for each bundle; OnDownLoadAsset
 * counts the reports down and, after the last, either calls the finish callback or goes to
 * OnDownLoadError. The group number ties each request to the call that made it, so that late
 * reports of a former group change nothing.
 */
#include "update/AssetDownload.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/io/FileError.h"
#include "res/BundleCommon.h"
#include "ui/MyLoc.h"
#include "update/AssetUpdateMgr.h"
#include "update/HttpDownloadManager.h"
#include "update/XMLTool.h"

namespace Bundle {
namespace {

namespace log = QEND::log;
using QEND::CoreEntry;
using QEND::EventParameter;
using QEND::MyLoc;

}  // namespace

void AssetDownload::Describe(engine::Type<AssetDownload>& type) {
    type.Methods<&AssetDownload::BeginDownLoadAsset, &AssetDownload::OnDownLoadAsset,
                 &AssetDownload::SaveDownloadBundle, &AssetDownload::CallBackDownLoadSucess,
                 &AssetDownload::GetRemoteUrl>()
        .Property("DownloadAssetSizeCaculate", &AssetDownload::SizeData);
}

std::string AssetDownload::GetRemoteUrl(const AssetBundleConfig& config) const {
    return BundleCommon::RemoteUrl() + config.RelativePath + std::string(BundleCommon::CompressedSuffix);
}

void AssetDownload::BeginDownLoadAsset(DownLoadType type, AssetUpdateMgr* parent,
                                       engine::Ptr<DownloadAssetSizeCaculate> sizeData, FinishDelegate finishCallBack) {
    mDownloadType = type;
    mParent = parent;
    mCurrentDownloadAssetSizeCaculate = std::move(sizeData);
    mFinishCallBack = std::move(finishCallBack);
    m_failed = false;
    // For example, requests of group 3 carry a 3. Once IgnoreRunningGroup() or another call here
    // has made it 4, their reports are dropped.
    const int32_t group = ++m_group;
    ABConfigs missingBundles;
    // The size record is left with an empty list, so the same rows aren't taken a second time. A
    // null record counts as nothing to fetch, which is a success.
    if (mCurrentDownloadAssetSizeCaculate)
        missingBundles = std::exchange(mCurrentDownloadAssetSizeCaculate->mVersionDataConfig, {});
    if (missingBundles.empty()) return CallBackDownLoadSucess();
    if (type == DownLoadType::FIRST_PHASE && parent) parent->UpdateProgress(MyLoc::Get("CS.AssetDownload.71.0"), 0);
    // Set to the full number before the first push: a report that came early could otherwise end
    // the group while bundles are still to be asked for.
    mCurrentDownLoadCount = missingBundles.size();
    const std::string downloadedFolder = BundleCommon::DownloadedFolder();
    for (const auto& config : missingBundles) {
        if (!XMLTool::IsValidRow(*config)) throw engine::FileError("no place for a bundle: " + config->RelativePath);
        auto finish = [self = engine::Ptr(this), config, group](bool success) {
            if (group == self->m_group) self->OnDownLoadAsset(success, config);
        };
        CoreEntry::gHttpDownloadMgr()->PushDownloadFile(
            GetRemoteUrl(*config),
            downloadedFolder + config->RelativePath + std::string(BundleCommon::CompressedSuffix), config, finish);
    }
}

void AssetDownload::OnDownLoadAsset(bool success, const engine::Ptr<AssetBundleConfig>& config) {
    if (success) {
        DownloadAssetSizeCaculate& sizes = *mCurrentDownloadAssetSizeCaculate;
        sizes.OnAssetDownLoad(*config);
        // A size of 0 counts as complete and avoids a division by zero. With 30 of 120 fetched the
        // fraction is 0.25.
        float fraction = sizes.MaxSize > 0 ? sizes.CurrentDownloadSize / sizes.MaxSize : 1;
        if (mDownloadType == DownLoadType::BACKGROUND_PHASE || !mParent) {
            CoreEntry::gEventMgr()->TriggerEvent(QEND::GE_Bundle_Group_Download_Progress,
                                                 EventParameter::Get(fraction));
            log::Info("Bundle group {0} progress, {1}", sizes.CurBuild, fraction);
        } else {
            mParent->UpdateProgress(
                MyLoc::Format("CS.AssetDownload.131.0", sizes.CurrentDownLoadFileSize(), sizes.AllFileSize()),
                fraction);
        }
    } else {
        m_failed = true;
    }
    // Scripts can call this method too; without the check the unsigned count would wrap around at
    // 0.
    if (mCurrentDownLoadCount > 0) --mCurrentDownLoadCount;
    if (mCurrentDownLoadCount > 0) return;
    // One failure doesn't stop the group. If one of three bundles fails, the other two are still
    // waited for, and the error is told once.
    if (!m_failed) return CallBackDownLoadSucess();
    OnDownLoadError();
}

void AssetDownload::OnDownLoadError() {
    if (mDownloadType == DownLoadType::BACKGROUND_PHASE) {
        // The copy stays valid while it runs, though it may begin the next group and so replace
        // the member.
        auto finish = mFinishCallBack;
        if (finish) finish(false);
        return;
    }
    // Before the game starts the finish callback isn't called on failure. The event carries the
    // way to go on instead.
    auto parameter = EventParameter::Get(AssetUpdateMgr::DownloadFailed);
    parameter->objParameter = engine::ToValue(engine::Callback<void()>([group = m_group, self = engine::Ptr(this)] {
        // A retry from an old message box does nothing if another group has begun since.
        if (group == self->m_group) AssetUpdateMgr::Instance().FetchMissingWithoutAsking();
    }));
    parameter->objParameter1 = CoreEntry::gHttpDownloadMgr()->Downloader()->LastError();
    CoreEntry::gEventMgr()->TriggerEvent(QEND::GE_DOWNLOAD_ASSET, parameter);
}

void AssetDownload::SaveDownloadBundle(const engine::Ptr<AssetBundleConfig>& config) {
    XMLTool::SaveABConfig(BundleCommon::UserVersionPath(), {config});
}

}  // namespace Bundle
