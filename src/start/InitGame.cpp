/*
 * Takes the game from its first frame to the login behind a loading window. OnFirstFrame prepares
 * services and device settings and starts the transition. The coroutine InitProcess then starts
 * the scripts, preloads two scenes, registers listeners and enters the login, moving the progress
 * bar along. The callback m_LuaInitCall is also the signal between the steps: it is set before the
 * scripts start and cleared only once they have finished.
 */
#include "start/InitGame.h"

#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/LogMgr.h"
#include "core/LuaMgr.h"
#include "data/MainRole.h"
#include "engine/device/Device.h"
#include "engine/io/Preferences.h"
#include "engine/math/Random.h"
#include "engine/ui/RawImage.h"
#include "fx/SettingManager.h"
#include "hud/HPBarManager.h"
#include "platform/LogCatchMgr.h"
#include "platform/SDKMgr.h"
#include "res/RecordeBundles.h"
#include "scene/CutSceneManager.h"
#include "scene/GameLogicMgr.h"
#include "scene/MapMgr.h"
#include "session/Account.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"

namespace QEND {

void InitGame::Describe(engine::Type<InitGame>& type) {
    type.Base<LoginTransition>()
        .StaticProperty<&InitGame::_textureBg, &InitGame::Set_textureBg>()
        .Methods<&InitGame::Init, &InitGame::InitEnd>();
}

// The picture is kept by LoadingScreen, not here, so setting it through this property changes it
// for everyone who reads it there.
engine::Ptr<engine::Texture> InitGame::_textureBg() { return LoadingScreen::PictureOfUpdateWindow(); }
void InitGame::Set_textureBg(engine::Ptr<engine::Texture> texture) { LoadingScreen::PictureOfUpdateWindow() = texture; }

void InitGame::OnFirstFrame() {
    Init();
    engine::RawImage* backdrop = InitUI->FindBackdrop();
    // Carries the update window's picture over to this window, if the setting asks for it.
    // Otherwise the backdrop keeps its own.
    if (backdrop && ClientSetting::Instance().GetBoolValue("IS_USERBGCONFIG")) backdrop->SetTexture(_textureBg());
    InitUI->SetProgress(0);
    StartTransition();
}

void InitGame::Init() {
    const auto& hub = CoreEntry::Instance();
    log::Info("CoreEntry.Instance {0}", hub.Owner().Name());
    // Each step has its own guard: the game starts even if one of them fails.
    engine::RunAndLogFailure("the account", [] { Account::Instance().Init(); });
    MapMgr::Instance().Init();
    CoreEntry::gGameMgr()->Init();
    engine::RunAndLogFailure("the settings of the log", [] { LogMgr::LoginInit(); });
    engine::RunAndLogFailure("the settings of the device", [] {
        auto& device = engine::Shared<engine::Device>();
        device.sleepTimeout = engine::Device::neverSleep;
        engine::Shared<engine::Preferences>().SetText("Language", "Chinese");
        int32_t frameRate = ClientSetting::Instance().GetIntValue("TargetFrame");
        // A rate of 0 or less leaves the device's rate as it is.
        if (frameRate > 0) device.targetFrameRate = frameRate;
    });
    engine::RunAndLogFailure("the list of bundles", [] { RecordeBundles::Instance().Begin(); });
    engine::RunAndLogFailure("the crash reporter", [] {
        auto& runtime = engine::Runtime::Current();
        // The reporter's object outlives scene loads, so a second Init would find it here and add
        // no other.
        if (!ClientSetting::Instance().GetBoolValue("CrashReport") || runtime.Find("LogCatchMgr")) return;
        engine::SceneObject* reporter = runtime.Create("LogCatchMgr");
        reporter->SurviveSceneLoads();
        reporter->AddComponent<LogCatchMgr>();
    });
}

// Fetches both functions before either is called. If one is missing, the exception ends
// InitProcess before StartScripts could call an empty callback.
void InitGame::RequireScriptStartFunctions() {
    auto scripts = LuaMgr::Instance()->Globals();
    m_LuaInitCall = scripts->GetPath<engine::Callback<bool()>>("InitGame");
    m_LuaGetInitProCall = scripts->GetPath<engine::Callback<float()>>("GetInitProgress");
    if (!m_LuaInitCall || !m_LuaGetInitProCall)
        throw std::runtime_error("the main script has no function InitGame or GetInitProgress");
}

engine::Task InitGame::InitProcess() {
    // The window's first picture, the search for the scripts' functions and the scripts' start have a frame each.
    co_await engine::NextFrame();
    SDKMgr::Instance().TrackGameLog("3000", "开始加载lua配置");
    RequireScriptStartFunctions();
    RestartProgressTimeout();
    co_await engine::NextFrame();
    // The scripts get a random share of 30 to 50 percent of the bar, and the scenes share the
    // rest.
    float configPercent = engine::Random::OfThread().Range(0.3f, 0.5f);
    engine::Task scripts = StartScripts(configPercent);
    co_await scripts;
    // StartScripts clears this callback only at its end, so a callback still set here means that
    // it stopped early. The login isn't entered then.
    if (m_LuaInitCall) co_return;  // the scripts have failed

    co_await engine::EndOfFrame();
    InitUI->SetLoadTip(MyLoc::Get("CS.LoginOut.51.0"));
    displayProgress = configPercent;
    // With a configPercent of 0.4, the bar stands at 0.4 and lerp yields 0.7 for this scene,
    // halfway to the end. The login scene gets 0.99, and the bar is full only after InitEnd.
    engine::Task roles = PreloadScene("Scene/ui/RoleUI", std::lerp(configPercent, 1.0f, 0.5f), 0.005f);
    co_await roles;
    engine::Task login = PreloadScene("Scene/ui/LoginUI", 0.99f, 0.01f);
    co_await login;
    InitEnd();
    InitUI->SetProgress(1);
    engine::Task entry = EnterLogin();
    co_await entry;
}

// Calls the scripts' function as often as fits into the frame's share, so that the window is still drawn.
engine::Task InitGame::StartScripts(float barShare) {
    log::Info("InitGame: the scripts start");
    const auto& runtime = engine::Runtime::Current();
    double lastTime = runtime.RealTime();
    float lastProgress = 0;
    while (!m_LuaInitCall()) {
        // Until gap is used up, the loop calls the scripts again without a wait. lastTime is taken
        // before the wait below, so the wait counts too: if it alone exceeds gap, the next frame
        // makes a single call.
        if (runtime.RealTime() - lastTime <= gap) continue;
        lastTime = runtime.RealTime();
        float progress = m_LuaGetInitProCall();
        // Only a changed value restarts the timeout, so scripts that hang at one value run into
        // it.
        if (progress != std::exchange(lastProgress, progress)) RestartProgressTimeout();
        InitUI->SetProgress(progress * barShare);
        co_await engine::EndOfFrame();
    }
    log::Info("InitGame: the scripts have started");
    // Tells InitProcess that the scripts succeeded, and lets go of both script functions.
    m_LuaInitCall = nullptr;
    m_LuaGetInitProCall = nullptr;
}

// Runs after the scripts have started and before EnterLogin, so the handlers are in place when the
// login begins. The last two steps are guarded: a failure there is logged and the login still
// follows.
void InitGame::InitEnd() {
    SDKMgr::Instance().TrackGameLog("3001", "lua配置加载结束");
    MainRole::Instance().RegisterNetMsg();
    HPBarManager::Instance().RegisterGameEventListener();
    CutSceneManager::Instance().RegisterGameEventListener();
    MainRole::Instance().handle = 0;
    engine::RunAndLogFailure("the panels of the start", [] { CoreEntry::gMainPanelMgr()->Release(false); });
    engine::RunAndLogFailure("the screen's settings", [] { SettingManager::Instance().SetScreenResolution(); });
}

}  // namespace QEND
