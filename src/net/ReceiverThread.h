// Reads packets from a connected socket, and gives their messages to the main thread. An invalid packet ends the
// connection, since the start of the next one can't be found.
#pragma once

#include <memory>

#include "engine/network/TcpSocket.h"
#include "net/BasicThread.h"
#include "net/PacketUtil.h"
#include "net/RecvQueue.h"

namespace QEND {

class ReceiverThread : public BasicThread {
public:
    // To stop the thread, close the socket: that ends its wait.
    ReceiverThread(std::shared_ptr<engine::TcpSocket> stream, const PacketUtil& util, RecvQueue& recvMsgs)
        : BasicThread("net receive"), m_netStream(std::move(stream)), m_util(util), m_recvMsgs(recvMsgs) {}

private:
    void Main(std::stop_token stop) override;
    void Receive(const std::stop_token& stop);

    const std::shared_ptr<engine::TcpSocket> m_netStream;
    const PacketUtil m_util;
    RecvQueue& m_recvMsgs;
};

}  // namespace QEND
