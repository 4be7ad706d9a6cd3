// Packed texts and files, for scripts. Whatever cannot be done throws, except for DecompressFileGz.
#pragma once

#include <span>
#include <string>

#include "engine/codec/Compression.h"
#include "engine/type/Type.h"

namespace QEND {

class ZipMgr {
public:
    static void Describe(engine::Type<ZipMgr>& type);

    // A text, packed with BZip2 and written in Base64, and back.
    static std::string Compress(const std::string& text);
    static std::string Decompress(const std::string& packed);

    static void CopyStream(const engine::ByteSource& from, const engine::ByteTarget& to);
    static void CompressFileBzip(const std::string& from, const std::string& to);
    static void DecompressFileBzip(const std::string& from, const std::string& to);
    static void CompressFileGz(const std::string& from, const std::string& to);
    // False, with the reason in the log, when it fails; the output may then hold a part. From a file or from memory.
    [[nodiscard]] static bool DecompressFileGz(const std::string& from, const std::string& to);
    [[nodiscard]] static bool DecompressFileGz(std::span<const uint8_t> bytes, const std::string& to);
};

}  // namespace QEND
