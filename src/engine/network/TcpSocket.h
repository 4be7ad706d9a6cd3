// A TCP client socket for worker threads. One thread may read, one may write and one may look after it (`Poll`,
// `Available`, `IsConnected`, `Close`) at the same time; the object must outlive their calls.
#pragma once

#include <atomic>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

#include "engine/network/HostAddress.h"

namespace engine {

class TcpSocket {
public:
    explicit TcpSocket(AddressFamily family);
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;
    ~TcpSocket();

    // Blocks until the peer answers, the system gives up or `Close` is called. Takes an address, not a host name. After
    // a failure the next address can be tried.
    void Connect(const std::string& address, int port);

    void SetNoDelay(bool on);
    void SetBufferSizes(int receive, int send);
    // How long one `Read` or `Write` may block; 0 (the start value) is for ever.
    void SetTimeouts(std::chrono::milliseconds receive, std::chrono::milliseconds send);
    // The connection ends when the peer's system confirms nothing of what was sent for so long.
    void SetPatience(std::chrono::milliseconds limit);

    // Returns as soon as something came, 0 when the peer or this side has closed the connection.
    size_t Read(std::span<uint8_t> buffer);
    // Writes all of it. A time-out in the middle closes the connection, since the peer could not make sense of the
    // rest.
    void Write(std::span<const uint8_t> bytes);

    // Waits until there is something to read. Also true when the connection is at its end: nothing is available then.
    bool Poll(std::chrono::microseconds limit);
    size_t Available() const;
    // As far as the last calls could tell.
    bool IsConnected() const { return connected_ && !closed_; }

    // Ends the connection for good and wakes every call that blocks.
    void Close();

private:
    bool Wait(short events, std::chrono::microseconds limit) const;
    [[noreturn]] void Lose(const std::string& action, int code);

    const AddressFamily family_;
    const int handle_;
    std::chrono::microseconds receiveTimeout_{-1}, sendTimeout_{-1};
    std::atomic<bool> connected_ = false, closed_ = false;
};

}  // namespace engine
