// Base64 with the standard alphabet, "=" at the end and no line breaks.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::string EncodeBase64(std::span<const uint8_t> bytes);
// White space does not count; anything else that is no Base64 throws CodecError.
std::vector<uint8_t> DecodeBase64(std::string_view text);

}  // namespace engine
