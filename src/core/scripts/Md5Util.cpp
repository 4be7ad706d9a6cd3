/*
 * Computes MD5 digests as lower-case hexadecimal text, of a file's content or of a string.
 */
#include "core/scripts/Md5Util.h"

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/codec/Md5.h"
#include "engine/io/Files.h"

namespace QEND {

void Md5Util::Describe(engine::Type<Md5Util>& type) {
    type.Static(
            "GetFileHash", +[](GameFile path) { return GetFileHash(path); })
        .Statics<&Md5Util::MD5Encrypt>();
}

std::string Md5Util::GetFileHash(const std::string& filePath) {
    // Asks for the file first, so that a missing one gives an empty text, while a failure in
    // reading still reaches the caller.
    if (engine::files::Exists(filePath)) return engine::Md5::OfFile(filePath).LowerHex();
    log::Info("no such file: " + filePath);
    return {};
}

std::string Md5Util::MD5Encrypt(const std::string& strText) { return engine::Md5::Of(strText).LowerHex(); }

}  // namespace QEND
