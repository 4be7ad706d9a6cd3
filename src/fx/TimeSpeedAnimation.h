// Lets the animation of an effect slow the whole game down or speed it up.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class TimeSpeedAnimation : public engine::Component {
public:
    static void Describe(engine::Type<TimeSpeedAnimation>& type);

    // Both are moved by the animation.
    float Speed = 1;
    bool IsTakeEffect = false;

    void OnFrame() override;
    // Game time runs on when the effect ends early.
    void OnDisabled() override;

private:
    bool m_rules = false;  // the game's time runs as it says
};

}  // namespace QEND
