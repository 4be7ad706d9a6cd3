// Loads scenes, and sets a map up once its scene has been loaded: the modules, the main player, the music.
// CoreEntry::gSceneMgr returns this object.
#pragma once

#include <string>
#include <vector>

#include "engine/audio/AudioSource.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class SceneMgr : public engine::Component {
public:
    static void Describe(engine::Type<SceneMgr>& type);

    // Loads a scene. Returns false if it can't be loaded; always true for one that loads in the background (`async`).
    bool LoadScene(const std::string& path, bool async);
    // Loads a scene in the background for a later LoadScene.
    void PreloadScene(const std::string& path);
    bool SceneLoading() const { return m_sceneLoading; }

    // Removes everybody and everything that stands in the last map; InitPools reads the data of this map. Both do
    // nothing with 0.
    void ClearPools(int32_t mapID);
    void InitPools(int32_t mapID);

    // The things in this scene that can be broken.
    std::vector<engine::Ref<engine::SceneObject>> brokedObjArray() const { return m_brokedObjList; }
    void AddBroked(engine::SceneObject* breakable) { m_brokedObjList.emplace_back(breakable); }
    void RemoveBroked(const engine::Ref<engine::SceneObject>& breakable) { std::erase(m_brokedObjList, breakable); }
    // The zone of the map in which the next monsters appear.
    int32_t curOpenZoneID() const { return m_curOpenZoneID; }
    void SetCurOpenZoneID(int32_t zone) { m_curOpenZoneID = zone; }
    void CloseDoor() {}  // for scripts
    bool IsPlayerOnElevator() const { return false; }

    void OnFrame() override;
    void OnLevelLoaded() override;

private:
    // Returns false if the player has no body.
    bool LoadSceneObjects(int32_t mapID);
    engine::Task PlayMusic();

    std::vector<engine::Ref<engine::SceneObject>> m_brokedObjList;
    bool m_sceneLoading = false;
    int32_t m_curOpenZoneID = 0;
};

}  // namespace QEND
