// The form in which the content packer writes JSON files: the same values, read without parsing. Json::ParseContentFile
// takes both.
#pragma once

#include <string>
#include <string_view>

#include "engine/text/Json.h"

namespace engine {

std::string PackJson(const Json& json);

bool IsPackedJson(std::string_view bytes);
// Throws CodecError when the bytes are damaged.
Json UnpackJson(std::string_view bytes);

}  // namespace engine
