#include "update/DownloadHelper.h"

#include <stdexcept>

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "update/Transfer.h"

namespace QEND {

void DownloadHelper::Describe(engine::Type<DownloadHelper>& type) {
    using Ptr = engine::Ptr<DownloadHelper>;
    using Texts = std::vector<std::string>;
    type.Static(
            "StartDownload",
            +[](const std::string& url, GameFile path, DelegateDownloadFinish finish, int32_t speed) -> Ptr {
                return StartDownload(url, path, finish, speed);
            })
        .Defaults(0)
        .Static(
            "StartDownload",
            +[](const Texts& urls, Texts paths, DelegateDownloadFinish finish, int32_t speed) -> Ptr {
                // Not GameFile: a list of those with a path outside would be refused as a wrong type.
                for (std::string& path : paths) path = CheckedGamePath(path);
                return StartDownload(urls, paths, finish, speed);
            })
        .Defaults(0)
        .Methods<&DownloadHelper::Stop>()
        .Properties<&DownloadHelper::AlreadyDownloadSize>();
}

engine::Ptr<DownloadHelper> DownloadHelper::StartDownload(const std::string& url, const std::string& fileSavePath,
                                                          DelegateDownloadFinish delFun, int32_t speed) {
    return StartDownload(std::vector{url}, std::vector{fileSavePath}, std::move(delFun), speed);
}

engine::Ptr<DownloadHelper> DownloadHelper::StartDownload(const std::vector<std::string>& urlList,
                                                          const std::vector<std::string>& fileSavePathList,
                                                          DelegateDownloadFinish delFun, int32_t speed) {
    TransferLimits limits;
    limits.bytesPerPause = int64_t{speed} * 1024 / 100;  // a pause is a hundredth of a second
    if (limits.bytesPerPause > 0) limits.pause = std::chrono::milliseconds(10);
    auto helper = engine::New<DownloadHelper>();
    helper->m_job = BackgroundJob::Start([=, received = helper->m_received](BackgroundJob::JobContext& context) {
        if (urlList.size() != fileSavePathList.size())
            throw std::invalid_argument("url array size is not equal file path size");
        std::vector<WantedFile> files;
        for (size_t i = 0; i < urlList.size(); ++i) files.push_back({urlList[i], fileSavePathList[i], limits});
        DownloadFiles(files, context, *received);
    });
    helper->m_job->WhenDone([job = helper->m_job.Get(), delFun] {
        if (!job->Error().empty()) log::Error("donwload file fail. error: " + job->Error());
        if (delFun) delFun(job->Error().empty());
    });
    return helper;
}

}  // namespace QEND
