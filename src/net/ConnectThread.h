// One attempt to connect to a server: finds the host's address and opens a socket, however long that takes. The main
// thread asks from time to time whether it has ended.
#pragma once

#include <atomic>
#include <memory>

#include "engine/network/TcpSocket.h"
#include "net/BasicThread.h"

namespace QEND {

class ConnectThread : public BasicThread {
public:
    static constexpr double timeoutSeconds = 5;  // seconds

    // A host may have several addresses: each attempt, counted from 0, takes the next one. `now` is the game's unscaled
    // time.
    ConnectThread(std::string host, int32_t port, size_t attempt, double now)
        : BasicThread("net connect"), m_host(std::move(host)), m_port(port), m_attempt(attempt), m_begintime(now) {}

    bool CheckTimeOut(double now) const { return m_state == Connecting && m_begintime + timeoutSeconds < now; }
    bool IsConnected() const { return m_state == Connected; }
    bool IsError() const { return m_state == Failed; }

    // The connected socket and its address. Read them only once IsConnected() is true.
    const std::shared_ptr<engine::TcpSocket>& ConnectedSocket() const { return m_tcpClient; }
    const std::string& Address() const { return m_address; }
    // The reason of the failure. Read it only once IsError() is true.
    const std::string& ErrorMsg() const { return m_error_msg; }

private:
    enum State { Connecting, Connected, Failed };

    void Main(std::stop_token stop) override;

    const std::string m_host;
    const int32_t m_port;
    const size_t m_attempt;
    const double m_begintime;
    std::shared_ptr<engine::TcpSocket> m_tcpClient;
    std::string m_address, m_error_msg;
    std::atomic<State> m_state = Connecting;  // set last: the other fields may be read afterwards
};

}  // namespace QEND
