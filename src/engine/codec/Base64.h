// Base64 with the standard alphabet, "=" at the end and no line breaks.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::string EncodeBase64(std::span<const uint8_t> bytes);
// Passes over white space. Throws CodecError for anything else that is not Base64.
std::vector<uint8_t> DecodeBase64(std::string_view text);

}  // namespace engine
