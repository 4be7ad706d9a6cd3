/*
 * Fills labels and images that may be null, and builds sets of sprites with a grey material. Both
 * forms of CreateGreyAtlas end in MakeGreyAtlas, which puts the sprites and a new material on a
 * scene object of their own. That object stays until DeleteGreyAtlas destroys it.
 */
#include "ui/Widget_Base.h"

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {
namespace {

GreyAtlas* MakeGreyAtlas(const std::string& name, std::vector<engine::Ptr<engine::Sprite>> sprites) {
    // Null sprites go first, so that front() below is a real sprite. An image without a sprite
    // comes here as a list of one null, which leaves the list empty and gives null.
    std::erase_if(sprites, [](const auto& sprite) { return !sprite; });
    if (sprites.empty()) return nullptr;
    auto* grey = engine::Runtime::Current().Create(name)->AddComponent<GreyAtlas>();
    grey->spriteMaterial =
        engine::New<engine::Material>(CoreEntry::gResLoader()->LoadShader("Unlit/Transparent Colored Grey"));
    // The material takes the texture of the first sprite alone; those of the other sprites aren't
    // looked at.
    grey->spriteMaterial->SetMainTexture(sprites.front()->GetTexture());
    grey->Sprites = std::move(sprites);
    return grey;
}

}  // namespace

void GreyAtlas::Describe(engine::Type<GreyAtlas>& type) {
    type.Base<AtlasHolder>().Fields<&GreyAtlas::spriteMaterial>();
}

void Widget_Base::Describe(engine::Type<Widget_Base>& type) {
    type.Base<Common_Base>()
        .Statics<&Widget_Base::SetLabelText, &Widget_Base::SetSpriteName, &Widget_Base::SetUITexture>()
        .Static("CreateGreyAtlas", static_cast<GreyAtlas* (*)(const std::string&)>(&Widget_Base::CreateGreyAtlas))
        .Static("CreateGreyAtlas", static_cast<GreyAtlas* (*)(engine::Image*)>(&Widget_Base::CreateGreyAtlas))
        .Statics<&Widget_Base::DeleteGreyAtlas>();
}

void Widget_Base::SetLabelText(engine::Text* label, const std::string& text) {
    if (label) label->SetText(text);
}

void Widget_Base::SetSpriteName(engine::Image* sprite, const std::string& spriteName) {
    if (sprite) sprite->SetSprite(engine::Shared<AtlasSpriteManager>().GetSprite(spriteName));
}

void Widget_Base::SetUITexture(engine::RawImage* image, const std::string& path) {
    if (!image) return;
    // If no texture is loaded, the image keeps the one it has.
    if (auto texture = CoreEntry::gResLoader()->LoadTexture(path)) image->SetTexture(texture);
}

GreyAtlas* Widget_Base::CreateGreyAtlas(const std::string& prefabPath) {
    auto prefab = CoreEntry::gResLoader()->Load(prefabPath);
    if (!prefab || !prefab->Root()) return nullptr;
    // A holder of sprites on the prefab's root goes before an image there. With neither, the other
    // overload gets null and returns null.
    if (auto* atlas = prefab->Root()->GetComponent<AtlasHolder>())
        return MakeGreyAtlas(prefab->Root()->Name(), atlas->Sprites);
    return CreateGreyAtlas(prefab->Root()->GetComponent<engine::Image>());
}

GreyAtlas* Widget_Base::CreateGreyAtlas(engine::Image* itemSprite) {
    return itemSprite ? MakeGreyAtlas(itemSprite->Owner().Name(), {itemSprite->GetSprite()}) : nullptr;
}

void Widget_Base::DeleteGreyAtlas(GreyAtlas* atlas) {
    // Destroys the whole object made by MakeGreyAtlas, not just this component.
    if (atlas) engine::Runtime::Current().Destroy(&atlas->Owner());
}

}  // namespace QEND
