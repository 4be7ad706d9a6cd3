// A door that a maker of maps places: it bars the way until a script opens it.
#pragma once

#include "engine/navigation/NavigationObstacle.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

namespace QEND {

// While it is closed nobody walks where it stands: it cuts the navigation mesh, and the walk grid as far as the
// colliders below its object reach.
class Door : public engine::Component {
public:
    using Effect = engine::Ptr<engine::Template>;

    static void Describe(engine::Type<Door>& type);

    int32_t m_InDoor = 0, m_id = 0;  // for scripts
    bool isUsed = true;              // no: it is open whenever it would close
    // Of closing, of standing closed, and of opening. Only with all three are there any.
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
    void BarTheWay();
    void Show(const engine::SceneObject* effect);

    engine::Ref<engine::SceneObject> m_beginEfxObj, m_holdEfxObj, m_overEfxObj;
    engine::Ref<engine::NavigationObstacle> m_navObs;
};

}  // namespace QEND
