// Fetches bundles one after the other on a thread of its own while the game runs, the newest request first. Reached
// through CoreEntry::gHttpDownloadMgr.
//
// A bundle arrives as "<path>_Compress", is unpacked beside its place, checked and renamed. Then it has a row in the
// list of downloaded bundles, and ABFileMgr has it as DOWNLOADED. If that fails, the old bundle stays as it was. When
// several in a row get no answer at all from their server, all others that wait for this server fail, too.
#pragma once

#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/CheckedGamePath.h"
#include "engine/object/Component.h"
#include "engine/type/Callback.h"
#include "res/ABFileMgr.h"
#include "update/BackgroundJob.h"

namespace Bundle {

// Called on the main thread.
using HttpDownloadFinish = engine::Callback<void(bool success)>;

struct HttpDownloadTask : engine::Record {
    static void Describe(engine::Type<HttpDownloadTask>& type);
    // Returns the path of the list of downloaded bundles.
    static std::string configPath();

    std::string url;
    std::string saveFile;  // the compressed file
    engine::Ptr<AssetBundleConfig> config;
    std::vector<HttpDownloadFinish> callbacks;  // the callbacks of all who have asked for it
    bool success = false;
};

// The queue and its worker. The worker takes the next file by itself, and ends when nothing is left.
class HttpDownload : public engine::Record {
public:
    static void Describe(engine::Type<HttpDownload>& type);

    // Gives a task to the game's own HttpDownload, and returns that.
    static engine::Ptr<HttpDownload> StartDownloadFile(const std::string& url, const std::string& saveFile,
                                                       engine::Ptr<AssetBundleConfig> config,
                                                       HttpDownloadFinish finishCallback);
    // Asks for a bundle. One that waits already comes next, and one that is being fetched goes on; the new callback is
    // called, too.
    void StartTask(const std::string& url, const std::string& saveFile, engine::Ptr<AssetBundleConfig> config,
                   HttpDownloadFinish finishCallback);
    // Returns whether anything waits or is being fetched.
    bool HasTask() const;
    bool GetPause() const;
    // Pauses the downloads, or goes on with them. The file that was being fetched begins anew then.
    void SetPause(bool isPause);
    // Lets all tasks fail. A later request is served again.
    void SetExit();
    // Returns why the last task that failed did so.
    std::string LastError() const;
    int64_t DownloadedSize() const { return m_job ? m_job->ReceivedBytes() : 0; }
    // Ends the task that is being fetched with this outcome. Does nothing for any other task.
    void MoveToFinished(const engine::Ptr<HttpDownloadTask>& task, bool success);

    // Returns the tasks that have ended since the last call.
    std::vector<engine::Ptr<HttpDownloadTask>> PopFinishedTasks();

private:
    // The data that the worker shares with the main thread.
    using Tasks = std::list<engine::Ptr<HttpDownloadTask>>;
    struct Queue {
        void Add(const engine::Ptr<HttpDownloadTask>& task) {
            waitingByAddress[task->url] = waiting.insert(waiting.end(), task);
        }
        // Lets all waiting tasks fail whose addresses begin with this; with an empty text, all that wait.
        void FailWaitingTasks(std::string_view addressPrefix);

        mutable std::mutex lock;
        Tasks waiting;                                                      // the last one comes next
        std::unordered_map<std::string, Tasks::iterator> waitingByAddress;  // the waiting tasks by their addresses
        engine::Ptr<HttpDownloadTask> current;
        std::vector<engine::Ptr<HttpDownloadTask>> finished;
        std::string lastError;
        bool paused = false;
        bool isWorkerRunning = false;
        std::mutex workerLock;  // held by the worker: a new one waits until the last has let go of its files
    };
    static bool HasNothingWaiting(const Queue& queue);
    static void MoveToFinished(Queue& queue, const engine::Ptr<HttpDownloadTask>& task, bool success);
    static void DownloadWaitingTasks(Queue& queue, const std::string& listFile,
                                     QEND::BackgroundJob::JobContext& context);
    void StartWorkerIfNeeded();
    void StartTaskToCheckedPath(const std::string& url, QEND::GameFile saveFile,
                                const engine::Ptr<AssetBundleConfig>& config, HttpDownloadFinish finishCallback);

    std::shared_ptr<Queue> m_queue = std::make_shared<Queue>();
    engine::Ptr<QEND::BackgroundJob> m_job;
};

// Both put a compressed bundle into its place: they unpack it beside that, check it against its row and rename it.
// Lists and manifests have no row: `config` is null for them. The compressed file is deleted, also after a failure.
void InstallBundle(const std::string& compressedFile, const AssetBundleConfig* config,
                   const std::stop_token& stop = {});
void InstallBundleFromMemory(const std::vector<uint8_t>& compressed, const std::string& path,
                             const AssetBundleConfig* config);

}  // namespace Bundle

namespace QEND {

class HttpDownloadManager : public engine::Component {
public:
    static void Describe(engine::Type<HttpDownloadManager>& type);

    // `saveFile` ends in "_Compress"; the unpacked bundle gets the same path without that.
    void PushDownloadFile(const std::string& url, const std::string& saveFile,
                          engine::Ptr<Bundle::AssetBundleConfig> config, Bundle::HttpDownloadFinish finishCallback);
    bool IsPause() const { return mDownloader->GetPause(); }
    void SetPause(bool isPause) { mDownloader->SetPause(isPause); }
    // Called when the game ends: stops all downloads.
    void SetExit() { mDownloader->SetExit(); }
    void SetABProcessorExit();
    // For scripts: ends `task` with this outcome, when they have fetched its bundle in another way.
    void DownloadCallback(bool success, const engine::Ptr<Bundle::HttpDownloadTask>& task) {
        mDownloader->MoveToFinished(task, success);
    }

    const engine::Ptr<Bundle::HttpDownload>& Downloader() const { return mDownloader; }

    void OnFrame() override;

private:
    void PushDownloadToCheckedPath(const std::string& url, GameFile saveFile,
                                   engine::Ptr<Bundle::AssetBundleConfig> config,
                                   Bundle::HttpDownloadFinish finishCallback);

    engine::Ptr<Bundle::HttpDownload> mDownloader = engine::New<Bundle::HttpDownload>();
};

}  // namespace QEND
