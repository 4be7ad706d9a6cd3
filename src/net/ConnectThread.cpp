#include "net/ConnectThread.h"

#include <algorithm>

#include "net/GetNetType.h"

namespace QEND {
namespace {

constexpr int BufferSize = 32'768;  // bytes that the system keeps for each direction
constexpr std::chrono::seconds SendTimeout{10};
// After so much time without an answer, the system gives up the connection. Without it, a phone that changes networks
// would wait for a quarter of an hour.
constexpr std::chrono::seconds AckTimeout{30};

// Returns the addresses of a host. Those of the family that the network supports come first.
std::vector<engine::HostAddress> ResolveAddresses(const std::string& host, int32_t port) {
    std::string name;
    engine::AddressFamily family;
    GetNetType::GetIOSNetType(host, std::to_string(port), name, family);
    auto addresses = engine::ResolveHost(name);
    std::ranges::stable_partition(addresses, [&](const auto& address) { return address.family == family; });
    return addresses;
}

}  // namespace

void ConnectThread::Main(std::stop_token stop) {
    try {
        auto addresses = ResolveAddresses(m_host, m_port);
        const engine::HostAddress& address = addresses.at(m_attempt % addresses.size());
        m_address = address.text;
        m_tcpClient = std::make_shared<engine::TcpSocket>(address.family);
        std::stop_callback closing(stop, [this] { m_tcpClient->Close(); });
        m_tcpClient->Connect(m_address, m_port);
        m_tcpClient->SetNoDelay(true);
        m_tcpClient->SetBufferSizes(BufferSize, BufferSize);
        m_tcpClient->SetTimeouts({}, SendTimeout);  // the receive thread waits for as long as the connection lasts
        m_tcpClient->SetAckTimeout(AckTimeout);
        m_state = Connected;
    } catch (const std::exception& failure) {
        m_error_msg = failure.what();
        m_state = Failed;
    }
}

}  // namespace QEND
