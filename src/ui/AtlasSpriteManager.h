// The sprites of the UI by text, "atlas:sprite". In other languages than the base one an atlas may have a variant, in
// the folder of the language; what that lacks comes from the atlas itself.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "engine/object/Runtime.h"
#include "engine/render/Material.h"
#include "ui/AtlasHolder.h"

namespace QEND {

class AtlasSpriteManager : public engine::Record {
public:
    static constexpr const char* PATH_RT_MATERIAL = "Material/RTMaterial";

    static void Describe(engine::Type<AtlasSpriteManager>& type);

    static AtlasSpriteManager& Instance() { return engine::Shared<AtlasSpriteManager>(); }

    // The default sprite stands in for one that an atlas lacks; without the atlas there is none. With `bLocalize` only
    // the language's own sprite will do, and none is given without one. No language = the player's.
    engine::Ptr<engine::Sprite> GetSprite(const std::string& path, bool bLocalize = false,
                                          const std::string& language = {});
    engine::Ptr<engine::Sprite> GetSprite(const std::string& atlasName, const std::string& name, bool bReturnDefault);

    // Atlases stay until they are taken out here, also as missing. One that is yet to come is looked for again.
    void RemoveCache(const std::string& atlasName) { m_AtlasSprites.erase(atlasName); }
    void ClearCache() { m_AtlasSprites.clear(); }

    // Shared by all grey pictures and texts, and by all pictures of models in panels.
    engine::Ptr<engine::Material> UIGrey();
    engine::Ptr<engine::Material> RTMaterial();

private:
    // None when it can't be had.
    const AtlasHolder::SpriteMap* SpritesOf(const std::string& atlasName);
    std::optional<AtlasHolder::SpriteMap> LoadAtlas(const std::string& atlasName) const;

    std::unordered_map<std::string, std::optional<AtlasHolder::SpriteMap>> m_AtlasSprites;
    engine::Ptr<engine::Material> m_UIGrey, m_RTMaterial;
};

}  // namespace QEND
