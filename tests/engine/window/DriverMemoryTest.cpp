/*
 * Once the thread from PrepareHeapForDriver has been joined, creating large zero-filled vectors
 * must cost the calling thread few minor page faults.
 */
#include "engine/window/DriverMemory.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <vector>

namespace engine {
namespace {

long PageFaultCount() {
    rusage used{};
    getrusage(RUSAGE_THREAD, &used);
    return used.ru_minflt;
}

TEST(DriverMemory, PreparedMemoryAvoidsPageFaults) {
    std::jthread ready = PrepareHeapForDriver();
#ifdef __SANITIZE_ADDRESS__
    EXPECT_FALSE(ready.joinable()) << "the sanitizer has a heap of its own, so there is nothing to get ready";
    return;
#endif
    ready.join();
    constexpr size_t size = 16 << 20, page = 4096;
    const long before = PageFaultCount();
    std::vector<std::vector<uint8_t>> pictures;
    for (int i = 0; i < 6; ++i) pictures.emplace_back(size);
    // Six vectors of 16 MiB span 24576 pages, so fewer than 1228 faults may occur, about one page
    // in twenty.
    EXPECT_LT(PageFaultCount() - before, long(pictures.size() * size / page / 20));
}

}  // namespace
}  // namespace engine
