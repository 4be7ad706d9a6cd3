#include "net/RecvQueue.h"

namespace QEND {

size_t RecvQueue::AddMessages(const PacketUtil& util, std::span<uint8_t> stream) {
    const int64_t now = RecvBuffer::MonotonicIn100Nanoseconds();
    auto append = [this](std::span<const uint8_t> bytes) {
        if (!bytes.empty()) std::memcpy(m_added.Grow(bytes.size()), bytes.data(), bytes.size());
    };
    RecvBuffer message;
    // Bodies stay where they are, and many are copied into the queue at once: copying each by itself takes longer than
    // everything else. Only decompressed bodies are added one by one.
    size_t readEnd = 0, queuedEnd = 0;
    try {
        while (size_t size = message.Read(util, stream.subspan(readEnd))) {
            MessageHeader head{now, static_cast<uint32_t>(message.body.size()), message.cmd};
            uint8_t* packet = stream.data() + readEnd;
            std::memcpy(packet, &head, sizeof head);
            if (message.body.data() != packet + sizeof head) {
                append(stream.subspan(queuedEnd, readEnd + sizeof head - queuedEnd));
                append(message.body);
                queuedEnd = readEnd + size;
            }
            readEnd += size;
        }
    } catch (...) {
        append(stream.subspan(queuedEnd, readEnd - queuedEnd));
        throw;
    }
    append(stream.subspan(queuedEnd, readEnd - queuedEnd));
    return readEnd;
}

void RecvQueue::PassAddedAndAwaitRoom(std::stop_token stop) {
    if (m_added.size == 0) return;
    std::unique_lock lock(m_lock);
    if (m_waiting.size == 0)
        std::swap(m_waiting, m_added);
    else
        std::memcpy(m_waiting.Grow(m_added.size), m_added.memory.data(), m_added.size);
    m_added.size = 0;
    m_messagesTaken.wait(lock, std::move(stop), [&] { return m_waiting.size < maxWaitingBytes; });
}

bool RecvQueue::PopMessage(Message& message) {
    if (m_readOffset == m_reading.size) {
        m_reading.size = m_readOffset = 0;
        std::lock_guard lock(m_lock);
        if (m_waiting.size == 0) return false;
        std::swap(m_reading, m_waiting);
        m_messagesTaken.notify_one();
    }
    const uint8_t* from = m_reading.memory.data() + m_readOffset;
    MessageHeader head;
    std::memcpy(&head, from, sizeof head);
    message = {head.tick, head.cmd, {from + sizeof head, head.length}};
    m_readOffset += sizeof head + head.length;
    return true;
}

void RecvQueue::Clear() {
    m_added.size = m_waiting.size = 0;
    m_readOffset = m_reading.size;
}

}  // namespace QEND
