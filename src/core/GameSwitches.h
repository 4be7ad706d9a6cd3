// The switches of the running game, read and written through CoreEntry.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/audio/AudioSource.h"
#include "engine/object/SceneObject.h"
#include "engine/script/ScriptTable.h"

namespace QEND {

struct GameSwitches {
    bool m_bInitUI = false;
    bool m_bUseDistort = false;
    bool m_bUseExEff = false;  // effects are loaded in their trial versions, "_test"
    bool gameStart = true;
    // The fight is paused while somebody holds this token, which GameLogicMgr::PauseFightWhileHeld() returns.
    std::weak_ptr<void> pause;
    bool cfg_bMusicToggle = true;
    bool cfg_bEaxToggle = true;  // sounds, except music
    bool cfg_bQualityToggle = true;
    bool cfg_bModelShowToggle = true;
    bool m_bLoadSceneComplete = true;
    bool m_inFightScene = false;
    float lastLoadSceneCompleteTime = 0;
    std::string PanelNameBeforeEnterGame = "PanelChooseStage";
    std::map<int32_t, bool> cfg_bPushToggles;
    engine::Ref<engine::AudioSource> g_CurrentSceneMusic;
    engine::Ptr<engine::ScriptTable> gCurrentMapDesc;  // the map's row of the map table
    engine::Ref<engine::SceneObject> LastMainCameraObject;
};

}  // namespace QEND
