// The touches that are meant for the world: their fingers came down beside the UI, wherever they go then. The finger on
// the joystick doesn't count, nor one that was down before Update was first called.
#pragma once

#include <utility>

#include "core/IsOnStick.h"
#include "engine/base/Find.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"

namespace QEND {

class WorldTouches {
public:
    // Returns the touches of this frame. Has to be called in each frame.
    const std::vector<const engine::Touch*>& Update() {
        const auto& input = engine::Shared<engine::Input>();
        touches_.clear();
        const std::vector<int32_t> lastFingers = std::exchange(worldFingers_, {});
        for (const engine::Touch& touch : input.Touches()) {
            const bool isForWorld = touch.phase == engine::TouchPhase::Began
                                        ? !input.FingerOverUi(touch.finger)
                                        : engine::Contains(lastFingers, touch.finger);
            if (!isForWorld || IsOnStick(touch.finger)) continue;
            worldFingers_.push_back(touch.finger);
            touches_.push_back(&touch);
        }
        return touches_;
    }

private:
    std::vector<int32_t> worldFingers_;  // fingers
    std::vector<const engine::Touch*> touches_;
};

}  // namespace QEND
