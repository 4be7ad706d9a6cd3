#include "engine/window/DriverMemory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>

namespace engine {

std::jthread TakeMemoryForDriver() {
    constexpr int ahead = 128 << 20, together = 32 << 20;
    mallopt(M_TRIM_THRESHOLD, -1);
    mallopt(M_MMAP_THRESHOLD, together);
    mallopt(M_TOP_PAD, ahead);
    void* volatile more = std::malloc(together - 4096);  // than there is, so that the heap grows
    std::free(more);
    mallopt(M_TOP_PAD, 0);
    return std::jthread([end = static_cast<char*>(sbrk(0))](const std::stop_token& stop) {
        // In steps, as whoever needs other memory waits meanwhile.
        constexpr int step = 1 << 20, page = 4096;
        for (char* part = end - ahead - together; part < end && !stop.stop_requested(); part += step) {
            if (madvise(part, step, MADV_POPULATE_WRITE) != 0) return;
            // The host of a virtual machine may give a page only when it is read.
            for (int i = 0; i < step; i += page) [[maybe_unused]] volatile char read = part[i];
        }
    });
}

}  // namespace engine
