// Loads assets that the localisation tables name in place of a text: "English:Common:Logo.png" is a sprite of an atlas,
// "English:back.texture" and "English:glow.effect_texture" are textures, "Title.fontsettings" is a font.
#pragma once

#include <string>

#include "engine/assets/Asset.h"
#include "engine/object/Component.h"

namespace QEND {

class RegisterLocalizeBundlesManager : public engine::Component {
public:
    static void Describe(engine::Type<RegisterLocalizeBundlesManager>& type);

    engine::Ptr<engine::Asset> LoadFromBundle(const std::string& path);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace QEND
