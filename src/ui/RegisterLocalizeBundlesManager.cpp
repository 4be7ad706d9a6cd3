/*
 * Answers requests of the localisation for an asset by its path. LoadFromBundle is registered as a
 * provider while the component is enabled; the ending of the path chooses the kind of asset, and
 * for sprites and textures the part before the first colon is the language. One object serves all
 * scenes: the first stays, and a later one destroys itself.
 */
#include "ui/RegisterLocalizeBundlesManager.h"

#include "core/CoreEntry.h"
#include "engine/localisation/Localisation.h"
#include "engine/text/Text.h"
#include "engine/ui/Font.h"
#include "res/ResourceLoader.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {

void RegisterLocalizeBundlesManager::Describe(engine::Type<RegisterLocalizeBundlesManager>& type) {
    type.Base<engine::Component>().Methods<&RegisterLocalizeBundlesManager::LoadFromBundle>();
}

void RegisterLocalizeBundlesManager::OnCreated() {
    auto& runtime = engine::Runtime::Current();
    // The game may start again, and the first one is still there.
    if (runtime.FindComponents(GetType()).size() > 1) return runtime.Destroy(&Owner());
    Owner().SurviveSceneLoads();
}

void RegisterLocalizeBundlesManager::OnEnabled() {
    engine::Shared<engine::Localisation>().AddAssetProvider({this, &RegisterLocalizeBundlesManager::LoadFromBundle});
}

void RegisterLocalizeBundlesManager::OnDisabled() {
    engine::Shared<engine::Localisation>().RemoveAssetProvider({this, &RegisterLocalizeBundlesManager::LoadFromBundle});
}

engine::Ptr<engine::Asset> RegisterLocalizeBundlesManager::LoadFromBundle(const std::string& path) {
    auto endsWith = [&path](std::string_view suffix) { return engine::EndsWithIgnoringCase(path, suffix); };
    auto withoutEnding = [](std::string_view text, size_t suffixLength) {
        // The length is limited because a part can be shorter than the ending: in "a:b:c:.png",
        // parts[2] is just "c", and the unsigned subtraction would wrap.
        return std::string(text.substr(0, text.size() - std::min(suffixLength, text.size())));
    };
    auto loader = CoreEntry::gResLoader();
    constexpr std::string_view font = ".fontsettings", effect = ".effect_texture", texture = ".texture";
    // A font has no language part, so it is handled before the split: "Title.fontsettings" loads
    // "UI/Font/Title".
    if (endsWith(font)) return loader->LoadFont("UI/Font/" + withoutEnding(path, font.size()));

    auto parts = engine::Split(std::string_view(path), ':');
    if (endsWith(".png")) {
        if (parts.size() < 3) return nullptr;
        // "English:Common:Logo.png" asks for "Common:Logo" with the language "English".
        return AtlasSpriteManager::Instance().GetSprite(std::string(parts[1]) + ":" + withoutEnding(parts[2], 4), true,
                                                        std::string(parts[0]));
    }
    if (parts.size() < 2) return nullptr;
    std::string language(parts[0]);
    if (endsWith(effect))
        return loader->LoadTexture("Effect/Texture_" + language + "/" + engine::ReplaceAll(parts[1], effect, ""));
    // Also takes a path with another ending or none: "English:back" loads
    // "UI/Texture/English/back".
    return loader->LoadTexture("UI/Texture/" + language + "/" + engine::ReplaceAll(parts[1], texture, ""));
}

}  // namespace QEND
