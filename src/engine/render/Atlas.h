// Many sprites on one texture. Content refers to one of them as "UI/Atlas/Common.atlas:Back".
#pragma once

#include <string_view>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/render/Sprite.h"

namespace engine {

class Atlas : public Asset {
public:
    static void Describe(Type<Atlas>& type);
    static void AddReaders(AssetReaders& readers);

    const Ptr<Texture>& GetTexture() const { return texture_; }
    // The sprites in the order of the file.
    const std::vector<Ptr<Sprite>>& Sprites() const { return sprites_; }
    Ptr<Asset> FindPart(std::string_view name) const override;

private:
    static Ptr<Asset> Read(const AssetSource& source);

    Ptr<Texture> texture_;
    std::vector<Ptr<Sprite>> sprites_;
};

}  // namespace engine
