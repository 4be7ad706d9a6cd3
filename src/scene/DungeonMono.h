// An object in the scene of a dungeon. It counts down to the beginning, raises an event for the panels each second, and
// lets in the monsters that have waited for the beginning.
#pragma once

#include <vector>

#include "engine/object/Component.h"
#include "net/msg/SceneObject.h"

namespace QEND {

class DungeonMono : public engine::Component {
public:
    using Monster = engine::Ptr<MsgData_sSceneObjectEnterMonster>;

    static void Describe(engine::Type<DungeonMono>& type);
    // The object of the present dungeon; null elsewhere.
    static engine::Ref<DungeonMono>& instance();

    int32_t delTime = 3;        // seconds until the beginning
    bool bStart = false;        // the countdown is over: monsters no longer wait
    std::vector<Monster> list;  // for scripts

    void Start() { OnFirstFrame(); }
    void LoadMonsterLate();
    void RefreshTimeDataUpdate();
    // Lets a monster in. It appears in one of the next frames: a whole wave in one frame would make the game stutter.
    void LoadModel(const Monster& data);

    void OnCreated() override { instance() = this; }
    void OnFirstFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    uint64_t autoFightStartFrame_ = 0;  // the frame in which OnDisabled has switched the automatic fight on
};

}  // namespace QEND
