#include "net/SenderThread.h"

#include <chrono>
#include <thread>

#include "core/Log.h"

namespace QEND {

void SenderThread::Main(std::stop_token stop) {
    log::Info("NetMgr.SenderThread.Main: Begin");
    try {
        std::vector<uint8_t> packets;
        while (m_sendMsgs.WaitAndPopAll(packets, stop)) m_netStream->Write(packets);
    } catch (const std::exception& failure) {
        if (!stop.stop_requested()) log::Error(std::string("SenderThread, Message: ") + failure.what());
        // One packet is lost, so the server would refuse the next one. If the server itself has ended the connection,
        // the socket stays open: its last messages still have to be read.
        if (m_netStream->IsConnected()) m_netStream->Close();
    }
    log::Info("NetMgr.SenderThread.Main: End");
}

void SenderThread::TryFlushAndStop() {
    constexpr std::chrono::milliseconds maxWait{50};
    SetTerminateFlag();
    const auto deadline = std::chrono::steady_clock::now() + maxWait;
    while (IsRunning() && std::chrono::steady_clock::now() < deadline)
        std::this_thread::sleep_for(std::chrono::microseconds(100));
}

}  // namespace QEND
