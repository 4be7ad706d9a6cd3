#include "net/RecvQueue.h"

namespace QEND {

size_t RecvQueue::AddMessages(const PacketUtil& util, std::span<uint8_t> stream) {
    const int64_t now = RecvBuffer::Ticks();
    auto add = [this](std::span<const uint8_t> bytes) {
        if (!bytes.empty()) std::memcpy(m_added.Grow(bytes.size()), bytes.data(), bytes.size());
    };
    RecvBuffer message;
    // Bodies stay where they are, and many are copied into the queue at once: copying each by itself takes longer than
    // everything else. Only decompressed bodies are added one by one.
    size_t done = 0, added = 0;
    try {
        while (size_t size = message.Read(util, stream.subspan(done))) {
            Head head{now, static_cast<uint32_t>(message.body.size()), message.cmd};
            uint8_t* packet = stream.data() + done;
            std::memcpy(packet, &head, sizeof head);
            if (message.body.data() != packet + sizeof head) {
                add(stream.subspan(added, done + sizeof head - added));
                add(message.body);
                added = done + size;
            }
            done += size;
        }
    } catch (...) {
        add(stream.subspan(added, done - added));
        throw;
    }
    add(stream.subspan(added, done - added));
    return done;
}

void RecvQueue::HandOver(std::stop_token stop) {
    if (m_added.size == 0) return;
    std::unique_lock lock(m_lock);
    if (m_waiting.size == 0)
        std::swap(m_waiting, m_added);
    else
        std::memcpy(m_waiting.Grow(m_added.size), m_added.room.data(), m_added.size);
    m_added.size = 0;
    m_taken.wait(lock, std::move(stop), [&] { return m_waiting.size < limit; });
}

bool RecvQueue::Take(Message& message) {
    if (m_at == m_reading.size) {
        m_reading.size = m_at = 0;
        std::lock_guard lock(m_lock);
        if (m_waiting.size == 0) return false;
        std::swap(m_reading, m_waiting);
        m_taken.notify_one();
    }
    const uint8_t* from = m_reading.room.data() + m_at;
    Head head;
    std::memcpy(&head, from, sizeof head);
    message = {head.tick, head.cmd, {from + sizeof head, head.length}};
    m_at += sizeof head + head.length;
    return true;
}

void RecvQueue::Clear() {
    m_added.size = m_waiting.size = 0;
    m_at = m_reading.size;
}

}  // namespace QEND
