// Work of the updater on a thread of its own, for which a task of the main thread waits:
//
//     auto job = BackgroundJob::Start([=](BackgroundJob::JobContext& worker) { DownloadFile(address, path, worker); });
//     co_await job;
//     if (job->GetEnd() != JobEnd::Done) log::Error(job->Error());
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <stdexcept>
#include <stop_token>

#include "engine/base/Request.h"
#include "engine/network/HttpConnections.h"

namespace QEND {

// Throws if the work was stopped, which ends it as a failure. For work that can't be interrupted in another way.
inline void ThrowIfStopped(const std::stop_token& stop) {
    if (stop.stop_requested()) throw std::runtime_error("stopped");
}

// How the work of a job ended.
enum class JobEnd {
    Done,
    NotFetched,  // the files could not be fetched: the line, the server, or a page that came in their place
    Damaged,     // the files were fetched, but could not be used
    DeviceFull   // the device is full
};
// Returns how a job ends that throws this failure. `arrived` tells whether its files had been fetched by then.
JobEnd JobEndFor(const std::exception& failure, bool arrived);

class BackgroundJob : public engine::Request {
public:
    // The objects that the work uses, and the progress that it reports.
    struct JobContext {
        engine::HttpConnections& connections;
        std::stop_token stop{};
        std::atomic<int64_t> done = 0, total = -1;
        std::atomic<bool> hasFetchedFiles = false;  // set by work that goes on with the files that it has fetched
        std::atomic<bool> isUrgent = false;         // the player waits for this work
    };
    // An exception of the work becomes the job's error.
    using Work = std::function<void(JobContext& worker)>;

    [[nodiscard]] static engine::Ptr<BackgroundJob> Start(Work work);
    // Stops the work, which ends as a failure.
    void Stop() { state_->stop.request_stop(); }
    bool Stopped() const { return state_->stop.stop_requested(); }

    // Returns whether the thread has ended the work; any thread may ask. Done() returns the same one frame later.
    bool IsThreadDone() const { return state_->finished; }
    void SetUrgent(bool hurry) { state_->worker.isUrgent = hurry; }

    // Returns the progress from 0 to 1. Without a total it comes near 1, but never gets there.
    float Progress() const override;
    int64_t Count() const { return state_->worker.done; }
    int64_t Total() const { return state_->worker.total; }
    bool HasFetchedFiles() const { return state_->worker.hasFetchedFiles; }

    // Returns how the work has ended. Only valid once the job is done, like Error().
    JobEnd GetEnd() const { return state_->end; }

protected:
    bool Poll() override;

private:
    struct State {
        std::stop_source stop{};
        JobContext worker;
        std::string error{};
        JobEnd end = JobEnd::NotFetched;  // until the work has succeeded
        std::atomic<bool> finished = false;
    };
    std::shared_ptr<State> state_;
};

}  // namespace QEND
