#include "actor/SceneLoader.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {

void SceneLoader::LoadModelObjectAsync(int32_t id, const LoadedCallback& onLoaded, bool isprefab) {
    auto path = Column<std::string>(ConfigManager::Instance().Common().GetModelConfig(id), "skl");
    if (path.empty()) return onLoaded({});
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [onLoaded, isprefab](const engine::Value& data) {
        auto source = engine::FromValue<engine::Ptr<engine::Template>>(data);
        if (!source || isprefab) return onLoaded(data);
        onLoaded(engine::ToValue(engine::Runtime::Current().Copy(source->Root())));
    });
}

void SceneLoader::LoadMagicKeyAsync(ActorObj*, const LoadedCallback& onLoaded, int32_t magickeyID,
                                    const engine::Vec3& position, const engine::Vec3& eularAngles,
                                    const engine::Vec3& scale) {
    onLoaded(engine::ToValue(CreateGameObject(magickeyID, position, eularAngles, scale, true)));
}

}  // namespace QEND
