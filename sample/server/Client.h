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

// What all connections of a server share: the key of the packets and memory for the message in hand.
struct Wire {
    explicit Wire(const QEND::PacketUtil& util) : util(util) {}

    const QEND::PacketUtil util;
    Delivery delivery;
    QEND::ClientMessage received;
    QEND::NetWriteBuffer body{QEND::PacketHeader::MaxBodyLength};
    std::vector<uint8_t> packet;
};

class Client {
public:
    Client(World& world, Wire& wire, bufferevent* stream, std::string peer);
    ~Client();
    Client(const Client&) = delete;

    // Goes out with the rest of this tick in one packet: the game takes only a few packets a second.
    void Send(QEND::MsgId<void> message, const QEND::MsgData& body);
    template <class M>
    void Send(QEND::MsgId<M> message, const M& body) {
        Send(QEND::MsgId<void>{message}, body);
    }
    // Behind all that was said before, in a packet of its own: the game takes the answer to a heartbeat only so.
    void SendAlone(QEND::MsgId<void> message, const QEND::MsgData& body);
    template <class M>
    void SendAlone(QEND::MsgId<M> message, const M& body) {
        SendAlone(QEND::MsgId<void>{message}, body);
    }
    void Flush();

    // Whether the request in hand is to be refused, whatever it asks for.
    bool Refuses() const;

    // Handles whole messages; the first one that is not valid ends the connection with one line in the log.
    void Receive();

    // Where its game runs.
    std::string Host() const { return peer_.substr(0, peer_.rfind(':')); }

    // At once, so not from within its own requests. `why` is for the log.
    void Close(const std::string& why);
    bool IsClosed() const { return !stream_; }

    Account* account = nullptr;
    Role* role = nullptr;  // the one that plays

private:
    struct FreeStream {
        void operator()(bufferevent* stream) const;
    };

    std::span<const uint8_t> Pack(const QEND::MsgData& body);
    void Append(int16_t cmd, const QEND::MsgData& record);
    void WritePacket(int16_t cmd, std::span<const uint8_t> body);
    void WriteFrame(std::span<const uint8_t> frame);
    void Deliver();
    void Release();

    World& world_;
    Wire& wire_;
    std::unique_ptr<bufferevent, FreeStream> stream_;
    const std::string peer_;
    bool answers_ = false;             // a request is in hand
    bool full_ = false;                // its game does not read, and the next Flush closes it
    int16_t expected_ = 1, sent_ = 1;  // the indexes of the next packets in and out
    std::vector<uint8_t> frame_;       // the messages of this tick, as a bundle holds them

    // What is held back, for other ways of delivery.
    struct Held {
        double since, burst;
        std::vector<uint8_t> frame;
    };
    double nextAt_ = 0;  // the next burst
    std::deque<Held> held_;
    struct {
        double until;
        std::vector<uint8_t> frame;
    } profile_ = {};
};

}  // namespace sample
