#include "engine/localisation/LocalizedAsset.h"

#include "engine/localisation/Localisation.h"
#include "engine/object/Runtime.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/Font.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"

namespace engine {

void LocalizedAsset::Describe(Type<LocalizedAsset>& type) {
    type.Base<Component>().Fields<&LocalizedAsset::key>().Methods<&LocalizedAsset::Show>();
}

void LocalizedAsset::Show() {
    Ptr<Asset> asset = Shared<Localisation>().FindAsset(key);
    auto* sprite = dynamic_cast<Sprite*>(asset.Get());
    auto* texture = dynamic_cast<Texture*>(asset.Get());
    auto* font = dynamic_cast<Font*>(asset.Get());
    if (auto* image = GetComponent<Image>(); image && sprite) image->SetSprite(Ptr(sprite));
    if (auto* picture = GetComponent<RawImage>(); picture && texture) picture->SetTexture(Ptr(texture));
    if (auto* mesh = GetComponent<MeshRenderer>(); mesh && texture) mesh->OwnMaterial()->SetMainTexture(Ptr(texture));
    if (auto* text = GetComponent<Text>(); text && font) text->SetFont(Ptr(font));
}

}  // namespace engine
