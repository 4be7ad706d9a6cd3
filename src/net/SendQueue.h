// Passes packets from the main thread to the send thread, which takes all that are waiting at once.
#pragma once

#include <condition_variable>
#include <mutex>
#include <span>
#include <stop_token>
#include <vector>

namespace QEND {

class SendQueue {
public:
    void Add(std::span<const uint8_t> packet) {
        std::lock_guard lock(m_lock);
        m_waiting.insert(m_waiting.end(), packet.begin(), packet.end());
        m_added.notify_one();
    }
    // Waits for packets and takes all of them. Returns false when `stop` has ended the wait.
    bool WaitAndPopAll(std::vector<uint8_t>& packets, std::stop_token stop) {
        packets.clear();
        std::unique_lock lock(m_lock);
        if (!m_added.wait(lock, std::move(stop), [&] { return !m_waiting.empty(); })) return false;
        packets.swap(m_waiting);
        return true;
    }
    void Clear() {
        std::lock_guard lock(m_lock);
        m_waiting.clear();
    }

private:
    std::mutex m_lock;
    std::condition_variable_any m_added;
    std::vector<uint8_t> m_waiting;
};

}  // namespace QEND
