// Lets the animation of an effect slow the whole game down or speed it up.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class TimeSpeedAnimation : public engine::Component {
public:
    static void Describe(engine::Type<TimeSpeedAnimation>& type);

    // The animation changes both: the speed of the game, and whether it counts.
    float Speed = 1;
    bool IsTakeEffect = false;

    void OnFrame() override;
    // Sets the game's speed back to 1, also when the effect ends early.
    void OnDisabled() override;

private:
    bool m_isSpeedSet = false;  // the game runs at this speed now
};

}  // namespace QEND
