// One packet on its way from the client to the server. The client keeps a few of these and uses them again.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "core/CacheObject.h"
#include "net/PacketUtil.h"

namespace QEND {

class SendBuffer : public CacheObject {
public:
    static constexpr int32_t HeaderSize = 4;            // the id and the index, which travel scrambled
    static constexpr int32_t COMPRESS_THRESHOLD = 128;  // longer bodies are compressed

    void OnUse(const engine::Value&) override { sendlen_ = 0; }

    // Builds the whole packet. Fails with MsgError when it would be longer than the buffer.
    void Init(const PacketUtil& util, int16_t cmd, int16_t index, std::span<const uint8_t> body);

    std::span<const uint8_t> Packet() const { return std::span(msg_).first(sendlen_); }

private:
    std::array<uint8_t, 4096> msg_;
    size_t sendlen_ = 0;
};

}  // namespace QEND
