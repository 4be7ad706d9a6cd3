// A film of a map: what it shows is hidden until a script shows it.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class TriggerMovie : public engine::Component {
public:
    static void Describe(engine::Type<TriggerMovie>& type);

    engine::Ref<engine::SceneObject> m_showObject;
    // When it shall begin, for the script.
    bool IsUseTiggerTimer = false;
    float TiggerTimer = 0.05f;  // seconds
    void TimeOut() {}
    void OnPlayerEnter(engine::SceneObject*) {}

    void OnCreated() override {
        if (m_showObject) m_showObject->SetActive(false);
    }
};

}  // namespace QEND
