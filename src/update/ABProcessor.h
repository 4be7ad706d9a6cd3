// Unpacks bundles that were fetched by other ways than the downloader, and puts them into the list of downloaded ones.
// Several may run at once.
#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>

#include "engine/thread/Thread.h"
#include "res/ABFileMgr.h"

namespace Bundle {

struct DownloadedItem {
    std::string saveFile;  // compressed
    engine::Ptr<AssetBundleConfig> config;
};

class ABProcessor {
public:
    // What waits for all of them.
    struct Queue {
        std::mutex lock;
        std::condition_variable_any wake;
        std::deque<DownloadedItem> items;
        void Add(DownloadedItem item);
    };

    // The number is for the log.
    ABProcessor(int32_t idx, std::shared_ptr<Queue> queue);
    // What it works on is finished first.
    void SetExit() { task.RequestStop(); }

private:
    engine::Thread task;
};

}  // namespace Bundle
