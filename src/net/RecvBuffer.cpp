/*
 * Takes one packet from the front of the received bytes: checks its header, decrypts the body in
 * place and unpacks it if it is compressed. Read returns how many bytes the packet took, or 0
 * while it is incomplete. Sizes that can't be right end in a MsgError.
 */
#include "net/RecvBuffer.h"

#include "engine/codec/CodecError.h"
#include "engine/codec/Lz4.h"
#include "engine/text/Format.h"
#include "net/MsgError.h"

namespace QEND {

size_t RecvBuffer::Read(const PacketUtil& util, std::span<uint8_t> stream) {
    PacketHeader header;
    if (!HasWholePacket(stream, header)) return 0;
    std::span<uint8_t> bytes = stream.subspan(PacketHeader::Length, header.BodySize);
    // Changes the stream itself, so a packet must not be read twice. An incomplete one has
    // returned above, still unchanged.
    util.Decrypt(bytes);
    UnpackBody(header, bytes);
    cmd = header.CMD;
    return PacketHeader::Length + bytes.size();
}

bool RecvBuffer::HasWholePacket(std::span<const uint8_t> stream, PacketHeader& header) {
    if (stream.size() < PacketHeader::Length) return false;
    header = PacketHeader::Read(stream.data());
    // Checked as soon as the header is there. Otherwise a wrong size would keep the reader waiting
    // for bytes that never come.
    if (header.BodySize < 0 || header.BodySize > PacketHeader::MaxPacketSize - PacketHeader::Length)
        throw MsgError(engine::Format("a packet has a body of {0} bytes", header.BodySize));
    return stream.size() - PacketHeader::Length >= static_cast<size_t>(header.BodySize);
}

void RecvBuffer::UnpackBody(const PacketHeader& header, std::span<const uint8_t> decryptedBytes) {
    bool compressed = header.GetCompressType() == PacketHeader::Lz4 && !decryptedBytes.empty();
    size_t length = compressed ? header.GetUnCompressLength() : decryptedBytes.size();
    // A byte of an LZ4 block stands for at most 255 bytes, so a small packet can't make this reserve much memory.
    if (length > PacketHeader::MaxBodyLength || length / engine::Lz4MaxUnpackedPerByte > decryptedBytes.size())
        throw MsgError(engine::Format("a packet of {0} bytes has a message of {1}", decryptedBytes.size(), length));
    if (!compressed) {
        body = decryptedBytes;
        return;
    }
    data.resize(length);
    size_t decompressedLength = 0;
    try {
        decompressedLength = engine::DecompressLz4(decryptedBytes, data);
    } catch (const engine::CodecError& failure) {
        throw MsgError(engine::Format("a message cannot be decompressed: {0}", failure.what()));
    }
    // A shorter result would leave bytes at the end of `data` that aren't part of the message.
    if (decompressedLength != length)
        throw MsgError(engine::Format("a message has {0} bytes, not {1}", decompressedLength, length));
    body = data;
}

}  // namespace QEND
