// A door that a maker of maps places: it bars the way until a script opens it.
#pragma once

#include "engine/navigation/NavigationObstacle.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

namespace QEND {

// A closed door blocks the way: it cuts a hole into the navigation mesh, and blocks the walk grid where the colliders
// at or below its object are.
class Door : public engine::Component {
public:
    using Effect = engine::Ptr<engine::Template>;

    static void Describe(engine::Type<Door>& type);

    int32_t m_InDoor = 0, m_id = 0;  // for scripts
    bool isUsed = true;              // false: the door is always open, and `Close` does nothing
    // The effects of closing, of standing closed and of opening. They are shown only if all three are set.
    Effect m_beginEfxPrefab, m_holdEfxPrefab, m_overEfxPrefab;

    void Open();
    void Close();
    void PlayHoldEfxObj();
    bool IsOpen() const;

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void BlockWalkGrid();
    void ShowOnlyEffect(const engine::SceneObject* effect);

    engine::Ref<engine::SceneObject> m_beginEfxObj, m_holdEfxObj, m_overEfxObj;
    engine::Ref<engine::NavigationObstacle> m_navObs;
};

}  // namespace QEND
