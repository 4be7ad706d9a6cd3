#include "server/Client.h"

#include <event2/buffer.h>
#include <event2/bufferevent.h>

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"
#include "net/NetMsgDef.h"
#include "server/Handlers.h"
#include "server/Login.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr size_t maxUnread = 8 << 20;  // bytes that may wait for a game that does not read them
constexpr size_t maxFrame = 0xFFFF;
constexpr size_t entryHead = 4;     // id and length before each message of a bundle
constexpr double profileWaits = 2;  // seconds
constexpr float oneInThree = 0.33f;

}  // namespace

void Client::FreeStream::operator()(bufferevent* stream) const { bufferevent_free(stream); }

Client::Client(World& world, Wire& wire, bufferevent* stream, std::string peer)
    : world_(world), wire_(wire), stream_(stream), peer_(std::move(peer)) {
    engine::log::Info("server: " + peer_ + " connected");
}

Client::~Client() {
    if (stream_) LoseClient(world_, *this);
}

void Client::Send(QEND::MsgId<void> cmd, const QEND::MsgData& record) {
    const Delivery& delivery = wire_.delivery;
    if (role && answers_ && (delivery.silent || delivery.twice) && IsVerdict(cmd, record)) {
        if (delivery.silent && world_.random.Value() < oneInThree) return;
        if (delivery.twice) Append(cmd, record);
    }
    Append(cmd, record);
}

bool Client::Refuses() const { return role && wire_.delivery.refuses && world_.random.Value() < oneInThree; }

void Client::Append(int16_t cmd, const QEND::MsgData& record) {
    std::span<const uint8_t> body = Pack(record);
    if (frame_.size() + entryHead + body.size() > maxFrame) {
        Deliver();
        body = Pack(record);  // both use the same buffer
    }
    if (entryHead + body.size() > maxFrame) return WritePacket(cmd, body);
    size_t at = frame_.size();
    frame_.resize(at + entryHead);
    QEND::wire::Store(&frame_[at], cmd);
    QEND::wire::Store(&frame_[at + 2], static_cast<uint16_t>(body.size()));
    frame_.insert(frame_.end(), body.begin(), body.end());
}

void Client::SendAlone(QEND::MsgId<void> cmd, const QEND::MsgData& record) {
    Deliver();
    Append(cmd, record);
    Deliver();
}

void Client::Flush() {
    if (full_) return Close("it does not read");
    if (world_.now >= nextAt_ && !frame_.empty()) {
        Deliver();
        nextAt_ = world_.now + wire_.delivery.every;
    }
    if (!profile_.frame.empty() && world_.now >= profile_.until) {
        WriteFrame(profile_.frame);
        profile_.frame.clear();
    }
    Release();
}

void Client::Deliver() {
    if (frame_.empty()) return;
    const Delivery& delivery = wire_.delivery;
    if (delivery.shuffled) {
        Shuffle(frame_, world_.random);
        // Half the time the profile is held back for 2 seconds while he is on his way into a map, so that it may come
        // after the map.
        const bool enters = role && !role->shown && profile_.frame.empty() && world_.random.Value() < 0.5f;
        if (enters) profile_.until = world_.now + profileWaits;
        if (enters || !profile_.frame.empty()) {
            std::vector<uint8_t> profile = TakeProfile(frame_);
            profile_.frame.insert(profile_.frame.end(), profile.begin(), profile.end());
        }
    }
    held_.push_back({world_.now, std::max(world_.now, nextAt_), std::exchange(frame_, {})});
    Release();
}

void Client::Release() {
    const Delivery& delivery = wire_.delivery;
    auto waits = [&](const Held& held) {
        return world_.now < (delivery.every > 0 ? held.burst : held.since) + delivery.late;
    };
    for (; !held_.empty() && !waits(held_.front()); held_.pop_front()) WriteFrame(held_.front().frame);
}

void Client::WriteFrame(std::span<const uint8_t> frame) {
    uint16_t count = 0;
    for (size_t at = 0; at < frame.size(); ++count) at += entryHead + QEND::wire::LoadAs<uint16_t>(&frame[at + 2]);
    if (count == 0) return;
    if (count == 1) return WritePacket(QEND::wire::LoadAs<int16_t>(frame.data()), frame.subspan(entryHead));
    wire_.body.Reset();
    wire_.body.WriteUInt16(static_cast<uint16_t>(frame.size()));
    wire_.body.WriteUInt16(count);
    wire_.body.WriteBytes(frame);
    WritePacket(NetMsgDef::S_FRAME_MSG, wire_.body.Written());
}

std::span<const uint8_t> Client::Pack(const QEND::MsgData& body) {
    wire_.body.Reset();
    body.pack(wire_.body);
    return wire_.body.Written();
}

void Client::WritePacket(int16_t cmd, std::span<const uint8_t> body) {
    if (!stream_ || full_) return;
    wire_.packet.clear();
    QEND::WriteServerPacket(wire_.util, cmd, sent_, body, wire_.packet);
    sent_ = QEND::PacketHeader::NextIndex(sent_);
    bufferevent_write(stream_.get(), wire_.packet.data(), wire_.packet.size());
    full_ = evbuffer_get_length(bufferevent_get_output(stream_.get())) > maxUnread;
}

void Client::Receive() {
    evbuffer* input = bufferevent_get_input(stream_.get());
    std::span<uint8_t> stream(evbuffer_pullup(input, -1), evbuffer_get_length(input));
    size_t handled = 0;
    try {
        while (size_t size = wire_.received.Read(wire_.util, stream.subspan(handled))) {
            handled += size;
            if (wire_.received.index != expected_)
                throw QEND::MsgError(
                    engine::Format("packet {0} came in the place of {1}", wire_.received.index, expected_));
            expected_ = QEND::PacketHeader::NextIndex(expected_);
            answers_ = true;
            Handle(world_, *this, wire_.received);
            answers_ = false;
            if (IsClosed()) return;  // and the memory of the input is gone
        }
    } catch (const std::exception& failure) {  // most often a MsgError; the library that calls this knows no exceptions
        return Close(failure.what());
    }
    evbuffer_drain(input, handled);
}

void Client::Close(const std::string& why) {
    if (!stream_) return;
    engine::log::Info("server: " + peer_ + " closed: " + why);
    LoseClient(world_, *this);
    stream_.reset();
}

}  // namespace sample
