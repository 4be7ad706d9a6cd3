/*
 * Loads UI groups, templates, sounds and animations from bundle files on this device. Groups stay
 * open in shared state until they are released. A single bundle is opened, its main asset is taken
 * and the bundle is closed again; templates that are asked for repeatedly are kept by their
 * address. The loads of single assets pass their result to the finish callback, and a null asset
 * there is the sign of failure. The release functions drop what is kept and then let the engine
 * unload unused assets.
 */
#include "res/BundleManager.h"

#include <unordered_map>

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleRequest.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/object/Transform.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "res/ResourceLoader.h"

namespace {

namespace log = QEND::log;
using engine::Bundle;
using engine::Ptr;

struct Loaded {
    std::unordered_map<std::string, std::vector<Ptr<Bundle>>> groups;  // by their files
    std::unordered_map<std::string, Ptr<engine::Template>> templates;  // by their addresses
    // How often a template was loaded from its file; the entry goes away once the template is
    // kept.
    std::unordered_map<std::string, int> requestCounts;
};
Loaded& State() { return engine::Shared<Loaded>(); }

engine::Task LoadGroup(std::string file) {
    if (State().groups.contains(file)) co_return;
    auto request = Bundle::OpenInBackground(BundleManager::GetBundleLoadUrl(BundleManager::PathUICommon, file));
    co_await request;
    // A file that couldn't be opened leaves no entry, so a later call tries it again.
    if (!request->Result()) co_return;
    // Done before the group is recorded, so a group listed in the map has had its assets loaded.
    request->Result()->LoadAll();
    State().groups[file].push_back(request->Result());
}

void CloseGroup(const std::string& file, bool withAssets) {
    auto found = State().groups.find(file);
    if (found == State().groups.end()) return;
    for (const auto& bundle : found->second) bundle->Close(withAssets);
    // `file` may be the key inside this very entry, as ReleaseGroupBundle passes it, so it must
    // not be used after the erase.
    State().groups.erase(found);
    engine::Shared<engine::Assets>().UnloadUnused();
}

// Returns the main asset of a bundle, and closes the bundle.
template <class T>
engine::Task LoadSingle(std::string address, std::string name, Ptr<T>& asset) {
    auto request = Bundle::OpenInBackground(address);
    co_await request;
    if (auto bundle = request->Result()) {
        // Writes into the caller's variable, which must live until this task ends; the callers
        // keep it in their own coroutine and await this one. The asset has to be taken before the
        // bundle is closed.
        asset = bundle->LoadMain().template As<T>();
        bundle->Close();
    } else {
        log::Info("load single assetbundle none :" + name);
    }
}

engine::Task LoadTemplate(std::string folder, std::string name, BundleManager::LoadSingleFinish finish,
                          engine::Value param1, engine::Value param2, engine::Value param3) {
    // The full address is the key, so equal names in different folders stay apart. A name that is
    // later found in the other root folder also counts as a new template.
    const std::string address = BundleManager::GetBundleLoadUrl(folder, name + ".data");
    Ptr<engine::Template> prefab;
    if (auto found = State().templates.find(address); found != State().templates.end()) {
        prefab = found->second;
    } else {
        // A template is kept from its second load on: the first load makes the count 1 and keeps
        // nothing, the second makes it 2 and stores the template, and the third request finds it
        // above without opening a file.
        ++State().requestCounts[address];
        engine::Task load = LoadSingle(address, name, prefab);
        co_await load;
        if (prefab && State().requestCounts[address] > 1) {
            State().templates[address] = prefab;
            State().requestCounts.erase(address);
        }
    }
    // Called for a failed load too, with a null template. Without a callback the load still counts
    // and may still fill the map.
    if (finish) finish(name, prefab, param1, param2, param3);
}

}  // namespace

void BundleManager::Describe(engine::Type<BundleManager>& type) {
    using Self = BundleManager;
    const std::pair<const char*, const char*> names[] = {{"FolderLoginUI", FolderLoginUI},
                                                         {"FolderMainUI", FolderMainUI},
                                                         {"FolderCommonUI", FolderCommonUI},
                                                         {"UIFontName", UIFontName},
                                                         {"UIBaseName", UIBaseName},
                                                         {"UISoundName", UISoundName},
                                                         {"UILoginName", UILoginName},
                                                         {"UIMainName", UIMainName},
                                                         {"UICommonName", UICommonName},
                                                         {"PathUICommon", PathUICommon},
                                                         {"PathUIPrefab", PathUIPrefab},
                                                         {"PathModelPrefab", PathModelPrefab},
                                                         {"PathEffectPrefab", PathEffectPrefab},
                                                         {"PathSoundPrefab", PathSoundPrefab},
                                                         {"PathTableData", PathTableData},
                                                         {"PathAnimationAsset", PathAnimationAsset}};
    for (const auto& [name, value] : names) type.Constant(name, std::string(value));
    // AppOutputPath is a second name for LocalLoadPath; both give the packaged folder.
    type.StaticProperties<&Self::LocalPathRoot, &Self::LocalLoadPath>()
        .StaticProperty("AppOutputPath", &Self::LocalLoadPath)
        .StaticProperties<&Self::DevelopOutputPath, &Self::UpdateOutputPath>()
        .Statics<&Self::GetBundleLoadPath, &Self::GetBundleLoadUrl, &Self::LoadLoginUI, &Self::LoadFontUI,
                 &Self::LoadCommonUI, &Self::LoadMainUI, &Self::LoadModel, &Self::LoadEffect, &Self::LoadSound,
                 &Self::LoadAnimation, &Self::ReleaseLoginBundle, &Self::CleanGroupBundle, &Self::ReleaseGroupBundle,
                 &Self::ReleaseSingleBundle, &Self::ChangeShader>();
}

std::string BundleManager::LocalLoadPath() { return engine::Shared<engine::Folders>().packaged; }
std::string BundleManager::DevelopOutputPath() {
    return engine::Shared<engine::Folders>().applicationData + "/BundleAssets";
}
std::string BundleManager::UpdateOutputPath() {
    return engine::Shared<engine::Folders>().applicationData + "/../Release/ResData/StreamingAssets";
}

std::string BundleManager::LocalPathRoot() {
    const auto& folders = engine::Shared<engine::Folders>();
    // Decides which folder is searched first: on an iPhone it lies in the persistent folder,
    // elsewhere in the application's data folder.
    bool iphone = engine::Shared<engine::Device>().platform == engine::Platform::IPhone;
    return (iphone ? folders.persistent : folders.applicationData) + "/ResData";
}

std::string BundleManager::GetBundleLoadPath(const std::string& subFolder, const std::string& localName) {
    const std::string path = subFolder + '/' + localName;
    std::string localFile = engine::files::SafeJoin(LocalPathRoot(), path);
    // For "a" and "b.data" this is "<LocalPathRoot>/a/b.data" if that file exists, otherwise the
    // same path in the packaged folder. That second file isn't checked, so a missing bundle shows
    // only when it is opened.
    return engine::files::IsFile(localFile) ? localFile : engine::files::SafeJoin(LocalLoadPath(), path);
}

std::string BundleManager::GetBundleLoadUrl(const std::string& subFolder, const std::string& localName) {
    return "file://" + GetBundleLoadPath(subFolder, localName);
}

engine::Task BundleManager::LoadLoginUI() { return LoadGroup(UILoginName); }
engine::Task BundleManager::LoadFontUI() { return LoadGroup(UIFontName); }
engine::Task BundleManager::LoadCommonUI() { return LoadGroup(UICommonName); }
engine::Task BundleManager::LoadMainUI() { return LoadGroup(UIMainName); }

engine::Task BundleManager::LoadModel(std::string modelName, LoadSingleFinish delFinish, Value param1, Value param2,
                                      Value param3) {
    return LoadTemplate(PathModelPrefab, std::move(modelName), std::move(delFinish), param1, param2, param3);
}

engine::Task BundleManager::LoadEffect(std::string modelName, LoadSingleFinish delFinish, Value param1, Value param2) {
    // Effects take two parameters, so the callback gets an empty value as the third.
    return LoadTemplate(PathEffectPrefab, std::move(modelName), std::move(delFinish), param1, param2, {});
}

engine::Task BundleManager::LoadSound(std::string soundPath, LoadSoundFinish delFinish, Value param1, Value param2,
                                      Value param3) {
    Ptr<engine::AudioClip> clip;
    // The folder is part of `soundPath`, hence the empty first argument. Sounds are not kept as
    // templates are: each call opens the bundle again. The same holds for animations below.
    engine::Task load = LoadSingle(GetBundleLoadUrl("", soundPath + ".data"), soundPath, clip);
    co_await load;
    if (delFinish) delFinish(soundPath, clip, param1, param2, param3);
}

engine::Task BundleManager::LoadAnimation(std::string animPath, LoadAnimationFinish delFinish) {
    Ptr<engine::AnimationClip> clip;
    engine::Task load = LoadSingle(GetBundleLoadUrl(PathAnimationAsset, animPath + ".data"), animPath, clip);
    co_await load;
    if (delFinish) delFinish(animPath, clip);
}

// Closes the group together with its assets, whereas CleanGroupBundle passes false for them.
// Either way the group leaves the map, so the next load opens its file again.
void BundleManager::ReleaseLoginBundle() { CloseGroup(UILoginName, true); }
void BundleManager::CleanGroupBundle(const std::string& groupName) { CloseGroup(groupName, false); }

// CloseGroup erases the group it is given, so the map shrinks until the loop ends. begin() is
// taken afresh each time, because the erase invalidates the iterator used before.
void BundleManager::ReleaseGroupBundle() {
    while (!State().groups.empty()) CloseGroup(State().groups.begin()->first, true);
}

void BundleManager::ReleaseSingleBundle() {
    // The map lets go first, so that templates held by nobody else are unused when the next line
    // runs. The request counts stay: an address loaded once so far is kept at its next load, while
    // one that was kept starts again from zero.
    State().templates.clear();
    engine::Shared<engine::Assets>().UnloadUnused();
}

// Gives the materials of an object and of everything below it the shader that the resource loader
// returns for their present shader's name. A material whose shader isn't found keeps the one it
// has.
void BundleManager::ChangeShader(engine::Transform& obj) {
    if (auto* renderer = obj.Owner().GetComponent<engine::Renderer>()) {
        for (const auto& material : renderer->OwnMaterials()) {
            const std::string name = material ? material->ShaderName() : "";
            // Covers both a null material and one whose shader has no name.
            if (name.empty()) continue;
            if (auto shader = QEND::CoreEntry::gResLoader()->LoadShader(name))
                material->SetShader(shader);
            else
                log::Info("unable to refresh shader: " + name);
        }
    }
    // Runs for objects without a renderer too, so that renderers deeper down are reached.
    for (int32_t i = 0; i < obj.ChildCount(); ++i) ChangeShader(*obj.Child(i));
}
