/*
 * Gives the game one place to ask for assets, and passes most requests on to LoadModule. Templates
 * take a longer way: LoadPrefabFromPool and its background variant look into m_prefabs first, and
 * store a loaded template there only once its dependencies are present. ClonePre builds on that to
 * put copies into the scene. Load and LoadAsync choose the loading function by the type asked for.
 * Most functions need an existing LoadModule; LoadTextAsset has a way around it for the time
 * before.
 */
#include "res/ResourceLoader.h"

#include <algorithm>

#include "core/AppConst.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/assets/Assets.h"
#include "engine/audio/AudioClip.h"
#include "engine/device/Device.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/render/Material.h"
#include "engine/text/Text.h"
#include "engine/ui/Font.h"
#include "res/PrefabPoolUtils.h"

namespace QEND {
namespace {

// Returns the name that a shader has in its bundle.
std::string ShaderAsset(const std::string& shaderName) {
    // "Game/Effect Add" becomes "Game-EffectAdd": slashes turn into hyphens and blanks are
    // dropped.
    std::string name = shaderName;
    std::ranges::replace(name, '/', '-');
    std::erase(name, ' ');
    return name;
}

}  // namespace

void ResourceLoader::Describe(engine::Type<ResourceLoader>& type) {
    using Prefab = engine::Ptr<engine::Template> (ResourceLoader::*)(std::string_view);
    using Any = engine::Ptr<engine::Asset> (ResourceLoader::*)(const std::string&, const engine::TypeInfo&);
    using Text = engine::Ptr<engine::TextAsset> (ResourceLoader::*)(const std::string&, AssetType, bool);
    // Load and LoadTextAsset are overloaded, so the casts to the aliases above pick the variant
    // that is meant; a bare address would be ambiguous.
    type.Base<engine::Component>()
        .Methods<&ResourceLoader::LoadPrefabFromPool, &ResourceLoader::LoadResource>()
        .Method("Load", static_cast<Prefab>(&ResourceLoader::Load))
        .Method("Load", static_cast<Any>(&ResourceLoader::Load))
        .Methods<&ResourceLoader::LoadPrefabFromPoolAsync, &ResourceLoader::ClearPrefabs>()
        .Methods<&ResourceLoader::ClonePre>()
        .Defaults(engine::Ref<engine::Transform>(), false)
        .Methods<&ResourceLoader::LoadPrefab, &ResourceLoader::LoadPrefabAsync>()
        .Method("LoadTextAsset", static_cast<Text>(&ResourceLoader::LoadTextAsset))
        .Defaults(AssetType::Txt, false)
        .Methods<&ResourceLoader::LoadTextAssetAsync, &ResourceLoader::LoadMaterial, &ResourceLoader::LoadMaterialAsync,
                 &ResourceLoader::LoadShader, &ResourceLoader::LoadShaderAsync, &ResourceLoader::LoadAudioClip,
                 &ResourceLoader::LoadAudioClipAsync, &ResourceLoader::LoadFont, &ResourceLoader::LoadTexture,
                 &ResourceLoader::LoadAsync, &ResourceLoader::LoadResourcesAsync,
                 &ResourceLoader::getPersistentDataPath>();
}

// --- Templates

engine::Ptr<engine::Template> ResourceLoader::LoadPrefabFromPool(std::string_view path) {
    auto found = m_prefabs.find(path);
    // An entry can be there and still hold null, when its template was unloaded. It then counts as
    // missing, and the assignment below replaces it.
    if (found != m_prefabs.end() && found->second) [[likely]]
        return found->second;
    std::string name(path);
    auto loaded = LoadPrefab(name);
    // A template whose dependencies aren't all there is returned but not kept. Otherwise later
    // calls would get the incomplete one from the map and never ask LoadModule again.
    if (loaded && LoadModule::Instance()->HadAllDependencies(name)) m_prefabs[std::move(name)] = loaded;
    return loaded;
}

void ResourceLoader::LoadPrefabFromPoolAsync(const std::string& path, LoadedCallback onLoaded) {
    auto found = m_prefabs.find(path);
    // Here the callback runs before this function returns, so the caller must have its own state
    // ready before the call.
    if (found != m_prefabs.end() && found->second) return onLoaded(engine::ToValue(found->second));
    // The loader can be destroyed while the load runs. The reference then tests as null and
    // nothing is stored, but the callback still gets its data. Nothing marks a path as being
    // loaded, so a second request before the first one ends calls LoadPrefabAsync again.
    LoadPrefabAsync(path, [self = engine::Ref(this), path, onLoaded](const engine::Value& data) {
        auto loaded = engine::FromValue<engine::Ptr<engine::Template>>(data);
        if (self && loaded && LoadModule::Instance()->HadAllDependencies(path)) self->m_prefabs[path] = loaded;
        onLoaded(data);
    });
}

engine::SceneObject* ResourceLoader::ClonePre(std::string_view path, engine::Transform* parent, bool reset) {
    auto prefab = LoadPrefabFromPool(path);
    if (!prefab) return nullptr;
    engine::SceneObject* clone = engine::Runtime::Current().Copy(prefab->Root());
    // The parent is set before the reset, because the reset is meant to put the copy at the place
    // of this parent. Without a reset, the copy only changes its parent.
    if (parent) clone->GetTransform().SetParent(parent);
    if (reset) PrefabPoolUtils::ResetTransform(clone->GetTransform());
    // Shows the copy even if the template was stored inactive.
    clone->SetActive(true);
    return clone;
}

// --- Everything else

engine::Ptr<engine::Template> ResourceLoader::LoadPrefab(const std::string& path) {
    // Goes past m_prefabs in both directions: it neither looks there nor stores the result. Unlike
    // LoadTextAsset, it needs the LoadModule to exist.
    return LoadModule::Instance()->LoadPrefab(path);
}
void ResourceLoader::LoadPrefabAsync(const std::string& path, LoadedCallback onLoaded) {
    LoadModule::Instance()->LoadPrefabAsync(path, std::move(onLoaded));
}

engine::Ptr<engine::TextAsset> ResourceLoader::LoadTextAsset(const std::string& strPath, AssetType assetType,
                                                             bool isOptional) {
    // Once there is a LoadModule, it gets the optional flag and deals with missing texts. The
    // lines below serve earlier calls; they search by path alone and ignore assetType.
    if (auto loadModule = LoadModule::Instance()) return loadModule->LoadTextAsset(strPath, assetType, isOptional);
    auto asset = engine::Shared<engine::Assets>().Find(strPath).As<engine::TextAsset>();
    if (!asset && !isOptional) log::Error("no text asset " + strPath);
    return asset;
}
void ResourceLoader::LoadTextAssetAsync(const std::string& strPath, AssetType assetType, LoadedCallback onLoaded) {
    LoadModule::Instance()->LoadTextAssetAsync(strPath, assetType, std::move(onLoaded));
}

engine::Ptr<engine::Material> ResourceLoader::LoadMaterial(const std::string& strPath) {
    return LoadModule::Instance()->LoadMaterial(strPath);
}
void ResourceLoader::LoadMaterialAsync(const std::string& strPath, LoadedCallback onLoaded) {
    LoadModule::Instance()->LoadMaterialAsync(strPath, std::move(onLoaded));
}

engine::Ptr<engine::Shader> ResourceLoader::LoadShader(const std::string& shaderName) {
    // Without bundles the engine looks the shader up by its own name, so slashes and blanks have
    // to stay.
    if (!AppConst::UseAssetBundle) return engine::Shader::Find(shaderName);
    return LoadModule::Instance()->LoadShader(ShaderAsset(shaderName));
}
void ResourceLoader::LoadShaderAsync(const std::string& shaderName, LoadedCallback onLoaded) {
    LoadModule::Instance()->LoadShaderAsync(ShaderAsset(shaderName), std::move(onLoaded));
}

engine::Ptr<engine::AudioClip> ResourceLoader::LoadAudioClip(const std::string& strPath) {
    // Sounds are requested as AudioWav, whatever the path says.
    return LoadModule::Instance()->LoadAudio(strPath, AssetType::AudioWav);
}
void ResourceLoader::LoadAudioClipAsync(const std::string& strPath, LoadedCallback onLoaded) {
    LoadModule::Instance()->LoadAudioAsync(strPath, AssetType::AudioWav, std::move(onLoaded));
}

engine::Ptr<engine::Font> ResourceLoader::LoadFont(const std::string& strPath) {
    return LoadModule::Instance()->LoadFont(strPath);
}

engine::Ptr<engine::Texture> ResourceLoader::LoadTexture(const std::string& strPath) {
    return LoadModule::Instance()->LoadTexture(strPath);
}

engine::Ptr<engine::Asset> ResourceLoader::Load(const std::string& path, const engine::TypeInfo& resType) {
    // Types are compared by the address of their description, so only these exact types match; a
    // base class such as Asset gives null. Templates go through the pool and are kept, while
    // materials and sounds are passed to LoadModule each time.
    if (&resType == &engine::TypeOf<engine::Template>()) return LoadPrefabFromPool(path);
    if (&resType == &engine::TypeOf<engine::Material>()) return LoadMaterial(path);
    if (&resType == &engine::TypeOf<engine::AudioClip>()) return LoadAudioClip(path);
    return nullptr;
}

void ResourceLoader::LoadAsync(const std::string& path, const engine::TypeInfo& resType, LoadedCallback onLoaded) {
    if (&resType == &engine::TypeOf<engine::Template>()) return LoadPrefabFromPoolAsync(path, std::move(onLoaded));
    if (&resType == &engine::TypeOf<engine::Material>()) return LoadMaterialAsync(path, std::move(onLoaded));
    if (&resType == &engine::TypeOf<engine::AudioClip>()) return LoadAudioClipAsync(path, std::move(onLoaded));
    log::Error("没有这种类型");
}

// The path and the callback are taken by value, so that they live in the task itself. References
// could point to dead objects when the task goes on after the wait.
engine::Task ResourceLoader::LoadResourcesAsync(std::string path, LoadedCallback onLoaded) {
    engine::Ptr<engine::AssetRequest> request = engine::Shared<engine::Assets>().LoadResourceInBackground(path);
    co_await request;
    onLoaded(engine::ToValue(request->Result()));
}

std::string ResourceLoader::getPersistentDataPath() const {
    const auto& folders = engine::Shared<engine::Folders>();
    // In the editor this is the folder above the application data, and that check comes before the
    // one for a phone.
    if (CoreEntry::IsEditor()) return folders.applicationData + "/..";
    return engine::Shared<engine::Device>().IsMobile() ? folders.persistent : ".";
}

}  // namespace QEND
