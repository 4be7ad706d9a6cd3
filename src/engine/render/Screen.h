// A surface for panels: cameras draw into it only while an image of the UI shows it. Templates name its file, at a
// camera's target and at the image alike.
#pragma once

#include "engine/render/RenderTexture.h"

namespace engine {

class AssetReaders;

class Screen : public RenderTexture {
public:
    static void Describe(Type<Screen>& type);
    static void AddReaders(AssetReaders& readers);
    Screen(int32_t width, int32_t height) : RenderTexture(width, height) {}

    // An image with it is seen in this frame.
    void NoteShown() const;
    bool IsShown() const;

private:
    mutable uint64_t shownIn_ = ~uint64_t{0};  // the frame
};

}  // namespace engine
