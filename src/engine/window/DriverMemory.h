// Memory for a driver that draws with the processor. Internal to the window.
#pragma once

#include <thread>

namespace engine {

// A driver that draws with the processor takes and frees megabytes in each frame, and many more for new pictures. The
// system gives memory page by page as it is touched, which can take longer than to draw. So this makes the heap keep
// its memory, and starts a thread that prepares the memory for the first screens.
[[nodiscard]] std::jthread PrepareHeapForDriver();

}  // namespace engine
