/*
 * Carries a map change from the request to the first panels of the new map. LoadScene records the
 * request in one shared MapLoad and opens the loading scene; the window there picks the request up
 * in OnEnabled and runs the load as a chain of tasks. These wait for the map's package, load the
 * scene, prepare what the map needs, and then let the scene start. loadsceneFinished then replaces
 * the request by the isActivated mark, which ShowHud consumes. Meanwhile GiveUpMapIfStuck compares
 * the time of the last progress with a limit and gives the map up if a stage fails or stalls.
 */
#include "scene/LoadingWindowImpl.h"

#include "combat/SkillCastMgr.h"
#include "config/ClientSetting.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/Helper.h"
#include "core/LogMgr.h"
#include "core/ModuleServer.h"
#include "core/TimeMgr.h"
#include "engine/assets/AssetPath.h"
#include "engine/text/Format.h"
#include "engine/ui/RawImage.h"
#include "platform/SDKMgr.h"
#include "res/AssetBundleLoadManager.h"
#include "res/LevelLoader.h"
#include "res/LoadModule.h"
#include "res/ResourceLoader.h"
#include "scene/CutSceneManager.h"
#include "scene/MapMgr.h"
#include "scene/SceneMgr.h"
#include "session/Account.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "update/CVersionManager.h"

namespace QEND {
namespace {

// The state of the one map change that can be under way. It outlives the window, so a load can be
// requested before a window exists and pass from one window to another. While strNextLevel is set
// the map is loading; after that, isActivated alone marks the wait for the scene.
struct MapLoad {
    std::string strNextLevel;               // empty: no map is being loaded
    int32_t map = 0;                        // several maps may share a scene
    engine::Ref<LoadingWindowImpl> window;  // the loading screen that carries out the load
    double lastProgressTime = 0;            // unscaled time of the last progress
    bool isActivated = false;               // the scene was activated and comes up in the next frame
};
MapLoad& CurrentLoad() { return engine::Shared<MapLoad>(); }

void GiveUpMap(std::string_view format, int32_t map, const std::string& scene = "") {
    MapMgr::Instance().GiveUpMap(engine::Format(format, map, scene));
}

}  // namespace

void LoadingWindowImpl::Describe(engine::Type<LoadingWindowImpl>& type) {
    using Self = LoadingWindowImpl;
    type.Base<LoadingScreen>()
        .Fields<&Self::LoadingProgress, &Self::sloder, &Self::BackImage>()
        .StaticProperty(
            "strNextLevel", +[] { return CurrentLoad().strNextLevel; })
        .Statics<&Self::LoadScene, &Self::ClearScene>()
        .Methods<&Self::SetProgressBar, &Self::SetBackSprite, &Self::SetIS_REVIEW>();
}

// Can be called again during a load. The same scene for the same map goes on undisturbed, with
// only the time limit starting anew; another map, even one with the same scene, restarts the load
// in the open window.
void LoadingWindowImpl::LoadScene(const std::string& strLevel) {
    const int32_t map = MapMgr::Instance().EnterMapId;
    if (strLevel.empty()) return GiveUpMap("t_map[{0}].res is empty; write the scene of the map there", map);
    MapLoad& load = CurrentLoad();
    // Both answers are taken before the fields below are overwritten.
    const bool isSameMap = load.strNextLevel == strLevel && load.map == map, hasScreen = !load.strNextLevel.empty();
    load.strNextLevel = strLevel;
    load.map = map;
    load.lastProgressTime = UnscaledTime();
    if (load.window && !isSameMap) load.window->LoadNextMap();
    // An earlier request has already opened the loading scene, and its window takes over the new
    // values.
    if (hasScreen) return;
    if (!CoreEntry::gSceneMgr()->LoadScene("Scene/ui/loadingscene", false))
        return GiveUpMap("map {0} can't be loaded: the scene Scene/ui/loadingscene is missing or damaged", map);
    auto panels = CoreEntry::gMainPanelMgr();
    panels->Release(false);
    // A script may have hidden all panels in the last map.
    if (auto camera = panels->uiCamera()) camera->SetEnabled(true);
    panels->ShowPanel("PanelLoadingWindow", true, nullptr);
}

// Stays true between the activation of the scene and ShowHud, when strNextLevel is already empty.
bool LoadingWindowImpl::IsLoadingMap() { return !CurrentLoad().strNextLevel.empty() || CurrentLoad().isActivated; }

void LoadingWindowImpl::CancelLoad() {
    // The tasks are stopped first, because the reset below also forgets the window.
    if (CurrentLoad().window) CurrentLoad().window->StopAllTasks();
    CurrentLoad() = {};
}

void LoadingWindowImpl::GiveUpMapIfStuck() {
    const MapLoad& load = CurrentLoad();
    // loadsceneFinished has already cleared the map stored in the load, so the id comes from
    // MapMgr.
    if (load.isActivated && UnscaledTime() - load.lastProgressTime > ProgressTimeoutSeconds)
        return GiveUpMap("map {0} has loaded, but its scene did not begin in time", MapMgr::Instance().EnterMapId);
    if (load.strNextLevel.empty()) return;
    // A successful load clears strNextLevel before its task ends. A task that has ended while the
    // name is still set has therefore failed.
    bool failed = load.window && load.window->m_loadTask.Ended();
    // As long as no window has taken the load, the limit for opening one applies.
    bool stuck = UnscaledTime() - load.lastProgressTime > (load.window ? ProgressTimeoutSeconds : WindowTimeoutSeconds);
    if (!failed && !stuck) return;
    GiveUpMap(!load.window ? "map {0} can't be loaded: the loading screen did not open"
              : failed     ? "map {0} can't be loaded: the scene \"{1}\" is missing or damaged"
                           : "map {0} can't be loaded: the scene \"{1}\" makes no progress",
              load.map, load.strNextLevel);
}

void LoadingWindowImpl::ShowHud() {
    // Clears the mark while testing it, so the panels are set up once per load and further calls
    // do nothing.
    if (!std::exchange(CurrentLoad().isActivated, false)) return;
    auto panels = CoreEntry::gMainPanelMgr();
    const std::string main = MainPanelMgr::FirstPanelOfNextScene();
    // A failure in one step is logged and does not keep the next steps from running.
    engine::RunAndLogFailure("the panels of the map", [&] { panels->Init(); });
    engine::RunAndLogFailure("the stick", [&] {
        const auto& map = ConfigManager::Instance().Map().GetMapConfig(MapMgr::Instance().EnterMapId);
        // Arena maps get no stick, nor does a game without that panel.
        bool hasJoystick = Column<int32_t>(map, "type") != SCENE_TYPE_ARENA && panels->HasPanel("JoystickPanel");
        if (hasJoystick) panels->ShowDialog("JoystickPanel", true, 0);
    });
    CoreEntry::gEventMgr()->TriggerEvent(GE_FRIST_UI_LOADED);
    // Without its main panel the player would have the stick and no button to leave with: the map is given up.
    if (panels->HasPanel(main) && !panels->GetLoadedPanel(main))
        GiveUpMap("map {0} can't be shown: the panel {1} could not be opened", MapMgr::Instance().EnterMapId, main);
}

// --- The window

void LoadingWindowImpl::OnEnabled() {
    // OnDisabled has to remove this same pair of object and method.
    LevelLoader::OnAsyncLoading().push_back({this, &LoadingWindowImpl::GE_LOADSCENE_PROGRESS});
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    // Without a request the window only listens and loads nothing.
    if (CurrentLoad().strNextLevel.empty()) return;
    CurrentLoad().window = this;
    LoadNextMap();
}

void LoadingWindowImpl::LoadNextMap() {
    // Ends the tasks of the load before, including its tips, so that two loads never move the same
    // bar.
    StopAllTasks();
    // This copy tells the callbacks which scene the window is loading now; results for another
    // scene are ignored by comparing with it.
    m_scenePath = CurrentLoad().strNextLevel;
    m_loadTask = StartTask(RunMapLoad());
}

// GiveUpMapIfStuck gives the load up unless another loading screen takes it over.
void LoadingWindowImpl::OnDisabled() {
    std::erase(LevelLoader::OnAsyncLoading(),
               LevelLoader::AsyncLoading(this, &LoadingWindowImpl::GE_LOADSCENE_PROGRESS));
    StopAllTasks();
    // Another window may already have taken the load over, and its entry must stay. Otherwise the
    // time starts anew, so that a next window gets the full WindowTimeoutSeconds.
    if (CurrentLoad().window == this) {
        CurrentLoad().window = nullptr;
        CurrentLoad().lastProgressTime = UnscaledTime();
    }
    if (BackImage) BackImage->SetTexture(nullptr);
}

engine::Task LoadingWindowImpl::RunMapLoad() {
    co_await engine::NextFrame();
    // A screen without its decoration loads all the same.
    engine::RunAndLogFailure("the loading screen", [&] {
        // The texts have to be there before SetIS_REVIEW, which may start CycleTips.
        LoadTips();
        SetIS_REVIEW();
        SetBackSprite();
    });
    // Has to happen before the new load starts, since it empties the very caches that the load
    // fills.
    engine::RunAndLogFailure("clearing the last map", [] { ClearScene(); });
    SetProgressBar(0);
    engine::Task loading = LoadAndShowProgress();
    // Waiting here keeps m_loadTask running until the whole load is done; GiveUpMapIfStuck relies
    // on that.
    co_await loading;
}

// Takes 0 to 100 and passes 0 to 1 on, so 45 becomes 0.45. Each call also counts as progress and
// puts off the time limit, even if the value is unchanged.
void LoadingWindowImpl::SetProgressBar(int32_t displayProgress) {
    CurrentLoad().lastProgressTime = UnscaledTime();
    float progress = static_cast<float>(displayProgress) / 100;
    if (LoadingProgress) LoadingProgress->SetValue(progress);
    MoveGlow(progress);
}

void LoadingWindowImpl::SetBackSprite() {
    if (BackImage) CommonTools::SetLoadImage(*BackImage, "Bg_loading", 0);
}

void LoadingWindowImpl::SetIS_REVIEW() {
    bool review = CVersionManager::IsReview();
    if (sloder) sloder->SetActive(!review);
    // In this mode the changing tips take the place of the hidden bar.
    if (review) StartTask(CycleTips());
}

// --- The load

void LoadingWindowImpl::GE_LOADSCENE_PROGRESS(const engine::Ptr<engine::SceneLoad>& operation, float step) {
    // A load for a map that the player no longer enters runs to its end. Its progress is ignored.
    if (!operation || operation->Name() != engine::FileName(m_scenePath)) return;
    // A repeated value is no progress, so a scene load that stands still runs into the time limit.
    if (step != _sceneStep) CurrentLoad().lastProgressTime = UnscaledTime();
    _sceneOperat = operation;
    _sceneStep = step;
}

// Asks five times a second whether the scene's package is still on its way; without an updater it
// returns at once.
engine::Task LoadingWindowImpl::AwaitMapPackage() {
    auto updater = CVersionManager::Instance();
    for (int64_t lastParts = -1; updater && updater->IsOnItsWay("Scenes/" + m_scenePath);) {
        const int32_t progress = updater->PackageProgress();
        const int64_t parts = updater->PackageProgressIn64kB();
        // The first round always moves the bar, as lastParts begins at -1. Later, a download that
        // brings no new part leaves the time limit running, while unpacking renews it in each
        // round.
        if (parts != std::exchange(lastParts, parts) || updater->IsUnpacking()) SetProgressBar(progress);
        if (_tip) {
            // Keeps the text only once, or the second round would save the download message as the
            // usual tip. StartSceneLoad puts it back.
            if (!m_tipBeforeDownload) m_tipBeforeDownload = _tip->GetText();
            _tip->SetText(MyLoc::Format("UI.Map.Coming", progress));
        }
        co_await engine::Seconds(0.2);
    }
}

void LoadingWindowImpl::StartSceneLoad() {
    if (const auto usual = std::exchange(m_tipBeforeDownload, {}); usual && _tip) _tip->SetText(*usual);
    // These fields are reset before the call to LoadScene, so that an answer that comes during the
    // call is not overwritten.
    m_displayProgress = 0;
    _sceneOperat = nullptr;
    _sceneStep = 0;
    _realLoad = false;
    // Called with the bundle, and again when the scene in it is ready or cannot be read.
    auto loaded = [self = engine::Ref(this), level = m_scenePath](const engine::Value& data) {
        // The window may be gone or may have moved on to another scene by the time the answer
        // comes. On a failure for the present scene, stopping the tasks ends m_loadTask, which
        // GiveUpMapIfStuck then reports.
        if (!self || self->m_scenePath != level) return;
        if (data.IsTruthy())
            self->_realLoad = true;
        else
            self->StopAllTasks();
    };
    LoadModule::Instance()->LoadScene(m_scenePath, loaded, true, true);
}

// Counts the bar up to `percent`: by 3 in each frame, and by more after a long frame.
engine::Task LoadingWindowImpl::CountBarUpTo(int32_t percent) {
    constexpr float percentPerSecond = 180;
    while (m_displayProgress < percent) {
        // At 180 percent per second a frame of 0.25 seconds adds 45, while one of 0.01 seconds
        // would add 1 and is raised to 3. The bar never runs backwards: a target below the present
        // value changes nothing.
        const auto step = std::max(3, static_cast<int32_t>(UnscaledFrameTime() * percentPerSecond));
        SetProgressBar(m_displayProgress = std::min(m_displayProgress + step, percent));
        // Does not wait after the last step, so the caller goes on in the same frame.
        if (m_displayProgress < percent) co_await engine::EndOfFrame();
    }
}

engine::Task LoadingWindowImpl::LoadAndShowProgress() {
    engine::Task download = AwaitMapPackage();
    co_await download;
    StartSceneLoad();
    // The bundle may have arrived during the call; then the count in advance is skipped.
    if (!_realLoad) {
        // The bar runs ahead of the load, up to a point.
        engine::Task initialCount = CountBarUpTo(Helper::Random::Next(40, 70));
        co_await initialCount;
        do co_await engine::EndOfFrame();
        while (!_realLoad);
    }
    // Prepares things that would otherwise be made when the map needs them. Each has a frame of its own; the bar stands
    // still meanwhile.
    engine::RunAndLogFailure("preparing the map",
                             [] { CoreEntry::gSceneMgr()->InitPools(MapMgr::Instance().GetCurSceneID()); });
    if (auto skillCasts = ModuleServer::MS().GSkillCastMgr) skillCasts->Disable();
    co_await engine::EndOfFrame();
    engine::RunAndLogFailure("preparing its film", [] { CutSceneManager::Instance().PreloadEntryCutscene(); });
    co_await engine::EndOfFrame();
    engine::RunAndLogFailure("preparing its panel", [] {
        // Loads the prefab of the panel that ShowHud will check for; without a configuration there
        // is nothing to load.
        const auto main = CoreEntry::gMainPanelMgr()->GetPanelConfig(MainPanelMgr::FirstPanelOfNextScene());
        if (main) CoreEntry::gResLoader()->LoadResource(main->prefabPath);
    });
    // GE_LOADSCENE_PROGRESS raises _sceneStep while this loop waits. If the bar already stands at
    // 62 and the step is 0.5, the target of 50 leaves it there until the scene catches up.
    while (_sceneStep < engine::SceneLoad::ReadyProgress) {
        engine::Task counting = CountBarUpTo(static_cast<int32_t>(_sceneStep * 100));
        co_await counting;
        // Needed because CountBarUpTo may return without waiting; the loop would otherwise never
        // let a frame pass.
        co_await engine::EndOfFrame();
    }
    // Comes before the backdrop for the next loading screen is loaded, so that the new picture is
    // not cleared with the old ones.
    MainPanelMgr::ClearTexture2D();
    if (ClientSetting::Instance().GetBoolValue("IS_USERBGCONFIG")) {
        engine::Task backdrop = PreloadBackdrop();
        co_await backdrop;
    }
    engine::Task lastCount = CountBarUpTo(100);
    co_await lastCount;
    co_await engine::EndOfFrame();

    // From here to the end of the frame no message comes in between.
    if (_sceneOperat) _sceneOperat->AllowActivation(true);
    CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH, EventParameter::Get(1));
    SDKMgr::Instance().addBatchDataEvent(1, Account::Instance().ServerId, "10230", " 加载场景完成" + m_scenePath);
    // Stands at the end because it releases the panels and clears the request that this task has
    // been serving.
    loadsceneFinished();
}

void LoadingWindowImpl::loadsceneFinished() {
    // Also forgets the window, so its OnDisabled no longer touches the shared state. The mark and
    // the time are set after the reset, which would wipe them.
    CurrentLoad() = {};
    CurrentLoad().isActivated = true;
    // From here ProgressTimeoutSeconds limits the wait for the scene to begin.
    CurrentLoad().lastProgressTime = UnscaledTime();
    CoreEntry::Switches().lastLoadSceneCompleteTime = static_cast<float>(GameTime());
    Bundle::AssetBundleLoadManager::Instance().ReleaseAllAssetBundle();
    CancelAllScheduled();
    CoreEntry::gMainPanelMgr()->Release(false);
}

}  // namespace QEND
