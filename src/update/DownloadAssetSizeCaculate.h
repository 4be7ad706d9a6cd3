// The bundles that an update has to fetch: its build groups one after the other, with their sizes in megabytes.
#pragma once

#include <string>

#include "res/ABFileMgr.h"

namespace Bundle {

enum class DownLoadType : int32_t {
    FIRST_PHASE = 0,      // group 0, before the game starts
    BACKGROUND_PHASE = 1  // the others, while it runs
};

class DownloadAssetSizeCaculate : public engine::Record {
public:
    static void Describe(engine::Type<DownloadAssetSizeCaculate>& type);
    DownloadAssetSizeCaculate(ABConfigs versionDataConfig, std::string newVersionMD5);

    // Goes on to the next group. Returns false if there is none.
    bool SetDownLoadType(DownLoadType type);
    void OnAssetDownLoad(const AssetBundleConfig& config);

    // Return megabytes with two decimals, at least 0.01. The two with "Fake" return half of them.
    std::string CurrentDownLoadFileSize() const;
    std::string AllFileSize() const;
    std::string CurrentFakeDownLoadFileSize() const;
    std::string AllFakeFileSize() const;

    DownLoadType mCurrentType = DownLoadType::FIRST_PHASE;
    ABConfigs mAllDataConfig;      // sorted by groups
    ABConfigs mVersionDataConfig;  // the missing bundles of the current group
    float CurrentDownloadSize = 0, MaxSize = 0;
    int32_t MaxBuild = 0, CurBuild = 0;
    // Of all groups of the background phase.
    int32_t TotalNum = 0, TotalDownloadNum = 0;
    float TotalSize = 0, TotalDownloadSize = 0;
    std::string NewVerionMD5;
};

}  // namespace Bundle
