// Holds the sprites of one atlas. It is on the root of the atlas's template in "UI/Atlas".
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/object/Component.h"
#include "engine/render/Sprite.h"

namespace QEND {

class AtlasHolder : public engine::Component {
public:
    using SpriteMap = std::unordered_map<std::string, engine::Ptr<engine::Sprite>>;

    static void Describe(engine::Type<AtlasHolder>& type);

    std::vector<engine::Ptr<engine::Sprite>> Sprites;

    // Returns the sprites by their names without the file's ending. Of two with the same name the first counts.
    SpriteMap GetSprites() const;
};

}  // namespace QEND
