// Fetches one build group of an update, and what failed of it again: before the game starts when the player says so,
// later by itself after pauses that grow.
#pragma once

#include <string>

#include "engine/task/Task.h"
#include "engine/type/Callback.h"
#include "update/DownloadAssetSizeCaculate.h"

namespace Bundle {

class AssetUpdateMgr;

class AssetDownload : public engine::Record {
public:
    // Called when all of the group is there.
    using FinishDelegate = engine::Callback<void(bool success)>;

    static void Describe(engine::Type<AssetDownload>& type);

    void BeginDownLoadAsset(DownLoadType type, AssetUpdateMgr* parent, engine::Ptr<DownloadAssetSizeCaculate> sizeData,
                            FinishDelegate finishCallBack);
    void OnDownLoadAsset(bool success, const engine::Ptr<AssetBundleConfig>& config);
    // Puts a bundle that came by another way into the list of downloaded ones.
    void SaveDownloadBundle(const engine::Ptr<AssetBundleConfig>& config);
    void CallBackDownLoadSucess() {
        auto finish = mFinishCallBack;  // it may begin the next group
        if (finish) finish(true);
    }
    std::string GetRemoteUrl(const AssetBundleConfig& config) const;

    const engine::Ptr<DownloadAssetSizeCaculate>& SizeData() const { return mCurrentDownloadAssetSizeCaculate; }

private:
    void DownLoadAsset();
    void OnDownLoadError();
    // Unless another pass has begun since.
    void Retry(int32_t pass);
    engine::Task RetryLater(double seconds, int32_t pass);

    DownLoadType mDownloadType = DownLoadType::FIRST_PHASE;
    AssetUpdateMgr* mParent = nullptr;
    engine::Ptr<DownloadAssetSizeCaculate> mCurrentDownloadAssetSizeCaculate;
    FinishDelegate mFinishCallBack;
    ABConfigs mNewVersionDataConfig;            // still to be asked for
    ABConfigs mDownLoadErrorVersionDataConfig;  // failed in this pass
    size_t mCurrentDownLoadCount = 0;           // asked for and not yet reported
    int32_t m_pass = 0;                         // the number of the current one
    int32_t m_failedPasses = 0;                 // in a row
};

}  // namespace Bundle
