// Loads an asset from its source file, for development without bundles.
#pragma once

#include "engine/assets/Asset.h"
#include "res/Loader.h"

namespace QEND {

class AssetLoader : public Loader {
public:
    static constexpr LoaderType Kind = ASSET;
    AssetLoader() : Loader(Kind) {}

    void Init(std::string path, const engine::TypeInfo& type, LoadedCallback onLoaded, bool async);
    void Load() override;
    void Update() override;

private:
    engine::Ptr<engine::Asset> Read() const;

    const engine::TypeInfo* m_assetType = nullptr;
};

}  // namespace QEND
