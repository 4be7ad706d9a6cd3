/*
 * Copies the sprite of an image into a texture of its own, shows that through a RawImage with a
 * rounding shader on the same object, and disables the image so that only the round copy is seen.
 */
#include "ui/CirleTexture.h"

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "res/ResourceLoader.h"

namespace QEND {

void CirleTexture::Describe(engine::Type<CirleTexture>& type) {
    type.Base<engine::Component>().Methods<&CirleTexture::SetSpriteName>();
}

void CirleTexture::SetSpriteName() {
    auto roundImage = Owner().GetOrAddComponent<engine::RawImage>();
    roundImage->material = engine::New<engine::Material>(CoreEntry::gResLoader()->LoadShader("Self/Circular"));
    auto image = GetComponent<engine::Image>();
    auto sprite = image ? image->GetSprite() : nullptr;
    // By now the RawImage has its material; without a sprite texture it gets no new picture and
    // the image stays enabled.
    if (!sprite || !sprite->GetTexture()) return;
    // The shader rounds off a whole texture, so the sprite gets one of its own.
    const engine::Rect& area = sprite->Area();
    // Drops fractions, so an area 64.9 wide gives 64 pixels.
    auto toPixels = [](float value) { return static_cast<int32_t>(value); };
    auto picture = engine::New<engine::Texture>(toPixels(area.width), toPixels(area.height));
    engine::RunAndLogFailure(Owner().Name(), [&] {
        picture->Write(0, 0, toPixels(area.width), toPixels(area.height),
                       sprite->GetTexture()->Read(toPixels(area.x), toPixels(area.y), toPixels(area.width),
                                                  toPixels(area.height)));
    });
    picture->Apply();
    roundImage->SetTexture(picture);
    image->SetEnabled(false);
}

}  // namespace QEND
