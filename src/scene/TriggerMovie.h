// A film of a map. `m_showObject` is hidden until a script shows it.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class TriggerMovie : public engine::Component {
public:
    static void Describe(engine::Type<TriggerMovie>& type);

    engine::Ref<engine::SceneObject> m_showObject;
    // For the script that shows the film: whether it begins after `TiggerTimer`.
    bool IsUseTiggerTimer = false;
    float TiggerTimer = 0.05f;  // seconds
    void TimeOut() {}
    void OnPlayerEnter(engine::SceneObject*) {}

    void OnCreated() override {
        if (m_showObject) m_showObject->SetActive(false);
    }
};

}  // namespace QEND
