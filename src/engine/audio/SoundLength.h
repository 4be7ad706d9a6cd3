// Reads how long a sound file plays from its headers, without decoding it.
#pragma once

#include <optional>
#include <string_view>

namespace engine {

// Returns seconds; none if the file is neither WAV nor OGG (Vorbis, Opus) nor MP3.
std::optional<double> SoundLength(std::string_view fileBytes);

}  // namespace engine
