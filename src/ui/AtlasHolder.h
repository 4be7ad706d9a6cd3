// The sprites of one atlas, on the template by which the game knows it.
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

    // By their names without the file's ending; of two with one name the first counts.
    SpriteMap GetSprites() const;
};

}  // namespace QEND
