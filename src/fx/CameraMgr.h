// The main camera and what it is told to look at.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/Camera.h"

namespace QEND {

class CameraMgr : public engine::Component {
public:
    static void Describe(engine::Type<CameraMgr>& type) {
        type.Base<engine::Component>().Property("MainCamera", &CameraMgr::MainCamera);
    }

    // Looked up again when the last one is gone.
    engine::Ref<engine::Camera> MainCamera() {
        if (!m_mainCamera) m_mainCamera = engine::Camera::Main();
        return m_mainCamera;
    }

    // Back to the main player, from wherever it was taken.
    void moveToPlayer() {}

private:
    engine::Ref<engine::Camera> m_mainCamera;
};

}  // namespace QEND
