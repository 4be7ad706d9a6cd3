#include "update/ABProcessor.h"

#include "core/Log.h"
#include "update/BundleCommon.h"
#include "update/HttpDownloadManager.h"
#include "update/XMLTool.h"

namespace Bundle {

namespace log = QEND::log;

void ABProcessor::Queue::Add(DownloadedItem item) {
    {
        std::lock_guard guard(lock);
        items.push_back(std::move(item));
    }
    wake.notify_one();
}

ABProcessor::ABProcessor(int32_t idx, std::shared_ptr<Queue> queue) : task("bundles " + std::to_string(idx)) {
    task.Start([idx, queue, list = BundleCommon::UserVersionPath()](std::stop_token stop) {
        log::Info("ABProcess # {0} Started ..", idx);
        for (;;) {
            std::unique_lock lock(queue->lock);
            if (!queue->wake.wait(lock, stop, [&] { return !queue->items.empty(); })) return;
            DownloadedItem item = std::move(queue->items.front());
            queue->items.pop_front();
            lock.unlock();
            try {
                InstallBundle(item.saveFile, item.config.Get());
                if (item.config) XMLTool::SaveABConfig(list, {item.config});
            } catch (const std::exception& failure) {
                log::Error("bundle " + item.saveFile + ": " + failure.what());
            }
        }
    });
}

}  // namespace Bundle
