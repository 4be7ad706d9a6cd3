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
    if (!sprite || !sprite->GetTexture()) return;
    // The shader rounds off a whole texture, so the sprite gets one of its own.
    const engine::Rect& area = sprite->Area();
    auto part = [](float value) { return static_cast<int32_t>(value); };
    auto picture = engine::New<engine::Texture>(part(area.width), part(area.height));
    engine::RunAndLogFailure(Owner().Name(), [&] {
        picture->Write(0, 0, part(area.width), part(area.height),
                       sprite->GetTexture()->Read(part(area.x), part(area.y), part(area.width), part(area.height)));
    });
    picture->Apply();
    roundImage->SetTexture(picture);
    image->SetEnabled(false);
}

}  // namespace QEND
