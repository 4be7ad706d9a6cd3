/*
 * Times each answer from the last request, smooths the round trip, and adds half of it to the
 * server's clock. A request must therefore come before its answer.
 */
#include "net/LatencyEstimate.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"

namespace QEND {

void LatencyEstimate::Describe(engine::Type<LatencyEstimate>& type) {
    type.Constructor<>()
        .Method("ServerTimeRequest", &LatencyEstimate::NoteRequest)
        .Method("ServerTimeResponse", &LatencyEstimate::NoteResponse)
        .Methods<&LatencyEstimate::Reset>()
        .Properties<&LatencyEstimate::ServerTime, &LatencyEstimate::RTT, &LatencyEstimate::Latency>();
}

void LatencyEstimate::NoteRequest() { ServerTimeRequest(GameTime()); }

void LatencyEstimate::NoteResponse(uint64_t serverMilliseconds) { ServerTimeResponse(GameTime(), serverMilliseconds); }

void LatencyEstimate::ServerTimeResponse(double now, uint64_t serverMilliseconds) {
    // Clamps before the cast, since converting a double outside the range of uint16_t is
    // undefined.
    auto roundTrip = static_cast<uint16_t>(std::clamp(std::round((now - currentClientTime) * 1000), 0.0, 65535.0));
    // With a first trip of 100 ms, a later one of 200 gives (100 + 4 * 200) / 5 = 180, and 90 is
    // added to the server's clock. After a first trip of 0 ms the next one counts as the first.
    if (lastRTT == 0)
        lastRTT = currentRTT = roundTrip;
    else
        currentRTT = static_cast<uint16_t>((lastRTT + 4 * roundTrip) / 5);
    serverTime = serverMilliseconds + currentRTT / 2;
}

}  // namespace QEND
