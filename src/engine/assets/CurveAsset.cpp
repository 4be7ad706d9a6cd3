/*
 * Registers the reader that turns the JSON of a ".curve" file into a shared asset.
 */
#include "engine/assets/CurveAsset.h"

#include "engine/assets/FieldReader.h"

namespace engine {

void CurveAsset::AddReaders(AssetReaders& readers) {
    readers.Add(".curve", [](const AssetSource& source) {
        return New<CurveAsset>(ReadCurve(Json::ParseContentFile(source.bytes)));
    });
}

}  // namespace engine
