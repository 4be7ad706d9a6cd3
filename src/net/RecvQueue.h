// Received messages on their way from the receive thread to the main thread. They lie one behind the other in two
// arrays that take turns, so that a waiting message costs little more than its bytes.
#pragma once

#include <condition_variable>
#include <mutex>
#include <span>
#include <stop_token>
#include <vector>

#include "net/RecvBuffer.h"

namespace QEND {

class RecvQueue {
public:
    struct Message {
        int64_t tick;
        int16_t cmd;
        std::span<const uint8_t> body;
    };

    // The receive thread gathers messages and hands them over together. While much waits there already, it waits, too:
    // then the server has to.
    void Add(const RecvBuffer& message);
    void HandOver(std::stop_token stop);

    // Main thread: the oldest message, or false. Its body is valid until the next call.
    bool Take(Message& message);
    // Main thread, and no receive thread runs. The message in hand stays valid.
    void Clear();

private:
    static constexpr size_t limit = 4 << 20;  // bytes

    struct Head {
        int64_t tick;
        uint32_t length;
        int16_t cmd;
    };

    std::vector<uint8_t> m_added;
    std::mutex m_lock;
    std::condition_variable_any m_taken;
    std::vector<uint8_t> m_waiting;
    std::vector<uint8_t> m_reading;
    size_t m_at = 0;
};

}  // namespace QEND
