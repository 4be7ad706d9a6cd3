// Fetches one build group of an update. When some of it can't be had, the player is asked before the game starts; his
// "Sure" reads the server's list anew.
#pragma once

#include <string>

#include "engine/type/Callback.h"
#include "update/DownloadAssetSizeCaculate.h"

namespace Bundle {

class AssetUpdateMgr;

class AssetDownload : public engine::Record {
public:
    // Called when all of the group is there, and while the game runs also when some of it could not be had.
    using FinishDelegate = engine::Callback<void(bool success)>;

    static void Describe(engine::Type<AssetDownload>& type);

    void BeginDownLoadAsset(DownLoadType type, AssetUpdateMgr* parent, engine::Ptr<DownloadAssetSizeCaculate> sizeData,
                            FinishDelegate finishCallBack);
    // Another list counts now. What is on its way still comes, but moves nothing on.
    void Forget() { ++m_group; }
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
    size_t mCurrentDownLoadCount = 0;  // asked for and not yet reported
    bool m_failed = false;             // one of them
    int32_t m_group = 0;               // the number of the current one
};

}  // namespace Bundle
