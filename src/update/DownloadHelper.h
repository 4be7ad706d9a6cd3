// For scripts: downloads files one after the other in the background, if wanted with a limited speed.
#pragma once

#include <string>
#include <vector>

#include "engine/object/Object.h"
#include "engine/type/Callback.h"
#include "engine/type/Type.h"
#include "update/BackgroundJob.h"

namespace QEND {

class DownloadHelper : public engine::Record {
public:
    // Called once, on the main thread. `success` is false after the first file that fails, and after Stop.
    using DelegateDownloadFinish = engine::Callback<void(bool success)>;

    // Scripts save only into the game's own folders.
    static void Describe(engine::Type<DownloadHelper>& type);

    // `speed` is in kilobytes per second; 0 is no limit.
    static engine::Ptr<DownloadHelper> StartDownload(const std::string& url, const std::string& fileSavePath,
                                                     DelegateDownloadFinish delFun, int32_t speed = 0);
    static engine::Ptr<DownloadHelper> StartDownload(const std::vector<std::string>& urlList,
                                                     const std::vector<std::string>& fileSavePathList,
                                                     DelegateDownloadFinish delFun, int32_t speed = 0);
    void Stop() { m_job->Stop(); }
    // Returns the received bytes of all files.
    int64_t AlreadyDownloadSize() const { return *m_received; }

private:
    engine::Ptr<BackgroundJob> m_job;
    const std::shared_ptr<std::atomic<int64_t>> m_received = std::make_shared<std::atomic<int64_t>>(0);
};

}  // namespace QEND
