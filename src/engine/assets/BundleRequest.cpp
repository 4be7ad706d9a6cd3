/*
 * Opens a bundle without holding up the caller, by handing the reading to a worker. A local file
 * goes to the worker at once, while a web address is first downloaded and its bytes go to the
 * worker from Poll. The worker and Poll share only the Job, from which Poll takes either the
 * opened file or the error.
 */
#include "engine/assets/BundleRequest.h"

#include <atomic>

#include "engine/assets/Assets.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"

namespace engine {

struct BundleRequest::Job {
    std::shared_ptr<const BundleFile> file;
    std::string failure;
    std::atomic<bool> done = false;
};

void BundleRequest::Describe(Type<BundleRequest>& type) {
    type.Property("done", &BundleRequest::Done)
        .Property("progress", &BundleRequest::Progress)
        .Property("error", &BundleRequest::Error)
        .Property("result", &BundleRequest::Result);
}

Ptr<BundleRequest> Bundle::OpenInBackground(const std::string& address) {
    auto request = New<BundleRequest>();
    request->name_ = address;
    if (IsWebAddress(address))
        request->fetch_ = HttpFetch::Start(address);
    else
        request->Open([path = Shared<Folders>().LocalPath(address).value_or(address)] {
            return std::make_shared<const BundleFile>(path);
        });
    Request::Track(request);
    return request;
}

void BundleRequest::Open(std::function<std::shared_ptr<const BundleFile>()> openFile) {
    job_ = std::make_shared<Job>();
    auto read = [job = job_, openFile = std::move(openFile)](const std::stop_token&) {
        try {
            job->file = openFile();
        } catch (const std::exception& failure) {
            job->failure = failure.what();
        }
        // Set last, because Poll reads the file and the failure without a lock as soon as it sees
        // this flag.
        job->done = true;
    };
    if (!Shared<Assets>().workers_.Post(read)) read({});  // at once, as no thread is left
}

float BundleRequest::Progress() const {
    if (Done()) return 1;
    // Downloading counts for nine tenths, so half a download gives 0.45; a local file stays at 0
    // until done.
    return fetch_.Stored() ? fetch_->Progress() * 0.9f : 0;
}

bool BundleRequest::Poll() {
    // No job yet means that the download comes first. If it failed, no job is started and the
    // request ends with that error.
    if (!job_) {
        if (!fetch_->Done()) return false;
        error_ = fetch_->Error();
        if (error_.empty())
            Open([bytes = fetch_->Bytes(), name = name_] { return std::make_shared<const BundleFile>(bytes, name); });
    }
    if (job_) {
        if (!job_->done) return false;
        error_ = job_->failure;
        if (job_->file) result_ = New<Bundle>(std::move(job_->file));
    }
    if (!error_.empty()) log::Error("bundle " + name_ + ": " + error_);
    return true;
}

}  // namespace engine
