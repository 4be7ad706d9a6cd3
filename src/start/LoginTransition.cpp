/*
 * Drives the way to the login as one task and watches over it from OnFrame. StartTransition starts
 * the clock and then InitProcess, which the derived class writes with PreloadScene and EnterLogin
 * as its steps. Each of these steps restarts the clock, so the time limit holds for a single step
 * and not for the whole way. The window has to exist before the first step, since the steps write
 * to its bar.
 */
#include "start/LoginTransition.h"

#include "config/ClientSetting.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "res/ResourceLoader.h"
#include "scene/MapMgr.h"
#include "scene/SceneMgr.h"
#include "scene/StartFailure.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

void LoginTransition::Describe(engine::Type<LoginTransition>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&LoginTransition::InitUI>()
        .Methods<&LoginTransition::InitProcess>();
}

void LoginTransition::CreateLoadingWindow() {
    engine::SceneObject* window = CoreEntry::gResLoader()->ClonePre("UI/Prefabs/Start/FirstRes/UIInit");
    InitUI = window ? window->GetComponent<UIInitGame>() : nullptr;
}

void LoginTransition::StartTransition() {
    RestartProgressTimeout();
    m_process = StartTask(InitProcess());
}

void LoginTransition::RestartProgressTimeout() { m_lastProgressTime = UnscaledTime(); }

void LoginTransition::OnFrame() {
    bool ended = m_process.Ended();
    bool stuck = UnscaledTime() - m_lastProgressTime > ProgressTimeoutSeconds;
    // On success the login scene replaces this one, and this component, in the same frame. If it still runs a frame
    // after the task has ended, the transition has failed.
    if (!stuck && !(ended && std::exchange(m_hadEndedLastFrame, ended))) return;
    log::Error(stuck ? "no progress on the way to the login"
                     : "the game could not get to the login; the errors above say why");
    // Stopping the tasks first keeps a process that is merely slow from still entering the login
    // behind the failure message.
    StopAllTasks();
    SetEnabled(false);
    StartFailure::Show();
}

engine::Task LoginTransition::PreloadScene(std::string scene, float maxProgress, float progressStep) {
    auto scenes = CoreEntry::gSceneMgr();
    RestartProgressTimeout();
    log::Info("PreloadScene: {0}", scene);
    scenes->PreloadScene(scene);
    while (scenes->SceneLoading()) {
        // The limit is checked before the step, so the bar can pass it: with a limit of 0.65 and
        // steps of 0.1, it goes from 0.6 to 0.7 and stops there. displayProgress is kept between
        // calls, so the next scene goes on from that value.
        if (displayProgress < maxProgress) InitUI->SetProgress(displayProgress += progressStep);
        co_await engine::EndOfFrame();
    }
}

engine::Task LoginTransition::EnterLogin() {
    RestartProgressTimeout();
    if (ClientSetting::Instance().GetBoolValue("IS_USERBGCONFIG")) {
        engine::Task loading = LoadingScreen::PreloadBackdrop();
        co_await loading;
    }
    MapMgr::Instance().EnterLoginScene();
}

}  // namespace QEND
