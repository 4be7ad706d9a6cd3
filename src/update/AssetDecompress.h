// Unpacks the bundles that came with the package, a few at a time.
#pragma once

#include <string>
#include <vector>

#include "engine/type/Callback.h"
#include "res/ABFileMgr.h"

namespace Bundle {

class AssetUpdateMgr;

// Unpacks one file in the background. `action` is called on the main thread, also after a failure.
struct DecompressThread {
    static void Describe(engine::Type<DecompressThread>& type);
    static void StartDecompress(std::vector<uint8_t> data, std::string file, engine::Ptr<AssetBundleConfig> config,
                                engine::Callback<void()> action);
};

class AssetDecompress : public engine::Record {
public:
    static void Describe(engine::Type<AssetDecompress>& type);
    // Unpacks all bundles of the package that are not unpacked yet. A file that can't be read is left out, and tried
    // again the next time.
    void DoStreamAssetDecompress(AssetUpdateMgr& parent, engine::Callback<void()> finishCallback);

private:
    void CopyAsset();
    void FinishCopy();
    void ReportProgress(float progress);

    static constexpr int32_t mMaxCopyNum = 5;  // files at a time
    int32_t mCurCopyNum = 0, mTotalCopyNum = 0, mFinishCopyNum = 0;
    std::vector<std::pair<std::string, engine::Ptr<AssetBundleConfig>>> mStreamFiles;  // still to be unpacked
    AssetUpdateMgr* mParent = nullptr;
    engine::Callback<void()> mFinishCallback;
};

}  // namespace Bundle
