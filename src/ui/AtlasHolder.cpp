/*
 * Turns the list of sprites into a map for lookup by name.
 */
#include "ui/AtlasHolder.h"

namespace QEND {

void AtlasHolder::Describe(engine::Type<AtlasHolder>& type) {
    type.Base<engine::Component>().Fields<&AtlasHolder::Sprites>().Methods<&AtlasHolder::GetSprites>();
}

AtlasHolder::SpriteMap AtlasHolder::GetSprites() const {
    SpriteMap sprites;
    for (const auto& sprite : Sprites) {
        // Cuts at the last dot: "a.b.png" becomes "a.b", and a name without a dot stays whole.
        if (sprite) sprites.try_emplace(sprite->Name().substr(0, sprite->Name().rfind('.')), sprite);
    }
    return sprites;
}

}  // namespace QEND
