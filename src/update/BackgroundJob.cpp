#include "update/BackgroundJob.h"

#include <limits>

#include "engine/object/Runtime.h"
#include "engine/thread/ThreadPool.h"

namespace QEND {
namespace {

struct JobThreads {
    engine::HttpConnections& connections = engine::Shared<engine::HttpConnections>();
    engine::ThreadPool pool{"update", 2, std::numeric_limits<size_t>::max()};
};

}  // namespace

engine::Ptr<BackgroundJob> BackgroundJob::Start(Work work) {
    auto& threads = engine::Shared<JobThreads>();
    auto job = engine::New<BackgroundJob>();
    auto state = job->state_ = std::shared_ptr<State>(new State{.worker = {.connections = threads.connections}});
    threads.pool.Post([state, work = std::move(work)](std::stop_token stop) {
        state->worker.stop = stop;
        try {
            work(state->worker);
        } catch (const std::exception& failure) {
            state->error = failure.what();
            if (state->error.empty()) state->error = "unknown failure";
        }
        state->finished = true;
    });
    Track(job);
    return job;
}

bool BackgroundJob::Poll() {
    if (!state_->finished) return false;
    error_ = state_->error;
    return true;
}

}  // namespace QEND
