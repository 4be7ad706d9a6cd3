/*
 * Starts a scene's panels and music in its first frame. The login panel comes first once, and
 * again after scripts set bLoginPanel.
 */
#include "ui/MainUIScene.h"

#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "scene/MapMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

struct First {
    bool login = true;
};

}  // namespace

void MainUIScene::Describe(engine::Type<MainUIScene>& type) {
    type.Base<engine::Component>().StaticProperty("bLoginPanel", &MainUIScene::bLoginPanel,
                                                  &MainUIScene::SetbLoginPanel);
}

bool MainUIScene::bLoginPanel() { return engine::Shared<First>().login; }
void MainUIScene::SetbLoginPanel(bool first) { engine::Shared<First>().login = first; }

void MainUIScene::OnFirstFrame() {
    // Must come before Init, which reads the name and clears it.
    if (bLoginPanel()) MainPanelMgr::gotoPanel("LoginPanel");
    SetbLoginPanel(false);
    // The main city's panels come up at the end of its load.
    if (engine::Runtime::Current().ActiveScene() != MapMgr::mainCityMapName) MainPanelMgr::Instance()->Init();

    GameSwitches& switches = CoreEntry::Switches();
    auto* music = GetComponent<engine::AudioSource>();
    // Stored even when null, so the switches don't keep the last scene's source.
    switches.g_CurrentSceneMusic = music;
    if (!music) return;
    if (!switches.cfg_bMusicToggle) music->mute = true;
    // A source that was muted beforehand stays silent, whatever the switch says.
    if (!music->mute) music->Play();
}

}  // namespace QEND
