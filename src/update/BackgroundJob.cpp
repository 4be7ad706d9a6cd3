#include "update/BackgroundJob.h"

#include <algorithm>
#include <limits>

#include "engine/io/FileError.h"
#include "engine/object/Runtime.h"
#include "engine/thread/ThreadPool.h"

namespace QEND {
namespace {

struct JobThreads {
    engine::HttpConnections& connections = engine::Shared<engine::HttpConnections>();
    // Several threads: a short text does not wait for the packages that are being fetched.
    engine::ThreadPool pool{"update", 8, std::numeric_limits<size_t>::max()};
};

}  // namespace

JobOutcome OutcomeOfFailure(const std::exception& failure, bool hasFetchedAllFiles) {
    const auto* file = dynamic_cast<const engine::FileError*>(&failure);
    if (file && file->IsDiskFull()) return JobOutcome::DeviceFull;
    return hasFetchedAllFiles ? JobOutcome::Damaged : JobOutcome::NotFetched;
}

engine::Ptr<BackgroundJob> BackgroundJob::Start(Work work) {
    auto& threads = engine::Shared<JobThreads>();
    auto job = engine::New<BackgroundJob>();
    auto state = job->state_ = std::shared_ptr<State>(new State{.context = {.connections = threads.connections}});
    state->context.stop = state->stop.get_token();
    const bool posted = threads.pool.Post([state, work = std::move(work)](std::stop_token quit) {
        std::stop_callback whenQuitting(quit, [&] { state->stop.request_stop(); });
        try {
            work(state->context);
            state->outcome = JobOutcome::Done;
        } catch (const std::exception& failure) {
            state->error = failure.what();
            if (state->error.empty()) state->error = "unknown failure";
            state->outcome = OutcomeOfFailure(failure, state->context.hasFetchedAllFiles);
        }
        state->finished = true;
    });
    if (!posted) {
        state->error = "no thread is left for the work";
        state->finished = true;
    }
    Track(job);
    return job;
}

float BackgroundJob::Progress() const {
    if (Done()) return 1;
    auto count = static_cast<float>(ReceivedBytes()), total = static_cast<float>(TotalBytes());
    return total > 0 ? std::min(count / total, 1.0f) : count / (count + 1'000'000);
}

bool BackgroundJob::Poll() {
    if (!state_->finished) return false;
    error_ = state_->error;
    return true;
}

}  // namespace QEND
