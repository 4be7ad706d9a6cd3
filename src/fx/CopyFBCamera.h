// Takes over some layers from the parent's camera and draws them over its picture. The camera on the same object says
// which layers these are.
#pragma once

#include "engine/render/Camera.h"

namespace QEND {

class CopyFBCamera : public engine::Component {
public:
    static void Describe(engine::Type<CopyFBCamera>& type);

    // Takes the layers from the parent's camera, a moment after the start.
    engine::Task delayInit();

    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void ReturnTakenLayers();

    engine::Ref<engine::Camera> m_FBCamera, m_camera;  // the cameras of the parent and of this object
    int32_t m_takenLayers = 0;                         // the layers taken from the parent's camera
};

}  // namespace QEND
