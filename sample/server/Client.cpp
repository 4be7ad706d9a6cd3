#include "server/Client.h"

#include <event2/buffer.h>
#include <event2/bufferevent.h>

#include "engine/base/Log.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"
#include "net/NetMsgDef.h"
#include "server/Handlers.h"
#include "server/Login.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr size_t maxUnread = 8 << 20;  // bytes on the way to a game that does not take them
constexpr size_t maxFrame = 0xFFFF;
constexpr size_t entryHead = 4;  // id and length before each message of a bundle

}  // namespace

void Client::FreeStream::operator()(bufferevent* stream) const { bufferevent_free(stream); }

Client::Client(World& world, Wire& wire, bufferevent* stream, std::string peer)
    : world_(world), wire_(wire), stream_(stream), peer_(std::move(peer)) {
    engine::log::Info("server: " + peer_ + " connected");
}

Client::~Client() {
    if (stream_) LoseClient(world_, *this);
}

void Client::Send(int16_t cmd, const QEND::MsgData& record) {
    std::span<const uint8_t> body = Pack(record);
    if (frame_.size() + entryHead + body.size() > maxFrame) Flush();
    if (entryHead + body.size() > maxFrame) return WritePacket(cmd, body);
    size_t at = frame_.size();
    frame_.resize(at + entryHead);
    QEND::wire::Store(&frame_[at], cmd);
    QEND::wire::Store(&frame_[at + 2], static_cast<uint16_t>(body.size()));
    frame_.insert(frame_.end(), body.begin(), body.end());
    ++framed_;
}

void Client::SendAlone(int16_t cmd, const QEND::MsgData& record) { WritePacket(cmd, Pack(record)); }

void Client::Flush() {
    if (framed_ == 1) {
        WritePacket(QEND::wire::LoadAs<int16_t>(frame_.data()), std::span(frame_).subspan(entryHead));
    } else if (framed_ > 1) {
        wire_.body.Reset();
        wire_.body.WriteUInt16(static_cast<uint16_t>(frame_.size()));
        wire_.body.WriteUInt16(framed_);
        wire_.body.WriteBytes(frame_);
        WritePacket(NetMsgDef::S_FRAME_MSG, wire_.body.Written());
    }
    frame_.clear();
    framed_ = 0;
}

std::span<const uint8_t> Client::Pack(const QEND::MsgData& body) {
    wire_.body.Reset();
    body.pack(wire_.body);
    return wire_.body.Written();
}

void Client::WritePacket(int16_t cmd, std::span<const uint8_t> body) {
    if (!stream_) return;
    wire_.packet.clear();
    QEND::WriteServerPacket(wire_.util, cmd, sent_, body, wire_.packet);
    sent_ = QEND::PacketHeader::NextIndex(sent_);
    bufferevent_write(stream_.get(), wire_.packet.data(), wire_.packet.size());
    if (evbuffer_get_length(bufferevent_get_output(stream_.get())) > maxUnread) Close("it does not read");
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
            Handle(world_, *this, wire_.received);
            if (IsClosed()) return;  // and the input is gone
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
