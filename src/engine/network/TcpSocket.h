// A TCP client socket for worker threads. One thread may read, one may write, and one may call `WaitUntilReadable`,
// `AvailableBytes`, `IsConnected` and `Close` at the same time. The object has to live until their calls have returned.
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
    void SetBufferSizes(int receiveBytes, int sendBytes);
    // Sets how long one `Read` or `Write` may block. 0, which is the start value, means for ever.
    void SetTimeouts(std::chrono::milliseconds receive, std::chrono::milliseconds send);
    // Ends the connection if the peer's system confirms nothing of what was sent for this time.
    void SetAckTimeout(std::chrono::milliseconds timeout);

    // Returns as soon as bytes arrive, with their number; 0 when the peer or this side has closed the connection.
    size_t Read(std::span<uint8_t> buffer);
    // Writes all bytes. A time-out in the middle closes the connection, since the peer could not make sense of the
    // rest.
    void Write(std::span<const uint8_t> bytes);

    // Waits until there is something to read, and returns whether there is. Also true at the end of the connection,
    // when `AvailableBytes` is 0.
    bool WaitUntilReadable(std::chrono::microseconds timeout);
    size_t AvailableBytes() const;
    // Whether the connection is open, as far as the last calls could tell.
    bool IsConnected() const { return connected_ && !closed_; }

    // Ends the connection for good and wakes every call that blocks.
    void Close();

private:
    bool Wait(short events, std::chrono::microseconds timeout) const;
    [[noreturn]] void MarkLostAndThrow(const std::string& action, int code);

    const AddressFamily family_;
    const int handle_;
    std::chrono::microseconds receiveTimeout_{-1}, sendTimeout_{-1};
    std::atomic<bool> connected_ = false, closed_ = false;
};

}  // namespace engine
