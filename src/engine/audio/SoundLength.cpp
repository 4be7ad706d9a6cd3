/*
 * Tells the format of a sound file from its first bytes and works out the length from a few header
 * fields. WAV divides the bytes of sound by the bytes per second, OGG divides the last sample
 * position by the sample rate, and MP3 uses a frame count or else the file size and bit rate.
 * Numbers are read through LittleEndianNumber, which yields 0 beyond the end, so a file that is
 * cut short leads to a failed check rather than a read outside the text.
 */
#include "engine/audio/SoundLength.h"

#include <algorithm>
#include <cstdint>

namespace engine {
namespace {

// Reads a little-endian number of `size` bytes; 0 beyond the end of the file.
uint64_t LittleEndianNumber(std::string_view bytes, size_t at, size_t size) {
    uint64_t value = 0;
    if (at + size > bytes.size()) return 0;
    // Goes from the last byte to the first, so the bytes 0x34 0x12 give 0x1234.
    for (size_t i = size; i-- > 0;) value = value << 8 | static_cast<uint8_t>(bytes[at + i]);
    return value;
}

uint32_t BigEndianNumber(std::string_view bytes, size_t at) {
    return __builtin_bswap32(uint32_t(LittleEndianNumber(bytes, at, 4)));
}

// Walks through the chunks after the 12 bytes of the RIFF header. The "fmt " chunk has to come
// before "data", since it holds the divisor: 352800 bytes at 176400 per second last 2 seconds.
std::optional<double> WavLength(std::string_view fileBytes) {
    uint64_t bytesPerSecond = 0;
    for (size_t at = 12; at + 8 <= fileBytes.size();) {
        std::string_view kind = fileBytes.substr(at, 4);
        uint64_t size = LittleEndianNumber(fileBytes, at + 4, 4);
        at += 8;
        if (kind == "fmt ") bytesPerSecond = LittleEndianNumber(fileBytes, at + 8, 4);
        // If a recording was broken off, the size in its header may lie beyond the end of the file.
        if (kind == "data" && bytesPerSecond > 0)
            return double(std::min<uint64_t>(size, fileBytes.size() - at)) / double(bytesPerSecond);
        // Chunks begin at even offsets, so one of 5 bytes takes up 6.
        at += size + (size & 1);
    }
    return std::nullopt;
}

std::optional<double> OggLength(std::string_view fileBytes) {
    constexpr size_t pageHeader = 27;
    if (fileBytes.size() < pageHeader) return std::nullopt;
    // Byte 26 counts the one-byte entries that follow the page header, and the first packet starts
    // behind them: at 28 if there is one entry.
    std::string_view head =
        fileBytes.substr(std::min(fileBytes.size(), pageHeader + static_cast<uint8_t>(fileBytes[26])));
    uint64_t rate = 0, skipped = 0;
    if (head.starts_with("\x01vorbis")) rate = LittleEndianNumber(head, 12, 4);
    // Opus counts positions at 48000 per second whatever the recording's rate was. The skipped
    // samples are counted but not heard: 480312 with 312 skipped last 10 seconds.
    if (head.starts_with("OpusHead")) rate = 48000, skipped = LittleEndianNumber(head, 10, 2);
    if (rate == 0) return std::nullopt;
    // The last page on which a packet ends has the number of samples up to there.
    for (size_t at = fileBytes.size(); (at = fileBytes.rfind("OggS", at)) != std::string_view::npos; --at) {
        // All bits set means that no packet ends on this page, so the search goes on towards the
        // front.
        uint64_t samples = LittleEndianNumber(fileBytes, at + 6, 8);
        if (at + pageHeader <= fileBytes.size() && samples != ~uint64_t{0})
            return double(samples - std::min(samples, skipped)) / double(rate);
        // Without this, --at would wrap around at 0 and the search would start again from the end.
        if (at == 0) break;
    }
    return std::nullopt;
}

struct Mp3Frame {
    uint32_t bitsPerSecond, samplesPerSecond, samples;
    size_t sideBytes;  // between the header and the first data
};

// Accepts only Layer III with a listed bit rate and sample rate. The header 0xFFFB9064 gives
// version 3, bits 9 and rate 0: 128000 bits and 44100 samples per second, 1152 samples, 32 side
// bytes.
std::optional<Mp3Frame> ReadMp3Frame(std::string_view fileBytes, size_t at) {
    constexpr uint16_t kilobits[2][15] = {{0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320},
                                          {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160}};
    constexpr uint32_t rates[] = {44100, 48000, 32000};
    uint32_t header = BigEndianNumber(fileBytes, at);
    uint32_t version = header >> 19 & 3, layer = header >> 17 & 3, bits = header >> 12 & 15, rate = header >> 10 & 3;
    if (header >> 21 != 0x7FF || version == 1 || layer != 1 || bits == 0 || bits == 15 || rate == 3)
        return std::nullopt;
    bool first = version == 3, mono = (header >> 6 & 3) == 3;
    size_t sideBytes = first ? (mono ? 17 : 32) : (mono ? 9 : 17);
    return Mp3Frame{kilobits[!first][bits] * 1000u,
                    rates[rate] >> (first          ? 0
                                    : version == 2 ? 1
                                                   : 2),
                    first ? 1152u : 576u, sideBytes};
}

std::optional<double> Mp3Length(std::string_view fileBytes) {
    size_t at = 0;
    if (fileBytes.starts_with("ID3") && fileBytes.size() > 10) {
        size_t size = 0;
        // The tag's size has 7 bits in each byte, so 0, 0, 2, 1 means 2 * 128 + 1 = 257, and the
        // first frame is looked for at 267.
        for (size_t i = 6; i < 10; ++i) size = size << 7 | (fileBytes[i] & 0x7F);
        at = 10 + size;
    }
    auto frame = ReadMp3Frame(fileBytes, at);
    if (!frame) return std::nullopt;
    // If the bit rate changes, the first frame holds the number of frames.
    size_t info = at + 4 + frame->sideBytes;
    std::string_view mark = fileBytes.substr(std::min(info, fileBytes.size()), 4);
    // The lowest flag tells whether the frame count is there. 1000 frames of 1152 samples at 44100
    // per second last about 26.1 seconds.
    if ((mark == "Xing" || mark == "Info") && (BigEndianNumber(fileBytes, info + 4) & 1))
        return double(BigEndianNumber(fileBytes, info + 8)) * frame->samples / frame->samplesPerSecond;
    // Takes the first frame's bit rate for the whole rest of the file: 160000 bytes at 128000 bits
    // per second last 10 seconds.
    return double(fileBytes.size() - at) * 8 / frame->bitsPerSecond;
}

}  // namespace

// MP3 comes last because it has no fixed mark at its start; ReadMp3Frame turns down anything else
// whose header does not fit.
std::optional<double> SoundLength(std::string_view fileBytes) {
    if (fileBytes.starts_with("RIFF") && fileBytes.substr(std::min<size_t>(8, fileBytes.size()), 4) == "WAVE")
        return WavLength(fileBytes);
    if (fileBytes.starts_with("OggS")) return OggLength(fileBytes);
    return Mp3Length(fileBytes);
}

}  // namespace engine
