// Estimates the server's clock and the round-trip time, from requests for the time and their answers. For scripts.
#pragma once

#include <cstdint>

#include "engine/type/Type.h"

namespace QEND {

class LatencyEstimate {
public:
    static void Describe(engine::Type<LatencyEstimate>& type);

    // `now` is the game's time in seconds, `serverMilliseconds` the server's clock in milliseconds.
    void ServerTimeRequest(double now) { currentClientTime = now; }
    void ServerTimeResponse(double now, uint64_t serverMilliseconds);
    void Reset() { serverTime = lastRTT = currentRTT = 0; }

    // Returns the server's clock in milliseconds, as of the last answer.
    uint64_t ServerTime() const { return serverTime; }
    // Returns the round-trip time in milliseconds.
    uint16_t RTT() const { return currentRTT; }
    // Returns half of the round-trip time.
    uint16_t Latency() const { return currentRTT / 2; }

private:
    // Scripts call these: the time is GameTime().
    void NoteRequest();
    void NoteResponse(uint64_t serverMilliseconds);

    uint64_t serverTime = 0;
    uint16_t lastRTT = 0;  // the first round trip measured, in milliseconds; it makes up a fifth of each later estimate
    uint16_t currentRTT = 0;
    double currentClientTime = 0;
};

}  // namespace QEND
