/*
 * Collects socket bytes in one array, lets the queue take out messages, and passes them on after
 * each read. The loop ends when Read returns 0 or something throws; Main then closes the socket
 * either way.
 */
#include "net/ReceiverThread.h"

#include "core/Log.h"

namespace QEND {

void ReceiverThread::Main(std::stop_token stop) {
    log::Info("NetMgr.ReceiverThread.Main: Begin");
    try {
        Receive(stop);
    } catch (const std::exception& failure) {
        // Closing the socket to stop the thread may make the read fail, which is no error then.
        if (!stop.stop_requested()) log::Error(std::string("rcv thread error:") + failure.what());
    }
    m_recvMsgs.PassAddedAndAwaitRoom(stop);  // the whole messages before a damaged packet
    m_netStream->Close();
    log::Info("NetMgr.ReceiverThread.Main: End");
}

void ReceiverThread::Receive(const std::stop_token& stop) {
    std::vector<uint8_t> stream(2 * PacketHeader::MaxPacketSize);
    size_t buffered = 0;
    while (size_t count = m_netStream->Read(std::span(stream).subspan(buffered))) {
        buffered += count;
        size_t consumed = m_recvMsgs.AddMessages(m_util, std::span(stream).first(buffered));
        m_recvMsgs.PassAddedAndAwaitRoom(stop);
        buffered -= consumed;
        // If 70 of 100 bytes were consumed, the other 30 move to the front, and the next read
        // continues behind them. The ranges may overlap, hence memmove.
        std::memmove(stream.data(), stream.data() + consumed, buffered);
    }
}

}  // namespace QEND
