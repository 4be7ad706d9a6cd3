// The server's end of one connection: it judges what comes in, hands it to the handlers and gathers what goes out.
#pragma once

#include <deque>
#include <memory>
#include <string>

#include "net/MsgData.h"
#include "net/MsgId.h"
#include "net/NetWriteBuffer.h"
#include "net/ServerPacket.h"
#include "server/Delivery.h"

struct bufferevent;

namespace sample {

struct Account;
struct Role;
struct World;

// Shared by all connections of a server: the key of the packets, the way of delivery, and buffers for one message.
struct ConnectionCommon {
    explicit ConnectionCommon(const QEND::PacketUtil& util) : util(util) {}

    const QEND::PacketUtil util;
    Delivery delivery;
    QEND::ClientMessage received;
    QEND::NetWriteBuffer body{QEND::PacketHeader::MaxBodyLength};
    std::vector<uint8_t> packet;
};

class Client {
public:
    Client(World& world, ConnectionCommon& common, bufferevent* stream, std::string peer);
    ~Client();
    Client(const Client&) = delete;

    // Sends a message with the next Flush, in one packet with all others of this tick: the game takes only a few
    // packets a second.
    void Send(QEND::MsgId<void> cmd, const QEND::MsgData& record);
    template <class M>
    void Send(QEND::MsgId<M> cmd, const M& record) {
        Send(QEND::MsgId<void>{cmd}, record);
    }
    // Sends what waits, and then this in a packet of its own: the game ignores the answer to a heartbeat inside a
    // frame.
    void SendAlone(QEND::MsgId<void> cmd, const QEND::MsgData& record);
    template <class M>
    void SendAlone(QEND::MsgId<M> cmd, const M& record) {
        SendAlone(QEND::MsgId<void>{cmd}, record);
    }
    void Flush();

    // Returns, by chance, whether the present request is to be refused whatever it asks for. Only true while games are
    // tested with refusals (`Delivery::refuses`).
    bool ShouldRefuseRandomly() const;

    // Handles all messages that have arrived completely. The first one that is not valid ends the connection with one
    // line in the log.
    void HandleArrivedMessages();

    // Returns the address of the game's computer, without the port.
    std::string Host() const { return peer_.substr(0, peer_.rfind(':')); }

    // Closes the connection at once. `role` and `account` are null afterwards, so a handler that closes its own client
    // must not use them any more. `reason` is for the log.
    void Close(const std::string& reason);
    bool IsClosed() const { return !stream_; }

    Account* account = nullptr;
    Role* role = nullptr;  // the one that plays, or null

private:
    struct FreeStream {
        void operator()(bufferevent* stream) const;
    };

    std::span<const uint8_t> PackBody(const QEND::MsgData& body);
    void AppendToFrame(int16_t cmd, const QEND::MsgData& record);
    void WritePacket(int16_t cmd, std::span<const uint8_t> body);
    void WriteFrame(std::span<const uint8_t> frame);
    void QueueFrame();
    void WriteDueFrames();

    World& world_;
    ConnectionCommon& common_;
    std::unique_ptr<bufferevent, FreeStream> stream_;
    const std::string peer_;
    bool isHandlingRequest_ = false;
    bool isOutputFull_ = false;                   // the game doesn't read, so the next Flush closes the connection
    int16_t nextInIndex_ = 1, nextOutIndex_ = 1;  // the indexes of the next packets in and out
    std::vector<uint8_t> frame_;                  // the messages of this tick, as S_FRAME_MSG holds them

    // Messages that are held back for bursts and late delivery.
    struct HeldFrame {
        double queuedAt, burstAt;
        std::vector<uint8_t> frame;
    };
    double nextBurstAt_ = 0;  // when the next burst may go out
    std::deque<HeldFrame> heldFrames_;
    struct {
        double until;
        std::vector<uint8_t> frame;
    } heldProfile_ = {};
};

}  // namespace sample
