// MD5 digests in lower-case digits, as the lists of downloads give them.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class Md5Util {
public:
    static void Describe(engine::Type<Md5Util>& type);

    // Returns the MD5 of a file; empty, with a line in the log, when it is missing. Fails when it can't be read.
    static std::string GetFileHash(const std::string& filePath);
    // Returns the MD5 of a text.
    static std::string MD5Encrypt(const std::string& strText);
};

}  // namespace QEND
