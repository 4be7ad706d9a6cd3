/*
 * Hashes text with MD5 for scripts, and decodes Chinese bytes after logging them in hexadecimal.
 */
#include "net/NetCommon.h"

#include "core/Log.h"
#include "engine/codec/Md5.h"
#include "engine/text/Encoding.h"

namespace QEND {

void NetCommon::Describe(engine::Type<NetCommon>& type) {
    type.Statics<&NetCommon::GetMd5Hash, &NetCommon::GBK2UTF8, &NetCommon::UTF82GBK>();
}

std::string NetCommon::GetMd5Hash(std::string_view input) { return engine::Md5::Of(input).LowerHex(); }

std::string NetCommon::GBK2UTF8(std::string_view input) {
    std::string shown = "temp:";
    // Each byte gives two digits, the high half first: 0xB0 is logged as B0.
    for (unsigned char byte : input)
        shown.append(1, "0123456789ABCDEF"[byte >> 4]).append(1, "0123456789ABCDEF"[byte & 15]);
    log::Info(shown);
    // GB18030 extends GB2312, so bytes in the older encoding decode too.
    return engine::DecodeGb18030(engine::BytesOf(input));
}

}  // namespace QEND
