// Writes the little-endian values of one message body into an array that never grows. A write that doesn't fit fails
// with MsgError and changes nothing.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Record.h"
#include "net/LittleEndian.h"

namespace engine {
template <class T>
class Type;
}

namespace QEND {

class NetWriteBuffer : public engine::Record {
public:
    static void Describe(engine::Type<NetWriteBuffer>& type);

    // Returns the game's shared writer for requests. Each call sets it back to the start.
    static NetWriteBuffer& CacheBuff();

    // The default is enough for all requests of the client. A server may need more for its answers.
    explicit NetWriteBuffer(size_t capacity = 5120) : buff_(capacity) {}

    void Reset() { pos_ = 0; }
    // Returns the whole array. Only its first `Length` bytes are the message.
    std::span<const uint8_t> Data() const { return buff_; }
    int32_t Length() const { return static_cast<int32_t>(pos_); }
    std::span<const uint8_t> Written() const { return Data().first(pos_); }
    // Sets the place of the next value, which is also the message's end. So one can go back, write a count that is
    // known only now, and go on behind the rest.
    void SetPos(int32_t pos);

    void WriteInt8(int8_t value) { Write(value); }
    void WriteUInt8(uint8_t value) { Write(value); }
    void WriteInt16(int16_t value) { Write(value); }
    void WriteUInt16(uint16_t value) { Write(value); }
    void WriteInt32(int32_t value) { Write(value); }
    void WriteUInt32(uint32_t value) { Write(value); }
    void WriteInt64(int64_t value) { Write(value); }
    void WriteUInt64(uint64_t value) { Write(value); }
    void WriteFloat(float value) { Write(value); }
    void WriteDouble(double value) { Write(value); }

    // Writes a text. A field of `width` bytes cuts a longer text and fills a shorter one up with zero bytes. With a
    // width of 0 or less, a 16-bit length stands before the text, and the byte after the text is skipped.
    void WriteString(std::string_view text, int32_t width);
    void WriteBytes(std::span<const uint8_t> bytes);

    // Adds `size` bytes to the message, and returns their address for writing.
    uint8_t* Take(size_t size) {
        if (size > buff_.size() - pos_) Fail(size);
        uint8_t* start = buff_.data() + pos_;
        pos_ += size;
        return start;
    }

private:
    // The functions for scripts, which have bytes as texts or lists.
    void WriteBytesForScripts(const std::vector<uint8_t>& bytes) { WriteBytes(bytes); }
    std::string Buff() const { return {buff_.begin(), buff_.end()}; }

    template <class T>
    void Write(T value) {
        wire::Store(Take(sizeof(T)), value);
    }
    [[noreturn]] void Fail(size_t size) const;

    std::vector<uint8_t> buff_;
    size_t pos_ = 0;
};

}  // namespace QEND
