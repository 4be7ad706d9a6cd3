// For scripts: estimates the server's clock and the round-trip time from requests for the time and their answers.
#pragma once

#include <cstdint>

#include "engine/type/Type.h"

namespace QEND {

class LatencyEstimate {
public:
    static void Describe(engine::Type<LatencyEstimate>& type);

    // `now` is the game's time in seconds, `responseTime` the server's clock in milliseconds.
    void ServerTimeRequest(double now) { currentClientTime = now; }
    void ServerTimeResponse(double now, uint64_t responseTime);
    void Reset() { serverTime = lastRTT = currentRTT = 0; }

    uint64_t ServerTime() const { return serverTime; }
    uint16_t RTT() const { return currentRTT; }
    uint16_t Latency() const { return currentRTT / 2; }

private:
    // Scripts measure by the clock of the game.
    void RequestNow();
    void ResponseNow(uint64_t responseTime);

    uint64_t serverTime = 0;
    uint16_t lastRTT = 0;  // the first one measured: it keeps its share of the later estimates
    uint16_t currentRTT = 0;
    double currentClientTime = 0;
};

}  // namespace QEND
