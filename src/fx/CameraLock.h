// Keeps its object at the same place beside another one, however that turns. The camera that draws a body's shadow from
// above has it.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class CameraLock : public engine::Component {
public:
    static void Describe(engine::Type<CameraLock>& type) {
        type.Base<engine::Component>()
            .Fields<&CameraLock::m_TargetObj, &CameraLock::m_fXOffset, &CameraLock::m_fYOffset,
                    &CameraLock::m_fZOffset>();
    }

    engine::Ref<engine::SceneObject> m_TargetObj;
    float m_fXOffset = 0, m_fYOffset = 2, m_fZOffset = 1;  // along the axes of the world

    void OnLateFrame() override {
        if (!m_TargetObj) return;
        GetTransform().SetPosition(m_TargetObj->GetTransform().Position() +
                                   engine::Vec3{m_fXOffset, m_fYOffset, m_fZOffset});
    }
};

}  // namespace QEND
