/*
 * Packs and unpacks LZMA, bzip2 and gzip data piece by piece, so that files need not fit into
 * memory. Compress and Decompress choose the function for the format, which sets up the library's
 * stream and passes a step to Run. Run moves the data from source to target, keeps to the limit
 * and notices input that ends too early. Owned frees the library's memory on every way out, also
 * when a source or target throws. The variants for byte arrays and files only wrap these as
 * sources and targets.
 */
#include "engine/codec/Compression.h"

#include <bzlib.h>
#include <lzma.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <limits>

#include "engine/codec/CodecError.h"
#include "engine/io/File.h"

namespace engine {
namespace {

constexpr size_t BufferSize = 64 * 1024;

// Runs one coder of any of the libraries, whose stream structures work alike. `step(last)` runs the coder once and
// returns whether it is done; `last` is true when no more input will come.
template <class Stream, class Step>
void Run(Stream& stream, const ByteSource& from, const ByteTarget& to, uint64_t limit, Step step) {
    std::vector<uint8_t> input(BufferSize), output(BufferSize);
    bool last = false;
    for (bool done = false; !done;) {
        // Reads only when the coder has used up its input, and never again after the source has
        // returned 0. So a step without `last` always has input, at least until it is used up
        // within that step.
        if (stream.avail_in == 0 && !last) {
            size_t count = from(input);
            last = count == 0;
            stream.next_in = reinterpret_cast<decltype(stream.next_in)>(input.data());
            stream.avail_in = static_cast<decltype(stream.avail_in)>(count);
        }
        size_t waiting = stream.avail_in;
        stream.next_out = reinterpret_cast<decltype(stream.next_out)>(output.data());
        stream.avail_out = BufferSize;
        done = step(last);
        size_t written = BufferSize - stream.avail_out;
        // Without new input, a step that neither wrote nor consumed anything would repeat forever.
        if (!done && last && written == 0 && stream.avail_in == waiting) throw CodecError("the packed data ends early");
        // Checked before the target sees the piece, so it never gets more than the limit: with a
        // limit of 10, a piece of 8 bytes leaves 2, and a next piece of 3 throws.
        if (written > limit) throw CodecError("the packed data holds more than allowed");
        limit -= written;
        if (written > 0) to({output.data(), written});
    }
}

void ThrowUnless(bool fine) {
    if (!fine) throw CodecError("damaged packed data");
}

// A library's stream structure, which `End` frees in the destructor.
template <class Stream, auto End>
struct Owned : Stream {
    // Sets all fields to zero, as the libraries expect before their init functions; null
    // allocators select the default ones.
    Owned() : Stream() {}
    // Two copies would free the same memory.
    Owned(const Owned&) = delete;
    Owned& operator=(const Owned&) = delete;
    ~Owned() { End(this); }
};

constexpr uint64_t Endless = std::numeric_limits<uint64_t>::max();

// The properties of an LZMA stream as its header holds them: one byte of three numbers, the dictionary size and the
// length of the content, where all ones mean that an end marker follows.
struct LzmaHeader {
    std::array<uint8_t, 13> bytes{};

    // The lowest byte comes first: 00 00 40 00 is 0x400000, the 4 MiB dictionary that PackLzma
    // uses.
    uint64_t Number(size_t offset, size_t size) const {
        uint64_t value = 0;
        for (size_t i = 0; i < size; ++i) value |= uint64_t{bytes[offset + i]} << (8 * i);
        return value;
    }
    void SetNumber(size_t offset, size_t size, uint64_t value) {
        for (size_t i = 0; i < size; ++i) bytes[offset + i] = static_cast<uint8_t>(value >> (8 * i));
    }
};

void PackLzma(const ByteSource& from, uint64_t length, const ByteTarget& to) {
    lzma_options_lzma options{};
    options.dict_size = 1 << 22;
    options.lc = 3;
    options.lp = 0;
    options.pb = 2;
    options.mode = LZMA_MODE_NORMAL;
    options.nice_len = 32;
    options.mf = LZMA_MF_BT4;
    // LZMA1EXT leaves out the end marker.
    lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    Owned<lzma_stream, lzma_end> stream;
    ThrowUnless(lzma_raw_encoder(&stream, filters) == LZMA_OK);

    LzmaHeader header;
    // Gives (2 * 5 + 0) * 9 + 3 = 93. UnpackLzma takes it apart again: 93 % 9 = 3, 93 / 9 % 5 = 0
    // and 93 / 45 = 2.
    header.bytes[0] = static_cast<uint8_t>((options.pb * 5 + options.lp) * 9 + options.lc);
    header.SetNumber(1, 4, options.dict_size);
    // Without an end marker, the reader finds the end only by this length, which is written before
    // any data.
    header.SetNumber(5, 8, length);
    to(header.bytes);
    Run(stream, from, to, Endless, [&](bool last) {
        lzma_ret result = lzma_code(&stream, last ? LZMA_FINISH : LZMA_RUN);
        ThrowUnless(result == LZMA_OK || result == LZMA_STREAM_END);
        return result == LZMA_STREAM_END;
    });
    // The header is already out and can't be corrected, so a source with more or fewer bytes than
    // announced has to fail.
    if (stream.total_in != length) throw CodecError("the data changed its length while it was packed");
}

void UnpackLzma(const ByteSource& from, const ByteTarget& to, uint64_t limit) {
    LzmaHeader header;
    // Collects the header even if the source delivers it in several pieces.
    for (std::span<uint8_t> rest = header.bytes; !rest.empty();) {
        size_t count = from(rest);
        if (count == 0 && rest.size() == header.bytes.size()) return;  // an empty input unpacks to nothing
        if (count == 0) throw CodecError("the packed data ends early");
        rest = rest.subspan(count);
    }
    uint64_t contentLeft = header.Number(5, 8);
    // An announced length above the limit fails before anything is unpacked. For an unknown
    // length, Run does the counting.
    if (contentLeft != Endless && contentLeft > limit) throw CodecError("the packed data holds more than allowed");

    lzma_options_lzma options{};
    uint8_t properties = header.bytes[0];
    // The largest valid value is (4 * 5 + 4) * 9 + 8 = 224.
    ThrowUnless(properties < 225);
    options.lc = properties % 9;
    options.lp = properties / 9 % 5;
    options.pb = properties / 45;
    // No data refers further back than to its start, so the dictionary needs no more memory than that, whatever the
    // header says.
    options.dict_size = static_cast<uint32_t>(std::min({header.Number(1, 4), contentLeft, limit}));
    lzma_filter filters[] = {{LZMA_FILTER_LZMA1, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    Owned<lzma_stream, lzma_end> stream;
    ThrowUnless(lzma_raw_decoder(&stream, filters) == LZMA_OK);
    // Comes after the checks, so a damaged properties byte is noticed even for empty content.
    if (contentLeft == 0) return;

    Run(stream, from, to, limit, [&](bool) {
        // Gives the library no more room than there is content left, so that it stops behind the last byte.
        size_t room = static_cast<size_t>(std::min<uint64_t>(stream.avail_out, contentLeft));
        // Run works out what was written from avail_out, so the hidden part is added back after
        // the call. With 10 bytes left and 65536 free, the library sees 10; when it has filled
        // them, avail_out is 65526 and Run counts 10.
        size_t hiddenRoom = stream.avail_out - room;
        stream.avail_out = room;
        lzma_ret result = lzma_code(&stream, LZMA_RUN);
        bool marker = result == LZMA_STREAM_END;
        // LZMA_BUF_ERROR only says that no progress was possible. Run decides whether the input
        // has ended early.
        ThrowUnless(result == LZMA_OK || result == LZMA_BUF_ERROR || marker);
        // An unknown length must keep its special value, or the checks below would take it for a
        // real one.
        if (contentLeft != Endless) contentLeft -= room - stream.avail_out;
        stream.avail_out += hiddenRoom;
        // A marker before the announced length is reached means damage.
        ThrowUnless(!marker || contentLeft == 0 || contentLeft == Endless);
        return marker || contentLeft == 0;
    });
}

void PackBZip2(const ByteSource& from, const ByteTarget& to) {
    Owned<bz_stream, BZ2_bzCompressEnd> stream;
    // 9 selects the largest blocks, of 900 kB; the zeros stand for no messages and the default
    // work factor.
    ThrowUnless(BZ2_bzCompressInit(&stream, 9, 0, 0) == BZ_OK);
    Run(stream, from, to, Endless, [&](bool last) {
        int result = BZ2_bzCompress(&stream, last ? BZ_FINISH : BZ_RUN);
        // Errors are negative. bzlib also reports one for BZ_RUN without progress, which can't
        // happen here because Run asks for it only while there is input.
        ThrowUnless(result >= 0);
        return result == BZ_STREAM_END;
    });
}

void UnpackBZip2(const ByteSource& from, const ByteTarget& to, uint64_t limit) {
    Owned<bz_stream, BZ2_bzDecompressEnd> stream;
    ThrowUnless(BZ2_bzDecompressInit(&stream, 0, 0) == BZ_OK);
    Run(stream, from, to, limit, [&](bool) {
        int result = BZ2_bzDecompress(&stream);
        ThrowUnless(result >= 0);
        // Done at the end of the first stream; what follows it is not unpacked.
        return result == BZ_STREAM_END;
    });
}

// Makes zlib use gzip files instead of its own format.
constexpr int GZipWindow = MAX_WBITS + 16;

void PackGZip(const ByteSource& from, const ByteTarget& to) {
    Owned<z_stream, deflateEnd> stream;
    ThrowUnless(deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZipWindow, 8, Z_DEFAULT_STRATEGY) == Z_OK);
    Run(stream, from, to, Endless, [&](bool last) {
        int result = deflate(&stream, last ? Z_FINISH : Z_NO_FLUSH);
        // Z_BUF_ERROR is negative too, but only means that there was nothing to do.
        ThrowUnless(result >= 0 || result == Z_BUF_ERROR);
        return result == Z_STREAM_END;
    });
}

void UnpackGZip(const ByteSource& from, const ByteTarget& to, uint64_t limit) {
    Owned<z_stream, inflateEnd> stream;
    ThrowUnless(inflateInit2(&stream, GZipWindow) == Z_OK);
    // True after the end of one part, until the next byte shows whether another part follows.
    bool betweenParts = false;
    Run(stream, from, to, limit, [&](bool last) {
        if (betweenParts) {
            // With no byte at hand, this returns false so that Run reads on, or true if the input
            // is at its end.
            if (stream.avail_in == 0) return last;
            constexpr uint8_t firstOfPart = 0x1F;
            if (*stream.next_in != firstOfPart) return true;  // padding behind the last part
            // Starts the next part with the same settings; its content is appended to that of the
            // parts before.
            ThrowUnless(inflateReset(&stream) == Z_OK);
        }
        int result = inflate(&stream, Z_NO_FLUSH);
        ThrowUnless(result == Z_OK || result == Z_STREAM_END || result == Z_BUF_ERROR);
        betweenParts = result == Z_STREAM_END;
        return betweenParts && last && stream.avail_in == 0;
    });
}

ByteSource SourceOf(std::span<const uint8_t> bytes) {
    // The lambda has its own span, which shrinks with each call until it returns 0. The bytes
    // themselves are not copied and must outlive the source.
    return [bytes](std::span<uint8_t> buffer) mutable {
        size_t count = std::min(bytes.size(), buffer.size());
        std::copy_n(bytes.begin(), count, buffer.begin());
        bytes = bytes.subspan(count);
        return count;
    };
}

ByteSource SourceOf(File& file) {
    return [&file](std::span<uint8_t> buffer) { return file.Read(buffer); };
}

ByteTarget TargetOf(std::vector<uint8_t>& result) {
    return [&result](std::span<const uint8_t> bytes) { result.insert(result.end(), bytes.begin(), bytes.end()); };
}

ByteTarget TargetOf(File& file) {
    return [&file](std::span<const uint8_t> bytes) { file.Write(bytes); };
}

}  // namespace

// Only LZMA needs `length`, for its header.
void Compress(CompressionFormat format, const ByteSource& from, uint64_t length, const ByteTarget& to) {
    switch (format) {
        case CompressionFormat::Lzma:
            return PackLzma(from, length, to);
        case CompressionFormat::BZip2:
            return PackBZip2(from, to);
        case CompressionFormat::GZip:
            return PackGZip(from, to);
    }
}

void Decompress(CompressionFormat format, const ByteSource& from, const ByteTarget& to, uint64_t limit) {
    switch (format) {
        case CompressionFormat::Lzma:
            return UnpackLzma(from, to, limit);
        case CompressionFormat::BZip2:
            return UnpackBZip2(from, to, limit);
        case CompressionFormat::GZip:
            return UnpackGZip(from, to, limit);
    }
}

std::vector<uint8_t> Compress(CompressionFormat format, std::span<const uint8_t> bytes) {
    std::vector<uint8_t> result;
    Compress(format, SourceOf(bytes), bytes.size(), TargetOf(result));
    return result;
}

std::vector<uint8_t> Decompress(CompressionFormat format, std::span<const uint8_t> bytes, uint64_t limit) {
    std::vector<uint8_t> result;
    Decompress(format, SourceOf(bytes), TargetOf(result), limit);
    return result;
}

void CompressFile(CompressionFormat format, const std::string& from, const std::string& to) {
    // Opened in this order, so that an unreadable input leaves an existing output file as it was.
    File input(from, File::Mode::Read), output(to, File::Mode::Write);
    Compress(format, SourceOf(input), static_cast<uint64_t>(input.Length()), TargetOf(output));
    output.Close();
}

void DecompressFile(CompressionFormat format, const std::string& from, const std::string& to, uint64_t limit,
                    const std::stop_token& stop) {
    File input(from, File::Mode::Read), output(to, File::Mode::Write);
    auto write = [&](std::span<const uint8_t> bytes) {
        // Asked before each piece of at most 64 KiB is written. Callers see a stop as a
        // CodecError, like damaged data.
        if (stop.stop_requested()) throw CodecError("stopped");
        output.Write(bytes);
    };
    Decompress(format, SourceOf(input), write, limit);
    output.Close();
}

}  // namespace engine
