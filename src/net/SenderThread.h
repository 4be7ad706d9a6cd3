// Writes the packets of the queue to a connected socket.
#pragma once

#include <memory>

#include "engine/network/TcpSocket.h"
#include "net/BasicThread.h"
#include "net/SendQueue.h"

namespace QEND {

class SenderThread : public BasicThread {
public:
    SenderThread(std::shared_ptr<engine::TcpSocket> stream, SendQueue& sendMsgs)
        : BasicThread("net send"), m_netStream(std::move(stream)), m_sendMsgs(sendMsgs) {}
    // Call it before the connection is closed: gives the waiting packets up to 50 milliseconds to leave.
    void TryFlushAndStop();

private:
    void Main(std::stop_token stop) override;

    const std::shared_ptr<engine::TcpSocket> m_netStream;
    SendQueue& m_sendMsgs;
};

}  // namespace QEND
