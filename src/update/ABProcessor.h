// For scripts: unpacks bundles that were fetched by other ways than the downloader, and puts them into the list of
// downloaded ones. Several may run at once, each on a thread of its own.
//
//     ABProcessor processor(1);
//     ABProcessor::SharedQueue()->Add({compressedFile, row});
#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "engine/thread/Thread.h"
#include "res/ABFileMgr.h"

namespace Bundle {

struct DownloadedItem {
    std::string saveFile;  // the compressed file
    engine::Ptr<AssetBundleConfig> config;
};

class ABProcessor : public engine::Record {
public:
    // The bundles that wait to be unpacked. All processors take them from this one queue.
    class Queue {
    public:
        void Add(DownloadedItem item);
        // Waits for the oldest item and returns it; returns nothing when the processors have to end.
        std::optional<DownloadedItem> WaitAndPop(std::stop_token stop);
        void Close();

    private:
        std::mutex lock;
        std::condition_variable_any wake;
        std::deque<DownloadedItem> items;
        bool closed = false;
    };
    static const std::shared_ptr<Queue>& SharedQueue();

    static void Describe(engine::Type<ABProcessor>& type);

    // `idx` is the processor's number in the log.
    explicit ABProcessor(int32_t idx);
    // Ends the processor, after the bundle that it is working on.
    void SetExit() { task.RequestStop(); }

private:
    engine::Thread task;
};

}  // namespace Bundle
