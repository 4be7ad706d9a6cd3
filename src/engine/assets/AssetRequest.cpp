#include "engine/assets/AssetRequest.h"

#include <atomic>

#include "engine/assets/AssetReader.h"
#include "engine/assets/Assets.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace engine {

struct AssetRequest::Item {
    Ptr<Bundle> bundle;
    AssetSlot* slot;
};

// The part of a request that the worker thread uses. It lives on if the request ends first.
struct AssetRequest::Job {
    struct File {
        std::shared_ptr<const BundleFile> bundle;
        const BundleFile::Entry* entry;
        AssetReaders::Reader reader;  // empty if the main thread has to make the asset

        std::string bytes;
        Ptr<Asset> asset;
        std::vector<std::string> problems;
        std::string failure;
    };
    std::vector<File> files;
    std::atomic<size_t> doneCount = 0;  // how many files the worker is through with; it leaves these to the main thread

    void Run(const std::stop_token& stop) {
        for (File& file : files) {
            if (stop.stop_requested()) return;
            try {
                file.bytes = file.bundle->Read(*file.entry);
                if (file.reader) {
                    AssetSource source{.path = file.entry->path, .bytes = file.bytes};
                    source.onProblem = [&](const std::string& problem) { file.problems.push_back(problem); };
                    file.asset = AssetReaders::Read(file.reader, source);
                    file.bytes = {};
                }
            } catch (const std::exception& failure) {
                file.failure = failure.what();
            }
            ++doneCount;
        }
    }
};

AssetRequest::~AssetRequest() = default;

void AssetRequest::Describe(Type<AssetRequest>& type) {
    type.Property("done", &AssetRequest::Done)
        .Property("progress", &AssetRequest::Progress)
        .Property("error", &AssetRequest::Error)
        .Property("result", &AssetRequest::Result);
}

Ptr<AssetRequest> AssetRequest::Start(Ptr<Bundle> bundle, AssetSlot* slot, std::string_view name, bool ownCopy) {
    auto request = New<AssetRequest>();
    request->ownCopy_ = ownCopy;
    Assets& assets = Shared<Assets>();
    if (!slot) {
        request->error_ = "there is no " + std::string(name) + (bundle ? " in " + bundle->Name() : "");
    } else if (slot->asset && !ownCopy) {
        request->result_ = slot->asset;
    } else {
        // The assets to which this one refers come first, so that they are there when it is made.
        std::vector<AssetSlot*> visited;
        auto collect = [&](auto&& self, Bundle& from, AssetSlot& needed) -> void {
            if (Contains(visited, &needed)) return;
            visited.push_back(&needed);
            for (const std::string& path : needed.entry->dependencies) {
                Assets::Location location = assets.FindLocation(path, TypeOf<Asset>());
                if (location.slot && !location.slot->asset) self(self, *location.bundle, *location.slot);
            }
            request->items_.push_back({Ptr<Bundle>(&from), &needed});
        };
        collect(collect, *bundle, *slot);

        auto job = std::make_shared<Job>();
        for (const Item& item : request->items_) {
            Job::File& file = job->files.emplace_back();
            file.bundle = item.bundle->file_;
            file.entry = item.slot->entry;
            file.reader = Shared<AssetReaders>().FindWorkerReader(file.entry->path);
        }
        request->job_ = job;
        auto read = [job](const std::stop_token& stop) { job->Run(stop); };
        if (!assets.workers_.Post(read)) read({});  // at once, as no thread is left
    }
    Request::Track(request);
    return request;
}

float AssetRequest::Progress() const {
    if (Done() || items_.empty()) return Done() ? 1 : 0;
    return static_cast<float>(job_->doneCount + madeCount_) / static_cast<float>(2 * items_.size());
}

bool AssetRequest::Poll() {
    // After so many seconds in one frame, the request goes on in the next one.
    constexpr double secondsPerFrame = 0.004;
    const Runtime& runtime = Runtime::Current();
    const double start = runtime.RealTime();
    while (madeCount_ < items_.size()) {
        if (madeCount_ == job_->doneCount || runtime.RealTime() - start > secondsPerFrame) return false;
        Job::File& file = job_->files[madeCount_];
        auto [bundle, slot] = items_[madeCount_];
        const bool last = ++madeCount_ == items_.size();
        const bool shared = !(last && ownCopy_);
        Ptr<Asset> asset = shared ? slot->asset : nullptr;
        if (!asset) {
            for (const std::string& problem : file.problems) log::Warning(problem);
            try {
                if (!file.failure.empty()) throw std::runtime_error(file.failure);
                asset = file.asset ? file.asset : Shared<Assets>().Read(*slot->entry, file.bytes, &assets_);
                // Kept even if the bundle was closed meanwhile, so that all requests from before get the same asset.
                if (shared) slot->asset = asset;
            } catch (const std::exception& failure) {
                bundle->LogFailure(*slot, failure.what());
                if (last) error_ = failure.what();
            }
        }
        file = {};
        assets_[LowerCase(slot->entry->path)] = asset;
        if (last) result_ = asset;
    }
    assets_.clear();
    items_.clear();
    return true;
}

}  // namespace engine
