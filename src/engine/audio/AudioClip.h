// A sound from a WAV, OGG or MP3 file. The file stays as it is until a window plays it; the game knows its length.
#pragma once

#include "engine/assets/Asset.h"

namespace engine {

class AssetReaders;

class AudioClip : public Asset {
public:
    static void Describe(Type<AudioClip>& type);
    static void AddReaders(AssetReaders& readers);

    // A silent clip of this length.
    explicit AudioClip(double seconds) : length_(seconds) {}
    // Throws if the file is no sound that can be played.
    explicit AudioClip(std::string fileBytes);

    double Length() const { return length_; }  // in seconds
    const std::string& FileBytes() const { return fileBytes_; }
    size_t ContentSize() const override { return fileBytes_.size(); }
    void Release() override;

private:
    std::string fileBytes_;
    double length_ = 0;
};

}  // namespace engine
