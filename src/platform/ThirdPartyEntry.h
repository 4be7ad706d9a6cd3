// The picture behind the entry of a channel, when the build has one of its own.
#pragma once

#include "core/SingletonComponent.h"
#include "engine/ui/RawImage.h"

namespace QEND {

class ThirdPartyEntry : public SingletonComponent<ThirdPartyEntry> {
public:
    static void Describe(engine::Type<ThirdPartyEntry>& type);

    static engine::Ptr<engine::Texture>& _textureBg();
    static void SetTextureBg(engine::Ptr<engine::Texture> texture) { _textureBg() = std::move(texture); }

    void OnCreated() override {}  // a second one may stay
    void OnFirstFrame() override { StartGame(); }
    void OnDestroyed() override;
    void StartGame();

private:
    engine::Ref<engine::RawImage> _imageBg;
};

}  // namespace QEND
