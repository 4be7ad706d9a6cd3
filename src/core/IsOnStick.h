// Returns whether this finger moves the joystick. True from the very frame in which it touches the screen, so that
// nobody else takes it for a tap.
#pragma once

#include <cstdint>

namespace QEND {

bool IsOnStick(int32_t finger);

}  // namespace QEND
