#include "net/RecvQueue.h"

namespace QEND {

void RecvQueue::Add(const RecvBuffer& message) {
    Head head{message.tick, static_cast<uint32_t>(message.body.size()), message.cmd};
    auto* bytes = reinterpret_cast<const uint8_t*>(&head);
    m_added.insert(m_added.end(), bytes, bytes + sizeof head);
    m_added.insert(m_added.end(), message.body.begin(), message.body.end());
}

void RecvQueue::HandOver(std::stop_token stop) {
    if (m_added.empty()) return;
    std::unique_lock lock(m_lock);
    if (m_waiting.empty())
        m_waiting.swap(m_added);
    else
        m_waiting.insert(m_waiting.end(), m_added.begin(), m_added.end());
    m_added.clear();
    m_taken.wait(lock, std::move(stop), [&] { return m_waiting.size() < limit; });
}

bool RecvQueue::Take(Message& message) {
    if (m_at == m_reading.size()) {
        m_reading.clear();
        m_at = 0;
        std::lock_guard lock(m_lock);
        if (m_waiting.empty()) return false;
        m_reading.swap(m_waiting);
        m_taken.notify_one();
    }
    Head head;
    std::memcpy(&head, &m_reading[m_at], sizeof head);
    message = {head.tick, head.cmd, {&m_reading[m_at] + sizeof head, head.length}};
    m_at += sizeof head + head.length;
    return true;
}

void RecvQueue::Clear() {
    m_added.clear();
    m_waiting.clear();
    m_at = m_reading.size();
}

}  // namespace QEND
