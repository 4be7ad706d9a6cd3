/*
 * Registers the reader that turns the JSON of a ".gradient" file into a shared asset.
 */
#include "engine/assets/GradientAsset.h"

#include "engine/assets/FieldReader.h"

namespace engine {

void GradientAsset::AddReaders(AssetReaders& readers) {
    readers.Add(".gradient", [](const AssetSource& source) {
        return New<GradientAsset>(ReadGradient(Json::ParseContentFile(source.bytes)));
    });
}

}  // namespace engine
