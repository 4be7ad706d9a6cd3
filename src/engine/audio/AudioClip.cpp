/*
 * Keeps an encoded sound together with its length, which is worked out once on construction; a
 * file whose length cannot be found makes no clip.
 */
#include "engine/audio/AudioClip.h"

#include <stdexcept>

#include "engine/assets/AssetReader.h"
#include "engine/audio/SoundLength.h"

namespace engine {

void AudioClip::Describe(Type<AudioClip>& type) { type.Base<Asset>().Property("length", &AudioClip::Length); }

void AudioClip::AddReaders(AssetReaders& readers) {
    for (const char* extension : {".wav", ".ogg", ".mp3"}) {
        readers.Add(
            extension, [](const AssetSource& source) { return New<AudioClip>(std::string(source.bytes)); },
            AssetReaders::ReaderThread::AnyThread);
    }
}

AudioClip::AudioClip(std::string fileBytes) : fileBytes_(std::move(fileBytes)) {
    auto length = SoundLength(fileBytes_);
    if (!length) throw std::runtime_error("neither a WAV nor an OGG nor an MP3 sound");
    length_ = *length;
}

void AudioClip::Release() {
    // Swapping with a temporary gives the memory back, where clear() could keep it. The length
    // stays known.
    std::string().swap(fileBytes_);
    Asset::Release();
}

}  // namespace engine
