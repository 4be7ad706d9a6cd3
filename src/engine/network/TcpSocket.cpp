/*
 * Makes blocking calls out of a non-blocking socket: each operation tries the system call first
 * and sleeps in `Wait` only if the system can't go on at once. The threads share `closed_`, which
 * `Close` sets and nothing clears. Reads and writes look at it before each new attempt, so a call
 * that `Close` has woken ends instead of sleeping again. The handle stays open until the
 * destructor runs, since its number could otherwise pass to another file while a thread still uses
 * it.
 */
#include "engine/network/TcpSocket.h"

#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <memory>
#include <system_error>

namespace engine {
namespace {

using std::chrono::microseconds;
using Steady = std::chrono::steady_clock;

// `Wait` takes any negative time as no limit.
constexpr microseconds ForEver{-1};

int SystemFamily(AddressFamily family) { return family == AddressFamily::IPv6 ? AF_INET6 : AF_INET; }

SocketError Failure(const std::string& action, int code) {
    return SocketError("cannot " + action + ": " + std::generic_category().message(code), code);
}

}  // namespace

TcpSocket::TcpSocket(AddressFamily family)
    : family_(family), handle_(socket(SystemFamily(family), SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    if (handle_ < 0) throw Failure("open a socket", errno);
}

TcpSocket::~TcpSocket() { close(handle_); }

void TcpSocket::Connect(const std::string& address, int port) {
    const std::string action = "connect to " + address + ":" + std::to_string(port);
    // Port 0 or 70000 ends here with EINVAL, before any look-up.
    if (port < 1 || port > 65535) throw Failure(action, EINVAL);
    addrinfo hints{};
    hints.ai_family = SystemFamily(family_);
    hints.ai_socktype = SOCK_STREAM;
    // With these flags the text is only parsed and no name server is asked, so a host name fails
    // here.
    hints.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    addrinfo* found = nullptr;
    int failure = getaddrinfo(address.c_str(), std::to_string(port).c_str(), &hints, &found);
    if (failure != 0) throw SocketError("cannot " + action + ": " + gai_strerror(failure), failure);
    // Frees the result on every way out, also when the code below throws.
    std::unique_ptr<addrinfo, void (*)(addrinfo*)> owner(found, freeaddrinfo);

    // A second call returns how the attempt has ended, and prepares the socket for the next one.
    auto attempt = [&] { return connect(handle_, found->ai_addr, found->ai_addrlen) == 0 ? 0 : errno; };
    failure = attempt();
    // An interrupted connect goes on in the background, just like one in progress. The socket
    // becomes writable when the attempt ends, whether it succeeded or failed, so a second call has
    // to tell which.
    if (failure == EINPROGRESS || failure == EINTR) {
        if (!closed_) Wait(POLLOUT, ForEver);
        if (!closed_) failure = attempt();
    }
    if (closed_) {
        Close();  // another thread's `Close` may have come before there was a connection to shut down
        failure = ECANCELED;
    }
    if (failure != 0) throw Failure(action, failure);
    // If `Close` comes just before this line, `IsConnected` still returns false, since it asks
    // `closed_` too.
    connected_ = true;
}

void TcpSocket::SetNoDelay(bool on) {
    int value = on;
    if (setsockopt(handle_, IPPROTO_TCP, TCP_NODELAY, &value, sizeof value) != 0)
        throw Failure("set the send delay", errno);
}

void TcpSocket::SetBufferSizes(int receiveBytes, int sendBytes) {
    if (setsockopt(handle_, SOL_SOCKET, SO_RCVBUF, &receiveBytes, sizeof receiveBytes) != 0 ||
        setsockopt(handle_, SOL_SOCKET, SO_SNDBUF, &sendBytes, sizeof sendBytes) != 0)
        throw Failure("set the buffer sizes", errno);
}

void TcpSocket::SetTimeouts(std::chrono::milliseconds receive, std::chrono::milliseconds send) {
    // 0 and negative times both become `ForEver`; a plain 0 would make `Wait` give up at once.
    receiveTimeout_ = receive.count() > 0 ? receive : ForEver;
    sendTimeout_ = send.count() > 0 ? send : ForEver;
}

void TcpSocket::SetAckTimeout(std::chrono::milliseconds timeout) {
    auto value = static_cast<unsigned>(timeout.count());
    if (setsockopt(handle_, IPPROTO_TCP, TCP_USER_TIMEOUT, &value, sizeof value) != 0)
        throw Failure("set the time-out for confirmations", errno);
}

// The buffer needs room for at least one byte, since a 0 from recv is taken as the end of the
// connection.
size_t TcpSocket::Read(std::span<uint8_t> buffer) {
    while (!closed_) {
        ssize_t count = recv(handle_, buffer.data(), buffer.size(), 0);
        if (count > 0) return static_cast<size_t>(count);
        if (count == 0) {
            connected_ = false;
            return 0;
        }
        if (errno == EAGAIN) {
            // A time-out leaves the connection as it is, so the caller may read again.
            if (!Wait(POLLIN, receiveTimeout_)) throw Failure("read from the connection", ETIMEDOUT);
        } else if (errno != EINTR) {
            MarkLostAndThrow("read from the connection", errno);
        }
    }
    return 0;
}

void TcpSocket::Write(std::span<const uint8_t> bytes) {
    const size_t size = bytes.size();
    while (!bytes.empty()) {
        if (closed_) throw Failure("write to the connection", ECANCELED);
        // Without MSG_NOSIGNAL, writing to a connection that the peer has closed would raise
        // SIGPIPE, which ends the process by default. Now it is an ordinary error, EPIPE.
        ssize_t count = send(handle_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count >= 0) {
            // The system may take only a part: if it takes 600 of 1000 bytes, the next round sends
            // the other 400.
            bytes = bytes.subspan(static_cast<size_t>(count));
        } else if (errno == EAGAIN) {
            // Each wait gets the full time-out again, so a long write that keeps advancing may
            // take longer in total.
            if (Wait(POLLOUT, sendTimeout_)) continue;
            // If nothing was sent, the stream is still whole and the connection stays usable.
            if (bytes.size() < size) Close();
            throw Failure("write to the connection", ETIMEDOUT);
        } else if (errno != EINTR) {
            MarkLostAndThrow("write to the connection", errno);
        }
    }
}

bool TcpSocket::WaitUntilReadable(microseconds timeout) {
    // A negative time would mean for ever in `Wait`; here it means a look without waiting.
    return closed_ || Wait(POLLIN, std::max(timeout, microseconds(0)));
}

size_t TcpSocket::AvailableBytes() const {
    int count = 0;
    return !closed_ && ioctl(handle_, FIONREAD, &count) == 0 ? static_cast<size_t>(count) : 0;
}

void TcpSocket::Close() {
    // Set before the shutdown, so that a thread woken by it already finds the flag.
    closed_ = true;
    shutdown(handle_, SHUT_RDWR);
}

// Returns false only when the time is up. ppoll also reports errors and hang-ups that weren't
// asked for, so true means that the next system call won't find the socket idle, not that it will
// succeed.
bool TcpSocket::Wait(short events, microseconds timeout) const {
    const auto end = Steady::now() + timeout;
    while (true) {
        // Computed anew in each round, so that signals don't prolong the wait. 1.5 seconds left
        // become 1 s and 500,000,000 ns.
        const auto rest = std::max(std::chrono::nanoseconds(end - Steady::now()), std::chrono::nanoseconds(0)).count();
        timespec wait{rest / 1'000'000'000, rest % 1'000'000'000};
        pollfd entry{handle_, events, 0};
        int ready = ppoll(&entry, 1, timeout < microseconds(0) ? nullptr : &wait, nullptr);
        if (ready >= 0) return ready > 0;
        if (errno != EINTR) throw Failure("wait for the connection", errno);
    }
}

void TcpSocket::MarkLostAndThrow(const std::string& action, int code) {
    connected_ = false;
    throw Failure(action, code);
}

}  // namespace engine
