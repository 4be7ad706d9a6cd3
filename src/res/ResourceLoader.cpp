#include "res/ResourceLoader.h"

#include "core/LogMgr.h"
#include "engine/assets/Assets.h"
#include "engine/object/Runtime.h"

namespace QEND {

engine::Ptr<engine::TextAsset> ResourceLoader::LoadTextAsset(const std::string& path, bool bCheck) {
    auto asset = engine::Shared<engine::Assets>().Find(path).As<engine::TextAsset>();
    if (!asset && !bCheck) LogMgr::LogError("no text asset " + path);
    return asset;
}

}  // namespace QEND
