// MD5 digests in lower-case digits, as the lists of downloads give them.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class Md5Util {
public:
    static void Describe(engine::Type<Md5Util>& type);

    // Empty, with a line in the log, for a missing file; fails for one that cannot be read.
    static std::string GetFileHash(const std::string& filePath);
    static std::string MD5Encrypt(const std::string& strText);
};

}  // namespace QEND
