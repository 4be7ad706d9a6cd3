#include "net/LatencyEstimate.h"

#include <algorithm>
#include <cmath>

namespace QEND {

void LatencyEstimate::ServerTimeResponse(double now, uint64_t responseTime) {
    auto roundTrip = static_cast<uint16_t>(std::clamp(std::round((now - currentClientTime) * 1000), 0.0, 65535.0));
    if (lastRTT == 0)
        lastRTT = currentRTT = roundTrip;
    else
        currentRTT = static_cast<uint16_t>((lastRTT + 4 * roundTrip) / 5);
    serverTime = responseTime + currentRTT / 2;
}

}  // namespace QEND
