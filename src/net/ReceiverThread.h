// Reads packets from a connected socket and hands their messages to the main thread. A packet that is not valid ends
// the connection: nobody knows where the next one begins.
#pragma once

#include <memory>

#include "engine/network/TcpSocket.h"
#include "net/BasicThread.h"
#include "net/PacketUtil.h"
#include "net/RecvQueue.h"

namespace QEND {

class ReceiverThread : public BasicThread {
public:
    // Stopping it needs the socket closed, which wakes it.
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
