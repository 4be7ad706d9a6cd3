/*
 * Brings the compressed bundles of the package into the unpacked folder. DoStreamAssetDecompress
 * lists what isn't there yet, CopyAsset starts the reads, and each good read hands its bytes to a
 * background job. Success and failure both end in FinishCopy, which frees the place, reports
 * progress and calls CopyAsset again until the list is empty; then the caller's callback runs.
 */
#include "update/AssetDecompress.h"

#include "core/Log.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "res/BundleCommon.h"
#include "ui/MyLoc.h"
#include "update/AssetUpdateMgr.h"
#include "update/BackgroundJob.h"
#include "update/DownLoadTask.h"
#include "update/HttpDownloadManager.h"
#include "update/XMLTool.h"

namespace Bundle {

namespace log = QEND::log;

void DecompressThread::Describe(engine::Type<DecompressThread>& type) {
    // A script names the bundle by its relative path.
    type.Static(
        "StartDecompress", +[](std::vector<uint8_t> data, const std::string& file, engine::Callback<void()> action) {
            StartDecompress(std::move(data), BundleCommon::UnpackedPath(file), ABFileMgr::Instance().GetABConfig(file),
                            std::move(action));
        });
}
void AssetDecompress::Describe(engine::Type<AssetDecompress>& type) {
    type.Constructor<>().Methods<&AssetDecompress::DoStreamAssetDecompress>();
}

void DecompressThread::StartDecompress(std::vector<uint8_t> data, std::string file,
                                       engine::Ptr<AssetBundleConfig> config, engine::Callback<void()> action) {
    auto job = QEND::BackgroundJob::Start(
        [data = std::move(data), file, config](auto&) { InstallBundleFromMemory(data, file, config.Get()); });
    job->WhenDone([job = job.Get(), action] {
        if (!job->Error().empty()) log::Error(job->Error());
        if (action) action();
    });
}

void AssetDecompress::DoStreamAssetDecompress(AssetUpdateMgr& parent, engine::Callback<void()> finishCallback) {
    mParent = &parent;
    mFinishCallback = std::move(finishCallback);
    // A call during a run only swaps the parent and the callback: the rest of the run reports to
    // the new ones.
    if (mCurCopyNum > 0) return;  // the files are being unpacked already
    mStreamFiles.clear();
    ReportProgress(0);
    auto addUnlessUnpacked = [&](const std::string& path, const engine::Ptr<AssetBundleConfig>& config) {
        if (!engine::files::IsFile(BundleCommon::UnpackedFolder() + path)) mStreamFiles.emplace_back(path, config);
    };
    addUnlessUnpacked(std::string("/") + BundleCommon::AssetBundleManifest, nullptr);
    if (auto rows = XMLTool::LoadAllABConfig(BundleCommon::StreamUserVersionPath(), true)) {
        for (const auto& row : *rows) addUnlessUnpacked(row->RelativePath, row);
    }
    mFinishCopyNum = 0;
    mTotalCopyNum = static_cast<int32_t>(mStreamFiles.size());
    // With an empty list FinishCopy would not be reached, so the end is reported below. This also
    // keeps its division from having a total of 0.
    if (mTotalCopyNum > 0) return CopyAsset();
    ReportProgress(1);
    if (mFinishCallback) std::exchange(mFinishCallback, nullptr)();
}

void AssetDecompress::CopyAsset() {
    // With 12 files, five are started at first; after that each FinishCopy makes room for one
    // more.
    while (!mStreamFiles.empty() && mCurCopyNum < mMaxCopyNum) {
        // A copy, not a reference: the element is gone after pop_back.
        auto [path, config] = mStreamFiles.back();
        mStreamFiles.pop_back();
        ++mCurCopyNum;
        // Holding `self` keeps this record alive until the read and the unpacking have reported.
        auto onRead = [self = engine::Ptr(this), path = path, config = config](bool success,
                                                                               const std::vector<uint8_t>& data) {
            if (success)
                return DecompressThread::StartDecompress(data, BundleCommon::UnpackedPath(path), config,
                                                         [self] { self->FinishCopy(); });
            log::Error(path + ":copy stream asset error!!!");
            self->FinishCopy();
        };
        engine::New<WWWDownloadTask>(BundleCommon::StreamPath() + path + std::string(BundleCommon::CompressedSuffix),
                                     onRead);
    }
}

void AssetDecompress::FinishCopy() {
    // Failed files count too, so the progress still reaches 1. After 3 of 12 files it is 0.25.
    ++mFinishCopyNum;
    // Must come before CopyAsset, which would otherwise find no free place.
    --mCurCopyNum;
    ReportProgress(static_cast<float>(mFinishCopyNum) / static_cast<float>(mTotalCopyNum));
    CopyAsset();
    if (mCurCopyNum == 0 && mStreamFiles.empty() && mFinishCallback) std::exchange(mFinishCallback, nullptr)();
}

void AssetDecompress::ReportProgress(float progress) {
    mParent->UpdateProgress(QEND::MyLoc::Get("CS.AssetDecompress.39.0"), progress);
}

}  // namespace Bundle
