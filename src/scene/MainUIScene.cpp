#include "scene/MainUIScene.h"

#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "core/TryStep.h"
#include "scene/LoadingScreen.h"
#include "scene/MapMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

struct NextScene {
    bool startsWithLogin = true;
};

// Shows the first panel of the scene. The player sees nothing else here, so a panel that is damaged or whose script
// fails is given up.
void ShowFirstPanel() {
    auto panels = MainPanelMgr::Instance();
    const std::string name = MainPanelMgr::FirstPanelOfNextScene();
    bool isInitialised = TryStep(name, [&] { panels->Init(); });
    const PanelBase* panel = panels->GetLoadedPanel(name);
    if (!isInitialised || !panel || !panel->IsUsable())
        MapMgr::Instance().GiveUpLoginOrRoleScene("the panel " + name + " does not work");
}

}  // namespace

void MainUIScene::Describe(engine::Type<MainUIScene>& type) {
    type.Base<engine::Component>().StaticField<&MainUIScene::bLoginPanel>("bLoginPanel");
}

bool& MainUIScene::bLoginPanel() { return engine::Shared<NextScene>().startsWithLogin; }

void MainUIScene::OnFirstFrame() {
    if (bLoginPanel()) MainPanelMgr::gotoPanel("LoginPanel");
    bLoginPanel() = false;
    // A player who changes his role comes here straight from a map.
    if (MapMgr::Instance().LastMapType() > MapMgr::Map_SelectRole)
        engine::RunAndLogFailure("clearing the last map", &LoadingScreen::ClearScene);
    // A script may have hidden all panels in the last map.
    if (auto camera = MainPanelMgr::Instance()->uiCamera()) camera->SetEnabled(true);
    // The main city's panels come up at the end of its load.
    if (engine::Runtime::Current().ActiveScene() != MapMgr::mainCityMapName) ShowFirstPanel();

    GameSwitches& switches = CoreEntry::Switches();
    auto* music = GetComponent<engine::AudioSource>();
    switches.g_CurrentSceneMusic = music;
    if (!music) return;
    if (!switches.cfg_bMusicToggle) music->mute = true;
    if (!music->mute) music->Play();
}

}  // namespace QEND
