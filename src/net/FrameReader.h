// Walks through the messages that S_FRAME_MSG carries in one body.
#pragma once

#include "net/NetReadBuffer.h"

namespace QEND {

class FrameReader {
public:
    explicit FrameReader(std::span<const uint8_t> frame) : reader_(frame) {
        reader_.ReadUInt16();  // skips the length of the rest, which the packet has, too
        messagesLeft_ = reader_.ReadInt16();
    }

    int16_t cmd = 0;
    std::span<const uint8_t> body;

    // Reads the next message; false after the last one. Fails with MsgError when the message is longer than the frame.
    bool ReadNextMessage() {
        if (messagesLeft_ <= 0) return false;
        --messagesLeft_;
        cmd = reader_.ReadInt16();
        size_t length = reader_.ReadUInt16();
        body = {reader_.Take(length), length};
        return true;
    }

private:
    NetReadBuffer reader_;
    int16_t messagesLeft_;
};

}  // namespace QEND
