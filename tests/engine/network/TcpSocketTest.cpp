/*
 * Checks TcpSocket against LoopbackServer and bare listeners: data in both directions, error
 * numbers, time-outs, and Close called from another thread. CodeOf turns a SocketError into its
 * number, so a test can compare it with errno values. CodeWhenWoken builds on it for calls that
 * have to block first. Promises hold servers in a state until the test has looked at it, and must
 * be set before such a server is destroyed.
 */
#include "engine/network/TcpSocket.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <future>
#include <string>
#include <thread>
#include <vector>

#include "Listener.h"
#include "Threads.h"
#include "engine/network/LoopbackServer.h"
#include "engine/text/Encoding.h"

namespace engine {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

using Connection = LoopbackServer::Connection;

// Read returns 0 at the end of the stream, which ends the loop; a failure leaves as an exception.
std::string ReadAll(TcpSocket& socket) {
    std::string text;
    std::vector<uint8_t> piece(1000);
    while (size_t count = socket.Read(piece)) text.append(piece.begin(), piece.begin() + static_cast<long>(count));
    return text;
}

// Returns the error number of a call that fails, or 0.
template <class Call>
int CodeOf(Call&& call) {
    try {
        call();
    } catch (const SocketError& error) {
        EXPECT_THAT(error.what(), HasSubstr("cannot "));
        return error.Code();
    }
    return 0;
}

// Runs `call` on a thread until it blocks, calls `wake`, and returns the error number of `call`.
template <class Call, class Wake>
int CodeWhenWoken(Call&& call, Wake&& wake) {
    // Stays 0 until the task has started, so the loop below doesn't ask about a thread that isn't
    // known yet.
    std::atomic<pid_t> thread = 0;
    auto result = std::async(std::launch::async, [&] {
        thread = gettid();
        return CodeOf(call);
    });
    while (!thread || (!IsBlocked(std::to_string(thread)) && result.wait_for(0s) != std::future_status::ready))
        std::this_thread::yield();
    // The loop also ends if the call returns by itself. Then it never blocked and waking it would
    // prove nothing, so the test fails here.
    EXPECT_NE(result.wait_for(0s), std::future_status::ready);
    wake();
    EXPECT_EQ(result.wait_for(20s), std::future_status::ready);
    return result.get();
}

// A listener whose queue is full: the next connect gets no answer.
class FullListener : public Listener {
public:
    // The base class is already listening here, so its port is known. The filler's connection
    // takes the place in the queue and keeps it as long as this object lives.
    FullListener() : Listener(0) { filler_.Connect("127.0.0.1", port); }

private:
    TcpSocket filler_{AddressFamily::IPv4};
};

class TcpSocketTest : public testing::TestWithParam<AddressFamily> {};
INSTANTIATE_TEST_SUITE_P(Families, TcpSocketTest, testing::Values(AddressFamily::IPv4, AddressFamily::IPv6));

TEST_P(TcpSocketTest, CarriesBytesBothWaysUntilThePeerEnds) {
    bool ipv6 = GetParam() == AddressFamily::IPv6;
    // Far more than the buffers of 32768 bytes set below, so Write and Read have to go on over
    // many partial transfers.
    const std::string big(2'000'000, 'x');
    LoopbackServer server(
        [&](Connection& connection) {
            connection.Send("hello");
            // The 2,000,000 bytes and the 3 of "end". The server reads all of it before it sends,
            // so the two sides never both wait with full buffers.
            EXPECT_EQ(connection.ReadUntil("end").size(), big.size() + 3);
            connection.Send(big);
        },
        ipv6);

    TcpSocket socket(GetParam());
    EXPECT_FALSE(socket.IsConnected());
    socket.Connect(ipv6 ? "::1" : "127.0.0.1", server.Port());
    EXPECT_TRUE(socket.IsConnected());
    socket.SetNoDelay(true);
    socket.SetBufferSizes(32768, 32768);
    socket.SetTimeouts(20s, 20s);

    EXPECT_TRUE(socket.WaitUntilReadable(20s));
    std::vector<uint8_t> hello(5);
    EXPECT_EQ(socket.AvailableBytes(), 5u);
    EXPECT_EQ(socket.Read(hello), 5u);
    // The server is waiting for "end" now and sends nothing, so the wait has to run out.
    EXPECT_FALSE(socket.WaitUntilReadable(1000us));
    EXPECT_EQ(socket.AvailableBytes(), 0u);

    socket.Write(BytesOf(big));
    socket.Write(BytesOf("end"));
    EXPECT_EQ(ReadAll(socket), big);
    // The socket is readable, but has no bytes: that tells its owner that the peer has gone.
    EXPECT_TRUE(socket.WaitUntilReadable(0us));
    EXPECT_EQ(socket.AvailableBytes(), 0u);
    EXPECT_FALSE(socket.IsConnected());
}

TEST(TcpSocketErrors, SocketConnectsAfterRefusedAttempt) {
    const Listener closed(-1);
    LoopbackServer server([](Connection& connection) { connection.Send("here"); });
    TcpSocket socket(AddressFamily::IPv4);
    EXPECT_EQ(CodeOf([&] { socket.Connect("127.0.0.1", closed.port); }), ECONNREFUSED);
    EXPECT_FALSE(socket.IsConnected());
    // Cut to 16 bits, this would be the server's real port: 12345 + 65536 = 77881 becomes 12345
    // again. The error shows that the number is checked first.
    EXPECT_EQ(CodeOf([&] { socket.Connect("127.0.0.1", server.Port() + 65536); }), EINVAL);
    // Connect takes numeric addresses of the socket's own family; names go through ResolveHost.
    EXPECT_NE(CodeOf([&] { socket.Connect("localhost", server.Port()); }), 0);
    EXPECT_NE(CodeOf([&] { socket.Connect("::1", server.Port()); }), 0);
    // None of the failed attempts may have spoiled the socket.
    socket.Connect("127.0.0.1", server.Port());
    EXPECT_EQ(ReadAll(socket), "here");
}

TEST(TcpSocketErrors, TimeOutsAndResetsAreFailures) {
    std::promise<void> reset;
    LoopbackServer server([&](Connection& connection) {
        connection.Send("x");
        reset.get_future().wait();
        connection.Reset();
    });
    TcpSocket socket(AddressFamily::IPv4);
    socket.Connect("127.0.0.1", server.Port());
    socket.SetTimeouts(1ms, 1ms);
    std::vector<uint8_t> buffer(10);
    // This wait has a limit of its own and isn't cut short by the 1 ms set above.
    EXPECT_TRUE(socket.WaitUntilReadable(20s));
    EXPECT_EQ(socket.Read(buffer), 1u);
    // A read that times out has lost nothing, so the connection stays open, unlike after a write
    // that times out.
    EXPECT_EQ(CodeOf([&] { socket.Read(buffer); }), ETIMEDOUT);
    EXPECT_TRUE(socket.IsConnected());
    reset.set_value();
    // A reset makes the socket readable, too; the error comes out in the Read that follows.
    EXPECT_TRUE(socket.WaitUntilReadable(20s));
    EXPECT_EQ(CodeOf([&] { socket.Read(buffer); }), ECONNRESET);
    EXPECT_FALSE(socket.IsConnected());

    // Half a message has been sent when this write gives up. Nothing sensible can follow, so the connection is closed.
    std::promise<void> over;
    // This server never reads, so the 50 million bytes fill the buffers and the write gets stuck.
    LoopbackServer stalled([&](Connection&) { over.get_future().wait(); });
    TcpSocket writer(AddressFamily::IPv4);
    writer.Connect("127.0.0.1", stalled.Port());
    writer.SetTimeouts(1ms, 1ms);
    EXPECT_EQ(CodeOf([&] { writer.Write(std::vector<uint8_t>(50'000'000)); }), ETIMEDOUT);
    EXPECT_FALSE(writer.IsConnected());
    over.set_value();
}

TEST(TcpSocketErrors, CloseWakesBlockedCalls) {
    std::promise<void> over;
    // Both connections below wait for the same promise, and get_future may be called only once,
    // hence the shared future. The server's end can wake a wait on the peer but not this one, so
    // `over` has to be set before the server goes.
    LoopbackServer server([wait = over.get_future().share()](Connection&) { wait.wait(); });
    {
        TcpSocket socket(AddressFamily::IPv4);
        socket.Connect("127.0.0.1", server.Port());
        std::vector<uint8_t> buffer(10);
        // For a blocked Read, Close looks like the end of the stream: it returns 0 and throws
        // nothing.
        EXPECT_EQ(CodeWhenWoken([&] { EXPECT_EQ(socket.Read(buffer), 0u); }, [&] { socket.Close(); }), 0);
        EXPECT_EQ(socket.Read(buffer), 0u);
        EXPECT_EQ(CodeOf([&] { socket.Write(buffer); }), ECANCELED);
        EXPECT_TRUE(socket.WaitUntilReadable(20s));
        EXPECT_FALSE(socket.IsConnected());
    }
    {
        TcpSocket socket(AddressFamily::IPv4);
        socket.Connect("127.0.0.1", server.Port());
        std::vector<uint8_t> big(50'000'000);
        // Part of the data is still unsent, so unlike Read the write must fail; which error it
        // gives is left open.
        EXPECT_NE(CodeWhenWoken([&] { socket.Write(big); }, [&] { socket.Close(); }), 0);
    }
    over.set_value();
    {
        FullListener listener;
        TcpSocket socket(AddressFamily::IPv4);
        EXPECT_EQ(CodeWhenWoken([&] { socket.Connect("127.0.0.1", listener.port); }, [&] { socket.Close(); }),
                  ECANCELED);
        // Closing is final: a later Connect on the same socket fails in the same way.
        EXPECT_EQ(CodeOf([&] { socket.Connect("127.0.0.1", listener.port); }), ECANCELED);
    }
}

TEST(ResolveTest, GivesAllAddressesOfAHost) {
    HostAddress ipv4{"127.0.0.1", AddressFamily::IPv4}, ipv6{"::1", AddressFamily::IPv6};
    EXPECT_THAT(ResolveHost("localhost"), Contains(ipv4));
    EXPECT_THAT(ResolveHost("127.0.0.1"), ElementsAre(ipv4));
    // The address comes back in its shortest form, so different spellings compare equal.
    EXPECT_THAT(ResolveHost("0:0::1"), ElementsAre(ipv6));
    EXPECT_NE(CodeOf([] { ResolveHost("no such host"); }), 0);
}

}  // namespace
}  // namespace engine
