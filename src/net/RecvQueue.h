// Passes received messages from the receive thread to the main thread. They are stored one after the other in arrays
// that are used in turns, so a waiting message takes little more memory than its bytes.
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

    // Takes all whole messages out of the receive thread's stream, and returns the number of bytes taken, which are
    // overwritten. Fails as RecvBuffer::Read does; the messages before a damaged one are kept.
    size_t AddMessages(const PacketUtil& util, std::span<uint8_t> stream);
    // Passes the added messages on together. While 4 MB or more wait for the main thread, this call waits, and so the
    // server has to.
    void PassAddedAndAwaitRoom(std::stop_token stop);

    // Called on the main thread: gets the oldest message, or returns false. The body is valid until the next call.
    bool PopMessage(Message& message);
    // Drops all messages. Call it on the main thread, while no receive thread runs. The body of the last message stays
    // valid.
    void Clear();

private:
    static constexpr size_t maxWaitingBytes = 4 << 20;  // bytes

    // Stands in front of each body, in the place of the packet's own header.
    struct MessageHeader {
        int64_t tick;
        uint32_t length;
        int16_t cmd;
    };
    static_assert(sizeof(MessageHeader) == PacketHeader::Length);

    // An array that is filled from the front. Its memory is used again without being cleared.
    struct ByteBuffer {
        uint8_t* Grow(size_t count) {
            if (size + count > memory.size()) memory.resize(std::max(2 * memory.size(), size + count));
            return memory.data() + std::exchange(size, size + count);
        }

        std::vector<uint8_t> memory;
        size_t size = 0;
    };

    ByteBuffer m_added;
    std::mutex m_lock;
    std::condition_variable_any m_messagesTaken;
    ByteBuffer m_waiting;
    ByteBuffer m_reading;
    size_t m_readOffset = 0;
};

}  // namespace QEND
