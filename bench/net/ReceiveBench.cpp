// Small packets from a busy server, against a plain loop that reads and unscrambles the same bytes.
#include <fstream>
#include <thread>

#include "Compare.h"
#include "Listener.h"
#include "engine/object/Runtime.h"
#include "net/ReceiverThread.h"
#include "net/ServerPacket.h"

namespace QEND {
namespace {

// Sends the same prepared packets through two paths: the client's ReceiverThread with its queue,
// and a loop that reads and decrypts in place. The fixture packs the bytes once and starts the
// receiver on its own connection, while the speed test opens a second one for the plain loop. In
// both, a writer thread plays the server and the test waits until everything has arrived. The
// memory test lets the queue fill up before it takes anything.
constexpr size_t packetCount = 100'000;

// One connection over loopback, with the client's settings on its side and a thread that plays the server.
class LoopbackConnection {
public:
    // One thread can do both ends, as the system completes the connection before it is accepted.
    // The buffer sizes come first because TCP settles its window scale while connecting.
    LoopbackConnection() {
        const Listener listener;
        client->SetBufferSizes(32'768, 32'768);
        client->Connect("127.0.0.1", listener.port);
        server_ = listener.Accept();
    }
    // The client closes first, so that a writer stuck in send gets an error and returns. Only
    // after the join may its socket be closed.
    ~LoopbackConnection() {
        client->Close();
        if (writer_.joinable()) writer_.join();
        close(server_);
    }

    // Returns at once, but first waits for the writer of an earlier call. The thread keeps a
    // reference to `bytes`, so they must outlive it and stay unchanged.
    void Send(const std::vector<uint8_t>& bytes, int times = 1) {
        if (writer_.joinable()) writer_.join();
        writer_ = std::thread([this, &bytes, times] {
            for (int i = 0; i < times; ++i) {
                for (size_t sent = 0; sent < bytes.size();) {
                    // May take only a part, so the loop goes on from there. MSG_NOSIGNAL turns a
                    // closed connection into an error instead of a signal that would end the
                    // process.
                    ssize_t count = send(server_, &bytes[sent], bytes.size() - sent, MSG_NOSIGNAL);
                    if (count <= 0) return;
                    sent += static_cast<size_t>(count);
                }
            }
        });
    }

    std::shared_ptr<engine::TcpSocket> client = std::make_shared<engine::TcpSocket>(engine::AddressFamily::IPv4);

private:
    int server_ = -1;
    std::thread writer_;
};

class Receiving : public testing::Test {
protected:
    Receiving() {
        const std::vector<uint8_t> body(20, 7);
        int16_t index = 1;
        for (size_t i = 0; i < packetCount; ++i) {
            AppendServerPacket(util, 8007, index, body, packets);
            // The index has 16 bits and can't count to 100,000, so NextIndex decides what follows.
            index = PacketHeader::NextIndex(index);
        }
        receiver = engine::New<ReceiverThread>(line.client, util, queue);
        receiver->Run();
    }
    // The thread uses the queue and the connection, so it must have ended before the members are
    // destroyed.
    ~Receiving() override {
        receiver->SetTerminateFlag();
        line.client->Close();
        receiver->WaitTermination();
    }

    // Takes so many messages. Looks for them now and then, as the game does.
    void TakeMessages(size_t count) {
        RecvQueue::Message message;
        while (count > 0) {
            if (queue.PopMessage(message))
                --count;
            else
                std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }

    engine::Runtime runtime;
    const PacketUtil util = *PacketUtil::FromSetting("0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8");
    std::vector<uint8_t> packets;
    RecvQueue queue;
    LoopbackConnection line;
    engine::Ptr<ReceiverThread> receiver;
};

TEST_F(Receiving, SmallPacketsArriveNearlyAsFastAsPlainReads) {
    LoopbackConnection plainLine;
    std::vector<uint8_t> stream(1 << 20);
    std::atomic<bool> done = false;
    auto read = [&] {
        size_t keptBytes = 0;
        for (size_t left = packets.size(); left > 0;) {
            size_t count = plainLine.client->Read(std::span(stream).subspan(keptBytes));
            left -= count;
            std::span<uint8_t> rest = std::span(stream).first(keptBytes + count);
            PacketHeader header;
            while (RecvBuffer::HasWholePacket(rest, header)) {
                util.Decrypt(rest.subspan(PacketHeader::Length, header.BodySize));
                rest = rest.subspan(PacketHeader::Length + header.BodySize);
            }
            // Moves the start of an unfinished packet to the front, where the next read continues
            // it. Of 100 bytes with packets of 36, two are decrypted and 28 stay. The ranges may
            // overlap, hence memmove.
            std::memmove(stream.data(), rest.data(), rest.size());
            keptBytes = rest.size();
        }
        done = true;
    };
    // Reads on a thread of its own, like the game: the speed of two threads beside the server's depends on where they
    // run.
    auto plain = [&] {
        // Must happen before the reader starts, or the wait below could end on the value of the
        // round before.
        done = false;
        plainLine.Send(packets);
        std::jthread reader(read);
        while (!done) std::this_thread::sleep_for(std::chrono::microseconds(100));
    };
    auto client = [&] {
        line.Send(packets);
        TakeMessages(packetCount);
    };
    EXPECT_LE(MeasureRatio("receiving 100,000 small packets", plain, client), 1.5);
}

// The file counts in pages: first the whole address space, which is only skipped, then what is
// resident. 1000 pages of 4096 bytes give 4,096,000.
int64_t MemoryInUse() {
    int64_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

TEST_F(Receiving, MemoryStaysLevelWhileQueueIsFull) {
    constexpr int times = 20;  // 3.6 MB each, far more than may wait
    line.Send(packets, times);
    // Gives the queue and the socket buffers time to fill, so that only growth beyond that is
    // counted.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    int64_t before = MemoryInUse();
    std::this_thread::sleep_for(std::chrono::seconds(4));
    int64_t growth = MemoryInUse() - before;
    std::cout << "memory in four more seconds without the main thread: " << growth / 1024 << " KB more\n";
    EXPECT_LE(growth, 1 << 20);
    // All two million messages must still arrive, so the full queue may delay packets but not lose
    // them.
    TakeMessages(packetCount * times);
}

}  // namespace
}  // namespace QEND
