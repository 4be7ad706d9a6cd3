#include "engine/window/DriverMemory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>

namespace engine {

std::jthread PrepareHeapForDriver() {
    constexpr int heapPaddingBytes = 128 << 20, mmapThreshold = 32 << 20;
    mallopt(M_TRIM_THRESHOLD, -1);
    mallopt(M_MMAP_THRESHOLD, mmapThreshold);
    mallopt(M_TOP_PAD, heapPaddingBytes);
    void* volatile more = std::malloc(mmapThreshold - 4096);  // more than the heap has free, so that it grows
    char* const end = static_cast<char*>(sbrk(0));
    const bool fromHeap = more < end;  // a sanitizer has memory of its own, which lies above
    std::free(more);
    mallopt(M_TOP_PAD, 0);
    if (!fromHeap) return {};
    return std::jthread([end](const std::stop_token& stop) {
        // In steps, since other threads that need memory have to wait meanwhile.
        constexpr int step = 1 << 20, page = 4096;
        auto getReady = [&](char* part) {
            if (stop.stop_requested() || madvise(part, step, MADV_POPULATE_WRITE) != 0) return false;
            // The host of a virtual machine may give a page only when it is read.
            for (int i = 0; i < step; i += page) [[maybe_unused]] volatile char read = part[i];
            return true;
        };
        char* const start = end - heapPaddingBytes - mmapThreshold;
        for (char* part = start; part < end && getReady(part);) part += step;
        // Down to where the heap begins: since another process was started, pages that were there are as slow as new
        // ones.
        for (char* part = start - step; getReady(part);) part -= step;
    });
}

}  // namespace engine
