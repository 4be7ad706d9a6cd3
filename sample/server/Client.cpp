/*
 * Turns arriving bytes into handled requests, and messages for the game into packets. Send only
 * gathers messages in frame_; Flush, which has to be called regularly, passes them through
 * heldFrames_ to WriteFrame and WritePacket, and closes the connection if the game doesn't read.
 * On the way, the settings in Delivery can delay, bundle, shuffle, lose or double messages. Bodies
 * and packets are built in buffers that all connections share, so a packed body must be used
 * before the next one is packed.
 */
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
constexpr size_t entryHeaderSize = 4;  // id and length before each message of a frame
constexpr double profileDelay = 2;     // seconds
constexpr float oneInThree = 0.33f;

}  // namespace

void Client::FreeStream::operator()(bufferevent* stream) const { bufferevent_free(stream); }

Client::Client(World& world, ConnectionCommon& common, bufferevent* stream, std::string peer)
    : world_(world), common_(common), stream_(stream), peer_(std::move(peer)) {
    engine::log::Info("server: " + peer_ + " connected");
}

Client::~Client() {
    // After Close the stream is null and the client is already detached.
    if (stream_) DetachClient(world_, *this);
}

void Client::Send(QEND::MsgId<void> cmd, const QEND::MsgData& record) {
    const Delivery& delivery = common_.delivery;
    // Only results sent while a request is handled are lost or doubled. With both settings on,
    // about a third is lost and the rest goes out twice.
    if (role && isHandlingRequest_ && (delivery.losesAnswers || delivery.twice) && IsRequestResult(cmd, record)) {
        if (delivery.losesAnswers && world_.random.Value() < oneInThree) return;
        if (delivery.twice) AppendToFrame(cmd, record);
    }
    AppendToFrame(cmd, record);
}

bool Client::ShouldRefuseRandomly() const {
    return role && common_.delivery.refuses && world_.random.Value() < oneInThree;
}

void Client::AppendToFrame(int16_t cmd, const QEND::MsgData& record) {
    std::span<const uint8_t> body = PackBody(record);
    // WriteFrame stores the size of a frame in 16 bits, so a message that would exceed them starts
    // a new frame.
    if (frame_.size() + entryHeaderSize + body.size() > maxFrame) {
        QueueFrame();
        body = PackBody(record);  // both use the same buffer
    }
    // With its header of 4 bytes, a body above 65531 bytes fits into no frame and becomes a packet
    // of its own. What was gathered before it has just been queued.
    if (entryHeaderSize + body.size() > maxFrame) return WritePacket(cmd, body);
    size_t at = frame_.size();
    frame_.resize(at + entryHeaderSize);
    QEND::wire::Store(&frame_[at], cmd);
    QEND::wire::Store(&frame_[at + 2], static_cast<uint16_t>(body.size()));
    frame_.insert(frame_.end(), body.begin(), body.end());
}

void Client::SendAlone(QEND::MsgId<void> cmd, const QEND::MsgData& record) {
    // Empties frame_ first, so that the message is alone in the next frame. WriteFrame sends such
    // a frame as a plain packet.
    QueueFrame();
    AppendToFrame(cmd, record);
    QueueFrame();
}

void Client::Flush() {
    // Closing waits until here because WritePacket can run inside a handler, which may still use
    // role and account.
    if (isOutputFull_) return Close("it does not read");
    if (world_.now >= nextBurstAt_ && !frame_.empty()) {
        QueueFrame();
        nextBurstAt_ = world_.now + common_.delivery.burstInterval;
    }
    if (!heldProfile_.frame.empty() && world_.now >= heldProfile_.until) {
        WriteFrame(heldProfile_.frame);
        heldProfile_.frame.clear();
    }
    WriteDueFrames();
}

void Client::QueueFrame() {
    if (frame_.empty()) return;
    const Delivery& delivery = common_.delivery;
    if (delivery.shuffled) {
        ShuffleMessages(frame_, world_.random);
        // Half the time the profile is held back for 2 seconds while he is on his way into a map, so that it may come
        // after the map.
        const bool delaysProfile =
            role && !role->hasLoadedMap && heldProfile_.frame.empty() && world_.random.Value() < 0.5f;
        if (delaysProfile) heldProfile_.until = world_.now + profileDelay;
        // While a profile is held back, later profile messages join it, so that none overtakes an
        // older one.
        if (delaysProfile || !heldProfile_.frame.empty()) {
            std::vector<uint8_t> profile = ExtractProfileMessages(frame_);
            heldProfile_.frame.insert(heldProfile_.frame.end(), profile.begin(), profile.end());
        }
    }
    // SendAlone or a full frame can queue between two bursts. If the next burst is due at 10.5, a
    // frame queued at 10.2 gets 10.5 as its burstAt.
    heldFrames_.push_back({world_.now, std::max(world_.now, nextBurstAt_), std::exchange(frame_, {})});
    WriteDueFrames();
}

void Client::WriteDueFrames() {
    const Delivery& delivery = common_.delivery;
    auto waits = [&](const HeldFrame& held) {
        return world_.now < (delivery.burstInterval > 0 ? held.burstAt : held.queuedAt) + delivery.delay;
    };
    // Stops at the first frame that still has to wait, so frames keep their order.
    for (; !heldFrames_.empty() && !waits(heldFrames_.front()); heldFrames_.pop_front())
        WriteFrame(heldFrames_.front().frame);
}

void Client::WriteFrame(std::span<const uint8_t> frame) {
    uint16_t count = 0;
    // Steps from header to header: bodies of 10 and 6 bytes make a frame of 24 bytes and a count
    // of 2.
    for (size_t at = 0; at < frame.size(); ++count)
        at += entryHeaderSize + QEND::wire::LoadAs<uint16_t>(&frame[at + 2]);
    if (count == 0) return;
    if (count == 1) return WritePacket(QEND::wire::LoadAs<int16_t>(frame.data()), frame.subspan(entryHeaderSize));
    common_.body.Reset();
    common_.body.WriteUInt16(static_cast<uint16_t>(frame.size()));
    common_.body.WriteUInt16(count);
    common_.body.WriteBytes(frame);
    WritePacket(NetMsgDef::S_FRAME_MSG, common_.body.Written());
}

// The result is valid only until the shared buffer is used again, by any connection. WriteFrame
// uses it too.
std::span<const uint8_t> Client::PackBody(const QEND::MsgData& body) {
    common_.body.Reset();
    body.pack(common_.body);
    return common_.body.Written();
}

void Client::WritePacket(int16_t cmd, std::span<const uint8_t> body) {
    if (!stream_ || isOutputFull_) return;
    common_.packet.clear();
    QEND::AppendServerPacket(common_.util, cmd, nextOutIndex_, body, common_.packet);
    nextOutIndex_ = QEND::PacketHeader::NextIndex(nextOutIndex_);
    // The library copies the bytes, so the packet buffer can be reused at once.
    bufferevent_write(stream_.get(), common_.packet.data(), common_.packet.size());
    // Once more than 8 MiB wait, further packets are dropped until Flush closes the connection.
    isOutputFull_ = evbuffer_get_length(bufferevent_get_output(stream_.get())) > maxUnread;
}

void Client::HandleArrivedMessages() {
    evbuffer* input = bufferevent_get_input(stream_.get());
    // Joins the input into one block, so that packets can be read in place.
    std::span<uint8_t> stream(evbuffer_pullup(input, -1), evbuffer_get_length(input));
    size_t handled = 0;
    try {
        while (size_t size = common_.received.Read(common_.util, stream.subspan(handled))) {
            handled += size;
            // Indexes must follow each other without a gap: if 5 is expected, 6 ends the
            // connection.
            if (common_.received.index != nextInIndex_)
                throw QEND::MsgError(
                    engine::Format("packet {0} came in the place of {1}", common_.received.index, nextInIndex_));
            nextInIndex_ = QEND::PacketHeader::NextIndex(nextInIndex_);
            isHandlingRequest_ = true;
            Handle(world_, *this, common_.received);
            isHandlingRequest_ = false;
            if (IsClosed()) return;  // and the memory of the input is gone
        }
    } catch (const std::exception& failure) {  // most often a MsgError; the library that calls this knows no exceptions
        return Close(failure.what());
    }
    // Removes complete packets only; the start of an unfinished one stays until the rest arrives.
    // It comes after the loop, which still reads this memory.
    evbuffer_drain(input, handled);
}

void Client::Close(const std::string& reason) {
    if (!stream_) return;
    engine::log::Info("server: " + peer_ + " closed: " + reason);
    DetachClient(world_, *this);
    stream_.reset();
}

}  // namespace sample
