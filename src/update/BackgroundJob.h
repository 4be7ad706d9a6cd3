// Work of the updater on a thread of its own, for which a task of the main thread waits:
//
//     auto job = BackgroundJob::Start(
//         [=](BackgroundJob::JobContext& context) { DownloadFile(address, path, context); });
//     co_await job;
//     if (job->GetOutcome() != JobOutcome::Done) log::Error(job->Error());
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
enum class JobOutcome {
    Done,
    NotFetched,  // the files could not be fetched: the line, the server, or a page that came in their place
    Damaged,     // the files were fetched, but could not be used
    DeviceFull   // the device is full
};
// Returns how a job ends that throws this failure. `hasFetchedAllFiles` tells whether its files had arrived by then.
JobOutcome OutcomeOfFailure(const std::exception& failure, bool hasFetchedAllFiles);

class BackgroundJob : public engine::Request {
public:
    // The objects that the work uses, and the progress that it reports.
    struct JobContext {
        engine::HttpConnections& connections;
        std::stop_token stop{};
        std::atomic<int64_t> receivedBytes = 0, totalBytes = -1;
        std::atomic<bool> hasFetchedAllFiles = false;  // set by work that goes on with the files that it has fetched
        std::atomic<bool> isUrgent = false;            // the player waits for this work
    };
    // An exception of the work becomes the job's error.
    using Work = std::function<void(JobContext& context)>;

    [[nodiscard]] static engine::Ptr<BackgroundJob> Start(Work work);
    // Stops the work, which ends as a failure.
    void Stop() { state_->stop.request_stop(); }
    bool IsStopRequested() const { return state_->stop.stop_requested(); }

    // Returns whether the thread has ended the work; any thread may ask. Done() returns the same one frame later.
    bool IsThreadDone() const { return state_->finished; }
    void SetUrgent(bool urgent) { state_->context.isUrgent = urgent; }

    // Returns the progress from 0 to 1. Without a total it comes near 1, but never gets there.
    float Progress() const override;
    int64_t ReceivedBytes() const { return state_->context.receivedBytes; }
    int64_t TotalBytes() const { return state_->context.totalBytes; }
    bool HasFetchedAllFiles() const { return state_->context.hasFetchedAllFiles; }

    // Returns how the work has ended. Only valid once the job is done, like Error().
    JobOutcome GetOutcome() const { return state_->outcome; }

protected:
    bool Poll() override;

private:
    struct State {
        std::stop_source stop{};
        JobContext context;
        std::string error{};
        JobOutcome outcome = JobOutcome::NotFetched;  // until the work has succeeded
        std::atomic<bool> finished = false;
    };
    std::shared_ptr<State> state_;
};

}  // namespace QEND
