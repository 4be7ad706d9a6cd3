// A place in a map that knows when the player has come, by himself or some time after the map did. What it shows then
// is hidden until a script shows it.
#pragma once

#include "core/EventMgr.h"
#include "engine/physics/Collider.h"

namespace QEND {

class TriggerMovie : public engine::Component {
public:
    static void Describe(engine::Type<TriggerMovie>& type);

    engine::Ref<engine::SceneObject> m_showObject;
    bool IsUseTiggerTimer = false;
    float TiggerTimer = 0.05f;  // seconds

    void TimeOut();
    void OnPlayerEnter(engine::SceneObject*) {}  // for scripts

    void OnCreated() override;
    void OnTriggerEnter(engine::Collider& other) override;

private:
    void OnLoadingEnd(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
