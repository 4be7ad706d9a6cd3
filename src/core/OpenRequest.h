// A request to the server that waits for its answer, for so many seconds at most: what has not been answered by then
// will not be.
#pragma once

#include "core/Clock.h"

namespace QEND {

class OpenRequest {
public:
    OpenRequest() = default;
    explicit OpenRequest(double seconds) : m_until(UnscaledTime() + seconds) {}

    explicit operator bool() const { return UnscaledTime() < m_until; }
    // Once, when its time is over.
    bool RunsOut() { return m_until > 0 && !*this && std::exchange(m_until, 0) > 0; }

private:
    double m_until = 0;  // 0: nothing is asked
};

}  // namespace QEND
