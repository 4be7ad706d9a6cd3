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

    // The receive thread gathers what its stream has whole, and hands it over together. While much waits there already,
    // it waits, too: then the server has to. Gather gives the number of bytes it has taken, and fails as RecvBuffer
    // does; the messages before a damaged one are gathered then.
    size_t Gather(const PacketUtil& util, std::span<uint8_t> stream);
    void HandOver(std::stop_token stop);

    // Main thread: the oldest message, or false. Its body is valid until the next call.
    bool Take(Message& message);
    // Main thread, and no receive thread runs. The message in hand stays valid.
    void Clear();

private:
    static constexpr size_t limit = 4 << 20;  // bytes

    // In front of each body, where the packet's own header was.
    struct Head {
        int64_t tick;
        uint32_t length;
        int16_t cmd;
    };
    static_assert(sizeof(Head) == PacketHeader::Length);

    // Room that is filled from the front, and not cleared for it.
    struct Bytes {
        uint8_t* Grow(size_t count) {
            if (size + count > room.size()) room.resize(std::max(2 * room.size(), size + count));
            return room.data() + std::exchange(size, size + count);
        }

        std::vector<uint8_t> room;
        size_t size = 0;
    };

    Bytes m_added;
    std::mutex m_lock;
    std::condition_variable_any m_taken;
    Bytes m_waiting;
    Bytes m_reading;
    size_t m_at = 0;
};

}  // namespace QEND
