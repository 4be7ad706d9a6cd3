#include "engine/audio/AudioClip.h"

#include <stdexcept>

#include "engine/audio/SoundLength.h"

namespace engine {

void AudioClip::Describe(Type<AudioClip>& type) { type.Base<Asset>().Property("length", &AudioClip::Length); }

AudioClip::AudioClip(std::string file) : file_(std::move(file)) {
    auto length = SoundLength(file_);
    if (!length) throw std::runtime_error("neither a WAV nor an OGG nor an MP3 sound");
    length_ = *length;
}

void AudioClip::Release() {
    std::string().swap(file_);
    Asset::Release();
}

}  // namespace engine
