/*
 * Queues bundle downloads, runs them on a worker thread and hands the outcomes back to the main
 * thread. StartTask puts a task into the shared Queue and starts a worker if none is active.
 * DownloadWaitingTasks fetches and installs one task after another and moves it to the finished
 * ones, unless it was taken away meanwhile. OnFrame collects the finished tasks, updates ABFileMgr
 * and calls the callbacks. The Queue's lock is not recursive, so a method releases it before it
 * calls another one that takes it.
 */
#include "update/HttpDownloadManager.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/codec/Compression.h"
#include "engine/io/Files.h"
#include "engine/network/HttpError.h"
#include "engine/object/Runtime.h"
#include "res/BundleCommon.h"
#include "res/Downloads.h"
#include "res/FileHelper.h"
#include "update/ABProcessor.h"
#include "update/Transfer.h"
#include "update/XMLTool.h"

namespace Bundle {
namespace {

namespace files = engine::files;
namespace log = QEND::log;
using QEND::BackgroundJob;
using QEND::TemporaryPath;

// Adds rows to the list of downloaded bundles. The whole list is written each time, so with many small bundles not for
// each of them.
class ListWriter {
public:
    explicit ListWriter(const std::string& file) : file_(file) {}
    // Rows that Add held back are written here, also when the worker leaves its loop because it
    // was stopped.
    ~ListWriter() { Write(); }
    void Add(const engine::Ptr<AssetBundleConfig>& row, bool last) {
        rows_.push_back(row);
        // Rows added at 0.0, 0.4 and 1.2 seconds, with a write at 0.0, lead to one more write at
        // 1.2, which holds the last two.
        if (last || std::chrono::steady_clock::now() - written_ > std::chrono::seconds(1)) Write();
    }

private:
    // If the list can't be written, these bundles are only fetched again after the next start.
    void Write() {
        if (rows_.empty()) return;
        engine::RunAndLogFailure(file_, [&] {
            // The bundles must be on the disk before the list names them; otherwise a power loss
            // could leave rows for content that was never stored. The rows are kept until the list
            // is saved, so a later write tries them again.
            files::SyncWholeDisk(files::FolderOf(file_));
            if (XMLTool::SaveABConfig(file_, rows_)) rows_.clear();
        });
        // Set after a failed write, too, so that a list that can't be written is not tried again
        // for each small bundle.
        written_ = std::chrono::steady_clock::now();
    }

    // A reference: the string passed to the constructor must outlive the writer.
    const std::string& file_;
    ABConfigs rows_;
    std::chrono::steady_clock::time_point written_{};
};

std::string ServerOf(const std::string& url) { return url.substr(0, url.find('/', url.find("//") + 2) + 1); }

void DownloadAndInstall(const HttpDownloadTask& task, const AssetBundleConfig& row,
                        BackgroundJob::JobContext& context) {
    if (task.saveFile.find('/') == std::string::npos) throw std::invalid_argument("no folder in " + task.saveFile);
    QEND::EnsureFileCanBeCreated(task.saveFile);
    // Declared before the download, so that its clean-up also covers a transfer that throws
    // halfway.
    const TemporaryPath fetched{task.saveFile};
    // The random part is added to the request alone. The task keeps the plain address, by which
    // the queue finds it.
    QEND::DownloadFile(task.url + BundleCommon::GetRandomUrl(), task.saveFile, context, {.listedBytes = row.FileSize});
    InstallBundle(task.saveFile, &row, context.stop);
}

}  // namespace

void InstallBundle(const std::string& compressedFile, const AssetBundleConfig* config, const std::stop_token& stop) {
    // The suffix is checked first because the final path is made by cutting it off:
    // "maps/a_Compress" becomes "maps/a", with "maps/a_Unpacked" in between.
    if (!compressedFile.ends_with(BundleCommon::CompressedSuffix))
        throw std::invalid_argument("not compressed: " + compressedFile);
    const std::string path = compressedFile.substr(0, compressedFile.size() - BundleCommon::CompressedSuffix.size());
    const TemporaryPath packed{compressedFile}, unpacked{path + "_Unpacked"};
    QEND::EnsureFileCanBeCreated(unpacked.path);
    engine::DecompressFile(engine::CompressionFormat::Lzma, compressedFile, unpacked.path,
                           engine::DefaultMaxUnpackedBytes, stop);
    // The digest is that of the unpacked content and is checked before the rename, so a mismatch
    // leaves the bundle at the final path untouched.
    if (config) QEND::CheckDigest(unpacked.path, config->MD5Value);
    QEND::EnsureFileCanBeCreated(path);
    files::Rename(unpacked.path, path);
}

void InstallBundleFromMemory(const std::vector<uint8_t>& compressed, const std::string& path,
                             const AssetBundleConfig* config) {
    // Rejected before anything is written, so an empty answer leaves no file behind.
    if (compressed.empty()) throw std::runtime_error(path + " came without content");
    const std::string compressedPath = path + std::string(BundleCommon::CompressedSuffix);
    QEND::EnsureFileCanBeCreated(compressedPath);
    files::Write(compressedPath, compressed);
    // From here the compressed file is treated like a downloaded one, including its deletion.
    InstallBundle(compressedPath, config);
}

std::string HttpDownloadTask::configPath() { return BundleCommon::UserVersionPath(); }

void HttpDownloadTask::Describe(engine::Type<HttpDownloadTask>& type) {
    type.StaticProperties<&HttpDownloadTask::configPath>()
        .Fields<&HttpDownloadTask::url, &HttpDownloadTask::saveFile, &HttpDownloadTask::config,
                &HttpDownloadTask::success>();
}

// --- The queue

void HttpDownload::Describe(engine::Type<HttpDownload>& type) {
    using Text = const std::string&;
    using Row = engine::Ptr<AssetBundleConfig>;
    type.Static(
            "StartDownloadFile",
            +[](Text url, QEND::GameFile saveFile, Row config, HttpDownloadFinish finish) -> engine::Ptr<HttpDownload> {
                return StartDownloadFile(url, saveFile, std::move(config), std::move(finish));
            })
        .Method("StartTask", &HttpDownload::StartTaskToCheckedPath)
        .Methods<&HttpDownload::HasTask, &HttpDownload::GetPause, &HttpDownload::SetPause, &HttpDownload::SetExit>()
        .Properties<&HttpDownload::DownloadedSize>();
}

// Joins a task that waits for the same address, or the one being fetched if its digest is the
// same, and otherwise adds a new task. If digest X is being fetched, another request for X shares
// that transfer, while one for Y waits as a task of its own. `config` must not be null, as its
// digest is read here and its row by the worker.
void HttpDownload::StartTask(const std::string& url, const std::string& saveFile, engine::Ptr<AssetBundleConfig> config,
                             HttpDownloadFinish finishCallback) {
    {
        std::lock_guard lock(m_queue->lock);
        auto& waiting = m_queue->waiting;
        auto waitingTask = m_queue->waitingByAddress.find(url);
        engine::Ptr<HttpDownloadTask> task;
        if (waitingTask != m_queue->waitingByAddress.end()) {
            task = *waitingTask->second;
            task->config = std::move(config);  // the newest list tells what shall come
            // splice moves the list node itself, so the iterator in waitingByAddress stays valid.
            // The end of the list is what the worker takes next.
            waiting.splice(waiting.end(), waiting, waitingTask->second);
        } else if (m_queue->current && m_queue->current->url == url &&
                   m_queue->current->config->MD5Value == config->MD5Value) {
            task = m_queue->current;
        } else {
            task = engine::New<HttpDownloadTask>();
            task->url = url;
            task->saveFile = saveFile;
            task->config = std::move(config);
            m_queue->Add(task);
        }
        // Still under the lock: the task can't move to the finished ones and be collected before
        // its callback is in the list.
        if (finishCallback) task->callbacks.push_back(std::move(finishCallback));
    }
    StartWorkerIfNeeded();
}

void HttpDownload::StartTaskToCheckedPath(const std::string& url, QEND::GameFile saveFile,
                                          const engine::Ptr<AssetBundleConfig>& config,
                                          HttpDownloadFinish finishCallback) {
    // StartTask reads the row without a check of its own, so null is refused here.
    if (!config) throw std::invalid_argument("no row for " + url);
    StartTask(url, saveFile, config, std::move(finishCallback));
}

engine::Ptr<HttpDownload> HttpDownload::StartDownloadFile(const std::string& url, const std::string& saveFile,
                                                          engine::Ptr<AssetBundleConfig> config,
                                                          HttpDownloadFinish finishCallback) {
    auto manager = QEND::CoreEntry::gHttpDownloadMgr();
    manager->PushDownloadFile(url, saveFile, std::move(config), std::move(finishCallback));
    return manager->Downloader();
}

bool HttpDownload::HasTask() const {
    std::lock_guard lock(m_queue->lock);
    // Finished tasks don't count, even if OnFrame has not called their callbacks yet.
    return m_queue->current || !m_queue->waiting.empty();
}

std::string HttpDownload::LastError() const {
    std::lock_guard lock(m_queue->lock);
    return m_queue->lastError;
}

bool HttpDownload::GetPause() const {
    std::lock_guard lock(m_queue->lock);
    return m_queue->paused;
}

void HttpDownload::SetPause(bool isPause) {
    {
        std::lock_guard lock(m_queue->lock);
        if (isPause == m_queue->paused) return;
        m_queue->paused = isPause;
        // The worker notices that the task is no longer the current one.
        if (isPause && m_queue->current) m_queue->Add(std::exchange(m_queue->current, nullptr));
    }
    // When the downloads go on later, StartWorkerIfNeeded starts a new job even if this one is
    // still winding down.
    if (isPause && m_job) m_job->Stop();
    StartWorkerIfNeeded();
}

void HttpDownload::SetExit() {
    {
        std::lock_guard lock(m_queue->lock);
        // The task leaves `current` with success still false. If the worker completes it
        // nevertheless, MoveToFinished finds that it is no longer the current one and changes
        // nothing.
        if (m_queue->current) m_queue->finished.push_back(std::exchange(m_queue->current, nullptr));
        m_queue->FailWaitingTasks("");
    }
    if (m_job) m_job->Stop();
}

std::vector<engine::Ptr<HttpDownloadTask>> HttpDownload::PopFinishedTasks() {
    std::lock_guard lock(m_queue->lock);
    // Takes the whole vector out under the lock. The callbacks then run without it and may call
    // StartTask themselves.
    return std::exchange(m_queue->finished, {});
}

// --- The worker

void HttpDownload::Queue::FailWaitingTasks(std::string_view addressPrefix) {
    // The caller holds the lock. The map entry goes together with the list node, as it would
    // otherwise keep an iterator to a node that is gone. The tasks still have success as false,
    // which their callbacks receive.
    std::erase_if(waiting, [&](const auto& task) {
        if (!task->url.starts_with(addressPrefix)) return false;
        waitingByAddress.erase(task->url);
        finished.push_back(task);
        return true;
    });
}

void HttpDownload::StartWorkerIfNeeded() {
    {
        std::lock_guard lock(m_queue->lock);
        if (m_queue->paused || m_queue->waiting.empty()) return;
        // A worker that was asked to stop no longer counts, and a new one may start beside it.
        // m_job is set whenever the flag is, because the flag becomes true only below, just before
        // the job is started.
        if (m_queue->isWorkerRunning && !m_job->IsStopRequested()) return;
        // Set here and not by the worker, so that a second request before the thread has begun
        // doesn't start another job.
        m_queue->isWorkerRunning = true;
    }
    // The job shares ownership of the queue and may therefore outlive this object. The path of the
    // list is determined here, on the calling thread.
    m_job =
        BackgroundJob::Start([queue = m_queue, list = BundleCommon::UserVersionPath()](
                                 BackgroundJob::JobContext& context) { DownloadWaitingTasks(*queue, list, context); });
}

bool HttpDownload::HasNothingWaiting(const Queue& queue) {
    std::lock_guard lock(queue.lock);
    return queue.waiting.empty();
}

void HttpDownload::DownloadWaitingTasks(Queue& queue, const std::string& listFile, BackgroundJob::JobContext& context) {
    constexpr int maxUnanswered = 3;  // requests in a row without an answer, after which a server is given up
    // Held until the worker returns. `list` is declared after it and so destroyed before it: the
    // last rows are written before the next worker may begin.
    std::lock_guard alone(queue.workerLock);
    ListWriter list(listFile);
    std::unordered_map<std::string, int> unanswered;  // by server
    for (;;) {
        engine::Ptr<HttpDownloadTask> task;
        engine::Ptr<AssetBundleConfig> row;  // the task gets another one when it waits again and a new list asks for it
        {
            std::lock_guard lock(queue.lock);
            // Another worker goes on for one that was stopped.
            if (context.stop.stop_requested()) return;
            // The flag is cleared under the same lock that showed the queue to be empty. A task
            // added afterwards finds the flag false and starts a new worker, so none is left
            // lying.
            if (queue.paused || queue.waiting.empty()) {
                queue.isWorkerRunning = false;
                return;
            }
            task = queue.current = queue.waiting.back();
            row = task->config;
            queue.waiting.pop_back();
            queue.waitingByAddress.erase(task->url);
        }
        log::Info("http download:" + task->url);
        bool success = false, answered = true;
        try {
            DownloadAndInstall(*task, *row, context);
            success = true;
        } catch (const std::exception& failure) {
            if (!context.stop.stop_requested()) log::Error(std::string("download file error:") + failure.what());
            auto* http = dynamic_cast<const engine::HttpError*>(&failure);
            // A server counts as silent only for an HttpError without a status and without
            // received bytes. A damaged bundle or a full disk says nothing against the server.
            answered = !http || http->FailureStatus() != 0 || context.receivedBytes > 0;
            std::lock_guard lock(queue.lock);
            queue.lastError = failure.what();
        }
        if (success) {
            // Uses the row that the content was checked against. If nothing else waits, the list
            // is written at once instead of after a second.
            list.Add(row, HasNothingWaiting(queue));
            log::Info("HttpDownLoad SaveABConfig: {0},{1},{2}", row->RelativePath, row->ABName, row->Build);
        }
        MoveToFinished(queue, task, success);
        const std::string server = ServerOf(task->url);
        // A new server starts at 0. Two silent failures and then an answer lead back to 0; three
        // in a row fail what still waits for this server. A stopped transfer is left out, since
        // its missing answer is not the server's doing.
        int& unansweredInRow = unanswered[server];
        unansweredInRow = answered ? 0 : unansweredInRow + 1;
        if (unansweredInRow >= maxUnanswered && !context.stop.stop_requested()) {
            std::lock_guard lock(queue.lock);
            queue.FailWaitingTasks(server);
        }
    }
}

void HttpDownload::MoveToFinished(Queue& queue, const engine::Ptr<HttpDownloadTask>& task, bool success) {
    std::lock_guard lock(queue.lock);
    // Null is tested by itself, because with no current task it would be equal to `current`.
    if (!task || queue.current != task) return;  // the task was taken away meanwhile
    task->success = success;
    queue.finished.push_back(std::exchange(queue.current, nullptr));
}

void HttpDownload::MoveToFinished(const engine::Ptr<HttpDownloadTask>& task, bool success) {
    MoveToFinished(*m_queue, task, success);
}

}  // namespace Bundle

namespace QEND {

void HttpDownloadManager::Describe(engine::Type<HttpDownloadManager>& type) {
    type.Base<engine::Component>()
        .Method("PushDownloadFile", &HttpDownloadManager::PushDownloadToCheckedPath)
        .Properties<&HttpDownloadManager::IsPause>()
        .Methods<&HttpDownloadManager::SetPause, &HttpDownloadManager::SetExit,
                 &HttpDownloadManager::SetABProcessorExit, &HttpDownloadManager::DownloadCallback>()
        .Property("mDownloader", &HttpDownloadManager::Downloader);
}

void HttpDownloadManager::PushDownloadFile(const std::string& url, const std::string& saveFile,
                                           engine::Ptr<Bundle::AssetBundleConfig> config,
                                           Bundle::HttpDownloadFinish finishCallback) {
    // Throws before the queue is touched, so no callback is kept for a refused request.
    if (!config) throw std::invalid_argument("no row for " + url);
    mDownloader->StartTask(url, saveFile, std::move(config), std::move(finishCallback));
}

void HttpDownloadManager::SetABProcessorExit() { Bundle::ABProcessor::SharedQueue()->Close(); }

void HttpDownloadManager::PushDownloadToCheckedPath(const std::string& url, GameFile saveFile,
                                                    engine::Ptr<Bundle::AssetBundleConfig> config,
                                                    Bundle::HttpDownloadFinish finishCallback) {
    PushDownloadFile(url, saveFile, std::move(config), std::move(finishCallback));
}

void HttpDownloadManager::OnFrame() {
    // Runs on the main thread, where the worker's results reach the rest of the game.
    for (const auto& task : mDownloader->PopFinishedTasks()) {
        if (task->success) {
            const std::string& path = task->config->RelativePath;
            auto listed = Bundle::ABFileMgr::Instance().GetABConfig(path);
            // The list may have changed during the download. A bundle whose digest is no longer
            // the listed one is not marked as DOWNLOADED.
            if (listed && listed->MD5Value == task->config->MD5Value)
                Bundle::ABFileMgr::Instance().SetABFileState(path, Bundle::ABFileState::DOWNLOADED);
            FileHelper::StartIntactChecks({Bundle::BundleCommon::DownloadedFolder() + path});
        }
        for (const auto& callback : task->callbacks) {
            // Each callback is guarded separately, so one that throws doesn't keep the others from
            // being called.
            engine::RunAndLogFailure(task->url, [&] { callback(task->success); });
        }
    }
}

}  // namespace QEND
