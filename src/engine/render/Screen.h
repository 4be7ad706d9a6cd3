// A texture for panels, into which cameras draw only while an image of the UI shows it. Templates refer to its file
// both as a camera's target and in the image.
#pragma once

#include "engine/render/RenderTexture.h"

namespace engine {

class AssetReaders;

class Screen : public RenderTexture {
public:
    static void Describe(Type<Screen>& type);
    static void AddReaders(AssetReaders& readers);
    Screen(int32_t width, int32_t height) : RenderTexture(width, height) {}

    // Called in each frame in which an image with this texture is seen.
    void MarkShownThisFrame() const;
    bool IsShown() const;

private:
    mutable uint64_t lastShownFrame_ = ~uint64_t{0};  // the last frame in which it was seen
};

}  // namespace engine
