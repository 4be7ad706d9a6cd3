/*
 * Finds sprites by atlas and name, and keeps each atlas's map of sprites after the first request.
 * A path goes through the language's own atlas first and then the common one; both lookups end in
 * FindOrLoadAtlas, which loads the prefab only if the cache has no entry. Failed loads are cached
 * too, except while a download is pending. The two materials are likewise created on first use and
 * kept.
 */
#include "ui/AtlasSpriteManager.h"

#include <algorithm>

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/ScriptSetting.h"
#include "engine/text/Text.h"
#include "res/FileHelper.h"
#include "res/LoadModule.h"
#include "res/ResourceLoader.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

struct AtlasSettings {
    std::string greyShader = "Shaders/UI/UIGrey";  // only scripts read this path; UIGrey() finds the shader by its name
};

// Refuses paths: atlas names also come from texts that other players write.
bool IsAtlasName(const std::string& name) {
    // The folders of languages have blanks and brackets in their names.
    constexpr std::string_view otherCharacters = "_-/ ()";
    // A dot isn't among the allowed characters, so "../x" is refused. The parameter is an unsigned
    // char because isalnum must not get a negative value.
    return std::ranges::all_of(
        name, [&](unsigned char c) { return std::isalnum(c) || otherCharacters.find(c) != otherCharacters.npos; });
}

std::string AtlasPath(const std::string& atlasName) { return "UI/Atlas/" + atlasName; }

}  // namespace

void AtlasSpriteManager::Describe(engine::Type<AtlasSpriteManager>& type) {
    using Sprite = engine::Ptr<engine::Sprite>;
    using Manager = AtlasSpriteManager;
    type.StaticProperties<&Manager::Instance>()
        .StaticProperty("_instance", &Manager::Instance)
        .StaticField<&ScriptSetting<&AtlasSettings::greyShader>>("PATH_UI_GREY")
        .Constant("PATH_RT_MATERIAL", std::string(PATH_RT_MATERIAL))
        .Method("GetSprite", static_cast<Sprite (Manager::*)(const std::string&, bool, const std::string&)>(
                                 &AtlasSpriteManager::GetSprite))
        .Defaults(false, std::string())
        .Method("GetSprite", static_cast<Sprite (Manager::*)(const std::string&, const std::string&, bool)>(
                                 &AtlasSpriteManager::GetSprite))
        .Methods<&Manager::RemoveCache, &Manager::ClearCache>()
        .Properties<&Manager::UIGrey, &Manager::RTMaterial>();
}

engine::Ptr<engine::Sprite> AtlasSpriteManager::GetSprite(const std::string& path, bool needsTranslation,
                                                          const std::string& language) {
    // The form is "atlas:name", such as "ItemIco:Default"; parts after the second are ignored.
    auto parts = engine::Split(std::string_view(path), ':');
    if (parts.size() < 2) {
        log::Warning("1.Can not found sprite in path({0}).", path);
        return GetSprite("ItemIco", "Default", false);
    }
    std::string atlas(parts[0]), name(parts[1]);
    const std::string& chosenLanguage = language.empty() ? MyLoc::CurrentLanguage() : language;
    if (chosenLanguage != MyLoc::BaseLanguage) {
        // The language's atlas lies in a folder named after the language. This lookup asks for no
        // default, since a default sprite would hide the miss and keep the common atlas from being
        // tried.
        if (auto sprite = GetSprite(chosenLanguage + "/" + atlas, name, false)) return sprite;
        // With needsTranslation, a picture in the wrong language is worse than none, so the common
        // atlas isn't tried.
        if (needsTranslation) {
            log::Error("未找到多语言资源 prefab：" + chosenLanguage + "  name:" + name);
            return nullptr;
        }
    }
    return GetSprite(atlas, name, true);
}

engine::Ptr<engine::Sprite> AtlasSpriteManager::GetSprite(const std::string& atlasName, const std::string& name,
                                                          bool returnsDefault) {
    const auto* sprites = FindOrLoadAtlas(atlasName);
    // The default sprite only stands in for a name missing from a loaded atlas. Without the atlas
    // the result is null, even if returnsDefault is set.
    if (!sprites) return nullptr;
    auto found = sprites->find(name);
    if (found != sprites->end()) return found->second;
    if (!returnsDefault) return nullptr;
    log::Warning("2.Can not found sprite({0}) in atlas({1}).", name, atlasName);
    // Passing false ends the search here: if the default itself is missing, the result is null
    // instead of an endless recursion.
    return GetSprite("ItemIco", "Default", false);
}

const AtlasHolder::SpriteMap* AtlasSpriteManager::FindOrLoadAtlas(const std::string& atlasName) {
    auto found = m_AtlasSprites.find(atlasName);
    if (found == m_AtlasSprites.end()) {
        auto loaded = LoadAtlas(atlasName);
        // An atlas still to be downloaded gets no entry, so a later request tries again. Any other
        // failure is stored as an empty optional, which spares a new load at each request.
        if (!loaded && LoadModule::Instance()->IsAwaitingDownload(FileHelper::CheckBundleName(AtlasPath(atlasName))))
            return nullptr;
        found = m_AtlasSprites.emplace(atlasName, std::move(loaded)).first;
    }
    // The pointer leads into the cache, so it must not be kept beyond the removal of that entry.
    return found->second ? &*found->second : nullptr;
}

std::optional<AtlasHolder::SpriteMap> AtlasSpriteManager::LoadAtlas(const std::string& atlasName) const {
    // A refused name is handled like a missing prefab, without asking the loader.
    auto prefab = IsAtlasName(atlasName) ? CoreEntry::gResLoader()->LoadResource(AtlasPath(atlasName)) : nullptr;
    if (!prefab) return {};
    if (auto* holder = prefab->Root()->GetComponent<AtlasHolder>()) return holder->GetSprites();
    log::Warning("The prefab has not component of 'AtlasHolder'. path:{0}", atlasName);
    return {};
}

engine::Ptr<engine::Material> AtlasSpriteManager::UIGrey() {
    if (!m_UIGrey) m_UIGrey = engine::New<engine::Material>(CoreEntry::gResLoader()->LoadShader("UI/Grey"));
    return m_UIGrey;
}

engine::Ptr<engine::Material> AtlasSpriteManager::RTMaterial() {
    if (!m_RTMaterial) m_RTMaterial = CoreEntry::gResLoader()->LoadMaterial(PATH_RT_MATERIAL);
    // After a failed load the member stays null, so the next call tries again and logs again if
    // that fails too.
    if (!m_RTMaterial) log::Error("no material at path :" + std::string(PATH_RT_MATERIAL));
    return m_RTMaterial;
}

}  // namespace QEND
