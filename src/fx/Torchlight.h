// Lights the ground with the picture of its camera, which sees the lights of torches from above. All materials find the
// picture as "projTex" and its projection as "TopCameraVP" while "_TORCHLIGHT_ON" is set.
#pragma once

#include "engine/render/Camera.h"

namespace QEND {

class Torchlight : public engine::Component {
public:
    static void Describe(engine::Type<Torchlight>& type);

    // The rows of its camera's projection: 40 by 40 units, 1 to 200 deep.
    engine::Vec4 r0{0.05f, 0, 0, 0}, r1{0, 0.05f, 0, 0}, r2{0, 0, -0.01005f, -1.01005f}, r3{0, 0, 0, 1};

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Matrix4 projection, view, viewProjection;
    engine::Ptr<engine::RenderTexture> lightRT;
    bool d3d = false;
};

}  // namespace QEND
