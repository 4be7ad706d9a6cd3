/*
 * Puts the texture in the shared state on the image of the child "Window", if the setting
 * IS_USERBGCONFIG is on. The texture must be set before StartGame, which runs at the first frame
 * and can also be called by scripts.
 */
#include "platform/ThirdPartyEntry.h"

#include "config/ClientSetting.h"
#include "engine/object/Runtime.h"
#include "engine/object/Transform.h"

namespace QEND {
namespace {

struct Background {
    engine::Ptr<engine::Texture> texture;
};

}  // namespace

void ThirdPartyEntry::Describe(engine::Type<ThirdPartyEntry>& type) {
    type.Base<SingletonComponent<ThirdPartyEntry>>()
        .StaticProperty<&ThirdPartyEntry::_textureBg, &ThirdPartyEntry::SetTextureBg>()
        .Methods<&ThirdPartyEntry::StartGame>();
}

engine::Ptr<engine::Texture>& ThirdPartyEntry::_textureBg() { return engine::Shared<Background>().texture; }

void ThirdPartyEntry::StartGame() {
    const engine::Transform* window = GetTransform().FindChild("Window");
    _imageBg = window ? window->Owner().GetComponent<engine::RawImage>() : nullptr;
    if (_imageBg && _textureBg() && ClientSetting::Instance().GetBoolValue("IS_USERBGCONFIG"))
        _imageBg->SetTexture(_textureBg());
}

void ThirdPartyEntry::OnDestroyed() {
    if (_imageBg) _imageBg->SetTexture(nullptr);
    // The texture is shared, not a member, so it would outlive this component if it weren't
    // dropped here.
    _textureBg() = nullptr;
}

}  // namespace QEND
