// Draws some layers for the camera on its parent, over all that this one draws. Which layers these are is said by the
// camera on the same object.
#pragma once

#include "engine/render/Camera.h"

namespace QEND {

class CopyFBCamera : public engine::Component {
public:
    static void Describe(engine::Type<CopyFBCamera>& type);

    // Takes the layers over, a moment after it was switched on.
    engine::Task delayInit();

    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void ReturnLayers();

    engine::Ref<engine::Camera> m_FBCamera, m_camera;  // the parent's and its own
    int32_t m_taken = 0;                               // of the parent's layers
};

}  // namespace QEND
