// Whether this finger drives the stick, from the frame on in which it comes down: then it wants nothing else.
#pragma once

#include <cstdint>

namespace QEND {

bool IsOnStick(int32_t finger);

}  // namespace QEND
