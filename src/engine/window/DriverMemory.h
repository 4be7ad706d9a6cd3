// Memory for a driver that draws with the processor. Internal to the window.
#pragma once

#include <thread>

namespace engine {

// Such a driver takes and frees megabytes in each frame, and many more for new pictures. The system gives memory page
// by page as it is touched, which can take longer than to draw. So the heap keeps what it has, and the thread gets
// ready what the first screens need.
[[nodiscard]] std::jthread TakeMemoryForDriver();

}  // namespace engine
