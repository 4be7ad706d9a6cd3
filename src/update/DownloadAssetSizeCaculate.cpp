#include "update/DownloadAssetSizeCaculate.h"

#include <algorithm>

#include "core/Log.h"

namespace Bundle {
namespace {

namespace log = QEND::log;

float Megabytes(int64_t bytes) { return static_cast<float>(bytes) / 1024 / 1024; }

std::string FormatMegabytes(float megabytes) { return engine::Format("{0:F2}", std::max(megabytes, 0.01f)); }
std::string FormatHalfMegabytes(float megabytes) { return FormatMegabytes(megabytes >= 0.01f ? megabytes / 2 : 0); }

bool IsMissing(const engine::Ptr<AssetBundleConfig>& row) {
    return ABFileMgr::Instance().GetABFileState(row->RelativePath) == ABFileState::NONE;
}

}  // namespace

void DownloadAssetSizeCaculate::Describe(engine::Type<DownloadAssetSizeCaculate>& type) {
    using Self = DownloadAssetSizeCaculate;
    type.Constructor<ABConfigs, std::string>()
        .Methods<&Self::SetDownLoadType, &Self::OnAssetDownLoad>()
        .Properties<&Self::CurrentDownLoadFileSize, &Self::AllFileSize, &Self::CurrentFakeDownLoadFileSize,
                    &Self::AllFakeFileSize>()
        .ScriptOnlyFields<&Self::mCurrentType, &Self::mAllDataConfig, &Self::mVersionDataConfig,
                          &Self::CurrentDownloadSize, &Self::MaxSize, &Self::MaxBuild, &Self::CurBuild, &Self::TotalNum,
                          &Self::TotalSize, &Self::TotalDownloadNum, &Self::TotalDownloadSize, &Self::NewVerionMD5>();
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

std::string DownloadAssetSizeCaculate::CurrentDownLoadFileSize() const { return FormatMegabytes(CurrentDownloadSize); }
std::string DownloadAssetSizeCaculate::AllFileSize() const { return FormatMegabytes(MaxSize); }
std::string DownloadAssetSizeCaculate::CurrentFakeDownLoadFileSize() const {
    return FormatHalfMegabytes(CurrentDownloadSize);
}
std::string DownloadAssetSizeCaculate::AllFakeFileSize() const { return FormatHalfMegabytes(MaxSize); }

}  // namespace Bundle
