/*
 * Hands the work to the engine's codecs, in BZip2 or GZip. Texts travel as Base64 and come back as
 * valid UTF-8, while the file functions differ just in format and direction. TryAndLogFailure
 * turns exceptions into a result for both forms of DecompressFileGz.
 */
#include "update/ZipMgr.h"

#include <array>

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/codec/Base64.h"
#include "engine/io/File.h"
#include "engine/text/Encoding.h"

namespace QEND {
namespace {

// Catches what derives from std::exception; anything else passes through.
bool TryAndLogFailure(const std::function<void()>& work) {
    try {
        work();
        return true;
    } catch (const std::exception& failure) {
        log::Info(failure.what());
        return false;
    }
}

}  // namespace

// DecompressFileGz is described twice under one name, for a file and for bytes.
void ZipMgr::Describe(engine::Type<ZipMgr>& type) {
    type.Statics<&ZipMgr::Compress, &ZipMgr::Decompress>()
        .Static(
            "CompressFileBzip", +[](GameFile from, GameFile to) { CompressFileBzip(from, to); })
        .Static(
            "DecompressFileBzip", +[](GameFile from, GameFile to) { DecompressFileBzip(from, to); })
        .Static(
            "CompressFileGz", +[](GameFile from, GameFile to) { CompressFileGz(from, to); })
        .Static(
            "DecompressFileGz", +[](GameFile from, GameFile to) { return DecompressFileGz(from, to); })
        .Static(
            "DecompressFileGz",
            +[](const std::vector<uint8_t>& bytes, GameFile to) { return DecompressFileGz(bytes, to); });
}

std::string ZipMgr::Compress(const std::string& text) {
    return engine::EncodeBase64(engine::Compress(engine::CompressionFormat::BZip2, engine::BytesOf(text)));
}

std::string ZipMgr::Decompress(const std::string& packed) {
    // Undoes Compress from the inside out: Base64, then BZip2. The bytes may be no proper text, so
    // they are made valid UTF-8.
    std::string text =
        engine::ToValidUtf8(engine::Decompress(engine::CompressionFormat::BZip2, engine::DecodeBase64(packed)));
    // A text packed with a byte order mark comes back without it.
    return std::string(engine::WithoutByteOrderMark(text));
}

void ZipMgr::CopyStream(const engine::ByteSource& from, const engine::ByteTarget& to) {
    // Ends when the source returns 0. If it fills each piece, 10000 bytes go as 4096, 4096 and
    // 1808; first(count) keeps old bytes out of the last piece.
    std::array<uint8_t, 4096> piece;
    while (size_t count = from(piece)) to(std::span(piece).first(count));
}

void ZipMgr::CompressFileBzip(const std::string& from, const std::string& to) {
    engine::CompressFile(engine::CompressionFormat::BZip2, from, to);
}

void ZipMgr::DecompressFileBzip(const std::string& from, const std::string& to) {
    engine::DecompressFile(engine::CompressionFormat::BZip2, from, to);
}

void ZipMgr::CompressFileGz(const std::string& from, const std::string& to) {
    engine::CompressFile(engine::CompressionFormat::GZip, from, to);
}

bool ZipMgr::DecompressFileGz(const std::string& from, const std::string& to) {
    return TryAndLogFailure([&] { engine::DecompressFile(engine::CompressionFormat::GZip, from, to); });
}

bool ZipMgr::DecompressFileGz(std::span<const uint8_t> bytes, const std::string& to) {
    return TryAndLogFailure([&] {
        // Opened before unpacking, so bad input is noticed when the target is already open for
        // writing.
        engine::File file(to, engine::File::Mode::Write);
        std::vector<uint8_t> content = engine::Decompress(engine::CompressionFormat::GZip, bytes);
        file.Write(content);
        // Closed within the guarded work, so an exception on closing also gives false.
        file.Close();
    });
}

}  // namespace QEND
