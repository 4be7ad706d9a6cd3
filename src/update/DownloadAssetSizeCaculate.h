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

    // Returns how much of the current group has arrived: megabytes with two decimals, at least 0.01.
    std::string CurrentDownLoadFileSize() const;
    std::string AllFileSize() const;                  // the same for the size of the current group
    std::string CurrentFakeDownLoadFileSize() const;  // half of CurrentDownLoadFileSize
    std::string AllFakeFileSize() const;              // half of AllFileSize

    DownLoadType mCurrentType = DownLoadType::FIRST_PHASE;
    ABConfigs mAllDataConfig;      // sorted by groups
    ABConfigs mVersionDataConfig;  // the missing bundles of the current group
    float CurrentDownloadSize = 0, MaxSize = 0;
    int32_t MaxBuild = 0, CurBuild = 0;
    // The number of bundles that the whole background phase has to fetch, and of those that have arrived.
    int32_t TotalNum = 0, TotalDownloadNum = 0;
    // The size of all these missing bundles, in megabytes, and of those that have arrived.
    float TotalSize = 0, TotalDownloadSize = 0;
    std::string NewVerionMD5;
};

}  // namespace Bundle
