// Loads scenes, and sets a map up once its scene has come: the modules, the main player, the music. Reached through
// CoreEntry::gSceneMgr.
#pragma once

#include <string>
#include <vector>

#include "engine/audio/AudioSource.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class SceneMgr : public engine::Component {
public:
    static void Describe(engine::Type<SceneMgr>& type);

    // False when the scene cannot be had; one that loads in the background always gives true.
    bool LoadScene(const std::string& path, bool async);
    // Has a scene ready for a later LoadScene.
    void PreloadScene(const std::string& path);
    bool SceneLoading() const { return m_sceneLoading; }

    // Before and while a map loads; nothing for 0.
    void ClearPools(int32_t mapID);
    void InitPools(int32_t mapID);

    // What can be broken in this scene.
    std::vector<engine::Ref<engine::SceneObject>> brokedObjArray() const { return m_brokedObjList; }
    void AddBroked(engine::SceneObject* object) { m_brokedObjList.emplace_back(object); }
    void RemoveBroked(const engine::Ref<engine::SceneObject>& object) { std::erase(m_brokedObjList, object); }
    // Where the next monsters wait.
    int32_t curOpenZoneID() const { return m_curOpenZoneID; }
    void SetCurOpenZoneID(int32_t zone) { m_curOpenZoneID = zone; }
    void CloseDoor() {}  // for scripts
    bool IsPlayerOnElevator() const { return false; }

    void OnFrame() override;
    void OnLevelLoaded() override;

private:
    // False when the player cannot be shown.
    bool LoadSceneObjects(int32_t mapID);
    engine::Task PlayMusic();

    std::vector<engine::Ref<engine::SceneObject>> m_brokedObjList;
    bool m_sceneLoading = false;
    int32_t m_curOpenZoneID = 0;
};

}  // namespace QEND
