// Packs and unpacks texts and files, for scripts. All functions throw after a failure, except for DecompressFileGz.
#pragma once

#include <span>
#include <string>

#include "engine/codec/Compression.h"
#include "engine/type/Type.h"

namespace QEND {

class ZipMgr {
public:
    static void Describe(engine::Type<ZipMgr>& type);

    // Pack a text with BZip2 and write it in Base64, and back.
    static std::string Compress(const std::string& text);
    static std::string Decompress(const std::string& packed);

    static void CopyStream(const engine::ByteSource& from, const engine::ByteTarget& to);
    static void CompressFileBzip(const std::string& from, const std::string& to);
    static void DecompressFileBzip(const std::string& from, const std::string& to);
    static void CompressFileGz(const std::string& from, const std::string& to);
    // Unpack a file, or bytes from memory. Return false after a failure, with the reason in the log; the output may
    // then hold a part.
    [[nodiscard]] static bool DecompressFileGz(const std::string& from, const std::string& to);
    [[nodiscard]] static bool DecompressFileGz(std::span<const uint8_t> bytes, const std::string& to);
};

}  // namespace QEND
