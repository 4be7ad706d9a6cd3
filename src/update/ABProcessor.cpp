/*
 * Installs downloaded bundles on threads that share one queue. Add puts an item in and wakes one
 * thread, which unpacks the bundle and then writes its row to the user's list. The queue's lock
 * guards the items and the closing flag.
 */
#include "update/ABProcessor.h"

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "res/BundleCommon.h"
#include "update/HttpDownloadManager.h"
#include "update/XMLTool.h"

namespace Bundle {
namespace {

namespace log = QEND::log;

// Shared ownership lets a running thread keep the queue even after this holder is gone.
struct Processors {
    std::shared_ptr<ABProcessor::Queue> queue = std::make_shared<ABProcessor::Queue>();
};

}  // namespace

const std::shared_ptr<ABProcessor::Queue>& ABProcessor::SharedQueue() { return engine::Shared<Processors>().queue; }

void ABProcessor::Queue::Add(DownloadedItem item) {
    {
        std::lock_guard guard(lock);
        items.push_back(std::move(item));
    }
    wake.notify_one();
}

std::optional<DownloadedItem> ABProcessor::Queue::WaitAndPop(std::stop_token stop) {
    std::unique_lock guard(lock);
    // Closing goes before waiting items: they stay in the queue. A stop request also wakes a
    // thread that waits at an empty queue.
    if (!wake.wait(guard, stop, [&] { return closed || !items.empty(); }) || closed) return std::nullopt;
    DownloadedItem item = std::move(items.front());
    items.pop_front();
    return item;
}

void ABProcessor::Queue::Close() {
    {
        std::lock_guard guard(lock);
        closed = true;
    }
    // Every waiting thread has to see the closing, so one notification isn't enough.
    wake.notify_all();
}

void ABProcessor::Describe(engine::Type<ABProcessor>& type) {
    type.Constructor<int32_t>()
        .Static(
            "Add",
            +[](QEND::GameFile saveFile, engine::Ptr<AssetBundleConfig> config) {
                SharedQueue()->Add({saveFile, std::move(config)});
            })
        .Methods<&ABProcessor::SetExit>();
}

ABProcessor::ABProcessor(int32_t idx) : task("bundles " + std::to_string(idx)) {
    task.Start([idx, queue = SharedQueue(), list = BundleCommon::UserVersionPath()](std::stop_token stop) {
        log::Info("ABProcess # {0} Started ..", idx);
        while (auto item = queue->WaitAndPop(stop)) {
            // A bundle that fails is logged, and the thread goes on to the next.
            try {
                InstallBundle(item->saveFile, item->config.Get());
                // Comes after the installation, so a bundle whose installation throws isn't
                // listed. An item without a row is installed but not listed.
                if (item->config) XMLTool::SaveABConfig(list, {item->config});
            } catch (const std::exception& failure) {
                log::Error("bundle " + item->saveFile + ": " + failure.what());
            }
        }
    });
}

}  // namespace Bundle
