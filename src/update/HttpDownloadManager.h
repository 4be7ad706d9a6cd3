// Fetches bundles one after the other on a thread of its own while the game runs, the newest request first. Reached
// through CoreEntry::gHttpDownloadMgr.
//
// A bundle arrives as "<path>_Compress", is unpacked beside its place, checked and renamed; then it is a row of the
// list of downloaded bundles, and DOWNLOADED for ABFileMgr. One that fails stays as it was. When several in a row get
// no answer at all from their server, all that wait for it fail with them.
#pragma once

#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/object/Component.h"
#include "engine/type/Callback.h"
#include "res/ABFileMgr.h"
#include "update/BackgroundJob.h"

namespace Bundle {

// Called on the main thread.
using HttpDownloadFinish = engine::Callback<void(bool success)>;

struct HttpDownloadTask : engine::Record {
    static void Describe(engine::Type<HttpDownloadTask>& type);
    // The list of downloaded bundles.
    static std::string configPath();

    std::string url;
    std::string saveFile;  // the compressed file
    engine::Ptr<AssetBundleConfig> config;
    std::vector<HttpDownloadFinish> callbacks;  // everybody who has asked for it
    bool success = false;
};

// The queue and its worker. The worker takes the next file by itself, and ends when nothing is left.
class HttpDownload : public engine::Record {
public:
    static void Describe(engine::Type<HttpDownload>& type);

    // The game's own one, which is given the task.
    static engine::Ptr<HttpDownload> StartDownloadFile(const std::string& url, const std::string& saveFile,
                                                       engine::Ptr<AssetBundleConfig> config,
                                                       HttpDownloadFinish finishCallback);
    // One that waits already comes next, and one that is being fetched goes on; the new callback is heard, too.
    void StartTask(const std::string& url, const std::string& saveFile, engine::Ptr<AssetBundleConfig> config,
                   HttpDownloadFinish finishCallback);
    // Whether anything waits or is being fetched.
    bool HasTask() const;
    bool GetPause() const;
    // What is being fetched begins anew afterwards.
    void SetPause(bool isPause);
    // Everything that waits fails. A later request is served again.
    void SetExit();
    // Why the last one that failed did.
    std::string Problem() const;
    int64_t DownloadedSize() const { return m_job ? m_job->Count() : 0; }
    // Ends what is being fetched with this outcome; nothing for any other task.
    void End(const engine::Ptr<HttpDownloadTask>& task, bool success);

    // What has ended since the last call.
    std::vector<engine::Ptr<HttpDownloadTask>> TakeFinished();

private:
    // What the worker shares with the main thread.
    using Tasks = std::list<engine::Ptr<HttpDownloadTask>>;
    struct Queue {
        void Add(const engine::Ptr<HttpDownloadTask>& task) { places[task->url] = waiting.insert(waiting.end(), task); }
        // All that waits for this server fails; for any when it is empty.
        void GiveUp(std::string_view server);

        mutable std::mutex lock;
        Tasks waiting;                                            // the last one comes next
        std::unordered_map<std::string, Tasks::iterator> places;  // of those, by their addresses
        engine::Ptr<HttpDownloadTask> current;
        std::vector<engine::Ptr<HttpDownloadTask>> finished;
        std::string problem;
        bool paused = false;
        bool working = false;
        std::mutex serving;  // held by the worker: a new one waits until the last has let go of its files
    };
    static bool IsLast(const Queue& queue);
    static void End(Queue& queue, const engine::Ptr<HttpDownloadTask>& task, bool success);
    static void Serve(Queue& queue, const std::string& listFile, QEND::BackgroundJob::Worker& worker);
    void Work();
    void StartForScripts(const std::string& url, const std::string& saveFile,
                         const engine::Ptr<AssetBundleConfig>& config, HttpDownloadFinish finishCallback);

    std::shared_ptr<Queue> m_queue = std::make_shared<Queue>();
    engine::Ptr<QEND::BackgroundJob> m_job;
};

// Both put a compressed file into its place: unpacked beside it, checked against its row, renamed. Lists and manifests
// have no row to check them by.
void InstallBundle(const std::string& compressed, const AssetBundleConfig* config, const std::stop_token& stop = {});
void InstallBytes(const std::vector<uint8_t>& compressed, const std::string& path, const AssetBundleConfig* config);

}  // namespace Bundle

namespace QEND {

class HttpDownloadManager : public engine::Component {
public:
    static void Describe(engine::Type<HttpDownloadManager>& type);

    // `saveFile` ends in "_Compress"; the bundle comes beside it, without that.
    void PushDownloadFile(const std::string& url, const std::string& saveFile,
                          engine::Ptr<Bundle::AssetBundleConfig> config, Bundle::HttpDownloadFinish finishCallback);
    bool IsPause() const { return mDownloader->GetPause(); }
    void SetPause(bool isPause) { mDownloader->SetPause(isPause); }
    // The game ends: whatever is being loaded stops.
    void SetExit() { mDownloader->SetExit(); }
    void SetABProcessorExit();
    // For whoever has brought a bundle that is being fetched by another way.
    void DownloadCallback(bool success, const engine::Ptr<Bundle::HttpDownloadTask>& task) {
        mDownloader->End(task, success);
    }

    const engine::Ptr<Bundle::HttpDownload>& Downloader() const { return mDownloader; }

    void OnFrame() override;

private:
    void PushForScripts(const std::string& url, const std::string& saveFile,
                        engine::Ptr<Bundle::AssetBundleConfig> config, Bundle::HttpDownloadFinish finishCallback);

    engine::Ptr<Bundle::HttpDownload> mDownloader = engine::New<Bundle::HttpDownload>();
};

}  // namespace QEND
