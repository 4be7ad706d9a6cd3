// MD5 digests in upper-case digits.
#pragma once

#include <string>
#include <vector>

#include "engine/type/Type.h"

namespace Bundle {

struct Md5Tool {
    static void Describe(engine::Type<Md5Tool>& type);

    // Returns the digest of the text in ASCII, where every other character is a "?".
    static std::string Md5Sum(const std::string& text);
    static std::string Md5Sum(const std::vector<uint8_t>& bytes);
};

}  // namespace Bundle
