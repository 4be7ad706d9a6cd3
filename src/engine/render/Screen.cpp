/*
 * Makes screens from files that give their size, and tells whether one is being shown by comparing
 * the frame of its last mark with the current frame.
 */
#include "engine/render/Screen.h"

#include <stdexcept>

#include "engine/assets/AssetReader.h"
#include "engine/object/Runtime.h"
#include "engine/text/Json.h"

namespace engine {

void Screen::Describe(Type<Screen>& type) { type.Base<RenderTexture>().Constructor<int32_t, int32_t>(); }

void Screen::AddReaders(AssetReaders& readers) {
    readers.Add(".screen", [](const AssetSource& source) {
        const Json size = Json::ParseContentFile(source.bytes);
        auto pixels = [&](const char* side) {
            constexpr int64_t maxPixels = 4096;
            const int64_t count = size.At(side).Int();
            // The check comes before the narrowing to 32 bits, which would turn 4294967297 into 1.
            if (count < 1 || count > maxPixels)
                throw std::invalid_argument(std::string(side) + " is from 1 to 4096 pixels");
            return static_cast<int32_t>(count);
        };
        return New<Screen>(pixels("width"), pixels("height"));
    });
}

void Screen::MarkShownThisFrame() const { lastShownFrame_ = Runtime::Current().Time().frame; }
// The mark counts for one frame, so asking before the image has marked it gives false.
bool Screen::IsShown() const { return lastShownFrame_ == Runtime::Current().Time().frame; }

}  // namespace engine
