/*
 * Loads a scene, at once or in the background, and tells listeners how far it is. A background
 * load is started by Load and then polled by Update; both ways end in OnLoadCompleted, which also
 * gives back the reference to the scene's bundle.
 */
#include "res/LevelLoader.h"

#include "core/AppConst.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Scenes.h"
#include "res/FileHelper.h"
#include "res/LoadedBundleCtrl.h"

namespace QEND {

std::vector<LevelLoader::AsyncLoading>& LevelLoader::OnAsyncLoading() {
    struct Listeners {
        std::vector<AsyncLoading> list;
    };
    return engine::Shared<Listeners>().list;
}

void LevelLoader::Load() {
    Loader::Load();
    log::Info("LoadScene: {0}", Path());
    auto& scenes = engine::Shared<engine::Scenes>();
    if (!IsAsync()) return OnLoadCompleted(scenes.Load(Path()));
    m_request = scenes.LoadInBackground(Path());
    if (m_request) m_request->AllowActivation(false);
}

void LevelLoader::Update() {
    if (m_state != LOADING) return;
    bool ready = m_request && m_request->Progress() >= engine::SceneLoad::ReadyProgress;
    // Without a request, or when it ended before it was ready, the load is completed with false,
    // so it can't stay in LOADING for good.
    if (ready || !m_request || m_request->Done())
        OnLoadCompleted(ready);
    else
        OnLoadProgress(m_request->Progress());
}

void LevelLoader::OnLoadProgress(float rate) {
    log::Info("scene pro {0}", rate);
    // Goes through a copy, so that a listener may add or remove listeners while it is called.
    for (const AsyncLoading& listener : std::vector(OnAsyncLoading()))
        engine::RunAndLogFailure("scene progress", [&] { listener(m_request, rate); });
}

void LevelLoader::OnLoadCompleted(const engine::Value& data) {
    Loader::OnLoadCompleted(data);
    if (data.Bool()) OnLoadProgress(1);
    if (!AppConst::UseAssetBundle) return;
    std::string name = FileHelper::CheckBundleName("scenes/" + Path());
    auto bundle = LoadedBundleCtrl::Instance().UnReferenceLoadedBundle(name);
    // The bundle of a preloaded scene stays in memory for the next visit.
    if (bundle && bundle->IsCanRemove()) LoadedBundleCtrl::Instance().RemoveLoadedBundle(name);
}

void LevelLoader::Reset() {
    Loader::Reset();
    // Loaders are reused: the next load must not poll this one's request.
    m_request = nullptr;
}

}  // namespace QEND
