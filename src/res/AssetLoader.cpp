/*
 * Reads an asset from its file through the registered asset readers and completes the loader with
 * it. A request that can't wait is read within Load, any other in an Update that finds the state
 * LOADING.
 */
#include "res/AssetLoader.h"

#include "core/Log.h"
#include "engine/assets/AssetReader.h"
#include "engine/assets/Assets.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"

namespace QEND {

void AssetLoader::Init(std::string path, const engine::TypeInfo& type, LoadedCallback onLoaded, bool async) {
    Loader::Init(std::move(path), std::move(onLoaded), async);
    m_assetType = &type;
}

void AssetLoader::Load() {
    Loader::Load();
    if (!IsAsync()) OnLoadCompleted(engine::ToValue(Read()));
}

void AssetLoader::Update() {
    if (m_state == LOADING) OnLoadCompleted(engine::ToValue(Read()));
}

engine::Ptr<engine::Asset> AssetLoader::Read() const {
    engine::Ptr<engine::Asset> asset;
    engine::RunAndLogFailure(Path(), [&] {
        std::string bytes = engine::files::ReadText(Path());
        engine::AssetSource source{.path = Path(), .bytes = bytes};
        source.loadByPath = [](std::string_view path) { return engine::Shared<engine::Assets>().Find(path); };
        source.onProblem = [](const std::string& problem) { log::Warning(problem); };
        asset = engine::Shared<engine::AssetReaders>().Read(source);
    });
    // A read that produced nothing and an asset that isn't of the requested type both end as null,
    // so whoever asked must expect null.
    return asset && asset->RuntimeType()->Is(*m_assetType) ? asset : nullptr;
}

}  // namespace QEND
