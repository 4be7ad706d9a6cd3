// Finds the sprites of the UI by texts of the form "atlas:sprite". In languages other than the base one an atlas may
// have a variant, in the folder of the language; sprites that the variant lacks come from the atlas itself.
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

    // Returns the sprite at `path` ("atlas:sprite"), the default sprite if the atlas lacks it, and null without the
    // atlas. With `needsTranslation`, a language other than the base one has to have its own sprite, else the function
    // returns null. An empty `language` stands for the player's.
    engine::Ptr<engine::Sprite> GetSprite(const std::string& path, bool needsTranslation = false,
                                          const std::string& language = {});
    engine::Ptr<engine::Sprite> GetSprite(const std::string& atlasName, const std::string& name, bool returnsDefault);

    // Forgets an atlas, so that it is looked for anew. Until then each atlas is looked for only once, even if there is
    // none of that name; only one that is still to be downloaded is looked for again.
    void RemoveCache(const std::string& atlasName) { m_AtlasSprites.erase(atlasName); }
    // Forgets all atlases.
    void ClearCache() { m_AtlasSprites.clear(); }

    // Returns the material of all grey pictures and texts.
    engine::Ptr<engine::Material> UIGrey();
    // Returns the material of all pictures of models in panels.
    engine::Ptr<engine::Material> RTMaterial();

private:
    // Returns null if the atlas can't be loaded.
    const AtlasHolder::SpriteMap* FindOrLoadAtlas(const std::string& atlasName);
    std::optional<AtlasHolder::SpriteMap> LoadAtlas(const std::string& atlasName) const;

    std::unordered_map<std::string, std::optional<AtlasHolder::SpriteMap>> m_AtlasSprites;
    engine::Ptr<engine::Material> m_UIGrey, m_RTMaterial;
};

}  // namespace QEND
