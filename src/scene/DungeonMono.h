// Stands in the scene of a dungeon: counts down to the beginning, ticks once a second for the panels, and lets the
// monsters in that wait for the beginning.
#pragma once

#include <vector>

#include "engine/object/Component.h"
#include "net/msg/SceneObject.h"

namespace QEND {

class DungeonMono : public engine::Component {
public:
    using Monster = engine::Ptr<MsgData_sSceneObjectEnterMonster>;

    static void Describe(engine::Type<DungeonMono>& type);
    // That of the present dungeon; none elsewhere.
    static engine::Ref<DungeonMono>& instance();

    int32_t delTime = 3;        // seconds until the beginning
    bool bStart = false;        // monsters come at once
    std::vector<Monster> list;  // for scripts

    void Start() { OnFirstFrame(); }
    void LoadMonsterLate();
    void RefreshTimeDataUpdate();
    // It comes in one of the next frames: a whole wave at once would be felt.
    void LoadModel(const Monster& data);

    void OnCreated() override { instance() = this; }
    void OnFirstFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    uint64_t letFightIn_ = 0;  // the frame in which its end has set the player fighting
};

}  // namespace QEND
