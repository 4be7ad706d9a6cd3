// Shows the background picture of a channel's entry, when the build has one.
#pragma once

#include "core/SingletonComponent.h"
#include "engine/ui/RawImage.h"

namespace QEND {

class ThirdPartyEntry : public SingletonComponent<ThirdPartyEntry> {
public:
    static void Describe(engine::Type<ThirdPartyEntry>& type);

    static engine::Ptr<engine::Texture>& _textureBg();
    static void SetTextureBg(engine::Ptr<engine::Texture> texture) { _textureBg() = std::move(texture); }

    void OnCreated() override {}  // a second component may stay, unlike in the base class
    void OnFirstFrame() override { StartGame(); }
    void OnDestroyed() override;
    void StartGame();

private:
    engine::Ref<engine::RawImage> _imageBg;
};

}  // namespace QEND
