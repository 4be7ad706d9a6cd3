#include "update/AssetDownload.h"

#include <algorithm>

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/MonoInstance.h"
#include "ui/MyLoc.h"
#include "update/AssetUpdateMgr.h"
#include "update/BundleCommon.h"
#include "update/HttpDownloadManager.h"
#include "update/XMLTool.h"

namespace Bundle {
namespace {

namespace log = QEND::log;
using QEND::CoreEntry;
using QEND::EventParameter;
using QEND::MyLoc;

constexpr double longestPause = 600;  // seconds

}  // namespace

void AssetDownload::Describe(engine::Type<AssetDownload>& type) {
    type.Method("BeginDownLoadAsset", &AssetDownload::BeginDownLoadAsset)
        .Method("OnDownLoadAsset", &AssetDownload::OnDownLoadAsset)
        .Method("SaveDownloadBundle", &AssetDownload::SaveDownloadBundle)
        .Method("CallBackDownLoadSucess", &AssetDownload::CallBackDownLoadSucess)
        .Method("GetRemoteUrl", &AssetDownload::GetRemoteUrl)
        .Property("DownloadAssetSizeCaculate", &AssetDownload::SizeData);
}

std::string AssetDownload::GetRemoteUrl(const AssetBundleConfig& config) const {
    return BundleCommon::RemoteUrl() + config.RelativePath + std::string(BundleCommon::Compressed);
}

void AssetDownload::BeginDownLoadAsset(DownLoadType type, AssetUpdateMgr* parent,
                                       engine::Ptr<DownloadAssetSizeCaculate> sizeData, FinishDelegate finishCallBack) {
    mDownloadType = type;
    mParent = parent;
    mCurrentDownloadAssetSizeCaculate = std::move(sizeData);
    mFinishCallBack = std::move(finishCallBack);
    mNewVersionDataConfig.clear();
    mDownLoadErrorVersionDataConfig.clear();
    m_failedPasses = 0;
    ++m_pass;
    if (mCurrentDownloadAssetSizeCaculate)
        mNewVersionDataConfig = std::exchange(mCurrentDownloadAssetSizeCaculate->mVersionDataConfig, {});
    if (mNewVersionDataConfig.empty()) return CallBackDownLoadSucess();
    if (type == DownLoadType::FIRST_PHASE && parent) parent->UpdateProgress(MyLoc::Get("CS.AssetDownload.71.0"), 0);
    DownLoadAsset();
}

void AssetDownload::DownLoadAsset() {
    mCurrentDownLoadCount = mNewVersionDataConfig.size();
    const int32_t pass = ++m_pass;
    for (const auto& config : std::exchange(mNewVersionDataConfig, {})) {
        auto finish = [self = engine::Ptr(this), config, pass](bool success) {
            if (pass == self->m_pass) self->OnDownLoadAsset(success, config);
        };
        CoreEntry::gHttpDownloadMgr()->PushDownloadFile(
            GetRemoteUrl(*config), BundleCommon::OutPath(config->RelativePath) + std::string(BundleCommon::Compressed),
            config, finish);
    }
}

void AssetDownload::OnDownLoadAsset(bool success, const engine::Ptr<AssetBundleConfig>& config) {
    if (success) {
        DownloadAssetSizeCaculate& sizes = *mCurrentDownloadAssetSizeCaculate;
        sizes.OnAssetDownLoad(*config);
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
        mDownLoadErrorVersionDataConfig.push_back(config);
    }
    if (mCurrentDownLoadCount > 0) --mCurrentDownLoadCount;
    if (mCurrentDownLoadCount > 0 || !mNewVersionDataConfig.empty()) return;
    if (mDownLoadErrorVersionDataConfig.empty()) return CallBackDownLoadSucess();
    OnDownLoadError();
}

void AssetDownload::OnDownLoadError() {
    ++m_failedPasses;
    if (mDownloadType == DownLoadType::BACKGROUND_PHASE) {
        if (m_failedPasses == 1) return Retry(m_pass);
        double pause = std::min(longestPause, 1.0 * (1 << std::min(m_failedPasses, 10)));
        QEND::MonoInstance::Instance().StartTask(RetryLater(pause, m_pass));
        return;
    }
    auto parameter = EventParameter::Get(AssetUpdateMgr::DownloadFailed);
    parameter->objParameter =
        engine::ToValue(engine::Callback<void()>([self = engine::Ptr(this), pass = m_pass] { self->Retry(pass); }));
    parameter->objParameter1 = CoreEntry::gHttpDownloadMgr()->Downloader()->Problem();
    CoreEntry::gEventMgr()->TriggerEvent(QEND::GE_DOWNLOAD_ASSET, parameter);
}

engine::Task AssetDownload::RetryLater(double seconds, int32_t pass) {
    co_await engine::Seconds(seconds);
    Retry(pass);
}

void AssetDownload::Retry(int32_t pass) {
    if (pass != m_pass) return;
    mNewVersionDataConfig = std::exchange(mDownLoadErrorVersionDataConfig, {});
    if (!mNewVersionDataConfig.empty()) DownLoadAsset();
}

void AssetDownload::SaveDownloadBundle(const engine::Ptr<AssetBundleConfig>& config) {
    XMLTool::SaveABConfig(BundleCommon::UserVersionPath(), {config});
}

}  // namespace Bundle
