// A request that waits for the server's answer. It is true until the given seconds are over: an answer that hasn't come
// by then isn't expected any more.
#pragma once

#include "core/Clock.h"

namespace QEND {

class PendingRequest {
public:
    PendingRequest() = default;
    explicit PendingRequest(double seconds) : m_until(UnscaledTime() + seconds) {}

    explicit operator bool() const { return UnscaledTime() < m_until; }
    // Returns true once, when the time is over.
    bool ConsumeTimeout() { return m_until > 0 && !*this && std::exchange(m_until, 0) > 0; }

private:
    double m_until = 0;  // the end of the wait, in UnscaledTime; 0 = no request
};

}  // namespace QEND
