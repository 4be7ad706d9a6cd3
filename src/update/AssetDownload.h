// Fetches one build group of an update. If some of its bundles can't be had before the game starts, the player is
// asked; his "Sure" reads the server's list anew.
#pragma once

#include <string>

#include "engine/type/Callback.h"
#include "update/DownloadAssetSizeCaculate.h"

namespace Bundle {

class AssetUpdateMgr;

class AssetDownload : public engine::Record {
public:
    // Called when the whole group is there, and while the game runs also when some of it could not be had.
    using FinishDelegate = engine::Callback<void(bool success)>;

    static void Describe(engine::Type<AssetDownload>& type);

    void BeginDownLoadAsset(DownLoadType type, AssetUpdateMgr* parent, engine::Ptr<DownloadAssetSizeCaculate> sizeData,
                            FinishDelegate finishCallBack);
    // Called when there is a new list. Bundles of the old one that are being fetched still arrive, but no longer count.
    void IgnoreRunningGroup() { ++m_group; }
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
    void OnDownLoadError();

    DownLoadType mDownloadType = DownLoadType::FIRST_PHASE;
    AssetUpdateMgr* mParent = nullptr;
    engine::Ptr<DownloadAssetSizeCaculate> mCurrentDownloadAssetSizeCaculate;
    FinishDelegate mFinishCallBack;
    size_t mCurrentDownLoadCount = 0;  // bundles that were asked for and have not been reported yet
    bool m_failed = false;             // one of these bundles has failed
    int32_t m_group = 0;               // the number of the current group
};

}  // namespace Bundle
