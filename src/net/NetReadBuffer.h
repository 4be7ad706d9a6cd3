// Reads the little-endian values of one message body. Records unpack themselves from it; raw handlers and scripts read
// it value by value. A read beyond the end fails with MsgError and leaves the position as it is.
#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Record.h"
#include "net/LittleEndian.h"

namespace engine {
template <class T>
class Type;
}

namespace QEND {

class NetReadBuffer : public engine::Record {
public:
    static void Describe(engine::Type<NetReadBuffer>& type);

    // Returns the game's shared reader for received messages. Each call empties it.
    static NetReadBuffer& CacheBuff();

    NetReadBuffer() = default;
    explicit NetReadBuffer(std::span<const uint8_t> body) { Init(body); }

    // Reads from these bytes. They aren't copied, so the caller has to keep them.
    void Init(std::span<const uint8_t> body);
    void Reset() { Init({}); }

    int32_t Pos() const { return static_cast<int32_t>(position_ - begin_); }
    void SetPos(int32_t pos);
    int32_t MaxPos() const { return static_cast<int32_t>(end_ - begin_); }
    size_t Left() const { return static_cast<size_t>(end_ - position_); }

    int8_t ReadInt8() { return Read<int8_t>(); }
    uint8_t ReadUInt8() { return Read<uint8_t>(); }
    int16_t ReadInt16() { return Read<int16_t>(); }
    uint16_t ReadUInt16() { return Read<uint16_t>(); }
    int32_t ReadInt32() { return Read<int32_t>(); }
    uint32_t ReadUInt32() { return Read<uint32_t>(); }
    int64_t ReadInt64() { return Read<int64_t>(); }
    uint64_t ReadUInt64() { return Read<uint64_t>(); }
    float ReadFloat() { return Read<float>(); }
    double ReadDouble() { return Read<double>(); }

    // Reads a text. In a field of `width` bytes it ends at its first zero byte, if any. With a width of 0 or less, a
    // 16-bit length stands before the text and one unused byte after it.
    std::string ReadString(int32_t width);
    // Fills `to` with the next bytes.
    void ReadBytes(std::span<uint8_t> to) { FillBytes(to); }
    // Appends the next `length` bytes to `to`.
    void ReadBytes(std::vector<uint8_t>& to, int32_t length) { AppendBytes(to, length); }

    // Skips the next `size` bytes and returns their address.
    const uint8_t* Take(size_t size) {
        if (size > Left()) Fail(size);
        const uint8_t* taken = position_;
        position_ += size;
        return taken;
    }

private:
    // The functions for scripts, which have bytes as texts or lists.
    void InitFrom(const std::vector<uint8_t>& data, int32_t index, int32_t length);
    std::string Buff() const { return {begin_, end_}; }
    template <class Bytes>
    void FillBytes(Bytes& to) {
        std::copy_n(Take(to.size()), to.size(), to.begin());
    }
    template <class Bytes>
    void AppendBytes(Bytes& to, int32_t length) {
        if (length <= 0) return;
        const uint8_t* from = Take(length);
        to.insert(to.end(), from, from + length);
    }

    template <class T>
    T Read() {
        return wire::LoadAs<T>(Take(sizeof(T)));
    }
    [[noreturn]] void Fail(size_t size) const;

    const uint8_t* begin_ = nullptr;
    const uint8_t* position_ = nullptr;
    const uint8_t* end_ = nullptr;
    std::vector<uint8_t> scriptBytes_;  // the bytes of InitFrom
};

}  // namespace QEND
