#include "update/DownloadAssetSizeCaculate.h"

#include <algorithm>

#include "core/Log.h"

namespace Bundle {
namespace {

namespace log = QEND::log;

float Megabytes(int64_t bytes) { return static_cast<float>(bytes) / 1024 / 1024; }

std::string Shown(float megabytes) { return engine::Format("{0:F2}", std::max(megabytes, 0.01f)); }
std::string Half(float megabytes) { return Shown(megabytes >= 0.01f ? megabytes / 2 : 0); }

bool IsMissing(const engine::Ptr<AssetBundleConfig>& row) {
    return ABFileMgr::Instance().GetABFileState(row->RelativePath) == ABFileState::NONE;
}

}  // namespace

void DownloadAssetSizeCaculate::Describe(engine::Type<DownloadAssetSizeCaculate>& type) {
    using Self = DownloadAssetSizeCaculate;
    type.Constructor<ABConfigs, std::string>()
        .Method("SetDownLoadType", &Self::SetDownLoadType)
        .Method("OnAssetDownLoad", &Self::OnAssetDownLoad)
        .Property("CurrentDownLoadFileSize", &Self::CurrentDownLoadFileSize)
        .Property("AllFileSize", &Self::AllFileSize)
        .Property("CurrentFakeDownLoadFileSize", &Self::CurrentFakeDownLoadFileSize)
        .Property("AllFakeFileSize", &Self::AllFakeFileSize)
        .State("mCurrentType", &Self::mCurrentType)
        .State("mAllDataConfig", &Self::mAllDataConfig)
        .State("mVersionDataConfig", &Self::mVersionDataConfig)
        .State("CurrentDownloadSize", &Self::CurrentDownloadSize)
        .State("MaxSize", &Self::MaxSize)
        .State("MaxBuild", &Self::MaxBuild)
        .State("CurBuild", &Self::CurBuild)
        .State("TotalNum", &Self::TotalNum)
        .State("TotalSize", &Self::TotalSize)
        .State("TotalDownloadNum", &Self::TotalDownloadNum)
        .State("TotalDownloadSize", &Self::TotalDownloadSize)
        .State("NewVerionMD5", &Self::NewVerionMD5);
}

DownloadAssetSizeCaculate::DownloadAssetSizeCaculate(ABConfigs versionDataConfig, std::string newVersionMD5)
    : mAllDataConfig(std::move(versionDataConfig)), NewVerionMD5(std::move(newVersionMD5)) {
    std::ranges::stable_sort(mAllDataConfig, {}, [](const auto& row) { return row->Build; });
    if (!mAllDataConfig.empty()) MaxBuild = mAllDataConfig.back()->Build;
    log::Info("DownLoadAssetSizeCaculate: MaxBuild " + std::to_string(MaxBuild));
    for (const auto& row : mAllDataConfig) {
        if (row->Build == 0 || !IsMissing(row)) continue;
        ++TotalNum;
        TotalSize += Megabytes(row->FileSize);
    }
}

bool DownloadAssetSizeCaculate::SetDownLoadType(DownLoadType type) {
    mCurrentType = type;
    CurBuild = type == DownLoadType::FIRST_PHASE ? 0 : std::min(CurBuild, INT32_MAX - 1) + 1;
    log::Info("DownloadAssetSizeCaculate: SetDownLoadType CurrBuild " + std::to_string(CurBuild));
    mVersionDataConfig.clear();
    int64_t bytes = 0;
    for (const auto& row : mAllDataConfig) {
        if (row->Build != CurBuild || !IsMissing(row)) continue;
        mVersionDataConfig.push_back(row);
        bytes += row->FileSize;
    }
    MaxSize = Megabytes(bytes);
    CurrentDownloadSize = 0;
    return MaxBuild >= CurBuild;
}

void DownloadAssetSizeCaculate::OnAssetDownLoad(const AssetBundleConfig& config) {
    CurrentDownloadSize += Megabytes(config.FileSize);
    if (CurBuild == 0) return;
    TotalDownloadSize += Megabytes(config.FileSize);
    ++TotalDownloadNum;
}

std::string DownloadAssetSizeCaculate::CurrentDownLoadFileSize() const { return Shown(CurrentDownloadSize); }
std::string DownloadAssetSizeCaculate::AllFileSize() const { return Shown(MaxSize); }
std::string DownloadAssetSizeCaculate::CurrentFakeDownLoadFileSize() const { return Half(CurrentDownloadSize); }
std::string DownloadAssetSizeCaculate::AllFakeFileSize() const { return Half(MaxSize); }

}  // namespace Bundle
