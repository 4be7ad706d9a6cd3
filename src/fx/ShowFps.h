// Raises GE_FPS with the number of frames per second while the tools of testers are on. The cameras of the world have
// this component.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class ShowFps : public engine::Component {
public:
    static void Describe(engine::Type<ShowFps>& type);

    static constexpr float UpdateInterval = 0.5f;  // seconds

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    int32_t i_Frames = 0;
    double f_LastInterval = 0;
    float f_Fps = 0;
};

}  // namespace QEND
